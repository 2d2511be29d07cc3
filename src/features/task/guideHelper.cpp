// What the tutorial shows, step by step.
#include "city/city.h"
#include "common/Client.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/records/buildings.h"
#include "task/guideSteps.h"
#include "task/guideView.h"
#include "task/task.h"

namespace guideHelper {
namespace {

// ---------------------------------------------------------------- what steps do

void chooseInShop(std::string_view type) {
  // If the shop can't point at the type, the player would be stuck, so the guide ends.
  if (!pointInBuildShop(type)) endGuide();
}

/// A short job can be finished for free. If it is over already, or takes longer, the guide goes on without.
void finishForFree(std::string_view type, int64_t state, Callback<void()> onTap = {}) {
  // Building and button are looked up after the delay, when the job has had time to appear. A
  // missing building, a missing button and a hidden one all lead to goOn().
  later([type, state, onTap] {
    Node* building = findBuildingModule(type, state);
    const Node* button = building ? building->find("Button_help") : nullptr;
    button && button->visible() ? mustUseAt(*building, "Button_help", onTap) : goOn();
  });
}

void chooseTownCentre() {
  Node* centre = findBuildingModule(BUILDING_TYPE_CENTER);
  centre ? mustUseAt(*centre, "icon") : endGuide();
}

// ---------------------------------------------------------------- the main guide

struct Step {
  // What ends this step, not what starts it. Step 2 points at the build button and waits for
  // By::window; the opening window then brings up step 3.
  By by;
  int back;  // so many steps back begins what a returning player has to do again
  // Gets the control that came with the event that ended the step before, or null. A By::question
  // step is therefore followed by one that uses its "ok".
  void (*show)(Node* control);
};

// The position in this table is the guide index, which is uploaded and also written as plain
// numbers in some steps. Adding or moving a step shifts all later indexes, so those numbers have
// to be changed with it.
constexpr Step mainGuide[] = {
    // A house
    {By::itself, 0, [](Node*) { say(1); }},
    {By::itself, 0, [](Node*) { say(2); }},
    {By::window, 0, [](Node*) { mustUse(hudButton("buildBtn")); }},
    {By::question, 1, [](Node*) { chooseInShop(BUILDING_TYPE_HOUSE); }},
    {By::job, 2, [](Node* ok) { mustUse(ok, [] { uploadGuideIndex(5); }); }},
    {By::job, 0, [](Node*) { finishForFree(BUILDING_TYPE_HOUSE, BUILD_STATE_STRUCT); }},
    // A farm
    {By::itself, 0, [](Node*) { say(3); }},
    {By::window, 0, [](Node*) { mustUse(hudButton("buildBtn")); }},
    {By::question, 1, [](Node*) { chooseInShop(BUILDING_TYPE_FOOD); }},
    {By::job, 2, [](Node* ok) { mustUse(ok, [] { uploadGuideIndex(14); }); }},
    {By::job, 0, [](Node*) { finishForFree(BUILDING_TYPE_FOOD, BUILD_STATE_STRUCT); }},
    // The town centre
    {By::window, 0, [](Node*) { chooseTownCentre(); }},
    {By::question, 1, [](Node*) { later([] { mustUse(optionButton("upgrade")); }); }},
    {By::job, 2, [](Node* ok) { mustUse(ok); }},
    {By::job, 0,
     [](Node*) { finishForFree(BUILDING_TYPE_CENTER, BUILD_STATE_UPLEVEL, [] { uploadGuideIndex(); }); }},
    {By::itself, 0,
     [](Node*) {
       // Nothing has to happen here: the step moves the index from 15 to 16, uploads it and shows
       // the next one itself.
       setGuideIndex(getGuideIndex() + 1);
       uploadGuideIndex();
       nextMainStep();
     }},
    // The chapter: its window lets the player claim a task and go to the next one
    {By::itself, 0, [](Node*) { mustUse(hudButton("taskCaphterBtn")); }},
    {By::itself, 1, [](Node*) {}},
    {By::itself, 2, [](Node*) {}},
    {By::itself, 0, [](Node*) { mustUse(hudButton("taskCaphterBtn"), [] { setGuideIndex(20); }); }},
    {By::question, 1,
     [](Node*) {
       // This step shows nothing of its own, so the wait mask that nextMainStep() has just put up
       // must be taken away again.
       closeGuide();
       removeWaitLayer();
     }},
    {By::itself, 2,
     [](Node* ok) {
       // The end is uploaded as soon as the step is shown, without waiting for the tap.
       mustUse(ok, finishMainGuide);
       uploadGuideIndex(guide_End);
     }},
};

const Step* mainStep() {
  // An index outside the table gives null, which nextMainStep() takes as the end of the guide.
  const int64_t index = getGuideIndex();
  return index >= 0 && index < std::ssize(mainGuide) ? &mainGuide[index] : nullptr;
}

}  // namespace

// ---------------------------------------------------------------- from step to step

void nextMainStep(Node* control) {
  if (!user().guideNeed || isMainGuideDone()) return;
  // Blocks taps until the step has something to show; guideView::open() removes the mask.
  showWaitMask();
  const Step* step = mainStep();
  step ? step->show(control) : finishMainGuide();
}

// Leaves guideNeed set, unlike endGuide(), so the guides after the main one can still run. A
// second call does nothing.
void finishMainGuide() {
  if (isMainGuideDone()) return;
  closeGuide();
  removeWaitLayer();
  user().guideIndex = guide_End;
  uploadGuideIndex();
}

void nextStepByOpt(bool job, Node* control) {
  if (!user().guideNeed) return;
  if (!isMainGuideDone()) {
    const By happened = job ? By::job : control ? By::question : By::window;
    const Step* step = mainStep();
    // Events that the present step doesn't wait for are ignored, so other windows and jobs can't
    // push the guide on.
    if (!step || step->by != happened) return;
    closeGuide();
    setGuideIndex(getGuideIndex() + 1);
    nextMainStep(control);
    if (job) uploadGuideIndex();
  } else {
    taskStepByOpt(job, control);
  }
}

void resumeGuide() {
  if (!user().guideNeed || getGuideIndex() == guide_End) return;
  if (isMainGuideDone()) return resumeTaskGuide();
  winMgr::removeAllWindows();  // each step begins in the city
  // The windows are gone, so a step inside one can't be repeated alone. A player who left at step
  // 4, with back 2, starts again at step 2, the build button.
  if (const Step* step = mainStep()) user().guideIndex -= step->back;
  nextMainStep();
}

void wonFirstBattle() {
  constexpr int64_t victory = 10;
  if (!runs()) return;
  guideView::showDialog(victory, [] {
    setGuideIndex(getGuideIndex() + 1);
    isMainGuideDone() ? nextTaskStep() : nextMainStep();
  });
  removeWaitLayer();
}

// Gives up for good: the end is stored, and with guideNeed off the later guides stay away too.
void endGuide() {
  setGuideIndex(guide_End);
  uploadGuideIndex();
  closeGuide();
  removeWaitLayer();
  user().guideNeed = false;
  showTip(engine().texts.get("tid90645"));
}

// ---------------------------------------------------------------- what lies over the screen

void pointAt(Node& control, bool forced) { guideView::showGuideView(control, forced); }

void closeGuide() {
  if (guideView* view = guideView::current()) view->close();
}

void showMiniGameSecondGuide(Node& button) {
  // The uid in the key gives each player on the same device the hint once.
  const std::string key = "mini_game_guide_second" + std::to_string(user().uid);
  // While another guide is up the key stays unset, so the hint gets another chance later.
  if (guideView::current() || !client().store.text(key).empty()) return;
  client().store.set(key, "1");
  client().store.flush();
  guideView& hint = guideView::showGuideView(button, false);
  hint.after(5, [&hint] { hint.close(); });
}

void showWaitMask() {
  constexpr std::string_view name = "waitLayer";
  constexpr double patience = 10;
  // Leaves one mask at a time and starts its ten seconds anew.
  removeWaitLayer();
  Node& layer = engine().scene().make<Node>();
  layer.setName(std::string(name));
  layer.setPins({.widthPart = 1, .heightPart = 1});
  layer.setTouchable(true);
  layer.setZ(me::Z_GUIDE + 10);

  // If no step has shown anything when the time is up, the guide ends rather than leaving the
  // screen blocked.
  const auto giveUp = [](double, bool) {
    removeWaitLayer();
    if (runs() && !guideView::current()) endGuide();
  };
  // Runs once, under the name of the layer, by which removeWaitLayer() stops it.
  engine().timers.every(patience, 1, giveUp, &engine().scene(), std::string(name));
}

void removeWaitLayer() {
  engine().timers.stopNamed("waitLayer");
  // Returns right after the removal, because the list being walked has just changed.
  for (auto& child : engine().scene().children())
    if (child->name() == "waitLayer") return child->remove();
}

}  // namespace guideHelper
