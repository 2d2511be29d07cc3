/*
 * Checks buildings and the jobs that run on them, from the city messages to the records in user.
 * Standing buildings are in user.building and jobs in user.buildingDateLine, both by plot index,
 * and workOn derives the state of a plot from them. A start message adds a job, and a finish or
 * cancel message removes it. Several tests cover jobs that ended while the connection was lost,
 * where no such message arrives and the next list has to settle it.
 */
#include "model/records/buildings.h"
#include "model/Ask.h"
#include "model/plotWork.h"
#include "model/records/soldiers.h"
#include "model/records/techs.h"
#include "tests/model/ModelTest.h"

// Begins with a center at plot 4001 and a house at plot 1, both of level 1. The wonder has a row
// in the table but does not stand in the city.
class BuildingTest : public ModelTest {
 protected:
  BuildingTest() {
    rows("building", R"([
      {"id": 1, "type": "center", "level": 1, "nextlvid": 2, "countryId": 1}, {"id": 2, "type": "center", "level": 2, "countryId": 1},
      {"id": 11, "type": "house", "level": 1, "countryId": 1}, {"id": 21, "type": "wonder", "level": 1, "countryId": 1}])");
    receive(MsgType::CITY_BUILDING_INIT,
            R"({"list": [{"index": 4001, "defId": 1, "farmer": 2}, {"index": 1, "defId": 11}]})");
  }
};

TEST_F(BuildingTest, theListKeepsWhatItDoesNotNameButCountsAnew) {
  EXPECT_EQ(user.centerBuild, user.building[4001]);
  EXPECT_EQ(user.centerBuild->getNextLevelDef()["level"].toInt(), 2);
  // Plots missing from a later list stay, so three buildings remain. The count by type is rebuilt
  // from the new list alone and holds just its one house.
  receive(MsgType::CITY_BUILDING_INIT, R"({"list": [{"index": 2, "defId": 11}]})");
  EXPECT_EQ(user.building.size(), 3u);
  EXPECT_EQ(toJson(user.buildingTypeNum), R"({"house":1})");
}

TEST_F(BuildingTest, whatStandsIsAskedByTypeAndLevel) {
  EXPECT_TRUE(hasBuildingLevel("center", 1));
  // hasBuildingAboveLevel is strict: a center of level 1 is above 0 but not above 1.
  EXPECT_FALSE(hasBuildingLevel("center", 2) || hasBuildingAboveLevel("center", 1));
  EXPECT_TRUE(hasBuildingAboveLevel("center", 0));
  // A type that does not stand fails even for level 0.
  EXPECT_FALSE(hasBuildingLevel("wonder", 0));
  EXPECT_FALSE(hasBuildingNotInState("house", BUILD_STATE_NORMAL));
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 1, "defId": 12})");
  EXPECT_TRUE(hasBuildingNotInState("house", BUILD_STATE_NORMAL));
}

TEST_F(BuildingTest, aJobRunsAndEndsInANewBuilding) {
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 4001, "defId": 2, "countdown": 60000, "farmer": 3})");
  wait(5);
  // The job keeps counting while it runs: 60000 less five seconds leaves 55000.
  auto job = user.buildingDateLine[4001];
  ASSERT_TRUE(job);
  EXPECT_EQ(job->countdown.left(), 55000);
  EXPECT_EQ(workOn(4001).state, BUILD_STATE_UPLEVEL);
  EXPECT_EQ(countBuildingDateLine("center"), 1);
  EXPECT_EQ(countBuildingDateLine("center", BUILD_STATE_STRUCT), 0);

  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 4001, "defId": 2, "farmer": 3})");
  EXPECT_TRUE(user.buildingDateLine.empty());
  // centerBuild must follow the finished building, or it would still show the old level.
  EXPECT_EQ(user.centerBuild->defId, 2);
  EXPECT_EQ(workOn(4001).state, BUILD_STATE_NORMAL);
  EXPECT_EQ(toJson(host.asked[Ask::reportLevel]), "[2]");
}

TEST_F(BuildingTest, whatEndedWhileTheLinkWasBrokenIsNoSiteAnyMore) {
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 4001, "defId": 2, "countdown": 600000})");
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 1, "defId": 12, "countdown": 600000})");
  receive(MsgType::CITY_BUILDING_STRUCT, R"({"index": 2, "defId": 11, "countdown": 60000})");
  // One second past the end of the job at plot 2, while the other two have over eight minutes
  // left.
  wait(61);
  // Plot 4001 already has the building its job was to produce, so that job is over despite the
  // time left. Plot 1 is not in the list and proves nothing, so its job goes on.
  receive(MsgType::CITY_BUILDING_INIT,
          R"({"list": [{"index": 4001, "defId": 2}, {"index": 2, "defId": 11}]})");
  EXPECT_FALSE(user.buildingDateLine[4001]) << "somebody has helped";
  EXPECT_FALSE(user.buildingDateLine[2]);
  EXPECT_TRUE(user.buildingDateLine[1]);
}

