/*
 * Plays a tournament from sign-up through preselection, matches, bracket and bets to the prizes,
 * and then the setting of formations. PVP_INFO leads the way: its status picks the panel, and it
 * is asked for again when a stage is due, after a minute and after a break of the link. The tests
 * therefore look at two things in turn, what a tap sends and what an answer changes. Several of
 * them bring answers that are late, repeated or about something else, which must not disturb what
 * the player is looking at.
 */
#include "arena/arena.h"

#include <fmt/format.h>

#include "engine/ui/ScrollView.h"
#include "model/PlayerData.h"
#include "model/records/items.h"
#include "model/state/ranks.h"
#include "model/text.h"
#include "protocol/Message.h"
#include "tests/Stage.h"

class ArenaTest : public testing::Test {
 protected:
  ArenaTest() {
    // The stage is a member and so is built before this body runs; these values come after
    // whatever it sets up.
    change(user()).uid = 42;
    change(user()).name = "Aldric";
    change(user()).maxTroopsNum = 1000;
  }
  void open(int64_t status, std::string_view more) {
    openArena();
    info(status, more);
    stage.wait(0.5);
  }
  // The text in more is spliced in as further fields: it needs at least one and no braces around
  // them, since a comma stands before it. The division is fixed at 1.
  void info(int64_t status, std::string_view more) {
    stage.receive(MsgType::PVP_INFO, fmt::format(R"({{"status": {}, "group": 1, {}}})", status, more));
  }
  // By default the match has not begun and takes bets. The text in more goes right before the
  // closing brace, so it has to start with a comma; where it repeats "start", the later value is
  // the one that counts.
  static std::string match(int64_t id, int64_t nid, std::string_view more = "") {
    return fmt::format(R"({{"id": {}, "nid": {}, "session": 1, "date": 1, "atacker": 1, "atkName": "Liv",
        "atkServer": "A", "atkPL": 1.5, "atkCenterId": 10125, "defender": 2, "defName": "Odo", "defServer": "B",
        "defCenterId": 10101, "start": 0, "canBet": true{}}})",
                       id, nid, more);
  }

  Stage stage;
};

TEST_F(ArenaTest, divisionsAreEnteredAndLeft) {
  // A maxLv of 0 means that there is no upper bound. The first division lacks levelAchieve, so its
  // button is off.
  open(1,
       R"("list": [{"id": 1, "level": 25, "maxLv": 0}, {"id": 2, "level": 15, "maxLv": 24, "levelAchieve": 1},
                      {"id": 3, "level": 5, "maxLv": 14}])");
  EXPECT_EQ(stage.text("img_tianjie/text_centerLv"), "Town centre 25 and above");
  EXPECT_EQ(stage.text("img_renjie/text_centerLv"), "Town centre 15 to 24");
  EXPECT_FALSE(stage.find("img_tianjie/btn_sign")->enabled());
  EXPECT_TRUE(stage.shows("btn_formation/hint"));
  stage.shot("PvpSignUpNode");
  stage.tap("img_renjie/btn_sign");
  stage.tap("msgBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::PVP_SIGN_UP), R"({"id":2})");
  stage.receive(MsgType::PVP_SIGN_UP,
                R"({"inReg": true, "list": [{}, {"id": 2, "levelAchieve": 1, "inReg": true}, {}]})");
  EXPECT_EQ(rankState().UI_REDPOINT.at("act_btn_65").at("65"), 0);
  EXPECT_TRUE(stage.shows("img_renjie/text_sign"));
  stage.wait(0.5);
  // The same button now takes the player out again, which is sent as division 0 and without a box
  // to confirm.
  stage.tap("img_renjie/btn_sign");
  EXPECT_EQ(stage.lastSent(MsgType::PVP_SIGN_UP), R"({"id":0})");
}

