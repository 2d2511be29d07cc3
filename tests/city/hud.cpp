/*
 * Checks the city's HUD against the player's state and the server's messages: which buttons show,
 * where they stand, what their labels say and which window a tap leads to. Most tests enter
 * through enterGrownCity, which lays a town centre of a chosen level and opens a set of functions;
 * a later TASK_BUTTON_STATUS replaces that set. From there a test sends messages or changes the
 * state directly, lets time pass where a countdown matters, and reads nodes by name. The last test
 * puts nearly everything on the screen at once and compares the buttons' rectangles on three
 * screen heights.
 */
#include <filesystem>
#include <fstream>

#include "city/mapLayer.h"
#include "common/winMgr.h"
#include "engine/ui/Bar.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/records/alliance.h"
#include "model/records/rallies.h"
#include "model/state/alliance.h"
#include "model/state/heroes.h"
#include "model/state/payments.h"
#include "model/state/rallies.h"
#include "practice/Listener.h"
#include "tests/city/CityStage.h"
#include "tests/journey.h"
#include "world/world.h"

namespace {

// Adds to CityTest a city far enough along for its HUD to be filled, and short ways to ask what is
// shown and where.
class Hud : public CityTest {
 protected:
  void rows(std::string_view kind, std::string_view json) { stage.rows(kind, json); }
  /// All functions are open, and the town centre has that level.
  void enterGrownCity(int level = 12, std::string_view role = "{}") {
    // The table row must be laid and loaded before the city is entered, because the building sent
    // there refers to it by defId 1. Era 2 is what the HUD calls the castle age.
    rows("building", R"([{"id": 1, "type": "center", "era": 2, "level": )" + std::to_string(level) + "}]");
    cfgStore().load(CfgType::BUILDING);
    enterCity(R"([{"index": 4001, "defId": 1}])", role);
    receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": [2, 3, 4, 9, 10, 12, 14, 17, 18, 22]})");
  }
  /// Without those that were hidden.
  std::vector<std::string> shownOf(const std::vector<std::string>& names) {
    // Keeps the order of the names handed in, so a result can be compared with a plain list.
    std::vector<std::string> shown;
    for (const std::string& name : names)
      if (stage.shows(name)) shown.push_back(name);
    return shown;
  }
  // The position is relative to the parent, so comparing two places makes sense within one
  // coordinate system. The name must exist, as the result of find is used unchecked.
  Vec2 placeOf(std::string_view name) { return stage.find(name)->position(); }
};
using Names = std::vector<std::string>;

TEST_F(Hud, eachButtonOpensItsWindow) {
  enterGrownCity();
  receive(MsgType::ACTIVITY_BUTTON_SHOW, R"({"list": [{"id": 77, "countdown": 60}]})");
  stage.wait(1);
  constexpr std::pair<const char*, const char*> doors[] = {
      {"uname", "overlordView"},       {"userInfoBtn", "overlordView"},  {"Image_vip_g", "vipView"},
      {"btn_buff_1", "roleBuffLayer"}, {"icon_farmer", "allotLayer"},    {"allotBtn_stone", "recourceView"},
      {"buildBtn", "buildShopView"},   {"bagBtn", "backpackView"},       {"mailBtn", "mailview"},
      {"taskBtn", "TaskView"},         {"guildBtn", "allianceJoinView"}, {"Button_weChat", "weChatView"}};
  for (auto [button, window] : doors) {
    sent.clear();
    stage.tap(button);
    // Each request is answered with its own contents, for those windows that open only after an
    // answer. The loop runs over a copy because receiving can itself add to sent, which would
    // upset a loop over the original.
    for (const Message& asked : std::vector(sent)) receive(asked.t, toJson(asked.c));
    EXPECT_TRUE(winMgr::getWindow(window)) << button;
    winMgr::removeAllWindows();
  }
  stage.tap("rechargeBtn");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_INIT_VIEW), "{}");  // to what gems cost, past other offers
}

TEST_F(Hud, aTapTooManyOnACrossOpensNothingBehindIt) {
  enterGrownCity();
  winMgr::addWindow(std::make_unique<Node>(), "anyWindow");
  stage.wait(0.1);
  winMgr::removeAllWindows();
  // This tap falls right after the closing, when it may still be meant for the window's cross, and
  // has to be ignored. After another 0.6 seconds the same tap counts.
  stage.tap("allotBtn_gem");
  EXPECT_FALSE(winMgr::isAnyOpen());
  stage.wait(0.6);
  stage.tap("allotBtn_gem");
  EXPECT_TRUE(winMgr::isAnyOpen());
}

