/*
 * Drives the alliance's rally hall from its list to the window of a single rally, and on to the
 * flags, the reinforcements and the records. Each test plays the server: it feeds an answer, taps
 * nodes by their path, then reads the texts shown or the messages sent. The list has to be open
 * before a rally can be, as openTeam() taps its first row. Soldiers, shield and buildings are
 * shared model state, set before the tap that depends on them.
 */
#include <fmt/format.h>

#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/records/soldiers.h"
#include "model/state/looks.h"
#include "model/state/soldiers.h"
#include "model/state/tasks.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "world/world.h"

namespace {

class Rallies : public testing::Test {
 protected:
  Rallies() {
    // The tests' messages tell the player from others by this name. A rally with "Aldric" as
    // leaderName is his to lead, and an army of that name is his own.
    change(user()).name = "Aldric";
    change(taskState()).guideIndex = 99;
    stage.rows("cfg_soldier",
               R"([{"id": 101, "name": "Spearmen", "icon": "a"}, {"id": 201, "name": "Riders", "icon": "a"},
                                  {"id": 301, "name": "Archers", "icon": "a"}])");
  }
  void openList(std::string_view content) {
    openRallies();
    // The answer comes after the window has opened, as it would from the server.
    stage.receive(MsgType::WORLD_TEAM_INFO, content);
    stage.wait(0.5);
  }
  void openTeam(std::string_view content) {
    // It taps the first row whatever the content says. With the list "ours" that row is Harun's
    // team 9, so a test that passes teamId 5 still goes in by that row, and the window shows what
    // the answer holds.
    stage.tap("converge_cell[0]/Button_Convage");
    stage.receive(MsgType::WORLD_TEAM_DETAIL, content);
    stage.wait(0.5);
  }

  // Two rallies that end at the same time, 10 s from now. Isolde's is open to the player, while
  // Harun's has isJoin set and an empty attacker, so missing fields are covered as well.
  static constexpr std::string_view ours = R"({"teamAttack": [
      {"teamId": 5, "name": "Vilgard", "status": 87, "countTime": 10000, "time": 60000, "x": 6, "y": 7,
       "attacker": {"family": "TID", "leader": "Isolde", "player": 2, "playerMaxNum": 10,
                    "playerList": ["Isolde", "Tovar"], "teamId": 5},
       "defener": {"family": "", "leader": "Vilgard", "player": 1, "playerList": ["Vilgard"]}},
      {"teamId": 9, "name": "Harun", "status": 87, "countTime": 10000, "isJoin": true, "attacker": {}}],
    "teamDefen": []})";
  Stage stage;
};

TEST_F(Rallies, theNewestComeFirstAndAreAskedForAsTheirTimeEnds) {
  openList(ours);
  // Harun is last in the message but first on the screen.
  EXPECT_EQ(stage.text("converge_cell[0]/con_name"), "Harun");
  EXPECT_EQ(stage.find("converge_cell[0]/Button_Convage")->shownText(), "Joined");
  EXPECT_EQ(stage.text("converge_cell[1]/attack_leader"), "(TID)Isolde");
  EXPECT_EQ(stage.text("converge_cell[1]/con_peib_num"), "2/10");
  EXPECT_EQ(stage.find("converge_cell[1]/Button_Convage")->shownText(), "Join");
  stage.shot("convergeView");
  // Forgets what opening the list has sent, so that the count below starts at zero.
  stage.sent.clear();
  stage.wait(8);
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_TEAM_INFO));
  stage.wait(5);
  // 8.5 s after the answer nothing has been asked, after 13.5 s both rallies have passed their 10
  // s, and two requests have gone out. The test gives no answer to them, so the row stays and says
  // that the army has arrived.
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_TEAM_INFO, &Message::t), 2);
  EXPECT_EQ(stage.text("converge_cell[1]/con_count_time"), "Arrived");
}

