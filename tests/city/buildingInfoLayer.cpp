/*
 * Checks the screen that describes a building, using a farm of level 5 that the constructor puts
 * on plot 20001. Messages about the farm arrive while the screen is open, and its level,
 * countdown, output and questions have to follow them. The last test opens the same screen for a
 * row of the configuration, where no building stands behind it.
 */
#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/screens.h"
#include "tests/city/CityStage.h"

namespace {

class BuildingInfoTest : public CityTest {
 protected:
  BuildingInfoTest() { enterCity(R"([{"index": 20001, "defId": 10305, "farmer": 3}])"); }
  // Looked up anew at each call and used without a check, so the farm has to stand.
  buildingObj& farm() { return *city().part<CityBuildings>().at(20001); }
  void open() {
    openBuildingInfo(farm());
    stage.wait(0.5);
  }
};

TEST_F(BuildingInfoTest, anUpgradeStillHasItsOldLevel) {
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 20001, "defId": 10306, "countdown": 90000})");
  open();
  EXPECT_EQ(stage.text("buildingInfoLayer/bLevel"), "5");
  // The rows count from 0, so level 5 is level[4]. Although the message already names 10306, the
  // row of the level that stands is the one selected.
  EXPECT_TRUE(stage.shows("buildingInfoLayer/level[4]/Image_select"));
  EXPECT_FALSE(stage.shows("buildingInfoLayer/level[5]/Image_select"));
  EXPECT_EQ(stage.text("buildingInfoLayer/level[4]"), "5 41 1,680");
  EXPECT_EQ(stage.text("buildingInfoLayer/Text_buildingTime"), "Upgrading: 0:01:30");
  // Of the 90 seconds 31 pass, which leaves 59.
  stage.skip(31);
  EXPECT_EQ(stage.text("buildingInfoLayer/Text_buildingTime"), "Upgrading: 0:00:59");
  // Now 91 seconds have passed, but the server has not yet reported the end. The work can no
  // longer be cancelled, and the level stays 5 until that report comes.
  stage.skip(60);  // too late to call it off
  EXPECT_FALSE(stage.shows("buildingInfoLayer/Node_buildingState"));
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 20001, "defId": 10306})");
  stage.wait(1);
  EXPECT_EQ(stage.text("buildingInfoLayer/bLevel"), "6");
}

TEST_F(BuildingInfoTest, workIsCalledOffAfterAQuestion) {
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 20001, "defId": 10306, "countdown": 90000})");
  open();
  stage.tap("buildingInfoLayer/Button_cancel");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("msgBox/msg"), "Stop upgrading the Farm?");
  stage.tap("msgBox/btn_cancel");
  EXPECT_FALSE(hasSent(MsgType::CITY_BUILDING_CANCEL));
  // Gives the first question time to close before the button beneath it is tapped again.
  stage.wait(0.5);
  stage.tap("buildingInfoLayer/Button_cancel");
  stage.wait(0.5);
  stage.tap("msgBox/btn_ok");
  ASSERT_TRUE(hasSent(MsgType::CITY_BUILDING_CANCEL));
  EXPECT_EQ(sent.back().c["bid"].toInt(), 20001);
  // Asking is not enough: the screen closes and the farm is normal again once the server has
  // answered with the same plot.
  receive(MsgType::CITY_BUILDING_CANCEL, R"({"bid": 20001})");
  EXPECT_FALSE(stage.shows("buildingInfoLayer"));
  EXPECT_EQ(farm().getState(), BUILD_STATE_NORMAL);
}

TEST_F(BuildingInfoTest, theQuestionEndsWithTheWork) {
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 20001, "defId": 10306, "countdown": 90000})");
  open();
  stage.tap("buildingInfoLayer/Button_cancel");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("msgBox"));
  // The work ends while the question about stopping it is still open, so the question has to go
  // without an answer.
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 20001, "defId": 10306})");
  stage.wait(1.1);
  EXPECT_FALSE(stage.shows("msgBox"));
}

TEST_F(BuildingInfoTest, aFarmSaysWhatWaitsThere) {
  open();
  EXPECT_EQ(stage.text("buildingInfoLayer/output"), "Food to collect: 0");
  // Arrives with the screen open, and the amount has to change there from 0 to 1,480.
  receive(MsgType::CITY_RESOURCE_INFO, R"({"bindex": 20001, "data": 1480})");
  EXPECT_EQ(stage.text("buildingInfoLayer/output"), "Food to collect: 1,480");
  EXPECT_EQ(stage.text("buildingInfoLayer/workers"), "Workers: 3/4");
}

TEST_F(BuildingInfoTest, aKindOfBuildingHasNeitherWorkNorOutput) {
  // A row has no plot and no state, so the parts about output and work stay hidden while the name
  // is still shown.
  openBuildingInfo(cfgStore().row(CfgType::BUILDING, 10301));
  stage.wait(0.5);
  EXPECT_EQ(stage.text("buildingInfoLayer/name"), "Farm");
  EXPECT_FALSE(stage.shows("buildingInfoLayer/Image_food_info"));
  EXPECT_FALSE(stage.shows("buildingInfoLayer/Node_buildingState"));
}

}  // namespace