TEST_F(Hud, someAskTheServerFirstAndRestUntilItAnswers) {
  enterGrownCity();
  receive(MsgType::ACTIVITY_BUTTON_SHOW,
          R"({"list": [{"id": 54, "countdown": 60}, {"id": 65, "countdown": 60}, {"id": 77, "countdown": 60},
    {"id": 90, "countdown": 60}], "acts": [{"id": 1}]})");
  stage.wait(1);
  // One row per button: what a tap asks, which window the answer opens, and the answer itself, an
  // empty object unless the window needs more.
  struct Asker {
    const char* button;
    MsgType command;
    const char *window, *answer = "{}";
  };
  constexpr Asker askers[] = {
      {"act_btn_king", MsgType::ACTIVITY_INIT_VIEW, "KingRoadActivityView", R"({"activityId": 77})"},
      {"act_btn_maze", MsgType::MSG_MAZE_INIT, "mazeTreasureLayer"},
      {"promotionBtn", MsgType::ACTIVITY_LIST, "promotionView"},
      {"act_btn_firstpay", MsgType::ACTIVITY_LIST, "promotionView"},
      {"act_btn_54", MsgType::ACTIVITY_LIST, "promotionView"},
      {"act_btn_65", MsgType::PVP_INFO, "PvpMainView"},
      {"allotBtn_land", MsgType::ROLE_MAP_LAND_INFO, "landInfoView"},
      {"Button_Troop", MsgType::CITY_ARMY_INFO, "armyView"},
      {"Image_army", MsgType::CITY_ARMY_INFO, "armyView"},
      {"Button_Arch", MsgType::BOOK_INIT, "archLayer"},
      {"serverTaskBtn", MsgType::WORLD_TASK_NAME_LIST, "serverTaskLayer"}};
  for (auto [button, command, window, answer] : askers) {
    stage.tap(button);
    EXPECT_TRUE(hasSent(command)) << button;
    // Before the answer the window must not be there, or it would show data that have not arrived.
    EXPECT_FALSE(winMgr::getWindow(window)) << button;
    // Three of the buttons ask for ACTIVITY_LIST and two for CITY_ARMY_INFO; a request left over
    // from one round would pass for that of the next.
    sent.clear();
    receive(command, answer);
    EXPECT_TRUE(winMgr::getWindow(window)) << button;
    winMgr::removeAllWindows();
  }
}

TEST_F(Hud, thoseWhoRestInTheCityLeadToTheirLists) {
  // At level 5 the soldiers do not lead to the army yet, at level 6 they do. The second area opens
  // its window at both levels without asking first.
  for (auto [level, open] : {std::pair{5, false}, {6, true}}) {
    enterGrownCity(level);
    const auto tapOn = [this](const char* area) {
      // The areas lie on the map, which can be scrolled, so each is brought into view before it is
      // tapped.
      city().maplayer().centerOnNode(*stage.find(area));
      stage.tap(area);
    };
    tapOn("soldierInfoBtn4");
    EXPECT_EQ(hasSent(MsgType::CITY_ARMY_INFO), open);
    receive(MsgType::CITY_ARMY_INFO);
    winMgr::removeAllWindows();
    tapOn("soldierInfoBtn5");
    EXPECT_TRUE(winMgr::getWindow("allotLayer"));
  }
}

TEST_F(Hud, runesHaveAMenuThatTheNextTouchCloses) {
  enterGrownCity();
  stage.tap("relicBtn");
  stage.tap("Button_relic_search");
  receive(MsgType::RUNE_SEARCH_LEFT_LIST);
  EXPECT_TRUE(winMgr::getWindow("runeSearch"));
  winMgr::removeAllWindows();
  // A tap on another button counts as the next touch: it closes the rune menu although it was not
  // aimed at it.
  stage.tap("Image_army");
  EXPECT_FALSE(stage.shows("panel_relic_second_btn"));
}

TEST_F(Hud, rankingsAreRefusedToSmallCities) {
  // A town centre of level 9 is still too low, so the tap must not even send the request.
  enterGrownCity(9);
  stage.tap("rank_Btn");
  EXPECT_FALSE(hasSent(MsgType::WORLD_RANK_LIST));
}