TEST_F(ArenaTest, aNewStageIsAskedForOnceItIsDue) {
  // The clock counts milliseconds and the next stage starts 5.001 s from here. With the 0.5 s of
  // open(), 3 s more make 3.5, when nothing is due; another 4 make 7.5, when it is.
  const int64_t now = stage.engine.clock.ms();
  open(
      1,
      fmt::format(
          R"("stages": [{{"status": 1, "start": 0, "close": {}}}, {{"status": 2, "start": {}, "close": {}}}])",
          now + 5000, now + 5001, now + 90'000));
  stage.sent.clear();
  stage.wait(3);
  EXPECT_FALSE(stage.hasSent(MsgType::PVP_INFO));
  stage.wait(4);
  EXPECT_EQ(stage.lastSent(MsgType::PVP_INFO), R"({"id":0,"history":false})");
  stage.sent.clear();
  stage.mendLink();  // rounds may have ended meanwhile
  EXPECT_TRUE(stage.hasSent(MsgType::PVP_INFO));
}

TEST_F(ArenaTest, eachStageHasItsPanelAndWays) {
  // Match 7 keeps the defaults and has no score yet; match 8 stands at 2 to 1.
  const std::string two = match(7, 3) + "," + match(8, 3, R"(, "start": 1, "atkWin": 2, "defendWin": 1)");
  open(2,
       R"("stp": 1, "name": "B 7", "election": {"join": false, "curRound": 1, "round": 3, "countdown": 60})");
  EXPECT_EQ(stage.text("node_rich"), "Round 1 of 3 ends in 0:01:00");
  stage.shot("PvpPreselectionNode");
  stage.tap("btn_report");
  EXPECT_FALSE(stage.hasSent(MsgType::PVP_PRESELECTION_RECORD));  // he has fought in none

  info(3, fmt::format(R"("stp": 2, "vs": {{"curRound": 1, "round": 1, "reports": [{}]}})", two));
  stage.wait(0.5);
  EXPECT_EQ(stage.text("matchRow[0]/text_score"), "Not begun");
  stage.shot("PvpMatchNode");
  stage.tap("matchRow[1]/text_score");
  EXPECT_EQ(stage.lastSent(MsgType::PVP_TWO_PLAYER_WAR_REPORT), R"({"id":8})");
  stage.receive(MsgType::PVP_TWO_PLAYER_WAR_REPORT,
                R"({"list": [{"id": 80, "nid": 3, "name": "B 7", "session": 1,
      "road": 2, "attackerName": "Liv", "defenderName": "Odo", "win": 1, "time": 1}]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("text_titile"), "B 7, Last 32, round 1, Lower line");
  stage.shot("PvpFightReportView");
  stage.tap("layout_item[0]");
  EXPECT_EQ(stage.lastSent(MsgType::PVP_WAR_REPORT_DETAIL), R"({"id":80,"index":1})");
  // The uid of this answer, 81, and not the report's own 80, is the id that is asked for when the
  // player goes on to index 2.
  stage.receive(MsgType::PVP_WAR_REPORT_DETAIL, R"({"id": 80, "uid": 81, "index": 1, "attacker": {"alive": 5},
      "defender": {"alive": 0}, "atkHeros": [{"id": 421, "level": 2}]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("result_text"), "Victory");
  EXPECT_EQ(stage.text("undamageNode"), "A battle without danger: nobody is lost for good.");
  stage.shot("arena report");
  stage.tap("ItemCell/Button_bg");
  stage.wait(0.5);
  // The description has one part for each level, split at '|' and counted from 0, so level 2 shows
  // the third.
  const Value& card = cfgStore().row(CfgType::ETC, 421);
  EXPECT_EQ(stage.text("PvpHeroDetailView/text_desc"), me::splitStr(card["describe"].text(), '|')[2]);
  stage.shot("PvpHeroDetailView");
  stage.tap("PvpHeroDetailView/btn_ok");
  stage.tap("Button_m_f_Infor");
  EXPECT_EQ(stage.lastSent(MsgType::PVP_WAR_REPORT_DETAIL), R"({"id":81,"index":2})");
}

