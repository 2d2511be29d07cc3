// The trials of the heroes: their rules, and the board.
#include "rules/trials.h"

#include <fmt/format.h>

#include "hero/hero.h"
#include "model/PlayerData.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

namespace {

// The first level on the board trails the player by two, is at least 1 and stops at levels - 4, so
// that five levels still fit. With 40 levels, level 4 gives 4 - 2 = 2 and level 37 gives 35, while
// 38, 39 and 40 all give 36.
TEST(TrialRun, theBoardFollowsThePlayer) {
  constexpr int64_t levels = 40;
  for (const auto& [level, first] : {std::pair{0, 1}, {3, 1}, {4, 2}, {37, 35}, {38, 36}, {39, 36}, {40, 36}})
    EXPECT_EQ(TrialRun(Value::table({{"currentLv", level}})).firstShown(levels), first) << level;
  // Both ends meet here: a run without a level, on a board with fewer levels than it has room for,
  // must still begin at 1 and not at 2 - 4.
  EXPECT_EQ(TrialRun().firstShown(2), 1);
}

TEST(TrialRun, aLossCostsOnlyARevive) {
  TrialRun run(
      parseJson(R"({"currentLv": 4, "currentPosi": 2, "max": 9, "revert": 3, "history": {"4": [0, 2, 0]}})"));
  // A loss names no level, place or history. What the message leaves out has to keep its old
  // value, so level 4 stays and just the revives fall from 3 to 2.
  run.apply(parseJson(R"({"isWin": false, "revert": 2, "revertGem": 20})"));
  EXPECT_EQ(run.level, 4);
  EXPECT_EQ(run.revives, 2);
  EXPECT_FALSE(run.won);
  run.apply(parseJson(
      R"({"isWin": true, "currentLv": 5, "currentPosi": 1, "max": 9, "history": {"5": [2, 0, 0]}})"));
  // The win brought history for level 5 alone, so apply has to merge it into what is known. Places
  // count from 1: place 2 of level 4 is the middle entry of [0, 2, 0].
  EXPECT_EQ(run.marks(4, 2), 2);
  EXPECT_EQ(run.marks(5, 1), 2);
  EXPECT_EQ(run.marks(5, 2), 0);
  // A level without history answers 0 and doesn't fail.
  EXPECT_EQ(run.marks(77, 3), 0);
}

class HeroLevels : public testing::Test {
 protected:
  // The stage is declared further down but is already built when this body runs, so user() and
  // receive can be used here.
  HeroLevels() {
    change(user()).currentPower = 80;
    change(user()).maxPower = 100;
    stage.receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 104, "num": 5000}]})");
  }
  // Follows the order of a real visit: the window gets its data first, its button leads to the
  // board, and then comes the run that the board shows. The waits give each of them time to open.
  void openBoard(std::string_view run) {
    openHeroLevels();
    stage.receive(MsgType::MSG_HEROLEVEL_INDEXDATA, progress);
    stage.wait(0.5);
    stage.tap("gotoBtn");
    stage.receive(MsgType::MSG_HEROLEVEL_CONQUER, run);
    stage.wait(0.5);
  }
  // Four heroes of the server and one of the world, whose entry has a fifth value, the server
  // number. The player's own rank is -1 in the first list and 4210 in the second.
  static constexpr const char* progress = R"({"currentLv": 0, "max": 6, "rank": {"rank": -1, "list": [
      {"item": [600, 31, "Kenji", 40]}, {"item": [601, 29, "Itzel", 39]}, {"item": [602, 28, "Liv", 37]},
      {"item": [603, 25, "Bram", 36]}]}, "worldRank": {"rank": 4210, "list": [{"item": [9, 39, "Odo", 44, 12]}]}})";
  Stage stage;
};

TEST_F(HeroLevels, theWindowRanksTheServerAndTheWorld) {
  openHeroLevels();
  stage.receive(MsgType::MSG_HEROLEVEL_INDEXDATA, progress);
  stage.wait(0.5);
  // A rank of -1 stands for having no place and must not be printed as a number.
  EXPECT_EQ(stage.text("topTxt1"), "Not ranked");
  EXPECT_EQ(stage.text("topTxt2"), "Place 4210");
  // Cells count from 0 and places from 1, so the fourth row shows 4.
  EXPECT_EQ(stage.text("table_cell[3]/Text_rank"), "4");
  EXPECT_EQ(user().lilian_upgradMax, 6);
  stage.shot("herolevel");
  // The same table is filled again from the world list, where a row also names the server, here
  // 12.
  stage.tap("area2Btn");
  EXPECT_EQ(stage.text("table_cell[0]/areaTxt"), "Server 12");
}

