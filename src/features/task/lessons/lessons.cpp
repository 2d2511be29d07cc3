// What players are taught, lesson by lesson, a line for each step. The server keeps how far a player has
// come, so that a step's number never changes: new ones go to the end of a lesson.
#include "arch/arch.h"
#include "city/city.h"
#include "common/Client.h"
#include "common/Hand.h"
#include "common/notices/guideView.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "minigame/minigame.h"
#include "model/Ask.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "model/guide.h"
#include "model/records/buildings.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "model/records/tasks.h"
#include "model/state/buildings.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/march/MarchPlan.h"
#include "rules/tileButtons.h"
#include "task/lessons/words.h"
#include "troops/troops.h"
#include "world/world.h"

namespace guideHelper {
namespace {

// Told by the window alone, whatever the scene. The line battle's lesson waits for it, and
// isAtHome() refuses while it is open.
bool isOnCampaign() { return winMgr::getWindow("GameStage"); }
// The scene alone is not enough: with GameStage open over the city, a lesson that needs this goes
// to the waiting list, and beginWaiting() tries it again on each watch while no other lesson runs.
bool isAtHome() { return user().curSceneId == SCENE_CITY && !isOnCampaign(); }
// The guard lesson names no `go`, so the guide does nothing to bring this about. beginWaiting()
// starts the lesson once this is true and no window is open.
bool hasSoldiersAtHome() { return isAtHome() && hasSoldiers(); }
/// From a line battle the player comes by himself.
void goHome() {
  // comeBack() calls this after it has put the lesson on the waiting list. During a line battle
  // nothing is asked for here, and the lesson simply starts when isAtHome() turns true.
  if (!isOnCampaign()) host().ask(Ask::openCityLoading);
}

// ---- the line battle
void goOnCampaign() { sendCommand(build::MINI_GAME_STAGE_INIT()); }
/// The only way leads on.
void closeWayBack() {
  // The lesson runs this before its first step and again before steps 3, 4 and 7, which are the
  // indices it keeps, so that a player who signs in midway finds the ways closed too. A widget
  // that isn't found is skipped.
  for (const char* name : {"GameStage/btn_close", "GameStage/born_point_img/finger"})
    if (Node* found = Hand().find(name)) found->setVisible(false);
}

/// His reward lies open, and nothing before it.
bool hasWonStretch() {
  // It is the goal of step 3 of the line battle. pastReached() asks it on each watch, even while
  // an earlier step is shown: from step 0 it passes 1 and 2, which have no goal, finds 3 reached
  // and lands on 4, where the adviser speaks of the reward.
  return Hand().shows("GameStage/img_box_5/img_open") && Hand().whyNot("GameStage/img_box_5").empty();
}
/// What stops the player, if something does.
void hintAtGate() {
  // A step has room for one `first` only, so this one has to close the way back as well.
  closeWayBack();
  constexpr const char* gate = "GameStage/txt_tips2";
  // The step waits until guideView is gone, which would be true at once. watch() therefore looks
  // at the condition only after `first` has run, when a hint can be up. Without a visible text at
  // the gate no hint is given, and the step ends on the next watch.
  if (Hand().shows(gate)) hintAt(*Hand().find(gate));
}

// ---- the city
/// More than each farm has by itself.
bool hasFarmers() {
  // One such farm is enough. If there is one before the lesson starts, pastReached() goes straight
  // to the index behind its last step, and finish() still runs `ends`, so the lesson counts as
  // done.
  return std::ranges::any_of(buildingState().building, [](const auto& one) {
    const Value& def = one.second->getDef();
    // The comparison is strict because `infarmer` is there without the player's doing: where it is
    // 2, a farm with 2 workers doesn't count and one with 3 does.
    return def["type"].text() == BUILDING_TYPE_FOOD && one.second->worker > def["infarmer"].toInt();
  });
}

// ---- the world map
bool hasLand() { return user().lansize > 0; }
/// The hand leads nobody into a defeat.
bool canWinLand() {
  double own = 0;
  // Adds up number times `fight` over the soldier types: 100 soldiers of 2 and 50 of 3 make 350.
  for (const auto& [id, soldiers] : soldierState().soldierData)
    own += double(soldiers->num) * soldiers->getDef()["fight"].toNumber();
  const auto& lands = cfgStore()[CfgType::MAP_EVENT_DATA].items();
  // The first row of level 1 stands for all land of that level; later ones are not compared.
  const auto easy =
      std::ranges::find_if(lands, [](const Value& land) { return land["landlv"].toInt() == 1; });
  // An equal army is not enough, so the lesson goes on waiting. Without a row of level 1 there is
  // nothing to measure against, and the lesson may begin; that test has to come first, since
  // `easy` can't be read then.
  return easy == lands.end() || own > strengthOf(parsePairs((*easy)["npc"].text()));
}
/// Beside the city, where an army can win it.
void showFirstLand() {
  const Tile home = user().majorCityCrood;
  // The land must have no owner, and a `boss` of 0 or more rules it out, since canWinLand() has
  // weighed the army against the plain `npc` row only.
  const auto isFree = [](Tile tile) {
    const TileFacts facts = tileFacts(tile);
    return facts.point == POINT_LAND && facts.usable && facts.owner == OCC_STATE_NONE && facts.boss < 0;
  };
  // The order is the preference, and the first free tile ends the search. For a city at (600, 600)
  // it tries (601, 600), then (601, 599), and (599, 598) last.
  for (const Tile step : {Tile{1, 0}, {1, -1}, {0, 1}, {-1, 1}, {-2, 0}, {-2, -1}, {0, -2}, {-1, -2}})
    if (const Tile tile{home.x + step.x, home.y + step.y}; isFree(tile)) return showOnMap(tile);
  // None of the eight is free, so the cursor that the hand should point at next would mark no land
  // to win. endGuide() changes the guide index while `first` still runs; watch() compares the
  // index with its own step afterwards and shows nothing more.
  endGuide();
}
/// Who has strongholds knows what happens on his land.
void showOwnLand(bool hasEvent) {
  // Goes through the cells that the client holds at this moment and takes the first that fits, in
  // the order of the container, not the nearest. With a single entry in bastionData no cell fits
  // at all.
  for (const auto& [key, cell] : worldMapData().mapCellDatas)
    if (worldMapData().bastionData.empty() && cell->pointType == POINT_LAND && cell->ownerId == user().uid &&
        cell->hasEvent() == hasEvent)
      return showOnMap(cell->crood);
  // Without a chosen tile the following steps, from the cursor to the march, would have nothing to
  // act on, so the whole guide ends here, not just this lesson.
  endGuide();
}
// Wrapped because `first` takes no arguments. Both lessons go on to the same Button_Eexplore; what
// differs is the land chosen here.
void showEvent() { showOwnLand(true); }
void showDigSite() { showOwnLand(false); }

// It is the `first` of the steps that tap Button_Arch, so the choice is made before archLayer
// opens.
void chooseFirstBook() {
  constexpr int64_t menu = 1, book = 1171;  // where a server has it; else the first of the menu
  openBookNext(menu, book);
}

// either() takes the first slot in view, so the hand points at the lowest free number. With all
// four filled there is nothing to find: show() goes back at most twice to steps the player can
// follow, then gives up and ends the guide.
Target freeRuneSlot() {
  constexpr int most = 4;
  std::vector<Target> slots;
  // The string lives only until the end of this statement. That is enough, because Target copies
  // the path into its callback.
  for (int slot = 1; slot <= most; slot++)
    slots.push_back(("runeAltarView/equip_empty_" + std::to_string(slot)).c_str());
  return either(slots);
}

}  // namespace

// A step's index is the lesson's `first` plus its place in the list. lessonAt() also counts the
// index behind the last step as the lesson's own, for that is how its end is seen: the main guide
// has 22 steps and takes 0 to 22. The `first` of another lesson must lie beyond that, or
// lessonAt() would find whichever stands earlier in this list. Each step added takes one more
// number.
const std::vector<Lesson>& lessons() {
  using enum MsgType;
  // `keep` is uploaded when its step is entered, not when it is done, and may point further on:
  // the runes' okBtn, step 4, keeps 6, so a player who comes back skips closing a window he no
  // longer has. Goals work by looking ahead until one isn't reached. With three houses but one
  // farm, the main guide jumps from 0 to 5, as the goal of step 4 holds and that of step 9
  // doesn't. Step 5 is optional and passes after a second if there is no help button.
  static const std::vector<Lesson> all{
      // The main guide: a third house, a second farm, the town centre, then the first tasks
      {.first = 0,
       .steps =
           {
               say(1),
               say(2),
               tap("buildBtn", shown("buildShopView")),
               tap(offer(BUILDING_TYPE_HOUSE), shown("buildLevelUpLayer")),
               tap("buildLevelUpLayer/optBtn_lvup", heard(CITY_BUILDING_STRUCT))
                   .reaches(has(BUILDING_TYPE_HOUSE, 3)),
               tap(freeHelp(BUILDING_TYPE_HOUSE), heard(CITY_BUILDING_STRUCT_FINISH)).ifThere().keep(5),

               say(3).keep(6),
               tap("buildBtn", shown("buildShopView")),
               tap(offer(BUILDING_TYPE_FOOD), shown("buildLevelUpLayer")),
               tap("buildLevelUpLayer/optBtn_lvup", heard(CITY_BUILDING_STRUCT))
                   .reaches(has(BUILDING_TYPE_FOOD, 2)),
               tap(freeHelp(BUILDING_TYPE_FOOD), heard(CITY_BUILDING_STRUCT_FINISH)).ifThere().keep(10),

               tap(building(BUILDING_TYPE_CENTER), shown("buildingOptMenuLayer")).keep(11),
               tap("buildingOptMenuLayer/upgrade", shown("buildLevelUpLayer")),
               tap("buildLevelUpLayer/optBtn_lvup", heard(CITY_BUILDING_UPLEVEL))
                   .reaches(hasLevel(BUILDING_TYPE_CENTER, 2)),
               tap(freeHelp(BUILDING_TYPE_CENTER), heard(CITY_BUILDING_UPLEVEL_FINISH)).ifThere().keep(14),

               wait(shown("mainCity")),
               tap("taskCaphterBtn", shown("taskCaphterLayer")).keep(16),
               wait(shown("taskCaphterLayer/chapter_cell[0]")),
               tap("taskCaphterLayer/chapter_cell[0]/Button_Get").ifThere(),
               tap("taskCaphterBtn", shown("taskCaphterLayer")).keep(19),
               tap(either({"taskCaphterLayer/chapter_cell[1]/Button_Go", offer()}),
                   shown("buildLevelUpLayer"))
                   .ifThere(),
               tap("buildLevelUpLayer/optBtn_lvup").ifThere().keep(guide_End),
           }},

      // Workers are allotted
      {.first = guideAllot,
       .begins = opened(BTN_ID_ALLOT),
       .needs = isAtHome,
       .go = goHome,
       .steps =
           {
               say(6),
               tap("icon_farmer", shown("allotLayer")),
               tap(either(
                       {"allotLayer/allotItem_1/Button_AllotMax", "allotLayer/allotItem_1/Button_AllotMin"}))
                   .reaches(hasFarmers),
           },
       .ends = [] { client().settings.setAllotGuideDone(); }},

      // The first conquest
      {.first = guideConquest,
       .begins = opened(BTN_ID_BATTLE),
       .needs = canWinLand,
       .steps =
           {
               say(8).after(1.8),
               tap("battleBtn", shown("pWorldMap")),
               wait(gone("battleTipsLayer")).after(1).with(openBattleLesson),
               tap("pWorldMap/cursor", shown("mapOptMenuLayer/Button_Battle")).with(showFirstLand),
               tap("mapOptMenuLayer/Button_Battle", shown("expedLayer")),
               tap("expedLayer/Button_Battle").reaches(hasLand).keep(guide_End),
           }},

      // Reports of battles
      {.first = guideReport,
       .begins = opened(BTN_ID_REPORT),
       .steps =
           {
               say(10).after(1),
               tap(either({"mailBtn", "pWorldMap/mailBtn"}), shown("mailview")),
               tap("mailview/mailReportCell[0]", shown("mailFightInfor")).ifThere(),
               say(17).after(1).keep(guide_End),
               wait(gone("mailFightInfor")),
               tap("mailview/Button_cancel", gone("mailview")),
               tap("homeBtn", shown("mainCity")),
               say(21).after(2),
           }},

      // Events on the player's land
      {.first = guideExplore,
       .steps =
           {
               say(11),
               tap("battleBtn", shown("pWorldMap")),
               tap("pWorldMap/cursor", shown("mapOptMenuLayer/Button_Eexplore")).after(1).with(showEvent),
               tap("mapOptMenuLayer/Button_Eexplore", shown("expedLayer")),
               tap("expedLayer/Button_Battle"),
               tap("homeBtn", shown("mainCity")).after(1.5),
           }},

      // A relic book is put together and worn
      {.first = guideComArch,
       .begins = opened(BTN_ID_COM_ARCH),
       .steps =
           {
               say(14).after(1.8),
               tap(either({"Button_Arch", "pWorldMap/Button_Arch"}), shown("archLayer"))
                   .with(chooseFirstBook),
               say(13),
               tap("archLayer/Button_Altas", heard(BOOK_COMPOUND)).keep(guide_End),
               tap("archLayer/Button_carryabout", shown("overlordView")),
               tap(either({"EquipSelectView/panel_table/layout_item[0]/btn_operate",
                           "overlordView/node_hero/img_1"}),
                   tapped("btn_operate")),
               tap("overlordView/close"),
           }},

      // Digging for relics
      {.first = guideGoToArch,
       .begins = opened(BTN_ID_ARCH),
       .needs = isAtHome,
       .go = goHome,
       .steps =
           {
               say(12),
               tap("Button_Arch", shown("archLayer")).with(chooseFirstBook),
               tap(either({"ArchSearchPathView/layout_cell[0]/btn_go", "archLayer/pitch_group_bg[0]"}),
                   tapped("btn_go")),
               tap("battleBtn", shown("pWorldMap")).after(6),  // the way there may end with the link
               wait(gone("archTipsLayer")).after(1).with(openDigLesson).keep(guide_End),
               tap("pWorldMap/cursor", shown("mapOptMenuLayer/Button_Eexplore")).with(showDigSite),
               tap("mapOptMenuLayer/Button_Eexplore", shown("expedLayer")),
               tap("expedLayer/Button_Battle"),
           }},

      // Runes are drawn, then one is offered at the altar
      {.first = guideGoRelic,
       .steps =
           {
               say(18),
               tap(building(BUILDING_TYPE_ALTAR), shown("buildingOptMenuLayer")),
               tap("buildingOptMenuLayer/trait", shown("runeSearch/searchOneBtn")),
               tap("runeSearch/searchOneBtn", shown("runeSearchResult/okBtn")),
               tap("runeSearchResult/okBtn", gone("runeSearchResult")).keep(guideGoRelic + 6),
               tap("runeSearch/close", gone("runeSearch")),
               say(19),
               tap(building(BUILDING_TYPE_ALTAR), shown("buildingOptMenuLayer")),
               tap("buildingOptMenuLayer/altar", shown("runeAltarView")),
               tap(freeRuneSlot(), shown("runeSelectView")),
               tap("runeSelectView/btn_select", shown("runeGongfengDetail")),
               tap("runeGongfengDetail/okBtn", gone("runeGongfengDetail")).keep(guide_End),
               tap("runeAltarView/close"),
           }},

      // The line battle, before the main guide
      {.first = guideMiniGameFirst,
       .needs = isOnCampaign,
       .go = goOnCampaign,
       .steps =
           {
               say(22).with(closeWayBack),
               // Who comes back after his first victory goes on by himself.
               tap("GameStage/born_point_img", shown("GameStageInfo")).ifThere(),
               tap("GameStageInfo/btn_start", gone("GameStageInfo")).ifThere(),
               wait(told(News::stretchWon))
                   .with(closeWayBack)
                   .reaches(hasWonStretch)
                   .keep(guideMiniGameFirst + 3),
               say(23).with(closeWayBack).keep(guideMiniGameFirst + 4),
               tap("GameStage/img_box_5", shown("GameStageAward")),
               tap("GameStageAward/awardBtn").keep(guideMiniGameFirst + 7),
               wait(gone("guideView")).with(hintAtGate),
               say(24),
           },
       .ends = closeCampaign},

      // Trials of the heroes, and what they win
      {.first = guideExperience,
       .begins = built(BUILDING_TYPE_HALL),
       .needs = isAtHome,
       .isKept = false,
       .steps =
           {
               say(25),
               tap(building(BUILDING_TYPE_HALL), shown("buildingOptMenuLayer")),
               tap("buildingOptMenuLayer/challenge", shown("herolevel")),
               say(26).after(0.5),
               tap("herolevel/gotoBtn", shown("conquer")),
               tap("conquer/tile2", shown("conquerConfirm")),
               tap("conquerConfirm/gotoBtn"),
           }},
      {.first = guideExperienceWin,
       .begins = told(News::firstTrialWon),
       .isKept = false,
       .steps =
           {
               say(27),
               tap("conquer/close", gone("conquer")),
               tap("herolevel/close", gone("herolevel")),
               say(28),
               tap(building(BUILDING_TYPE_HALL), shown("buildingOptMenuLayer")),
               tap("buildingOptMenuLayer/hornor", shown("hornorLayer")),
               say(29).after(0.5),
           }},

      // The guards of the city
      {.first = guideGuard,
       .begins = built(BUILDING_TYPE_MONK),
       .needs = hasSoldiersAtHome,
       .isKept = false,
       .steps = {
           say(30),
           tap(building(BUILDING_TYPE_MONK), shown("buildingOptMenuLayer")),
           tap("buildingOptMenuLayer/soldiersguard", shown("defSoldierLayer")),
           tap("defSoldierLayer/Button_Setting", shown("defSoldierChoose")),
           tap("defSoldierChoose/Button_Battle", gone("defSoldierChoose")).with(chooseFewGuards),
           say(31),
           tap("defSoldierLayer/Button_Patrol", shown("defSoldierPatrol")),
           tap("defSoldierPatrol/patrolBtn", shown("MessageBox")),
           tap("MessageBox/btn_ok"),
       }}};
  // lessonAt() and step() hand out pointers into this vector, so it must stay as it was built on
  // the first call.
  return all;
}

}  // namespace guideHelper