TEST_F(ArenaTest, anotherDivisionStaysWhereThePlayerReads) {
  std::string twenty;
  for (int id = 1; id <= 20; ++id) twenty += (id > 1 ? "," : "") + match(id, 3);
  const auto tell = [&](int64_t group) {
    stage.receive(MsgType::PVP_INFO,
                  fmt::format(R"({{"status": 3, "group": {}, "vs": {{"reports": [{}]}}}})", group, twenty));
  };
  open(3, R"("vs": {})");
  stage.tap("btn_renjie");
  EXPECT_EQ(stage.lastSent(MsgType::PVP_INFO), R"({"id":2,"history":false})");
  // News of division 1 arrives between the question for division 2 and its answer; it must not
  // keep the rows of division 2 from appearing.
  stage.receive(MsgType::PVP_MATCH_DATA_UPDATE, R"({"group": 1, "reportId": 1, "start": 1})");
  tell(2);
  EXPECT_TRUE(stage.find("matchRow[0]"));
  stage.wait(0.5);
  // Rows out of sight are not in the tree, so a missing row 0 proves that the list is scrolled
  // down; the two seconds let it come to rest.
  stage.drag("layout_table", {0, 300});
  stage.wait(2);
  EXPECT_FALSE(stage.find("matchRow[0]"));
  stage.wait(61);  // the window asks anew
  // One answer is for the division that is not on view, the other for the one that is: neither may
  // throw the list back to its top.
  for (const int64_t group : {1, 2}) {
    tell(group);
    stage.wait(0.1);
    EXPECT_FALSE(stage.find("matchRow[0]"));
  }
}

TEST_F(ArenaTest, winnersGoOnInTheBracketAndOthersTakeBets) {
  // Match 1 is decided at 2 to 0, matches 2 to 4 have not begun and 5 to 7 name no players. So the
  // winner of 1 already stands first in 5, while the place beside him waits for match 2.
  std::string reports = match(1, 5, R"(, "start": 1, "atkWin": 2, "defendWin": 0)");
  for (int id = 2; id <= 4; ++id) reports += "," + match(id, 5);
  open(5, fmt::format(R"("stp": 0, "vs": {{"betNeedId": 9008, "betPrice": 10, "betTimes": 5, "countdown": 60,
      "reports": [{}, {{"id": 5}}, {{"id": 6}}, {{"id": 7}}]}})",
                      reports));
  EXPECT_EQ(stage.text("attacker_5/text_name"), "Liv");
  EXPECT_FALSE(stage.shows("defender_5/text_name"));
  EXPECT_FALSE(stage.shows("attacker_1/btn_bet"));
  EXPECT_FALSE(stage.shows("img_winner"));
  stage.shot("PvpResultNode");
  stage.tap("attacker_1");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("PvpPlayerDetailView/text_name"), "A.Liv");
  EXPECT_EQ(stage.text("PvpPlayerDetailView/text_guild"), "Alliance: None");
  stage.tap("PvpPlayerDetailView/btn_close");

  stage.tap("defender_2/btn_bet");
  stage.wait(0.5);
  stage.tap("img_defender/btn_bets");
  EXPECT_EQ(stage.lastSent(MsgType::PVP_BET), R"({"group":1,"id":2,"index":2,"num":1})");
  // This answer is about match 3, so the window for match 2 must go on showing 0 bets.
  stage.receive(MsgType::PVP_BET, R"({"group": 1, "id": 3, "myDefenBet": 9, "betTimes": 1})");
  EXPECT_EQ(stage.text("img_defender/text_bets"), "Your bets: 0");
  stage.receive(MsgType::PVP_BET, R"({"group": 1, "id": 2, "myDefenBet": 1, "defenPL": 2, "betTimes": 4})");
  EXPECT_EQ(stage.text("img_defender/text_bets"), "Your bets: 1");
  EXPECT_EQ(stage.text("text_num_left"), "Bets left: 4");
  stage.shot("PvpBetsView");
  stage.tap("PvpBetsView/btn_close");
  EXPECT_EQ(stage.text("defender_2/text_bets"), "Your bets: 1");
}

