#include "world/scene/WorldMapView.h"

#include "tests/world/scene/MapStage.h"

namespace {

TEST_F(MapTest, opensWhereThePlayerWantsElseAtHisCity) {
  user().x = 200, user().y = 210;
  enterMap({300, 320});
  EXPECT_EQ(map().ground().centre(), (Tile{300, 320}));
  EXPECT_TRUE(user().scenePopupsReady);
  hideWorldMap();
  EXPECT_FALSE(user().scenePopupsReady && stage.shows("homeBtn"));
  openWorldMap();
  stage.wait(1);
  EXPECT_EQ(map().ground().centre(), (Tile{200, 210}));
  EXPECT_EQ(stage.text("coord"), "(200,210)");
}

TEST_F(MapTest, aRowOfDragsAsksOnceForTheLastPlace) {
  enterMap();
  for (int i = 0; i < 3; i++) {
    stage.drag("mapGround", {-250, 0});
    stage.wait(0.1);
  }
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_MAP_VIEW, &Message::t), 0);
  stage.wait(0.5);
  ASSERT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_MAP_VIEW, &Message::t), 1);
  const Value c = parseJson(stage.lastSent(MsgType::WORLD_MAP_VIEW));
  EXPECT_EQ(c["opt"].toInt(), 1);
  EXPECT_EQ((Tile{c["x"].toInt(), c["y"].toInt()}), map().ground().centre());
}

TEST_F(MapTest, jumpsStayOnTheLand) {
  enterMap();
  for (const Tile outside : {Tile{-1, 5}, {5, 1300}}) {
    EXPECT_FALSE(map().jumpTo(outside));
    EXPECT_EQ(map().ground().centre(), (Tile{300, 320}));
    stage.tap("MessageBox/btn_ok");
    stage.wait(0.5);
  }
  EXPECT_TRUE(map().jumpTo({0, 1200}));
  stage.drag("mapGround", {400, 0});  // over the left corner
  EXPECT_TRUE(map().ground().land().has(map().ground().centre()));
}

TEST_F(MapTest, theFirstQuestionAfterAStayInTheCityIsMarked) {
  user().curSceneId = SCENE_WORLD;
  user().worldMapViewOpt = 0;
  openWorldMap();
  stage.wait(1);
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_MAP_VIEW))["opt"].toInt(), 0);
  map().jumpTo({40, 40}, Arrival::lookForBosses);
  stage.wait(1);
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_MAP_VIEW))["opt"].toInt(), 1);
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_MAP_VIEW))["stp"].toInt(), 1);
}

}  // namespace