TEST_F(HeroLevels, aStageIsFoughtAndWon) {
  openBoard(R"({"currentLv": 0, "max": 0, "revert": 3})");
  stage.shot("conquer");
  // No level is won yet, so level 1 is open and level 2 has to be refused with a tip.
  stage.tap("tile_panel[2]/tile2");
  EXPECT_EQ(stage.text("tip"), "You have to win the level before first.");
  stage.tap("tile_panel[1]/tile2");
  stage.wait(0.5);
  stage.shot("conquerConfirm");
  stage.tap("conquerConfirm/gotoBtn");
  stage.wait(0.6);
  stage.shot("conquer_army");
  stage.tap("expedLayer/Button_Battle");
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_ARMY_DP))["status"].toInt(), TROOP_STATE_HERO_LEVEL);
  // The order carries the place that was tapped, tile2, in oy.
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_ARMY_DP))["oy"].toInt(), 2);

  stage.receive(
      MsgType::MSG_HEROLEVEL_CONQUER_RESULT,
      R"({"isWin": true, "currentLv": 1, "currentPosi": 2, "max": 1, "revert": 3, "history": {"1": [0, 2, 0]},
                    "ItemList": [[9001, 500]]})");
  // The result is in the model at once, but the board plays it out. One second in, the army
  // marches; at 1 + 2.3 = 3.3 seconds the fight still runs and the camp must not be there; at 4.8
  // seconds both camp and reward are shown.
  stage.wait(1);
  stage.shot("conquer_march");
  stage.tap("tile_panel[1]/tile1");  // the last battle is still being fought
  EXPECT_FALSE(stage.shows("conquerConfirm"));
  stage.wait(2.3);
  stage.shot("conquer_fight");
  EXPECT_FALSE(stage.shows("tile_panel[1]/stage2/yingdi"));
  stage.wait(1.5);
  EXPECT_TRUE(stage.shows("tile_panel[1]/stage2/yingdi"));
  EXPECT_TRUE(stage.shows("rewardPopupLayer"));
}

TEST_F(HeroLevels, whatWasPreparedEndsWithAFightOrANewQuest) {
  openBoard(R"({"currentLv": 0, "max": 0, "revert": 3})");
  // Opens the confirmation for level 1 and makes sure that it is there. Without that check, the
  // later expectation that it is gone would also hold if it had never opened.
  const auto prepare = [this] {
    stage.tap("tile_panel[1]/tile2");
    stage.wait(0.5);
    EXPECT_TRUE(stage.shows("conquerConfirm"));
  };
  prepare();
  stage.receive(MsgType::MSG_HEROLEVEL_CONQUER_RESULT, R"({"isWin": false, "revert": 2, "revertGem": 20})");
  EXPECT_FALSE(stage.shows("conquerConfirm"));  // it would cost gems without a question
  // Lets the lost fight play to its end, since the board takes no taps while one is running.
  stage.wait(5);
  prepare();
  // The reset comes without content, and the message alone must close the confirmation.
  stage.receive(MsgType::MSG_HEROLEVEL_RESET);
  EXPECT_FALSE(stage.shows("conquerConfirm"));
}