TEST_F(ArenaTest, betsAreKnownOnceTheLinkIsMended) {
  // Bets made and bets left always add up to 5 here: one made leaves 4.
  const auto reports = [](int bets) {
    return fmt::format(R"("stp": 0, "vs": {{"betTimes": {}, "countdown": 60, "reports": [{}, {}]}})",
                       5 - bets, match(1, 5), match(2, 5, fmt::format(R"(, "myDefenBet": {})", bets)));
  };
  open(5, reports(0));
  stage.tap("defender_2/btn_bet");
  stage.wait(0.5);
  stage.tap("img_defender/btn_bets");
  // No answer to the bet has come, so the question sent after the break is the only way to learn
  // that it counted.
  stage.mendLink();
  EXPECT_EQ(stage.lastSent(MsgType::PVP_INFO), R"({"id":1,"history":false})");
  info(5, reports(1));
  EXPECT_EQ(stage.text("img_defender/text_bets"), "Your bets: 1");
  EXPECT_EQ(stage.text("text_num_left"), "Bets left: 4");
}

TEST_F(ArenaTest, thePastStaysWhileThePresentGoesOn) {
  openArena(true);
  info(8, R"("history": true, "vs": {})");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("past"));
  // This answer carries no history flag, so it is about the present and must not replace the past
  // on view.
  info(3, R"("vs": {})");
  EXPECT_TRUE(stage.shows("past"));
}

TEST_F(ArenaTest, roundsOfThePreselectionUnfold) {
  open(2, R"("stp": 1, "election": {"join": true})");
  stage.tap("btn_report");
  // The first number of a data row is the side that won that line: 1, 2, 2 agrees with winTimes 1
  // and the text "lost 1 to 2".
  stage.receive(MsgType::PVP_PRESELECTION_RECORD, R"({"record": [
      {"round": 2, "empty": 0, "enemyName": "Odo", "myName": "Aldric", "winRst": false, "winTimes": 1,
       "data": [[1, 5000, 2, 3, 4, 5, 6], [2, 1, 2, 3, 4, 5, 6], [2, 1, 2, 3, 4, 5, 6]]},
      {"round": 1, "empty": 1, "winRst": true, "st": 2}]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("layout_item[0]/panel_rich"), " round 2 against Odo: lost 1 to 2");
  EXPECT_EQ(stage.text("layout_item[1]/panel_rich"), " round 1: no opponent");
  stage.tap("layout_item[0]");
  EXPECT_EQ(stage.text("line_0/text_attacker_1"), "5,000");
  EXPECT_EQ(stage.text("line_1/text_defender_4"), "Won");
  stage.shot("PvpRecordView");
  // The unfolded detail takes index 1, so the row of round 1 has moved from index 1 to 2.
  EXPECT_FALSE(stage.find("layout_item[2]")->touchable());  // nobody was there to fight
  stage.tap("layout_item[0]");
  EXPECT_FALSE(stage.find("layout_item_detail[1]"));
}

TEST_F(ArenaTest, scheduleAndPrizesFollowTheirTabs) {
  open(3, R"("vs": {})");
  stage.tap("btn_race");
  EXPECT_EQ(stage.lastSent(MsgType::PVP_DETAIL_SCHEDULE), R"({"id":1,"history":false})");
  stage.receive(
      MsgType::PVP_DETAIL_SCHEDULE,
      fmt::format(R"({{"list": [{}]}})", match(7, 3, R"(, "start": 1, "atkWin": 1, "defendWin": 1)")));
  stage.wait(0.5);
  EXPECT_EQ(stage.text("matchRow[0]/text_score"), "1:1");
  // At one win each it is the defender who is marked as the winner.
  EXPECT_EQ(stage.text("matchRow[0]/img_result_defender_txt"), "Won");
  stage.shot("PvpDetailScheduleView");
  stage.tap("PvpDetailScheduleView/btn_close");

  stage.tap("btn_reward");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIMIT_REWARDS), R"({"type":21})");
  stage.receive(MsgType::ACTIVITY_LIMIT_REWARDS,
                R"({"type": 21, "award": [{"bg": 1, "ed": 1, "rw": [[9008, 500]]},
      {"bg": 4, "ed": 10}, {"bg": 11, "ed": 50}]})");
  stage.wait(0.5);
  stage.shot("PvpRewardView");
  // The last range is shown as everybody else, although it is given as 11 to 50.
  EXPECT_EQ(stage.text("item_cell[2]/Text_rank"), "All others");
  stage.tap("PvpRewardView/btn_renjie");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIMIT_REWARDS), R"({"type":22})");
}