TEST_F(Rallies, areAskedForAnewAfterABrokenLink) {
  openList(ours);
  openTeam(R"({"teamId": 9, "status": 87, "countTime": 10000, "time": 60000})");
  EXPECT_TRUE(stage.shows("convergeFire"));
  stage.sent.clear();
  stage.mendLink(R"({"opt": -1, "familyUid": 1})");
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_TEAM_INFO));
  stage.receive(MsgType::WORLD_TEAM_INFO);
  // The rally was called off during the break. The alert that the team isn't found has to close
  // its window, which would otherwise go on showing a rally that no longer exists.
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "TEAM_NOT_FOUND"})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("convergeFire")) << "it was called off";
}

TEST_F(Rallies, aShieldEndsOnlyIfThePlayerAgrees) {
  change(looksState()).protectedTime = Deadline(60'000.0);
  openList(ours);
  stage.tap("converge_cell[0]/Button_Convage");
  stage.wait(0.5);
  // The request for the details is held back until the player has agreed to lose his shield.
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_TEAM_DETAIL));
  stage.tap("MessageBox/btn_ok");
  EXPECT_TRUE(stage.hasSent(MsgType::ROLE_CANCEL_PROTECTED));
  // The attackId is the attacker's teamId from the list. Harun's attacker is empty, hence 0; where
  // the list gives 77, as for Kenji below, 77 is sent.
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_TEAM_DETAIL), R"({"teamId":9,"attackId":0})");
}

TEST_F(Rallies, whoJoinsAnAttackIsAskedForHisShield) {
  // With type 2 the row opens without a question, unlike the shield in the test above. The
  // question comes later, as he joins, and then for an attack on a city but not on a boss.
  change(looksState()).protectedType = 2;
  change(looksState()).protectedTime = Deadline(60'000.0);
  change(soldierState()).soldierData.put(101, std::make_shared<soldierNumData>(101, 50));
  openList(ours);
  constexpr int onCity = 0, onBoss = 2;
  for (const int aim : {onCity, onBoss}) {
    openTeam(fmt::format(R"({{"teamId": 5, "targetName": "Vilgard", "status": 87, "countTime": 9000, "tp": {},
        "leaderName": "Isolde", "maxSoliderNum": 900, "playerNum": 1, "maxPlayerNum": 10}})",
                         aim));
    stage.tap("convergeFire/n_r_Node_add");
    stage.wait(0.5);
    EXPECT_EQ(stage.shows("MessageBox"), aim == onCity);
    // After the refusal no army window may open, and the rally's window stays. It is closed below
    // so that the second round can tap the row again.
    if (aim == onCity) stage.tap("MessageBox/btn_cancel");
    EXPECT_EQ(stage.shows("expedLayer"), aim == onBoss);
    stage.wait(0.5);
    if (aim == onCity) stage.tap("convergeFire/close");
    stage.wait(0.5);
  }
}

TEST_F(Rallies, nobodyJoinsWhoHasSetOut) {
  // He has soldiers, and 1 of 10 players is no full rally, so a window that stays shut is due to
  // the status alone.
  change(soldierState()).soldierData.put(101, std::make_shared<soldierNumData>(101, 50));
  openList(ours);
  for (const int status : {TROOP_STATE_RALLY_JOINED, TROOP_STATE_RALLY_JOINED_2}) {
    openTeam(fmt::format(R"({{"teamId": 5, "status": {}, "countTime": 9000, "tp": 1, "leaderName": "Isolde",
                              "maxSoliderNum": 900, "playerNum": 1, "maxPlayerNum": 10}})",
                         status));
    stage.tap("convergeFire/n_r_Node_add");
    stage.wait(0.5);
    EXPECT_FALSE(stage.shows("expedLayer")) << status;
    stage.tap("convergeFire/close");
    stage.wait(0.5);
  }
}

