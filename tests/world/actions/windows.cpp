// Search, warnings, marks, the throne and the first battle.
#include "model/guide.h"
#include "model/records/kingdom.h"
#include "model/state/tasks.h"
#include "task/task.h"
#include "tests/world/scene/MapStage.h"
#include "world/actions/actions.h"
#include "world/actions/firstBattle.h"
#include "world/scene/MapMarks.h"

namespace {

// Plays the server to windows opened on the map and checks what the player sees and what is sent
// back. A test opens a window, hands in a message through stage.receive or answer, lets stage time
// pass, taps, and then compares texts or the JSON of the last message sent. The fixture enters the
// map first, so each test starts with the map on the stage. Countdowns in the messages are
// milliseconds, while stage.wait takes seconds. The last test needs no messages: it puts two
// soldiers into the scene and steps them by hand.
class ActionWindows : public MapTest {
 protected:
  ActionWindows() { enterMap(); }
  // Waits half a second after the message, so that a test can look at the window and tap it
  // straight away.
  void answer(MsgType type, const char* content) {
    stage.receive(type, content);
    stage.wait(0.5);
  }
};

TEST_F(ActionWindows, searchRemembersTheLevelOfEachKind) {
  openTargetSearch(2);
  answer(MsgType::MSG_RUNE_FIND_GUARD_INIT, R"({"types": [1, 77], "runeLv": 6})");
  EXPECT_EQ(stage.text("runeLv"), "6");
  stage.tap("btn_add");
  stage.tap("find_rune_boos/btn_ok");
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::MSG_RUNE_FIND_GUARD))["level"].toInt(), 2);
  stage.tap("rightCell[0]");
  EXPECT_FALSE(stage.shows("lvNode"));
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::MSG_RUNE_FIND_GUARD))["type"].toInt(), -2);
  // Back at the kind searched for before: the level must be the 2 that was sent for it, not a
  // fresh start.
  stage.tap("rightCell[1]");
  EXPECT_EQ(stage.text("Text_EditBox"), "2");

  // Four finds are told but only three rows may appear, so leftCell[3] must not exist. The first
  // find carries the tile that the map is centred on below.
  answer(MsgType::MSG_RUNE_FIND_GUARD,
         R"({"type": 4, "list": [{"x": 310, "y": 330, "defId": 6, "lv": 5, "len": 14.14},
                                           {"x": 1, "y": 1}, {"x": 1, "y": 2}, {"x": 1, "y": 3}]})");
  EXPECT_TRUE(stage.shows("leftCell[2]"));
  EXPECT_EQ(stage.find("leftCell[3]"), nullptr);
  stage.tap("leftCell[0]");
  EXPECT_EQ(map().ground().centre(), (Tile{310, 330}));
  EXPECT_FALSE(stage.shows("find_rune_boos"));
}

// The first warning has 1000 ms to run and is over after the wait of two seconds; the second still
// has about 58 seconds left. So one row remains, and its index is 0 although it was told second.
TEST_F(ActionWindows, warningsCountDownAndGo) {
  stage.receive(MsgType::ROLE_BE_ATTACK_ALERT, R"({"uid": 1, "name": "Old", "countTime": 1000})");
  stage.receive(MsgType::ROLE_BE_ATTACK_ALERT,
                R"({"uid": 2, "name": "Kenji", "family": "OAK", "countTime": 60000,
                                                  "ox": 5, "oy": 6, "x": 300, "y": 321, "status": 42})");
  stage.wait(2);
  openWarnings();
  stage.wait(0.5);
  EXPECT_EQ(stage.text("warningItem[0]/Text_name"), "(OAK)Kenji");
  EXPECT_EQ(stage.find("warningItem[1]"), nullptr);
  stage.receive(MsgType::ROLE_BE_ATTACK_ALERT_REMOVE, R"({"uid": 2})");
  stage.wait(0.1);
  EXPECT_EQ(stage.find("warningItem[0]"), nullptr);
}

/// Others than those told since may have been called home while it was broken.
TEST_F(ActionWindows, warningsOutliveABrokenLinkUntilTheServerWarnsAnew) {
  stage.receive(MsgType::ROLE_BE_ATTACK_ALERT, R"({"uid": 2, "name": "Kenji", "countTime": 60000})");
  openWarnings();
  // Signing in again must not empty the list by itself. It is the first warning after it that
  // replaces what was known before.
  stage.receive(MsgType::AUTH_SIGN_RELOGIN, R"({"v": 0})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("warningItem[0]/Text_name"), "Kenji");
  stage.receive(MsgType::ROLE_BE_ATTACK_ALERT, R"({"uid": 3, "name": "Isolde", "countTime": 5000})");
  stage.wait(0.1);
  EXPECT_EQ(stage.text("warningItem[0]/Text_name"), "Isolde");
  EXPECT_EQ(stage.find("warningItem[1]"), nullptr);
  winMgr::removeAllWindows();
  EXPECT_TRUE(stage.shows("Button_warning"));
  // Isolde's 5000 ms run out within these six seconds. Kenji's 60000 would not, so the button can
  // only vanish if he was really dropped from the list.
  stage.wait(6);  // they have arrived
  EXPECT_FALSE(stage.shows("Button_warning"));
}

TEST_F(ActionWindows, marksGoOnceTheServerSaysSo) {
  stage.receive(MsgType::WORLD_MARK_LIST,
                R"({"list": [{"x": 1, "y": 2, "name": "Old"}, {"x": 3, "y": 4, "name": "New"}]})");
  openMarkList();
  stage.wait(0.5);
  // The mark told last stands first, so row 0 is the one at (3, 4).
  EXPECT_EQ(stage.text("mapSignItem[0]/Text_sName"), "New");
  stage.tap("mapSignItem[0]/Button_close");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MARK_DELETE), R"({"x":3,"y":4,"type":0})");
  // The tap only asks for the deletion. The row stays until the server's own WORLD_MARK_DELETE
  // names the same place, and then the older mark moves up to row 0.
  EXPECT_EQ(stage.text("mapSignItem[0]/Text_sName"), "New");
  stage.receive(MsgType::WORLD_MARK_DELETE, R"({"x": 3, "y": 4, "type": 0})");
  stage.wait(0.1);
  EXPECT_EQ(stage.text("mapSignItem[0]/Text_sName"), "Old");
}