TEST_F(Hud, someButtonsWaitForTheTownCentre) {
  // The limit lies between the two: hidden at level 3, shown at level 4.
  for (const int level : {3, 4}) {
    enterGrownCity(level, R"({"closeMiniGame": true})");
    EXPECT_EQ(stage.shows("btn_mini_game"), level == 4);
  }
}

TEST_F(Hud, theWayToTheWorldOpensWithItsFunction) {
  enterCity();
  EXPECT_FALSE(stage.shows("battleBtn"));
  receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": [3]})");
  beAway();
  // Without a link to the cross server, the way to the world begins with a request for admission.
  crossConn().close();
  stage.tap("battleBtn");
  EXPECT_TRUE(hasSent(MsgType::ACTIVITY_CROSS_APPLY_AUTH));

  sent.clear();
  Listener silent{{}};
  // Once a connection has been started, another tap must not apply a second time.
  crossConn().connect("ws://127.0.0.1:" + std::to_string(silent.port()) + "/");
  stage.tap("battleBtn");
  EXPECT_FALSE(hasSent(MsgType::ACTIVITY_CROSS_APPLY_AUTH));
  // Closed while the listener still exists, so that the link does not outlive its other end.
  crossConn().close();
}

TEST_F(Hud, valuesFollowThePlayersState) {
  enterGrownCity(12, R"({"name": "Maren", "level": 7, "gold": 15300, "food": 900, "vipLevel": 3, "vipTime": 0,
    "paygem": 1234567, "x": 12, "y": 40, "fightPower": 48200, "farmer": 0})");
  // Stocks are shortened, 15300 to 15.3k, while gems and fight power are written out with commas;
  // 900 is short enough to stay as it is.
  const std::pair<const char*, const char*> texts[] = {
      {"uname", "Maren"}, {"ulevel", "7"},         {"gold", "15.3k"},
      {"food", "900"},    {"paygem", "1,234,567"}, {"grade", "48,200"},
      {"vip", "3"},       {"coord", "(12,40)"},    {"age_times", "Castle age"}};
  for (auto [label, text] : texts) EXPECT_EQ(stage.text(label), text) << label;
  // With no time left the VIP sign is grey and has no mark. The update further down gives it time,
  // and the two change places.
  EXPECT_TRUE(stage.shows("vipgray_bg"));
  EXPECT_FALSE(stage.shows("redpoint_vip"));
  receive(MsgType::ROLE_VIP_UPDATE, R"({"vipTime": 5000, "vipLevel": 3})");
  EXPECT_FALSE(stage.shows("vipgray_bg"));
  EXPECT_TRUE(stage.shows("redpoint_vip"));
}

TEST_F(Hud, signsGoWithTheirTimeThoughTheServerSaysNothing) {
  enterGrownCity(12, R"({"vipTime": 5000, "mergeCountdown": 5})");
  receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": [11]})");
  receive(MsgType::ELEVEN_SHOP_CD, R"({"list": [{"id": 18, "time": 5000}]})");
  const Names signs{"redpoint_vip", "icon_mergeCountdown", "elevenBtn"};
  EXPECT_EQ(shownOf(signs), signs);
  // Six seconds outlast all three signs; the 5000 given for VIP and shop are milliseconds. No
  // message comes in between, so the HUD has to notice the end by itself.
  stage.wait(6);
  EXPECT_EQ(shownOf(signs), Names{});
  EXPECT_TRUE(stage.shows("vipgray_bg"));
}

/// What a countdown does at its end happens, though the HUD is filled anew in that very frame.
TEST_F(Hud, theEndOfTheProtectionIsNeverMissed) {
  enterGrownCity();
  receive(MsgType::ROLE_PROTECTED, R"({"time": 5, "ptype": 1})");
  EXPECT_TRUE(stage.shows("icon_protected"));
  // The clock jumps to the end of the five seconds, and the gold update refills the HUD before the
  // next frames run. If refilling simply replaced the expired countdown, the request for what
  // follows would be lost.
  stage.engine.clock.wind(5);
  receive(MsgType::ROLE_GOLD_UPDATE, R"({"value": 7})");
  stage.wait(0.1);
  EXPECT_TRUE(hasSent(MsgType::ROLE_PROTECTED_INFO));
}

