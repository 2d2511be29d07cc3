/*
 * Checks soldiers at home, in training, wounded, on the march and on guard. Some messages replace
 * a whole record and others change single entries, and the tests pin down which does which.
 * Healing is the most tangled part: a job belongs to one of two pools of wounded, marks its plot
 * as busy, and can be changed by a message about the building's workers. After a new sign-in, jobs
 * have to be confirmed before the role info arrives.
 */
#include "model/records/soldiers.h"

#include <fmt/format.h>

#include "model/Ask.h"
#include "model/plotWork.h"
#include "model/records/buildings.h"
#include "tests/model/ModelTest.h"

namespace {

class SoldierTest : public ModelTest {
 protected:
  SoldierTest() {
    // Soldiers 2 and 3 share a bigType, which the grouping and sorting below rely on. There is no
    // row for 99, which the guards use as an unknown kind.
    rows("cfg_soldier",
         R"([{"id": 1, "bigType": 1, "name": "Spear"}, {"id": 2, "bigType": 2}, {"id": 3, "bigType": 2},
                            {"id": 5, "bigType": 5}])");
  }
};

}  // namespace

TEST_F(SoldierTest, soldiersAtHomeFollowTheirCounts) {
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 1, "num": 5}, {"defId": 2, "num": 3}]})");
  // A count of 0 removes the entry, and soldiers not named keep theirs: 2 stays and joins 3 under
  // bigType 2.
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": "1", "num": 0}, {"defId": 3, "num": 9}]})");
  EXPECT_FALSE(user.soldierData[1]);
  EXPECT_EQ(getSoldiersByBigType()[2].size(), 2u);
  receive(MsgType::CITY_P_SOLDIER_INIT, R"({"soldier": [{"defId": 1, "num": 7, "oid": 4}], "prod": []})");
  // Unlike the update, the first list replaces everything, so 2 and 3 are gone.
  ASSERT_EQ(user.soldierData.size(), 1u);
  EXPECT_EQ(user.soldierData[1]->oid, 4);
}