TEST_F(HeroLevels, theLevelsComeDownToThePlayer) {
  // At level 3 the board still begins with level 1. The win below takes the player to level 4,
  // whose board begins with 2, so the panels have to move.
  openBoard(
      R"({"currentLv": 3, "currentPosi": 1, "max": 3, "revert": 3, "history": {"1": [0, 2, 0], "2": [1, 0, 0], "3": [2, 0, 0]}})");
  const char* won =
      R"({"isWin": true, "currentLv": 4, "currentPosi": 1, "max": 4, "revert": 3, "history": {"4": [2, 0, 0]}})";
  stage.receive(MsgType::MSG_HEROLEVEL_CONQUER_RESULT, won);
  // The glide follows the fight: it is under way at 4.2 seconds and over at 5.2.
  stage.wait(4.2);
  stage.shot("conquer_glide");
  stage.wait(1);
  // Level 1 is now outside the board, and its panel has to be removed, not just hidden. Levels 2
  // to 6 remain, which are the 5 in the count of children below.
  EXPECT_EQ(stage.find("tile_panel[1]"), nullptr);
  EXPECT_TRUE(stage.shows("tile_panel[6]/tile1"));
  EXPECT_EQ(stage.find("board")->children().size(), 3u + 5u + 1u);  // nothing of the fight is left
  stage.shot("conquer_later");

  // Another outcome overtakes the first one.
  const auto win = [&](int level) {
    stage.receive(MsgType::MSG_HEROLEVEL_CONQUER_RESULT,
                  fmt::format(R"({{"isWin": true, "currentLv": {}, "currentPosi": 3, "max": 9}})", level));
  };
  win(5);
  stage.wait(1);
  // Arrives one second into the fight for level 5, long before that has ended. The board has to
  // finish with the later state, so the camp stands at level 6 and none is left at level 5.
  win(6);
  stage.wait(6);
  EXPECT_TRUE(stage.shows("tile_panel[6]/stage3/yingdi"));
  EXPECT_FALSE(stage.shows("tile_panel[5]/stage3/yingdi"));

  win(7);
  stage.tap("conquer/close");  // in the middle of the way
  // Nothing is expected by name here. The wait runs past the end of the fight, so that a step
  // still due after the board was closed would show itself by failing.
  stage.wait(5);
}

TEST_F(HeroLevels, theBoardKnowsABattleWhoseOutcomeWasLost) {
  openBoard(R"({"currentLv": 0, "max": 0, "revert": 3})");
  // Forgets what opening the board has sent, so that the check below can be met just by a request
  // made after the link is mended.
  stage.sent.clear();
  stage.mendLink(R"({"opt": -1, "guideIndex": 99})");
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_HEROLEVEL_CONQUER));
  stage.receive(MsgType::MSG_HEROLEVEL_CONQUER,
                R"({"currentLv": 1, "currentPosi": 2, "max": 1, "revert": 3, "history": {"1": [0, 2, 0]}})");
  // There is no wait before this: a state that was fetched anew is shown as it is, without playing
  // the fight that led to it.
  EXPECT_TRUE(stage.shows("tile_panel[1]/stage2/yingdi"));
  EXPECT_TRUE(stage.shows("tile_panel[2]/stage2/battle"));
}

TEST_F(HeroLevels, sweepsWhatWasWonBefore) {
  change(user()).vip = 5;
  change(user()).vipTime = Deadline(60'000);
  // The player starts over at level 0 but has won up to 6 before, and cleanAble says that a sweep
  // is possible.
  openBoard(R"({"currentLv": 0, "max": 6, "revert": 3, "cleanAble": true})");
  stage.tap("saodangBtn");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("MessageBox/msg"), engine().texts.get("askSweepAllWonLevels"_text));
  stage.tap("MessageBox/btn_ok");
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_HEROLEVEL_SAODANG_RESULT));
  stage.receive(
      MsgType::MSG_HEROLEVEL_SAODANG_RESULT,
      R"({"currentLv": 4, "currentPosi": 2, "max": 6, "revert": 3, "power": 8, "battleNum": 4, "itemList":
                    [[9001, 12345], [6101, 3], [9002, 800], [9003, 700], [6102, 2], [6105, 1]]})");
  stage.wait(3);
  // The numbers are those of the answer: power 8, battleNum 4 and currentLv 4.
  EXPECT_EQ(stage.text("node_rich"), "You spent 8 stamina on 4 battles and stand at level 4.");
  stage.shot("saodangResult");
  stage.tap("saodangResult/btn_ok");
  EXPECT_TRUE(stage.shows("tile_panel[2]"));
  // The answer to the sweep came without cleanAble, so a second try ends in a tip.
  stage.tap("saodangBtn");
  EXPECT_EQ(stage.text("tip"), "There is nothing to sweep now.");
}

}  // namespace