TEST_F(Rallies, theLeaderSendsArmiesHome) {
  openList(ours);
  openTeam(
      R"({"teamId": 9, "targetName": "Harun", "status": 87, "countTime": 5000, "time": 60000, "leaderName": "Aldric",
               "soliderNum": 500, "maxSoliderNum": 900, "playerNum": 2, "maxPlayerNum": 10,
               "list": [{"armyId": 1, "status": 93, "name": "Maren", "army": [[101, 200]]},
                        {"armyId": 2, "status": 87, "name": "Aldric", "army": [[101, 100], [201, 100], [301, 100]]}]})");
  // The leader's army comes second in the message but is moved to the top, so row 0 is army 2 and
  // Maren's army 1 is row 1.
  EXPECT_EQ(stage.text("convergeFire/n_r_cell[0]/n_r_army_name"), "Aldric");  // he leads
  EXPECT_FALSE(stage.shows("convergeFire/n_r_Node_add"));
  stage.tap("convergeFire/n_r_cell[0]");
  stage.wait(0.3);
  EXPECT_EQ(stage.text("n_r_cell[0]/troop[2]/name"), "Archers");
  // The leader can send others home, but not his own army.
  EXPECT_FALSE(stage.find("n_r_cell[0]/Button_repatriate_army")->enabled());
  stage.shot("convergeFire");
  stage.tap("convergeFire/n_r_cell[1]");
  stage.wait(0.3);
  stage.tap("n_r_cell[1]/Button_repatriate_army");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_TEAM_REJECT_ARMY), R"({"teamId":9,"armyId":1})");

  // It asks again once as the time ends, not after each answer.
  stage.sent.clear();
  stage.wait(6);
  // 1.1 s had passed before this wait, so the 5 s end within it and one request goes out. The
  // answer that follows has no countTime; that must not count as a time that has just ended, or
  // each answer would bring a new request.
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_TEAM_DETAIL, &Message::t), 1);
  stage.receive(MsgType::WORLD_TEAM_DETAIL, R"({"teamId": 9, "status": 122, "leaderName": "Aldric"})");
  stage.wait(3);
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_TEAM_DETAIL, &Message::t), 1);
  stage.tap("convergeFire/Button_5");
  // With status 122 this button calls the whole rally back, and the teamId is sent as auid.
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_TEAM_CALL_BACK), R"({"auid":9,"useGem":0})");
}

TEST_F(Rallies, whoHelpsAnAllyCallsHisOwnArmyBack) {
  openList(R"({"teamDefen": [{"teamId": 4, "name": "Kenji", "status": 88, "attacker": {"teamId": 77}}]})");
  EXPECT_EQ(stage.find("converge_cell[0]/Button_Convage")->shownText(), "Help");
  openTeam(
      R"({"teamId": 4, "leaderName": "Kenji", "status": 88, "countTime": 9000, "playerNum": 1, "soliderNum": 5,
               "maxSoliderNum": 9, "list": [{"armyId": 3, "name": "Aldric", "army": [[101, 5]]}]})");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_TEAM_DETAIL), R"({"teamId":4,"attackId":77})");
  EXPECT_FALSE(stage.find("convergeFire/Button_aid")->enabled());  // he has helped, and more could come
  stage.tap("convergeFire/n_r_cell[0]");
  stage.wait(0.3);
  stage.tap("n_r_cell[0]/Button_repatriate_army");
  // His own army is called back by its armyId alone. Sending home somebody else's takes the team's
  // id as well and another message.
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MAP_ARMY_CALL_BACK), R"({"auid":3})");
  stage.receive(MsgType::WORLD_TEAM_DETAIL,
                R"({"teamId": 4, "targetName": "Aldric", "status": 88, "maxSoliderNum": 9})");
  EXPECT_FALSE(stage.find("convergeFire/Button_aid")->enabled());  // nobody helps himself
}

TEST_F(Rallies, theHallOpensWhereOneComesFrom) {
  openFlags();
  stage.receive(MsgType::WORLD_TEAM_INFO);
  EXPECT_TRUE(stage.shows("convergealliance"));  // no watchtower, no flags
  // This building makes the difference: the same call now leads to the flags and no longer to the
  // hall.
  stage.receive(MsgType::CITY_BUILDING_INIT, R"({"list": [{"index": 1001, "defId": 10701}]})");
  openFlags();
  EXPECT_TRUE(stage.shows("flagSubcell"));
  // With false the hall comes without the button for the flags, and the one for battles moves to
  // the left.
  openRallies(false);
  stage.receive(MsgType::WORLD_TEAM_INFO);
  EXPECT_FALSE(stage.shows("Button_flag"));
  EXPECT_LT(stage.find("Button_battle")->position().x, 120);  // it takes the place
}

