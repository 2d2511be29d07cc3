/*
 * Follows rallies and attack warnings from the server's messages into the user's record. Team
 * lists and team details replace what was known before, whereas rally hints and warnings pile up
 * until something takes them away. Tips shown to the player are read from the host.
 */
#include "model/records/rallies.h"
#include "model/Ask.h"
#include "tests/journey.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, ralliesAreListedByBothSides) {
  receive(MsgType::WORLD_TEAM_INFO, R"({
    "teamAttack": [{"teamId": 1, "name": "tid5", "language": 1, "tp": 2, "bossId": 9, "countTime": 60000, "attacker": {"leader": "Ada", "teamId": 1}},
                   {"teamId": 2, "name": "tid5"}],
    "teamDefen": [{"teamId": 2, "tp": 1, "bossId": 9, "attacker": {"teamId": 4}, "defener": {"leader": "Bea", "teamId": 5}}]})");
  // Team 2 is in both lists, and the entry from teamDefen is the one that stays.
  auto attack = user.teamArmyData[1], defence = user.teamArmyData[2];
  ASSERT_TRUE(attack && defence);
  EXPECT_EQ(attack->warType, 1);
  EXPECT_EQ(attack->name, "resolved tid5");
  EXPECT_EQ(attack->attacker.leader, "Ada");
  EXPECT_FALSE(attack->defener);
  EXPECT_EQ(attack->bossId, 9);
  // One sum checks four fields for zero. The message did send bossId 9 and a defender's teamId of
  // 5, but neither is kept for a defence.
  EXPECT_EQ(defence->warType + defence->ConergeType + defence->bossId + defence->defener->attackId, 0);
  EXPECT_EQ(defence->attacker.attackId, 4);
  // A list without teamDefen clears the defences too, as the whole record is rebuilt from each
  // message.
  receive(MsgType::WORLD_TEAM_INFO, R"({"teamAttack": []})");
  EXPECT_TRUE(user.teamArmyData.empty());
}

TEST_F(ModelTest, aRallyInViewBringsItsArmies) {
  receive(MsgType::WORLD_TEAM_DETAIL,
          R"({"teamId": 1, "ox": 3, "list": [{"armyId": 7, "counttime": 4000}]})");
  receive(MsgType::WORLD_TEAM_DETAIL,
          R"({"teamId": 2, "ox": 4, "list": [{"armyId": 8, "counttime": 4000}]})");
  EXPECT_EQ(user.teamArmyQueueData->leaderX, 4);
  // Army 7 went with the first rally; just the armies of the rally last looked at are held.
  EXPECT_EQ(user.teamArmyInfoData.size(), 1u);
  EXPECT_EQ(user.teamArmyInfoData[8]->counttime.left(), 4000);
}

TEST_F(ModelTest, newRalliesAreCountedAndTold) {
  receive(MsgType::WORLD_TEAM_CREATE, R"({"atc": 0})");
  EXPECT_TRUE(host.tips.empty());
  receive(MsgType::WORLD_TEAM_CREATE, R"({"atc": 1})");
  beAway();
  receive(MsgType::WORLD_TEAM_CREATE, R"({"atc": 1})");
  EXPECT_EQ(host.tips, (Lines{"allianceCalledRally", "campCalledRally"}));
  // Both messages with atc 1 count as attacks, at home or away; only the wording of the tip
  // differs. The one with atc 0 counts for defence and stays silent.
  EXPECT_EQ(user.allianceConvergeHint.attack, 2);
  EXPECT_EQ(user.allianceConvergeHint.defener, 1);
}

TEST_F(ModelTest, warningsStandUntilTheyAreCalledOff) {
  for (const char* uid : {R"("123")", "123", "5"})
    receive(MsgType::ROLE_BE_ATTACK_ALERT, R"({"countTime": 30000, "uid": )" + std::string(uid) + "}");
  wait(5);
  ASSERT_EQ(user.warningList.size(), 3u);  // two armies of one lord
  EXPECT_EQ(user.warningList[0]->countTime.left(), 25'000);
  // The uid is compared as a number, so this takes away both the warning sent with "123" as text
  // and the one sent with 123.
  receive(MsgType::ROLE_BE_ATTACK_ALERT_REMOVE, R"({"uid": 123})");
  ASSERT_EQ(user.warningList.size(), 1u);
  EXPECT_EQ(user.warningList[0]->uid, 5);
}