// The answer names its tile, and the window has to compare it with the one it was opened for. The
// foreign answer comes first, so a window that simply kept the first one would show the wrong
// text.
TEST_F(ActionWindows, anAllianceMarkSaysNothingOfAnotherOne) {
  openAllianceMark({1, 2});
  stage.receive(MsgType::FAMILY_MARK_VIEW,
                R"({"x": 3, "y": 4, "content": "Flee"})");  // somebody else has asked
  stage.receive(MsgType::FAMILY_MARK_VIEW, R"({"x": 1, "y": 2, "content": "Gather"})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("AllianceMarkDetailView/img_desc_bg"), "Gather");
}

TEST_F(ActionWindows, theChosenStrategyIsLaunched) {
  openThroneStrategy();
  stage.receive(MsgType::WORLD_THRONE_STRATEGY,
                R"({"countdown": 0, "list": [{"defId": 3, "value": 5}, {"defId": 1, "value": 5}]})");
  stage.wait(0.5);
  // Cells follow the order of the told list, so cell 1 is the strategy with defId 1, and that
  // defId is what the launch sends.
  stage.tap("ThroneStrategy/Panel_cell[1]");
  stage.tap("Button_launch");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_THRONE_STRATEGY_START), R"({"strategyId":1})");
  const Node& launch = *stage.find("Button_launch");
  EXPECT_FALSE(stage.engine.touches.reaches(launch, launch.toScreen({10, 10}))) << "not twice";
  // A running countdown of 5000 ms locks the button. It opens again by itself when the time is
  // over, without a further message, and the choice made earlier still counts.
  stage.receive(MsgType::WORLD_THRONE_STRATEGY,
                R"({"countdown": 5000, "list": [{"defId": 3}, {"defId": 1}]})");
  EXPECT_FALSE(stage.find("Button_launch")->enabled());
  stage.wait(6);
  EXPECT_TRUE(stage.find("Button_launch")->enabled());
  // The chosen defId 1 is missing from this list, so the choice lapses. No countdown runs, yet the
  // button stays locked until a cell is tapped again.
  stage.receive(MsgType::WORLD_THRONE_STRATEGY, R"({"countdown": 0, "list": [{"defId": 3}]})");
  EXPECT_FALSE(stage.find("Button_launch")->enabled()) << "he has not chosen the other one";
  stage.tap("ThroneStrategy/Panel_cell[0]");
  EXPECT_TRUE(stage.find("Button_launch")->enabled());
}

TEST_F(ActionWindows, theGuideWaitsUntilItsLessonHasBeenRead) {
  using namespace guideHelper;
  startLessons();
  change(user()).majorCityCrood = {1125, 575};  // in a green valley
  stage.receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 60}]})");
  setGuideIndex(guideConquest + 2);
  stage.wait(1.5);
  stage.tap("battleTipsLayer/close");  // too early to have been read
  stage.wait(15);                      // and it may take long
  ASSERT_TRUE(stage.shows("battleTipsLayer"));
  // Neither the early tap nor the long wait may move the guide on; only closing the lesson does, a
  // moment later.
  EXPECT_EQ(getGuideIndex(), guideConquest + 2);
  stage.tap("battleTipsLayer/close");
  EXPECT_FALSE(stage.shows("battleTipsLayer"));
  stage.wait(0.7);
  EXPECT_EQ(getGuideIndex(), guideConquest + 3);
  EXPECT_TRUE(stage.shows("guideView/finger"));

  change(user()).curSceneId = SCENE_CITY;  // where the lesson on digging begins
  setGuideIndex(guideGoToArch + 4);
  // Long enough for the lesson to count as read; an earlier tap would leave it open, as above.
  stage.wait(7);
  stage.tap("archTipsLayer/close");
  EXPECT_FALSE(stage.shows("archTipsLayer"));
  stage.wait(0.5);
  EXPECT_FALSE(runs());
}

TEST_F(ActionWindows, soldiersRunFightAndFall) {
  Node& field = stage.engine.scene().make<Node>();
  auto& own = field.make<soldierBattleMoudle>("soldier_mine", 0);
  auto& foe = field.make<soldierBattleMoudle>("soldier_other", 100);
  own.setPosition({0, 100});
  foe.setPosition({260, 100});
  // Each needs the other as its target before the first updateBattle.
  own.setTarget(foe);
  foe.setTarget(own);
  std::vector<int> states;
  for (int tick = 0; tick < 60; tick++) {
    own.updateBattle();
    foe.updateBattle();
    stage.wait(0.2);
    // Only changes are kept, so sixty ticks shrink to the order of the states. A soldier falling
    // back into an earlier state would add an entry and fail the comparison.
    if (states.empty() || states.back() != foe.state()) states.push_back(foe.state());
  }
  EXPECT_EQ(states, (std::vector<int>{soldierBattleMoudle::charge, soldierBattleMoudle::fight,
                                      soldierBattleMoudle::dead}));
  EXPECT_EQ(own.state(), soldierBattleMoudle::fight);
}

}  // namespace
