/*
 * Tests the duels between ships: the ranking, the fight and its result, the prizes, the choice of
 * the attacker and the report by mail. The server's part is played by receive, so each test taps,
 * checks what was sent and then hands in the answer. Several tests deal with answers that come
 * late or not at all.
 */
#include "tests/ship/ShipTest.h"

namespace {

// One skill is a number and the other a text, and the second opponent has no skills or power at
// all; the window has to cope with each of these.
constexpr std::string_view ranking =
    R"({"myRank": 9, "myShip": {"defid": 105, "type": 1}, "restChallengeTime": 3, "maxChanllengeTime": 10, "list": [
    {"rank": 2, "pName": "Odo", "type": 3, "defid": 307, "ftPower": 8200, "skills": [3102, "3201"], "comboSkills": [141]},
    {"rank": 7, "pName": "Maren", "type": 4, "defid": 402}]})";

struct DuelTest : ShipTest {
  DuelTest() {
    openWarshipBattle();
    receive(MsgType::MSG_SHIP_REFIT_ENTER_PVP, ranking);
    stage.wait(0.5);
  }
};

TEST_F(DuelTest, afterADuelTheRankingIsFresh) {
  stage.shot("warshipPvPView");
  tap("Image_player[1]/Button_Battle");
  // The opponent is named by his rank, 7, and not by his place in the list, 1.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_REFIT_PVP_BATTLE), R"({"targetRank":7})");
  receive(MsgType::MSG_SHIP_REFIT_PVP_BATTLE, R"({"atkShipId": 105, "defShipId": 402, "atkName": "Sigrun",
      "defName": "Maren", "atkR": 7, "defR": 9, "deltaR": 2, "isWin": true})");
  // Forgets the requests made so far, so that a new one for the ranking can be told from the
  // first. After 2 s the fight is still running and nothing may be asked; after 4.5 s the result
  // is up and the ranking has been asked for.
  stage.sent.clear();
  stage.wait(2);
  stage.shot("warShipBattleAni");
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_SHIP_REFIT_ENTER_PVP));
  stage.wait(2.5);
  stage.shot("warshipPVPReslutView");
  EXPECT_EQ(stage.text("Image_win_txt"), "Victory");
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_SHIP_REFIT_ENTER_PVP));
  receive(MsgType::MSG_SHIP_REFIT_ENTER_PVP,
          R"({"myRank": 7, "list": [{"rank": 5, "pName": "Kenji", "type": 1}]})");
  tap("Button_Ok");
  EXPECT_EQ(stage.text("Text_myrank"), "7");
  tap("Image_player[0]/Button_Battle");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_REFIT_PVP_BATTLE), R"({"targetRank":5})");
  // The duel just begun gets no answer before the link is mended, so the only way to learn the
  // standing is to ask for the ranking again.
  stage.sent.clear();
  stage.mendLink();  // nobody knows how it went
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_SHIP_REFIT_ENTER_PVP));
}

TEST_F(DuelTest, theReportsTellOfADuelWhoseEndWasLost) {
  tap("Image_player[1]/Button_Battle");
  stage.mendLink();
  // Three tries were left before and now there are two, which shows that the duel did take place
  // although its result never came.
  receive(MsgType::MSG_SHIP_REFIT_ENTER_PVP, R"({"myRank": 7, "restChallengeTime": 2, "list": []})");
  EXPECT_EQ(tip(), R"(The duel was fought all the same. "Reports" tells how it ended.)");
}

TEST_F(DuelTest, opponentsAndPrizesCanBeLookedAt) {
  tap("Image_player[0]/Image_icon");
  stage.shot("warshipPVPPlayerInfo");
  EXPECT_EQ(stage.text("Text_Name"), "Galleon");
  EXPECT_EQ(stage.text("list_mid/ShipSkillCell[0]/skillLvTxt"), "Noble Guns");
  tap("warshipPVPPlayerInfo/close");
  tap("Image_daygift");
  receive(MsgType::ACTIVITY_LIMIT_REWARDS,
          R"({"type": 21, "award": [{"bg": 1, "ed": 1, "rw": [[9008, 200]]}]})");
  stage.wait(0.5);
  tap("Button_total");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIMIT_REWARDS), R"({"type":22})");
  // The window has moved on to type 22 by now. An answer for type 21 must not fill it, least of
  // all with this empty list.
  receive(MsgType::ACTIVITY_LIMIT_REWARDS, R"({"type": 21, "award": []})");  // late
  receive(MsgType::ACTIVITY_LIMIT_REWARDS,
          R"({"type": 22, "award": [{"bg": 4, "ed": 10, "rw": [[9008, 200], [3101, 5]]}]})");
  stage.shot("pvpRewardView");
  EXPECT_TRUE(stage.shows("Panel_cell[0]/ItemCell[1]"));
}