// ---------------------------------------------------------------- the formation

class ArenaFormation : public ArenaTest {
 protected:
  // Runs after the base class has set the user. Sign-up is open, one hero (uid 77) is in the bag,
  // and the 2,000 soldiers are twice what a line may hold. No line is saved yet.
  ArenaFormation() {
    open(1, R"("list": [{"id": 1, "levelAchieve": 1}])");
    stage.receive(MsgType::ROLE_BOOK_ITEM_CHANGE,
                  R"({"iteminfo": {"uid": 77, "defId": 424, "count": 1, "level": 2}})");
    stage.tap("btn_formation");
    stage.receive(MsgType::PVP_FORMATION_INFO,
                  R"({"mySoldiers": [{"id": 101, "num": 1500}, {"id": 201, "num": 500}]})");
    stage.wait(0.5);
  }
  // The tests expect this only while the line differs from what is saved: not at first, nor after
  // saving, swapping or taking an edit back.
  bool canSave() { return stage.find("PvpFormationSettingView/btn_ok")->enabled(); }
};

TEST_F(ArenaFormation, aLineIsFilledSavedAndSwapped) {
  EXPECT_FALSE(canSave());
  stage.tap("img_team_setting");
  // Fills the line in proportion: 1,000 of the 2,000 fit, so half of each kind goes, 750 and 250.
  stage.tap("item_4");
  EXPECT_EQ(stage.text("text_limit1"), "1,000/");
  stage.tap("hero_0");
  stage.wait(0.5);
  stage.tap("layout_item[0]/btn_operate");
  stage.wait(0.5);
  EXPECT_TRUE(canSave());
  stage.shot("PvpFormationSettingView");

  stage.mendLink();
  // There are 100 soldiers more now, but the line he has begun is not reckoned anew: the order
  // below still sends 750 and 250.
  stage.receive(MsgType::PVP_FORMATION_INFO,
                R"({"mySoldiers": [{"id": 101, "num": 1600}, {"id": 201, "num": 500}]})");
  EXPECT_EQ(stage.text("text_limit1"), "1,000/") << "what he has begun stays";

  stage.tap("btn_zhong");  // not before it is saved
  stage.tap("msgBox/btn_ok");
  EXPECT_EQ(
      stage.lastSent(MsgType::PVP_FORMATION_SET),
      R"({"id":0,"ship":0,"army":[{"id":101,"num":750},{"id":201,"num":250}],"hero":[{"id":77,"loc":1}],"rune":[]})");
  stage.receive(MsgType::PVP_FORMATION_SET, R"({"updateId": 0, "mySoldiers": [{"id": 101, "num": 1500},
      {"id": 201, "num": 500}], "armys": [{"id": 0}, {"id": 1}, {"id": 2}]})");
  stage.wait(0.5);
  EXPECT_FALSE(canSave());
  stage.tap("btn_zhong");
  EXPECT_EQ(stage.text("text_limit1"), "0/");
  stage.tap("img_team_exchange");
  stage.wait(0.3);
  stage.tap("btn_1");
  EXPECT_EQ(stage.lastSent(MsgType::PVP_FORMATION_EXCHANGE), R"({"ida":1,"idb":0})");
  // The server has swapped the lines too, so afterwards there is nothing left to save.
  stage.receive(MsgType::PVP_FORMATION_EXCHANGE, R"({"ida": 1, "idb": 0})");
  EXPECT_EQ(stage.text("text_limit1"), "1,000/");
  EXPECT_FALSE(canSave());
  stage.tap("PvpFormationSettingView/btn_close");
  EXPECT_FALSE(stage.shows("btn_formation/hint"));  // all three lines are saved
}