TEST_F(Hud, isRightAsTheCityComesBack) {
  enterGrownCity();
  openWorldMap();
  hideCity();
  receive(MsgType::ROLE_GOLD_UPDATE, R"({"value": 15300})");
  receive(MsgType::MSG_CITY_FIRE, R"({"show": true})");
  // While hidden the label keeps its old text. The new value is written when the city comes back,
  // which the check after showCity confirms. The path holds both checks to the city's own label.
  EXPECT_NE(stage.text("mainCity/gold"), "15.3k") << "nobody sees it";
  hideWorldMap();
  showCity();
  stage.wait(0.1);
  EXPECT_EQ(stage.text("mainCity/gold"), "15.3k");
}

TEST_F(Hud, columnsFillUpInOrder) {
  enterGrownCity();
  change(user()).bindingReward = true;  // no account to bind
  change(paymentState()).hongBao_openState = 1;
  // Eleven places in all: seven are taken by fixed buttons, the red packets being the seventh.
  // Offers follow from place 8, so 52 to 55 fill 8 to 11, and the later ones in the list find no
  // room and stay hidden.
  receive(MsgType::ACTIVITY_BUTTON_SHOW,
          R"({"list": [{"id": 52}, {"id": 53}, {"id": 54}, {"id": 55}, {"id": 56},
    {"id": 57}, {"id": 18}, {"id": 58}]})");
  EXPECT_EQ(placeOf("payBtn"), placeOf("Node_actBtn_1"));
  EXPECT_EQ(placeOf("serverTaskBtn"), placeOf("Node_actBtn_6"));
  EXPECT_EQ(placeOf("hongbao_btn"), placeOf("Node_actBtn_7"));
  EXPECT_EQ(placeOf("act_btn_55"), placeOf("Node_actBtn_11"));
  EXPECT_EQ(shownOf({"act_btn_52", "act_btn_55", "act_btn_56", "act_btn_58"}),
            (Names{"act_btn_52", "act_btn_55"}));

  // With the others gone, 58 moves up to the first place for offers, number 8. Places follow the
  // order in the list and do not belong to an id.
  receive(MsgType::ACTIVITY_BUTTON_SHOW, R"({"list": [{"id": 58}]})");
  EXPECT_EQ(placeOf("act_btn_58"), placeOf("Node_actBtn_8"));
  EXPECT_FALSE(stage.shows("act_btn_52"));
}

TEST_F(Hud, rowsCloseTheirGaps) {
  enterGrownCity();
  // This shorter list replaces the one from enterGrownCity. The buttons that remain move together
  // at steps of 119 to the left of mailBtn, so no hole is left where a closed one stood.
  receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": [2, 3, 14]})");
  EXPECT_EQ(placeOf("guildBtn").x, placeOf("mailBtn").x - 119);
  EXPECT_EQ(placeOf("relicBtn").x, placeOf("mailBtn").x - 2 * 119);
  EXPECT_FALSE(stage.shows("Button_Arch"));

  receive(MsgType::MSG_TIME_GIFT_BTN_PUSH, R"({"push": 2500, "readable": true})");
  stage.wait(1);
  EXPECT_EQ(placeOf("btn_limitTimeGift"), placeOf("act_btn_firstpay"));
  // 2500 ms less the second just waited leave 1.5 seconds, which the label gives as 1.
  EXPECT_EQ(stage.text("text_limitTimeGift_time"), "0:00:01");
  stage.tap("btn_limitTimeGift");
  // The player asked for the gifts, but an empty list has nothing to show, so the window stays
  // away.
  receive(MsgType::MSG_TIME_GIFT_LIST_UPDATE, R"({"list": []})");
  EXPECT_FALSE(winMgr::getWindow("limitTimeGiftView"));
  stage.wait(2);
  EXPECT_FALSE(stage.shows("btn_limitTimeGift"));
}

TEST_F(Hud, aWindowThatHasClosedStaysClosed) {
  enterGrownCity();
  stage.tap("Image_army");
  receive(MsgType::CITY_ARMY_INFO);
  stage.mendLink();  // an open window asks anew
  EXPECT_TRUE(hasSent(MsgType::CITY_ARMY_INFO));
  winMgr::removeAllWindows();
  // This is the answer to a request made while the window was open. Coming after the closing, it
  // must not open the window again.
  receive(MsgType::CITY_ARMY_INFO);
  EXPECT_FALSE(winMgr::getWindow("armyView"));
  // A list with a gift in it does not open the window either, since no tap has asked for it.
  receive(MsgType::MSG_TIME_GIFT_LIST_UPDATE, R"({"list": [{"id": 1}]})");
  EXPECT_FALSE(winMgr::getWindow("limitTimeGiftView"));
}