TEST_F(DuelTest, thePlayerSaysWhoAttacks) {
  // The galley is the one that attacks, so the window begins with it and has no button to make it
  // the attacker.
  constexpr std::string_view ships =
      R"({"list": [{"type": 1, "defid": 105, "exp": 400, "maxExp": 370, "skills": [{"defId": 1105}]},
      {"type": 2, "defid": 208, "exp": 20, "maxExp": 1600, "inOffense": true, "comboSkills": [{"defId": 141}]}]})";
  tap("Button_config");
  receive(MsgType::MSG_SHIP_REFIT_GET_SHIP, ships);
  stage.wait(0.5);
  EXPECT_EQ(stage.text("warshipDisposeView/title"), "Galley");
  EXPECT_FALSE(stage.shows("Button_set_att"));
  tap("btn_prev");
  stage.shot("warshipDisposeView");
  tap("Button_set_att");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_REFIT_SET_ATT), R"({"shipId":105})");
  // The same list comes again, with the galley still as attacker. If the window went back to the
  // attacker at each answer, the title would change under the player's hands.
  receive(MsgType::MSG_SHIP_REFIT_GET_SHIP, ships);
  EXPECT_EQ(stage.text("warshipDisposeView/title"), "Sloop") << "the player looks at it still";
  // With two ships the way back from the first leads round to the last.
  tap("btn_prev");
  EXPECT_EQ(stage.text("warshipDisposeView/title"), "Galley");
  // A maxExp of 0 marks the highest level, where words take the place of the progress.
  receive(MsgType::MSG_SHIP_REFIT_GET_SHIP,
          R"({"list": [{"type": 2, "defid": 220, "exp": 5, "maxExp": 0}]})");
  EXPECT_EQ(stage.text("warshipDisposeView/text_exp_progress"), "The highest level is reached.");
}

TEST_F(ShipTest, aReportTellsOfEachStep) {
  openDuelReport(5);
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_REFIT_PVP_MAILINFO), R"({"mailUid":5})");
  receive(MsgType::MSG_SHIP_REFIT_PVP_MAILINFO, R"({
      "atkRpt": [{"round": 0, "normalDamage": 12.7}, {"round": 1, "skillDamage": 80, "useSkillTimes": 1}], "defRpt": [{"round": 0}],
      "atkShips": [{"shipId": 105, "endure": 50, "maxEndure": 200}], "defShips": [{"shipId": 402, "endure": 0, "maxEndure": 90}],
      "battleDetails": [{"tag": "btlStart"}, {"tag": "unheard of"}, {"tag": "round", "round": 1},
          {"tag": "skillMove", "initiator": 105, "isSelf": true, "skillId": 141, "target": "402", "damageTake": 0, "targetHp": 90, "buffs": [
              {"target": 105, "isSelf": true, "buffType": "ShipAtk", "buffValue": 10, "round": 10000}]},
          {"tag": "shipDead", "shipId": 402}]})");
  stage.wait(0.5);
  stage.shot("warshipPVPMailInfo");
  // The damage of 12.7 is cut down to 12, not rounded to 13.
  EXPECT_EQ(stage.text("Image_Cell[0]/attnum"), "12");
  tap("cbox3");
  stage.shot("warshipPVPMailInfo 2");
  // Three entries come before the skill, yet it stands in row 2: the tag nobody knows gets no row.
  // The skill itself fills three rows, for its use, the loss of hull and the gain.
  EXPECT_EQ(stage.text("detail[2]"), "Sloop  uses  Noble Guns .");
  EXPECT_EQ(stage.text("detail[3]"), "Man-of-War  loses hull:  0  ( 90  left)");
  // A buff of 10,000 rounds is told as lasting until the end.
  EXPECT_EQ(stage.text("detail[4]"), "Sloop  gains  stronger guns  ( 10 ) until the end.");
  EXPECT_EQ(stage.text("detail[5]"), "Man-of-War  has sunk.");
}

}  // namespace