TEST_F(ArenaFormation, onlyThoseWhomThePlayerTakesBackLeaveALineThatIsTooLarge) {
  stage.receive(MsgType::PVP_FORMATION_INFO,
                R"({"mySoldiers": [{"id": 101, "num": 1500}, {"id": 201, "num": 500}],
      "armys": [{"id": 0, "army": [[101, 400], [201, 500]]}, {"id": 1, "army": [[101, 1500]]}]})");
  // The line holds 400 + 500 = 900, now above the limit. Taking one away gives 899 and not 600, so
  // the rest is not cut down to fit.
  change(user()).maxTroopsNum = 600;
  stage.tap("expedItem[1]/Button_Reduce");
  EXPECT_EQ(stage.text("text_limit1"), "899/");
  stage.tap("expedItem[0]/Button_icon");  // another line has all that are left of them
  EXPECT_EQ(stage.text("text_limit1"), "499/");
}

TEST_F(ArenaFormation, aHeroLeavesHisPlaceWithATap) {
  EXPECT_FALSE(stage.shows("empty_hero_0"));
  stage.tap("hero_0");
  stage.wait(0.5);
  stage.tap("layout_item[0]/btn_operate");
  stage.wait(0.5);
  EXPECT_TRUE(canSave());
  // Despite its name this shows while the place is filled; tapping it returns the line to what was
  // saved.
  stage.tap("empty_hero_0");
  EXPECT_FALSE(stage.shows("empty_hero_0"));
  EXPECT_FALSE(canSave());
}

TEST_F(ArenaFormation, onlyStaysToBeSeenOnceTheTournamentBegins) {
  stage.tap("img_team_setting");
  stage.tap("item_4");
  EXPECT_EQ(stage.text("text_limit1"), "1,000/");
  info(2, R"("election": {})");
  EXPECT_EQ(stage.text("text_limit1"), "0/") << "whom he has not saved doesn't fight";
  EXPECT_FALSE(stage.shows("btn_ok"));
  stage.tap("hero_0");
  EXPECT_EQ(stage.text("tip"), "The tournament has begun: formations can't be changed any more.");
  EXPECT_FALSE(stage.shows("EquipSelectView"));
  stage.mendLink();
  // Soldiers arriving after the start must not bring the editing back.
  stage.receive(MsgType::PVP_FORMATION_INFO, R"({"mySoldiers": [{"id": 101, "num": 1600}]})");
  EXPECT_FALSE(stage.shows("btn_ok"));

  info(1, R"("inReg": true)");  // the next one
  stage.tap("img_team_setting");
  stage.tap("item_4");
  stage.tap("PvpFormationSettingView/btn_ok");
  EXPECT_FALSE(stage.hasSent(MsgType::PVP_FORMATION_SET)) << "who is signed up is asked first";
}

TEST_F(ArenaFormation, staysWhereThePlayerHasScrolledToWhileTheArenaAsksAnew) {
  std::vector<Value> soldiers;
  // Ten kinds make the list long enough to be scrolled.
  for (const int64_t id : {101, 102, 103, 104, 201, 202, 203, 204, 301, 302})
    soldiers.push_back(Value::table({{"id", id}, {"num", 100}}));
  stage.receive(MsgType::PVP_FORMATION_INFO, toJson(Value::table({{"mySoldiers", Value::list(soldiers)}})));
  auto& list = dynamic_cast<ScrollView&>(*stage.find("layout_table_solider"));
  list.scrollToPercent(100);
  // The list is looked at again through the same reference, so the window has to refresh it in
  // place and not build another.
  info(1, R"("list": [{"id": 1, "levelAchieve": 1}])");
  EXPECT_TRUE(list.atEnd());
}