TEST_F(SoldierTest, trainingLastsUntilTheLastSoldier) {
  receive(MsgType::CITY_P_SOLDIER_INIT,
          R"({"prod": [{"num": 3, "time": 10000, "ptime": 4000, "buildIndex": 20, "defId": 1},
                       {"num": 3, "time": 10000, "ptime": 4000, "buildIndex": 21, "defId": 1, "type": 1}]})");
  wait(1);
  // Time is for one soldier and ptime is already spent: 3 * 10000 - 4000 = 26'000, less the second
  // waited.
  EXPECT_EQ(user.produceSoldierData[20]->countdown.left(), 25'000);
  // With type 1 the time covers the whole batch: 10000 - 4000, less that second.
  EXPECT_EQ(user.produceSoldierData[21]->countdown.left(), 5'000);

  // One soldier is still to come, so the menu stays open. It closes when num reaches 0.
  receive(MsgType::CITY_P_SOLDIER_FINISH, R"({"num": 1, "time": 10000, "buildIndex": 20, "defId": 1})");
  EXPECT_FALSE(host.asked.contains(Ask::hideMenu));
  receive(MsgType::CITY_P_SOLDIER_FINISH, R"({"num": 0, "time": 10000, "buildIndex": 20, "defId": 1})");
  receive(MsgType::CITY_P_SOLDIER_FINISH, R"({"num": 0, "time": 10000, "buildIndex": 21, "type": 1})");
  EXPECT_EQ(user.produceSoldierData[20]->countdown.left(), 0);
  EXPECT_EQ(user.produceSoldierData[21]->countdown.left(), 0);
  EXPECT_EQ(host.asked[Ask::hideMenu].size(), 2u);
}

TEST_F(SoldierTest, unitTimesReachEverybodyInMicroseconds) {
  // The num of each kind is multiplied by 1000 in the message itself, so listeners and the record
  // see the same 12'000. The count in tranum stays as sent.
  auto key = model.addMsgListener(
      ownerless([&](const Message& m) { EXPECT_EQ(m.c["list"][0]["num"].toInt(), 12'000); }));
  receive(MsgType::CITY_P_SOLDIER_VIEW, R"({"bindex": 20, "tranum": 50, "list": [{"defid": 1, "num": 12}]})");
  model.removeMsgListener(key);
  EXPECT_EQ(user.produceSoldierLockData[20]->tnum, 50);
  EXPECT_EQ(user.produceSoldierLockData[20]->list[1]->num, 12'000);
}

TEST_F(SoldierTest, healingBelongsToItsPool) {
  rows("building", R"([{"id": 1, "type": "abbey"}])");
  receive(MsgType::CITY_BUILDING_INIT, R"({"list": [{"index": 30, "defId": 1}]})");
  // The same kind of soldier lies in both pools, 9 in list and 4 in capture, which shows whether
  // the two get mixed up.
  const std::string wounded =
      R"({"bid": 30, "list": [{"defId": 1, "num": 9}], "capture": [{"defId": 1, "num": 4}],
                                  "treatNumAdd": 2})";
  receive(MsgType::CITY_P_REVERT_SOLDIER_VIEW, wounded);
  EXPECT_EQ(user.desableSoldiers[1]->total, 0);
  EXPECT_EQ(user.treatNumAdd, 2);

  // Type 2 heals from the capture pool, so the job is filed in revertingSoldiers_f.
  receive(MsgType::CITY_P_REVERT_SOLDIER,
          R"({"bid": 30, "time": 60000, "ptime": 10000, "type": 2, "army": [[1, 3], [2, 6]]})");
  EXPECT_EQ(workOn(30).state, BUILD_STATE_TREAT);
  auto job = user.revertingSoldiers_f[30];
  ASSERT_TRUE(job);
  EXPECT_EQ(job->countdown.left(), 50'000);
  // The number wounded comes from the pool, 4, and the number being healed from the message, 3.
  // Kind 2 is not in the pool, so its num is the 6 of the message.
  EXPECT_EQ(job->army[1]->num, 4);
  EXPECT_EQ(job->army[1]->total, 3);
  EXPECT_EQ(job->army[2]->num, 6);

  receive(MsgType::CITY_P_REVERT_SOLDIER_VIEW, wounded);
  // With the job running, the capture pool now has a total; the other pool has no job and stays at
  // 0.
  EXPECT_EQ(user.desableSoldiers_f[1]->total, 4);
  EXPECT_EQ(user.desableSoldiers[1]->total, 0);

  // A change of workers alters the pace, so the job takes over the new time and countdown. It is
  // the same object as before, which is why the pointer held here sees it.
  receive(MsgType::CITY_BUILDING_FARMERCHANGE,
          R"({"list": [{"index": 30, "build": 0, "farmer": 5, "time": 40000, "countdown": 20000}]})");
  EXPECT_EQ(job->countdown.left(), 20'000);
  EXPECT_EQ(job->time, 40'000);

  receive(MsgType::CITY_P_REVERT_SOLDIER_FINISH, R"({"bid": 30, "type": 2})");
  EXPECT_FALSE(user.revertingSoldiers_f[30]);
  EXPECT_EQ(workOn(30).state, BUILD_STATE_NORMAL);
}

TEST_F(SoldierTest, healingThatEndsWhileTheLinkIsBrokenIsOver) {
  for (int plot : {30, 31})
    receive(MsgType::CITY_P_REVERT_SOLDIER,
            fmt::format(R"({{"bid": {}, "time": 60000, "type": 0, "army": [[1, 3]]}})", plot));
  receive(MsgType::AUTH_SIGN_RELOGIN, R"({"v": 0})");
  receive(MsgType::CITY_P_REVERT_SOLDIER_LINE,
          R"({"bid": 31, "time": 60000, "ptime": 5000, "type": 0, "army": [[1, 3]]})");
  // The role info closes the sign-in. Plot 31 was confirmed by the line message, while plot 30 was
  // not and is set free.
  receive(MsgType::ROLE_INFO, R"({"opt": -1})");
  EXPECT_EQ(workOn(30).state, BUILD_STATE_NORMAL);
  EXPECT_EQ(workOn(31).state, BUILD_STATE_TREAT);
}

TEST_F(SoldierTest, armiesOutAreListedWithTheirWounded) {
  receive(MsgType::CITY_ARMY_INFO, R"({"soliderNum": 12, "guardArmy": [{"id": "1", "num": "8"}],
      "armys": [{"army": [{"id": 1, "num": 2}], "disable": [{"id": 1, "num": 2}, {"id": 1, "num": 3}], "x": 4}],
      "shs": [{"army": [], "name": "Ford"}]})");
  EXPECT_EQ(user.cityArmyInfo->soliderNum, 12);
  // Entries from armys come first and those from shs after them, in one list.
  ASSERT_EQ(user.soldierOut.size(), 2u);
  // Two entries of the same kind are added up, 2 + 3.
  EXPECT_EQ(user.soldierOut[0]->disable[1]->num, 5);
  EXPECT_TRUE(user.soldierOut[0]->disable[1]->idisable);
  EXPECT_EQ(user.soldierOut[1]->name, "Ford");
  receive(MsgType::CITY_ARMY_INFO);
  // An empty message clears the armies that are out but leaves the guards as they were.
  EXPECT_EQ(user.guardSoldier[1]->num, 8);
  EXPECT_TRUE(user.soldierOut.empty());
}

TEST_F(SoldierTest, guardsWalkByKind) {
  receive(MsgType::MSG_GUARD_STATUS_CHANGE,
          R"({"status": 1, "countdown": 60, "army": [[5, 1], [1, 1], [2, 1], [3, 1], [99, 1]]})");
  // Kinds of bigType 2 lead, the higher id first, then bigType 1. The unknown 99 goes behind
  // these, and bigType 5 comes last, although it was sent first.
  EXPECT_EQ(toJson(user.guard_patrol_army), "[[3,1],[2,1],[1,1],[99,1],[5,1]]");
  EXPECT_EQ(user.guard_patrol_info->countdown.left(), 60'000);
  EXPECT_EQ(toJson(host.asked[Ask::showGainBtn]), "[3008]");
}

TEST_F(SoldierTest, savedArmiesAreReplacedOneByOne) {
  receive(MsgType::MSG_ARMY_TEAM_INFO, R"({"list": [{"id": 1, "ship": 2, "army": [[1, 50]]}, {"id": 2}]})");
  receive(MsgType::MSG_SAVE_ARMY_TEAM, R"({"id": 1, "maxArmyType": 3, "army": [[2, 7]]})");
  EXPECT_TRUE(user.haveArmyTeams);
  EXPECT_EQ(user.armyTeamData.size(), 2u);
  // The saved team takes the new army in place of the old, so the 50 of kind 1 are not merged in.
  // Team 2 is untouched.
  EXPECT_EQ(user.armyTeamData[1]->army, (std::map<int64_t, int64_t>{{2, 7}}));
}