TEST_F(Hud, aSecondStackCountsForItself) {
  enterGrownCity();
  receive(MsgType::ROLE_BACKPACK_ITEM,
          R"({"list": [{"uid": 1, "defId": 2001, "count": 99}, {"uid": 2, "defId": 2001, "count": 99}]})");
  // The gain is found within the stack of the same uid: 104 - 99 = 5. Set against both stacks
  // together, 198, the new count would look like a loss.
  receive(MsgType::ROLE_BACKPACK_ITEM_ADD,
          R"({"processValue": 83, "iteminfo": {"uid": 1, "defId": 2001, "count": 104}})");
  EXPECT_TRUE(stage.text("tip").ends_with("5")) << stage.text("tip");
}

TEST_F(Hud, materialsAreToldThoughTheyHaveABagOfTheirOwn) {
  rows("etc", R"([{"id": 2001, "name": "Ember", "useType": 124}])");
  enterGrownCity();
  // No stack with this uid was known before, so the whole count of 7 is the gain.
  receive(MsgType::ROLE_BACKPACK_ITEM_ADD,
          R"({"processValue": 83, "iteminfo": {"uid": 1, "defId": 2001, "count": 7}})");
  EXPECT_TRUE(stage.text("tip").ends_with("7")) << stage.text("tip");
}

TEST_F(Hud, theFirstHeroSkillLeadsToItsButton) {
  enterGrownCity();
  // The bag is opened first to show that the news closes whatever window covers the button it
  // leads to.
  stage.tap("bagBtn");
  receive(MsgType::WORLD_FORT_HERO_OPEN_SKILL, R"({"hss": 1})");
  EXPECT_FALSE(winMgr::getWindow("backpackView"));
  EXPECT_TRUE(stage.shows("Button_heroSkill"));
  EXPECT_TRUE(stage.shows("guideView"));
}

TEST_F(Hud, marksDrawThePlayerToWhatIsNew) {
  enterGrownCity();
  EXPECT_EQ(shownOf({"mail_red_hint", "guildBtn_hint", "wechat_redpoint", "Button_warning", "task_hint_bg"}),
            Names());
  receive(MsgType::ROLE_MAIL_NEW, R"({"list": [[1, 1]]})");
  EXPECT_TRUE(stage.shows("mail_red_hint"));
  // Opening the mailbox is enough to clear the mark; no letter has to be read.
  stage.tap("mailBtn");
  winMgr::removeAllWindows();
  EXPECT_FALSE(stage.shows("mail_red_hint"));

  // A rally and what barbarians have left call only members; an invitation only those without an alliance.
  change(allianceState()).allianceConvergeHint.attack = 1;
  // The player has no alliance yet, so neither the rally nor the barbarians' reward may light the
  // mark.
  receive(MsgType::WORLD_TEAM_CREATE);
  receive(MsgType::MSG_RED_POINT_UPDATE, R"({"barbarian_boss_reward": 1})");
  EXPECT_FALSE(stage.shows("guildBtn_hint"));
  // An update without the reward's field puts that reason out, so the invitation alone accounts
  // for the mark that follows.
  receive(MsgType::MSG_RED_POINT_UPDATE);
  receive(MsgType::FAMILY_REQUEST_LIST, R"({"type": 0, "list": [{"uid": 5}]})");
  EXPECT_TRUE(stage.shows("guildBtn_hint"));
  // Joining turns the rules round: the rally now counts, and the invitation that is still listed
  // no longer does.
  change(allianceState()).familyUid = 5;
  receive(MsgType::WORLD_TEAM_CREATE);
  EXPECT_TRUE(stage.shows("guildBtn_hint"));
  // The designated initialiser sets the other hints back to their defaults, leaving the attack as
  // the one that the next message takes away.
  change(allianceState()).allianceConvergeHint = {.attack = 1};
  receive(MsgType::ALLIANCE_CONVERGE_RENIVE_HINT, R"({"atc": 1})");
  EXPECT_FALSE(stage.shows("guildBtn_hint"));
}

