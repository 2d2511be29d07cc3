// His own server goes on telling of its map while the player is on another one.
#include "tests/model/ModelTest.h"

// After the entry on SERVER_CROSS, armies and marks told by SERVER_MAIN must not appear on the map
// in view.
TEST_F(ModelTest, homeIsNoPartOfTheStrangeLand) {
  receive(MsgType::MSG_CROSS_PLAYER_INIT_RE, "{}", SERVER_CROSS);
  receive(MsgType::MSG_CROSS_PLAYER_ENTRY, R"({"x": 50, "y": 40})", SERVER_CROSS);
  receive(MsgType::WORLD_ARMY_DP, R"({"list": [{"id": 9, "uid": 7}]})", SERVER_MAIN);
  receive(MsgType::ROLE_ORIGIN_UPDATE, R"({"x": 612, "y": 488})", SERVER_MAIN);
  receive(MsgType::WORLD_MARK_ADD, R"({"family": [{"x": 612, "y": 488}]})", SERVER_MAIN);
  EXPECT_TRUE(worldMapData().troopData.empty());
  EXPECT_FALSE(host.asked.contains(Ask::addAllianceMark));
  // The new origin at home is not applied to the position on the other map, but it is not lost
  // either: leaving brings 612 out below.
  EXPECT_EQ(user.x, 50);
  EXPECT_EQ(serverOf(MsgType::FAMILY_MARK_ADD), SERVER_CROSS);
  EXPECT_EQ(serverOf(MsgType::WORLD_FORT_HERO_USE_SKILL), SERVER_MAIN) << "his heroes wait at home";
  receive(MsgType::CROSS_SEVER_ONEXIT, "{}", SERVER_CROSS);
  EXPECT_EQ(user.x, 612);
}
