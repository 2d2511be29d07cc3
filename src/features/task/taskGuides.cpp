// Short guides that each explain one function of the game when it first matters.
#include <algorithm>

#include "city/city.h"
#include "common/Client.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "minigame/minigame.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "protocol/codes.h"
#include "task/guideSteps.h"
#include "task/guideView.h"
#include "task/task.h"
#include "world/world.h"

namespace guideHelper {
namespace {

/// What the hand points at. `building` is its type, `option` one of its options.
struct Target {
  enum Kind { nothing, given, hud, building, option, window } kind = nothing;
  std::string_view name = "", of = "";
};
constexpr Target given{Target::given};
constexpr Target hud(std::string_view name) { return {Target::hud, name}; }
constexpr Target building(std::string_view type) { return {Target::building, type}; }
constexpr Target option(std::string_view name) { return {Target::option, name}; }
constexpr Target in(std::string_view window, std::string_view name) { return {Target::window, name, window}; }

/// A step that neither says nor shows anything leaves the player alone until what it waits for happens, or is
/// the end of its guide.
struct TaskStep {
  int64_t index;
  By by = By::itself;
  Target at = {};
  int64_t says = 0;    // GUIDE_TEXT row
  double after = 0;    // seconds
  bool onTap = false;  // a tap on the target moves it on
  int64_t keeps = 0;   // where a returning player begins from now on
  void (*also)() = {};
};

void closeTaskWindows() {
  winMgr::removeWindowByName("TaskView");
  client().events.post("taskCaphterLayerClose");
}
void allotmentLearned() { client().settings.setAllotGuideDone(); }
/// The way home is shown to those who are out.
void skipAtHome() {
  if (user().curSceneId == SCENE_CITY) goOn();
}
/// Both explain the world map.
void explainBattles() { user().curSceneId == SCENE_CITY ? endGuide() : openBattleLesson(); }
void explainDigging() {
  if (user().curSceneId != SCENE_CITY) openDigLesson();
}
void showBattlefield() {
  if (!showLessonTile()) endGuide();
}
/// Who has strongholds knows what happens on his land.
void showEvent() { worldMapData().bastionData.empty() ? showBattlefield() : endGuide(); }

constexpr int64_t archaeology = guideComArch, dig = guideGoToArch, runes = guideGoRelic,
                  game = guideMiniGameFirst, heroes = guideExperience, won = guideExperienceWin;
constexpr TaskStep steps[] = {
    // Workers are allotted
    {.index = guideAllot, .says = 6, .also = closeTaskWindows},
    {.index = guideAllot + 1, .by = By::question, .at = hud("icon_farmer")},
    {.index = guideAllot + 2, .at = given, .onTap = true},
    {.index = guideAllot + 3, .also = allotmentLearned},

    // The first conquest
    {.index = guideConquest, .says = 8, .after = 1.8, .also = closeTaskWindows},
    {.index = guideConquest + 1, .by = By::map, .at = hud("battleBtn")},
    {.index = guideConquest + 2, .by = By::lesson, .also = explainBattles},
    {.index = guideConquest + 3,
     .by = By::question,
     .at = in("pWorldMap", "cursor"),
     .also = showBattlefield},
    {.index = guideConquest + 4, .by = By::question, .at = given},
    {.index = guideConquest + 5, .at = given, .onTap = true, .keeps = guide_End},
    {.index = guideConquest + 6},

    // Reports of battles
    {.index = guideReport, .says = 10, .after = 1, .also = closeTaskWindows},
    {.index = guideReport + 1, .by = By::question, .at = hud("mailBtn")},
    {.index = guideReport + 2, .by = By::window, .at = given},
    {.index = guideReport + 3, .says = 17, .after = 1, .keeps = guide_End},
    {.index = guideReport + 4, .by = By::question, .also = closeGuide},  // while he reads
    {.index = guideReport + 5, .by = By::window, .at = given},
    {.index = guideReport + 6, .at = hud("homeBtn"), .also = skipAtHome},
    {.index = guideReport + 7, .says = 21, .after = 2},
    {.index = guideReport + 8},

    // Events on the player's land
    {.index = guideExplore, .says = 11, .also = closeTaskWindows},
    {.index = guideExplore + 1, .by = By::map, .at = hud("battleBtn")},
    {.index = guideExplore + 2, .by = By::question, .at = in("pWorldMap", "cursor"), .also = showEvent},
    {.index = guideExplore + 3, .by = By::question, .at = given},
    {.index = guideExplore + 4, .at = given, .onTap = true},
    {.index = guideExplore + 5, .at = hud("homeBtn"), .after = 1.5, .also = skipAtHome},
    {.index = guideExplore + 6},

    // A relic book is put together and worn
    {.index = archaeology, .says = 14, .after = 1.8, .also = closeTaskWindows},
    {.index = archaeology + 1, .at = hud("Button_Arch")},
    {.index = archaeology + 2, .says = 13},
    {.index = archaeology + 3, .by = By::window, .at = in("archLayer", "Button_Altas"), .keeps = guide_End},
    {.index = archaeology + 4, .at = in("archLayer", "Button_carryabout")},
    {.index = archaeology + 5, .at = given},
    {.index = archaeology + 6, .at = given, .onTap = true},
    {.index = archaeology + 7},

    // Digging for relics
    {.index = dig, .says = 12, .also = closeTaskWindows},
    {.index = dig + 1, .at = hud("Button_Arch")},
    {.index = dig + 2, .at = given, .after = 0.1},
    {.index = dig + 3, .by = By::question, .at = given},
    {.index = dig + 4, .also = explainDigging},

    // Runes are drawn, then one is offered at the altar
    {.index = runes, .says = 18, .also = closeTaskWindows},
    {.index = runes + 1, .by = By::window, .at = building(BUILDING_TYPE_ALTAR)},
    {.index = runes + 2, .by = By::question, .at = option("trait")},
    {.index = runes + 3, .by = By::question, .at = given},
    {.index = runes + 4, .by = By::question, .at = given, .keeps = runes + 6},
    {.index = runes + 5, .at = given, .onTap = true},
    {.index = runes + 6, .says = 19, .also = closeTaskWindows},
    {.index = runes + 7, .by = By::window, .at = building(BUILDING_TYPE_ALTAR)},
    {.index = runes + 8, .by = By::question, .at = option("altar"), .after = 1},
    {.index = runes + 9, .by = By::question, .at = given, .after = 0.5},
    {.index = runes + 10, .by = By::question, .at = given},
    {.index = runes + 11, .at = given, .keeps = guide_End},
    {.index = runes + 12, .at = in("runeAltarView", "close"), .onTap = true},
    {.index = runes + 13},

    // The line battle, before the main guide
    {.index = game, .says = 22},
    {.index = game + 1, .by = By::question, .at = in("GameStage", "born_point_img")},
    {.index = game + 2, .by = By::job, .at = given},
    {.index = game + 3, .by = By::job, .also = closeGuide},
    {.index = game + 4, .says = 23},
    {.index = game + 5, .by = By::question, .at = in("GameStage", "img_box_5")},
    {.index = game + 6, .at = given, .onTap = true, .keeps = game + 7},
    {.index = game + 7, .at = in("GameStage", "txt_tips2"), .onTap = true},
    {.index = game + 8, .says = 24},
    {.index = game + 9},

    // Trials of the heroes, and what they win
    {.index = heroes, .says = 25},
    {.index = heroes + 1, .by = By::window, .at = building(BUILDING_TYPE_HALL)},
    {.index = heroes + 2, .at = option("challenge"), .after = 0.5},
    {.index = heroes + 3, .says = 26, .after = 0.5},
    {.index = heroes + 4, .at = in("herolevel", "gotoBtn")},
    {.index = heroes + 5, .at = in("conquer", "tile2")},
    {.index = heroes + 6, .at = in("conquerConfirm", "gotoBtn")},
    {.index = won, .says = 27},
    {.index = won + 1, .at = in("conquer", "close")},
    {.index = won + 2, .at = in("herolevel", "close")},
    {.index = won + 3, .says = 28},
    {.index = won + 4, .by = By::window, .at = building(BUILDING_TYPE_HALL)},
    {.index = won + 5, .at = option("hornor"), .after = 0.5},
    {.index = won + 6, .says = 29, .after = 0.5},
    {.index = won + 7},

    // The guards of the city
    {.index = guideGuard, .says = 30},
    {.index = guideGuard + 1, .by = By::window, .at = building(BUILDING_TYPE_MONK)},
    {.index = guideGuard + 2, .at = option("soldiersguard"), .after = 0.5},
    {.index = guideGuard + 3, .at = in("defSoldierLayer", "Button_Setting")},
    {.index = guideGuard + 4, .at = in("defSoldierChoose", "Button_Battle")},
    {.index = guideGuard + 5, .says = 31},
    {.index = guideGuard + 6, .at = in("defSoldierLayer", "Button_Patrol")},
    {.index = guideGuard + 7, .at = in("defSoldierPatrol", "patrolBtn")},
    {.index = guideGuard + 8},  // the question explains itself
};

const TaskStep* taskStep() {
  const auto* step = std::ranges::find(steps, getGuideIndex(), &TaskStep::index);
  return step == std::end(steps) ? nullptr : step;
}

/// The line battle leads into the main guide, every other one into the game.
void finishTaskGuide() {
  closeGuide();
  removeWaitLayer();
  const bool isGame = !isMiniGameGuideOff();
  uploadGuideIndex(isGame ? guideMiniGameFirst_End : guide_End);
  setGuideIndex(isGame ? 0 : guide_End);
  if (!isGame) return;
  closeCampaign();
  nextMainStep();
}

Node* find(const Target& target, Node* control) {
  switch (target.kind) {
    case Target::given:
      return control;
    case Target::hud:
      return hudButton(target.name);
    case Target::option:
      return optionButton(target.name);
    case Target::building:
      return findBuildingModule(target.name);
    default:
      if (control) return control;  // the window knows better which one
      Node* window = winMgr::getWindow(target.of);
      if (!window) window = engine().scene().find(target.of);
      return window ? window->find(target.name) : nullptr;
  }
}

void show(const TaskStep& step, Weak<Node> control) {
  if (step.says) return say(step.says);
  Node* found = find(step.at, control.get());
  // A window that is not there, or an option that the building has not got: the player goes on alone.
  if (!found) return finishTaskGuide();
  // Whatever is open would cover it.
  if (step.at.kind == Target::hud || step.at.kind == Target::building) winMgr::removeAllWindows();
  Callback<void()> onTap;
  if (step.onTap) onTap = [] { later(goOn, 0); };
  step.at.kind == Target::building ? mustUseAt(*found, "icon", onTap) : mustUse(found, onTap);
}

}  // namespace

void nextTaskStep(Node* control) {
  if (!user().guideNeed || isTaskGuideOff()) return;
  const TaskStep* step = taskStep();
  if (!step) return finishTaskGuide();
  // News from the server may ask for a step that is on the screen, or whose target the player has just used.
  const guideView* shown = guideView::current();
  if (!control && (step->at.kind == Target::given || (shown && shown->step() == step->index))) return;
  closeGuide();
  showWaitMask();
  if (step->also) step->also();
  if (getGuideIndex() != step->index) return;
  if (step->keeps) uploadGuideIndex(step->keeps);
  if (!step->says && step->at.kind == Target::nothing)
    return step->by == By::itself ? finishTaskGuide() : removeWaitLayer();
  const bool mayStillOpen = step->at.kind == Target::window;  // it tells of itself while it is filled
  if (step->after == 0 && !mayStillOpen) return show(*step, control);
  later([step, control = Weak<Node>(control)] { show(*step, control); }, step->after);
}

void goOnFrom(int64_t step, Node* control) {
  // Once a window that closes is gone.
  engine().timers.after(0, [step, control = Weak<Node>(control)] {
    if (getGuideIndex() != step) return;
    setGuideIndex(step + 1);
    nextTaskStep(control.get());
  });
}

void taskStepByOpt(bool job, Node* control) {
  const TaskStep* step = isTaskGuideOff() ? nullptr : taskStep();
  if (!step) return;
  const bool isMap = !job && !control && user().curSceneId != SCENE_CITY;
  const By happened = job ? By::job : control ? By::question : By::window;
  if (step->by != happened && !(step->by == By::map && isMap)) return;
  closeGuide();
  setGuideIndex(getGuideIndex() + 1);
  if (job) uploadGuideIndex();
  nextTaskStep(control);
}

void resumeTaskGuide() {
  const TaskStep* step = taskStep();
  if (!step || step->at.kind == Target::given || step->index == guideReport + 4) return finishTaskGuide();
  closeGuide();
  nextTaskStep();
}

}  // namespace guideHelper