TEST_F(Hud, theChapterLeadsOn) {
  rows("caphter_task",
       R"([{"id": 1, "gole": "Build a farm"}, {"id": 2, "gole": "A goal that is much too long for it"}])");
  rows("caphter_title", R"([{"id": 4, "centerLevel": 12}])");
  rows("task_list", R"([{"id": 900, "type": 1, "gole": "<txt0014,F8EEDD>Hold & keep&"}])");
  enterGrownCity();
  const auto label = [this] { return stage.text("Text_taskCaphter_process"); };
  receive(MsgType::TASK_CAPHTER_TITLE, R"({"id": 3, "status": 1, "nextId": 4})");
  receive(MsgType::TASK_CAPHTER_DATA, R"({"list": [{"id": 1, "status": 1, "value": 2, "maxValue": 3},
    {"id": 2, "status": 1, "value": 0, "maxValue": 3}]})");
  // While no task is finished, the label shows the first open one with its progress.
  EXPECT_EQ(label(), "Build a farm [2/3]");
  EXPECT_FALSE(stage.shows("Image_caphter_complete"));

  receive(MsgType::TASK_CAPHTER_DATA_UPDATA,
          R"({"list": [{"id": 2, "status": 2, "value": 3, "maxValue": 3}]})");
  // A finished task goes before an open one although it stands later in the list. Its text is cut
  // after 25 characters, and no progress is added.
  EXPECT_EQ(label(), "A goal that is much too l...");
  EXPECT_EQ(stage.text("caphter_Hint_num"), "1");
  stage.tap("Image_TaskCaphter_process");
  EXPECT_TRUE(hasSent(MsgType::TASK_CAPHTER_GET_TASK));
  receive(MsgType::TASK_CAPHTER_GET_TASK);

  receive(MsgType::TASK_CAPHTER_TITLE, R"({"id": 3, "status": 3, "nextId": 4})");
  // The chapter is done, and the level comes from the row of the next one: nextId 4 names the
  // title whose centerLevel is 12. A tap then leads to the town centre's menu.
  EXPECT_EQ(label(), "Next at town centre 12");
  stage.wait(1);
  stage.tap("Image_TaskCaphter_process");
  stage.wait(1);
  EXPECT_TRUE(stage.shows("buildingOptMenuLayer"));
  winMgr::removeAllWindows();

  // After the last one single tasks take the place.
  const Vec2 place = placeOf("Image_taskCaphter_bg");
  receive(MsgType::TASK_LIST, R"({"list": [{"id": 1, "defId": 900, "progress": 3}]})");
  // A single task is waiting to be claimed, yet it stays out of sight as long as a chapter may
  // follow.
  EXPECT_FALSE(stage.shows("commend"));
  // A nextId of 0 means that no chapter follows. The chapter's panel goes and the task button
  // moves to exactly where it was.
  receive(MsgType::TASK_CAPHTER_TITLE, R"({"id": 4, "status": 3, "nextId": 0})");
  EXPECT_FALSE(stage.shows("Image_taskCaphter_bg"));
  EXPECT_EQ(placeOf("taskBtn"), place);
  // The tag in angle brackets and both ampersands are dropped, while the blanks around the first
  // ampersand stay; hence the two blanks in a row.
  EXPECT_EQ(stage.text("taskTitle"), "Hold  keep");
  stage.tap("commend");
  EXPECT_TRUE(hasSent(MsgType::TASK_COMPLETE));
  receive(MsgType::TASK_DELETE, R"({"list": [1]})");
  EXPECT_FALSE(stage.shows("commend"));
  EXPECT_FALSE(stage.shows("task_hint_bg"));
}

TEST_F(Hud, theAdvisedTaskStaysUntilItIsClaimed) {
  rows("task_list", R"([{"id": 901, "type": 1, "gole": "A"}, {"id": 902, "type": 1, "gole": "B"},
    {"id": 903, "type": 1, "gole": "C"}])");
  enterGrownCity();
  receive(MsgType::TASK_CAPHTER_TITLE, R"({"id": 4, "status": 3, "nextId": 0})");
  receive(MsgType::TASK_LIST, R"({"list": [{"id": 901, "defId": 901, "progress": 3},
    {"id": 902, "defId": 902, "progress": 3}, {"id": 903, "defId": 903, "progress": 3}]})");
  // A set keeps equal titles once, so its size tells how many different tasks were advised. All
  // three are finished and equally fit to be shown; each gold update refills the HUD, and a choice
  // made anew each time would let the set grow.
  std::set<std::string> advised;
  for (int gold = 1; gold <= 20; ++gold) {
    receive(MsgType::ROLE_GOLD_UPDATE, "{\"value\": " + std::to_string(gold) + "}");
    advised.insert(stage.text("taskTitle"));
  }
  EXPECT_EQ(advised.size(), 1);
}