TEST_F(Rallies, aFlagFoldsUpAsItsResearchBegins) {
  stage.receive(MsgType::CITY_BUILDING_INIT, R"({"list": [{"index": 1001, "defId": 10701}]})");
  openFlags();
  stage.wait(0.5);
  stage.tap("flag[0]");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("flag[0]/unfolded"));
  // The message has no content. Its arrival is enough to fold the flag up.
  stage.receive(MsgType::CITY_TECH_UPLEVEL);
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("flag[0]/unfolded"));
}

TEST_F(Rallies, reinforcementsUnfoldAndGoHome) {
  openList(R"({})");
  stage.tap("Button_reinforce");
  stage.receive(MsgType::WORLD_TEAM_CITY_ARMY,
                R"({"teamId": 8, "soliderNum": 1500, "maxSoliderNum": 2000, "list": [
      {"armyId": 1, "status": 93, "name": "Kenji", "army": [[101, 1000], [201, 500]], "fightPower": 9000}]})");
  stage.wait(0.1);
  EXPECT_EQ(stage.text("convergeRelief/relief_army_num"), "Reinforcements: 1,500/2,000");
  stage.tap("con_relief_cell[0]");
  stage.wait(0.1);
  stage.shot("convergeRelief");
  stage.tap("con_relief_cell[0]/Button_repatriate");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_TEAM_REJECT_ARMY), R"({"teamId":8,"armyId":1})");
  // The list still names army 1, but without soldiers. The row has to go all the same, and the
  // hint for an empty page takes its place.
  stage.receive(MsgType::WORLD_TEAM_CITY_ARMY, R"({"teamId": 8, "soliderNum": 0, "list": [{"armyId": 1}]})");
  stage.wait(0.1);
  EXPECT_TRUE(stage.shows("converge_hint"));
  EXPECT_FALSE(stage.shows("con_relief_cell[0]"));
}

TEST_F(Rallies, whoHelpsMeanwhileIsListed) {
  openList(R"({})");
  stage.tap("Button_reinforce");
  stage.receive(MsgType::WORLD_TEAM_CITY_ARMY);
  stage.tap("Button_help_recold");
  stage.receive(MsgType::ROLE_DEFENS_HISTORY, R"({"list": [{"name": "Kenji", "num": 5, "time": 1000}]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("relief_cell[0]/relief_name"), "Kenji");
  stage.sent.clear();
  // This message carries no list itself; it makes the open record ask for its history anew.
  stage.receive(MsgType::WORLD_TEAM_CITY_ARMY_WAIT);
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::ROLE_DEFENS_HISTORY));
}

TEST_F(Rallies, ofPastDefencesTheOwnSideIsTheDefender) {
  openList(R"({})");
  stage.tap("Button_record");
  stage.receive(MsgType::WORLD_TEAM_HISTORY, R"({"list": [
      {"rType": 3, "win": 1, "time": 1000, "attacker": {"name": "Isolde"}, "defener": {"name": "Harun"}},
      {"rType": 4, "win": 0, "time": 9000, "attacker": {"name": "Harun"}, "defener": {"name": "Kenji"}}]})");
  stage.wait(0.5);
  // The newest comes first, so the battle at 9000 is row 0. Its rType of 4 puts the defender Kenji
  // on the own side, while for rType 3 it is the attacker Isolde.
  EXPECT_EQ(stage.text("battle[0]/own_name"), "Kenji");
  EXPECT_EQ(stage.text("battle[1]/own_name"), "Isolde");
  stage.shot("convergeCombatRecord");
}

}  // namespace
