/*
 * Checks how the city view and the server's data meet: the cloud panel covers the view until the
 * player's data are in, a hidden city refreshes itself on return, and army teams are requested
 * again until they have come.
 */
#include "model/PlayerData.h"
#include "tests/city/CityStage.h"

namespace {

TEST_F(CityTest, theCityIsBuiltOnceThePlayersDataHaveArrived) {
  openCity();
  stage.wait(1);
  EXPECT_TRUE(stage.shows("Panel_Cloud"));
  enterRichCity();
  EXPECT_TRUE(user().scenePopupsReady);
  EXPECT_EQ(stage.text("uname"), "Aldric");
  EXPECT_FALSE(stage.shows("Panel_Cloud"));
}

TEST_F(CityTest, behindTheWorldMapItHearsNothingAndComesBackUpToDate) {
  enterCity();
  hideCity();
  receive(MsgType::ROLE_RESOURCE_UPDATE);
  hideCity();  // nothing more happens
  EXPECT_FALSE(stage.shows("uname"));
  EXPECT_TRUE(showCity());
  EXPECT_TRUE(hasSent(MsgType::ROLE_BUILD_DATA_RERESH));
  stage.wait(1);
  EXPECT_TRUE(user().scenePopupsReady);
  EXPECT_TRUE(stage.shows("uname"));
}

TEST_F(CityTest, armyTeamsAreAskedForUntilTheyArrive) {
  enterCity();
  receive(MsgType::ROLE_DATELINE_DATA);
  EXPECT_TRUE(hasSent(MsgType::MSG_ARMY_TEAM_INFO));
  receive(MsgType::MSG_ARMY_TEAM_INFO);
  // Emptied so that the last check sees just what the second ROLE_DATELINE_DATA sets off.
  sent.clear();
  receive(MsgType::ROLE_DATELINE_DATA);
  EXPECT_FALSE(hasSent(MsgType::MSG_ARMY_TEAM_INFO));
}

}  // namespace