TEST_F(Hud, oneButtonForEachKindOfBuff) {
  rows("city_buff",
       R"([{"id": 1, "type": 1}, {"id": 2, "type": 1}, {"id": 3, "type": 2}, {"id": 4, "type": 3},
    {"id": 5, "type": 4}, {"id": 6, "type": 6}])");
  enterGrownCity();
  const Names buttons{"btn_buff_1", "btn_buff_2", "btn_buff_3"};
  // The first button is there even when no buff is running, as the way into the buff window.
  EXPECT_EQ(shownOf(buttons), Names{"btn_buff_1"});
  // Buffs 1 and 2 are both of type 1 and share a button, 3 is of type 2 and gets the second, and
  // type 6 gets none. After three seconds buff 3, with its 2000 ms, is over and its button goes.
  receive(MsgType::ROLE_BUFF_UPDATE, R"({"list": [{"id": 1, "countDown": 9000}, {"id": 2, "countDown": 9000},
    {"id": 3, "countDown": 2000}, {"id": 6, "countDown": 9000}]})");
  EXPECT_EQ(shownOf(buttons), (Names{"btn_buff_1", "btn_buff_2"}));
  stage.wait(3);
  EXPECT_EQ(shownOf(buttons), Names{"btn_buff_1"});
  receive(MsgType::ROLE_BUFF_UPDATE,
          R"({"list": [{"id": 1, "countDown": 9000}, {"id": 3, "countDown": 9000},
    {"id": 4, "countDown": 9000}, {"id": 5, "countDown": 9000}]})");
  // Four types are running but there are three buttons, so the last one carries a sign that there
  // are more.
  EXPECT_EQ(shownOf(buttons), buttons);
  EXPECT_TRUE(stage.shows("btn_buff_3/img_more"));
}

TEST_F(Hud, fullStoresShowTipsSideBySide) {
  enterGrownCity();
  // The store called lumber belongs to the tip called wood. Food is not full, so wood takes the
  // first place at 0 and stone the next at 50, without a gap.
  change(user()).resource_full_building = {"lumber", "stone"};
  receive(MsgType::MSG_CITY_RESOURCE_CAPACITY_MAX);
  EXPECT_EQ(shownOf({"btn_tip_food", "btn_tip_wood", "btn_tip_stone"}),
            (Names{"btn_tip_wood", "btn_tip_stone"}));
  EXPECT_EQ(placeOf("btn_tip_wood").x, 0);
  EXPECT_EQ(placeOf("btn_tip_stone").x, 50);
}

TEST_F(Hud, redPacketsRainUntilTheyAreOver) {
  enterGrownCity();
  openWorldMap();  // its HUD has a place for them, too
  hideWorldMap();
  showCity();
  receive(MsgType::REDBAO_OPEN, R"({"id": 4, "name": "Tovar", "union": "OAK"})");
  EXPECT_TRUE(stage.shows("Panel_HongBao"));
  EXPECT_TRUE(stage.shows("hongbao_btn"));
  // The closing message carries just the gems; name and alliance were kept from the opening. The
  // button goes at once, while the panel stays to show the result and is gone six seconds later.
  receive(MsgType::REDBAO_CLODE, R"({"gem": 60})");
  EXPECT_EQ(stage.text("Text_hongBao_name"), "[OAK] Tovar");
  EXPECT_EQ(stage.text("Text_Hongbao_Zhuanshi"), "60");
  EXPECT_FALSE(stage.shows("hongbao_btn"));
  stage.wait(6);
  EXPECT_FALSE(stage.shows("Panel_HongBao"));
}

TEST_F(Hud, redPacketsWhoseEndWasLostWithTheLinkFallNoMore) {
  enterGrownCity();
  receive(MsgType::REDBAO_OPEN, R"({"id": 4, "name": "Tovar", "union": "OAK"})");
  // Signing in again stands for a broken link. The closing message will not come any more, so the
  // sign-in itself must end the rain.
  receive(MsgType::AUTH_SIGN_RELOGIN, R"({"v": 0})");
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("Panel_HongBao"));
  EXPECT_FALSE(stage.shows("hongbao_btn"));
}