TEST_F(BuildingTest, newBuildingsAreCountedAndEachJobMayBeHelped) {
  receive(MsgType::CITY_BUILDING_STRUCT_FINISH, R"({"index": 2, "defId": 11})");
  EXPECT_EQ(user.buildingTypeNum["house"].toInt(), 2);
  receive(MsgType::BULID_ID_LIST, R"({"list": [1, 2]})");
  // A list of running jobs is no new order, so plot 1 stays marked as helped.
  receive(MsgType::CITY_BUILDING_DATE_LINE, R"({"list": [{"index": 1, "defId": 11}]})");
  EXPECT_EQ(user.familyHelpedBid, (std::vector<int64_t>{1, 2}));
  // A new order at plot 1 may be helped again, so only that mark is removed.
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 1, "defId": 11, "countdown": 1000})");
  EXPECT_EQ(user.familyHelpedBid, std::vector<int64_t>{2});
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 2, "defId": 11})");
  EXPECT_TRUE(user.familyHelpedBid.empty());  // the answer to the next order may be lost
}

TEST_F(BuildingTest, jobsUnderWayAreToldApart) {
  // An empty newDefId means an upgrade. With one set, it depends on the plot: 4001 has a building,
  // so it is being changed, while 9 has none and is being built.
  receive(MsgType::CITY_BUILDING_DATE_LINE, R"({"list": [{"index": 1, "defId": 11, "newDefId": ""},
      {"index": 4001, "defId": 1, "newDefId": "21"}, {"index": 9, "defId": 11, "newDefId": "21"}]})");
  EXPECT_EQ(workOn(1).state, BUILD_STATE_UPLEVEL);
  EXPECT_EQ(workOn(4001).state, BUILD_STATE_CHANGE);
  EXPECT_EQ(workOn(9).state, BUILD_STATE_STRUCT);
  // The bid is the plot index, here sent as text.
  receive(MsgType::CITY_BUILDING_CANCEL, R"({"bid": "9"})");
  EXPECT_FALSE(user.buildingDateLine[9]);
  EXPECT_EQ(toJson(host.asked[Ask::cancelState]), "[9]");
}

TEST_F(BuildingTest, whatWasCalledOffWhileTheLinkWasBrokenIsOver) {
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 1, "defId": 12, "countdown": 60000})");
  // After signing in again the next list of jobs is complete, so the job at plot 1, which it does
  // not name, counts as called off although its time has not run out.
  receive(MsgType::AUTH_SIGN_RELOGIN, R"({"v": 0})");
  receive(MsgType::CITY_BUILDING_DATE_LINE, R"({"list": [{"index": 4001, "defId": 2, "countdown": 60000}]})");
  EXPECT_EQ(workOn(1).state, BUILD_STATE_NORMAL);
  EXPECT_EQ(workOn(4001).state, BUILD_STATE_UPLEVEL);
}

TEST_F(BuildingTest, newWorkersChangeTheTimeOfEveryJob) {
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 4001, "defId": 2, "countdown": 60000, "farmer": 3})");
  receive(MsgType::CITY_P_SOLDIER, R"({"buildIndex": 1, "defId": 5, "num": 3, "time": 9000})");
  wait(10);
  // Entries without "build" set the building job; "build": 0 means the work done inside the
  // building. Plot 77 has no building and must be passed over.
  receive(MsgType::CITY_BUILDING_FARMERCHANGE, R"({"list": [
      {"index": 4001, "farmer": 6, "countdown": 25000},
      {"index": 1, "build": 0, "farmer": 4, "time": 6000, "countdown": 2000, "pnum": 2}, {"index": 77, "build": 0}]})");
  EXPECT_EQ(user.buildingDateLine[4001]->builder, 6);
  EXPECT_EQ(user.buildingDateLine[4001]->countdown.left(), 25'000);
  EXPECT_EQ(user.building[1]->worker, 4);
  // The sent countdown of 2000 plus one full time of 6000, with pnum at 2, makes 8000.
  EXPECT_EQ(user.produceSoldierData[1]->countdown.left(), 8000);

  rows("tech_update", "[]");
  receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 12, "countdown": 9000, "index": 4001})");
  // The same kind of entry reaches a running research when that is the work at the plot.
  receive(MsgType::CITY_BUILDING_FARMERCHANGE,
          R"({"list": [{"index": 4001, "build": 0, "countdown": 4000}]})");
  EXPECT_EQ(user.techServerDatas[12]->countdown.left(), 4000);
}