TEST_F(Hud, tellsOfHomeOnceTheLordIsBack) {
  enterGrownCity(12, R"({"x": 12, "y": 40, "lansize": 20})");
  beAway();
  receive(MsgType::MSG_CROSS_PLAYER_INIT_RE);
  // Abroad the label follows the place given by the cross server. The home coordinates must be
  // kept meanwhile, since the exit message brings none and (12,40) has to appear again.
  receive(MsgType::MSG_CROSS_PLAYER_ENTRY, R"({"x": 50, "y": 41, "lansize": 0})");
  EXPECT_EQ(stage.text("coord"), "(50,41)");
  receive(MsgType::CROSS_SEVER_ONEXIT);
  EXPECT_EQ(stage.text("coord"), "(12,40)");
}

TEST_F(Hud, tellsWhereTheCityHasMovedTo) {
  enterGrownCity(12, R"({"x": 12, "y": 40})");
  // The label follows this message alone; the player's other data are not sent again.
  receive(MsgType::ROLE_ORIGIN_UPDATE, R"({"x": 18, "y": 43})");
  EXPECT_EQ(stage.text("coord"), "(18,43)");
}

/// On long phones, ordinary ones and tablets: with all that can be shown at once, every button can be hit and
/// none lies on another.
TEST_F(Hud, nothingOverlaps) {
  for (const double height : {590.0, 720.0, 960.0}) {
    stage.engine.resize({1280, height});
    enterGrownCity();
    // From here on, state, messages and visibility are set so that as much as possible shows at
    // once, including signs that would seldom meet in play.
    change(paymentState()).hongBao_openState = 1;
    receive(MsgType::CROSS_SEVER_STATUS, R"({"st": 1})");
    change(heroState()).heroSkillStatus = true;
    change(user()).resource_full_building = {"food", "lumber", "stone"};
    change(rallyState()).warningList.push_back(std::make_shared<warningData>());
    change(*allianceState().familyCityMoveData).countdown = Deadline(9e6);
    receive(MsgType::MSG_GIFT_BTN_PUSH, R"({"push": 9000000})");
    receive(MsgType::MSG_TIME_GIFT_BTN_PUSH, R"({"push": 9000000})");
    receive(MsgType::ACTIVITY_BUTTON_SHOW,
            R"({"list": [{"id": 52}, {"id": 53}, {"id": 54}, {"id": 55}, {"id": 56},
      {"id": 77, "countdown": 9999}, {"id": 90, "countdown": 9999}, {"id": 101, "countdown": 9999}], "acts": [{"id": 1}]})");
    receive(MsgType::TASK_CAPHTER_TITLE, R"({"id": 3, "status": 1, "nextId": 4})");
    for (const char* name :
         {"icon_protected", "icon_mergeCountdown", "elevenBtn", "unlockPrompt", "btn_buff_2", "btn_buff_3"})
      stage.find(name)->setVisible(true);
    client().notices.openBar(true);
    stage.wait(1.1);

    std::vector<std::pair<std::string, Rect>> buttons;
    // A std::function, because the lambda has to call itself by name to walk down the tree. An
    // invisible node or a template ends the walk there, together with all that lies below it.
    const std::function<void(const Node&)> collect = [&](const Node& node) {
      if (!node.visible() || node.isTemplate()) return;
      // What has no name only keeps taps from the city below.
      if (node.touchable() && !node.name().empty() && node.name() != "mainCity") {
        // Both corners are converted to screen coordinates, so that buttons from different
        // parents, scaled or moved, can be compared with each other.
        const Vec2 low = node.toScreen({}), high = node.toScreen({node.size().width, node.size().height});
        buttons.emplace_back(node.name(), Rect(low.x, low.y, high.x - low.x, high.y - low.y));
        return;  // what lies in it belongs to it
      }
      for (const auto& child : node.children()) collect(*child);
    };
    for (const char* part : {"ui_bar", "btnPanel", "buildBtn", "battleBtn", "icon_farmer"})
      collect(*stage.find(part));
    // Guards the checks below: if the walk found few buttons or none, they would pass without
    // proving anything.
    EXPECT_GT(buttons.size(), 45u);
    for (auto a = buttons.begin(); a != buttons.end(); a++) {
      EXPECT_TRUE(a->second.x >= 0 && a->second.y >= 0 && a->second.right() <= 1280 &&
                  a->second.top() <= height)
          << a->first << " at " << height;
      // b stops before a, so each pair is compared once and no button with itself; 46 buttons make
      // 46 * 45 / 2 = 1035 comparisons.
      for (auto b = buttons.begin(); b != a; b++)
        EXPECT_FALSE(a->second.overlaps(b->second)) << a->first << " and " << b->first << " at " << height;
    }
  }
}

}  // namespace
