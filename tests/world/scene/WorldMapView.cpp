/*
 * Tests the map as a whole: where it opens, how drags and jumps move its centre, and what it asks
 * the server for in return. Most tests start with enterMap(), which lets the opening finish and
 * forgets its requests, so counts start at zero. Nodes are found by kind and tile, the number
 * being x times 10000 plus y: land[3010321] stands at (301, 321).
 */
#include "world/scene/WorldMapView.h"

#include "model/PlayerData.h"
#include "tests/world/scene/MapStage.h"
#include "world/actions/tileMenu.h"

namespace {

TEST_F(MapTest, opensWhereThePlayerWantsElseAtHisCity) {
  change(user()).x = 200, change(user()).y = 210;
  enterMap({300, 320});
  EXPECT_EQ(map().ground().centre(), (Tile{300, 320}));
  EXPECT_TRUE(user().scenePopupsReady);
  hideWorldMap();
  EXPECT_FALSE(user().scenePopupsReady && stage.shows("homeBtn"));
  // Without a target the map opens at the player's city, not where it was left.
  openWorldMap();
  stage.wait(1);
  EXPECT_EQ(map().ground().centre(), (Tile{200, 210}));
  EXPECT_EQ(stage.text("coord"), "(200,210)");
}

TEST_F(MapTest, whoLeavesWhileItOpensIsNotHeldUp) {
  change(user()).curSceneId = SCENE_WORLD;
  openWorldMap({.targetPos = Tile{300, 320}});
  // Well short of the 1.5 s that enterMap() allows, so the map is still opening. If closing were
  // refused meanwhile, the callback would be lost and the player stuck.
  stage.wait(0.45);
  bool hasLeft = false;
  map().closeClouds(ownerless([&] { hasLeft = true; }));
  stage.wait(0.5);
  EXPECT_TRUE(hasLeft);
}

TEST_F(MapTest, aRowOfDragsAsksOnceForTheLastPlace) {
  enterMap();
  for (int i = 0; i < 3; i++) {
    stage.drag("mapGround", {-250, 0});
    stage.wait(0.1);
  }
  // The third drag was 0.1 s ago, the first 0.3 s. A delay that ran from the first drag and ended
  // by now would already have asked.
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_MAP_VIEW, &Message::t), 0);
  stage.wait(0.5);
  ASSERT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_MAP_VIEW, &Message::t), 1);
  const Value c = parseJson(stage.lastSent(MsgType::WORLD_MAP_VIEW));
  EXPECT_EQ(c["opt"].toInt(), 1);
  // The request names the place where the last drag ended, not one on the way.
  EXPECT_EQ((Tile{c["x"].toInt(), c["y"].toInt()}), map().ground().centre());
}

TEST_F(MapTest, aDragThatComesBackIsNoTap) {
  enterMap();
  const Node* cursor = stage.find("cursor");
  const Vec2 before = cursor->position(), middle{640, 360};
  Touches& touches = engine().touches;
  touches.began(1, middle);
  // The finger is up to 120 away but ends where it began. The distance from start to end is 0, so
  // the map has to remember that it moved; otherwise this would be a tap and set the cursor.
  for (const double away : {60.0, 120.0, 50.0, 2.0}) touches.moved(1, middle + Vec2{away, 0});
  touches.ended(1, middle);
  EXPECT_EQ(cursor->position(), before);
  stage.wait(0.5);
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_MAP_VIEW, &Message::t), 1);
}

TEST_F(MapTest, onlyOneFingerMovesTheLand) {
  enterMap();
  const Vec2 home = map().ground().pointOf({300, 320}), before = home - Vec2{map().ground().view().x, 0};
  Touches& touches = engine().touches;
  const Vec2 fingers[] = {{600, 300}, {700, 400}};
  for (int i = 0; i < 2; i++) touches.began(i, fingers[i]);
  for (int step = 1; step <= 10; step++)
    for (int i = 0; i < 2; i++) touches.moved(i, fingers[i] + Vec2{10.0 * step, 0});
  for (int i = 0; i < 2; i++) touches.ended(i, fingers[i] + Vec2{100, 0});
  EXPECT_LE((home - Vec2{map().ground().view().x, 0} - before).x, 100);
}

TEST_F(MapTest, marchesThatEndedWhileTheLinkWasBrokenAreGone) {
  enterMap();
  change(user()).propertyValue.set("TroopsAdd", 3);
  // The uid 7 is the player's own, as set by MapTest, so the march counts as his.
  stage.receive(MsgType::WORLD_ARMY_DP,
                R"({"list": [{"id": 5, "uid": 7, "status": 44, "ox": 301, "oy": 321}]})");
  EXPECT_TRUE(stage.shows("Image_TroopLine_Bg"));
  stage.sent.clear();
  stage.mendLink();
  EXPECT_FALSE(stage.shows("Image_TroopLine_Bg"));
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_MARK_LIST)) << "marks may have changed, too";
}

TEST_F(MapTest, whatHasLeftWhileTheLinkWasBrokenIsGone) {
  enterMap();
  stage.receive(MsgType::WORLD_POINT,
                R"({"x": 301, "y": 321, "type": 0, "bossId": 1, "bossTime": 90000, "bossHp": 5})");
  EXPECT_TRUE(stage.shows("land[3010321]"));
  stage.mendLink();
  // The answer leaves out the tile with the boss, so it goes. Its time can't be the reason, as 90
  // s are far from over.
  stage.receive(MsgType::WORLD_MAP_VIEW, R"({"plist": [{"x": 303, "y": 321, "type": 100, "uid": 9}]})");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("city[3030321]"));
  EXPECT_FALSE(stage.shows("land[3010321]"));
}

TEST_F(MapTest, guestsLeaveOnceTheirTimeIsOver) {
  enterMap();
  stage.receive(MsgType::WORLD_POINT,
                R"({"x": 301, "y": 321, "type": 0, "bossId": 1, "bossTime": 5000, "bossHp": 5})");
  stage.receive(MsgType::WORLD_POINT, R"({"x": 301, "y": 322, "type": 0, "eventId": 1, "etime": 5000})");
  // An etime of 0 means no end at all, not one that has already passed.
  stage.receive(MsgType::WORLD_POINT, R"({"x": 301, "y": 323, "type": 0, "eventId": 1, "etime": 0})");
  openTileMenu({301, 321});
  stage.wait(1);
  EXPECT_TRUE(stage.shows("Button_AttBoss"));
  // 7 s in all, past the 5 s of the boss and of the first event. The open menu loses its button
  // together with the boss.
  stage.wait(6);
  EXPECT_FALSE(stage.shows("Button_AttBoss"));
  EXPECT_FALSE(stage.shows("land[3010321]"));
  EXPECT_FALSE(stage.shows("land[3010322]"));
  EXPECT_TRUE(stage.shows("land[3010323]")) << "without a time it stays";

  stage.receive(MsgType::WORLD_POINT,
                R"({"x": 301, "y": 321, "type": 0, "bossId": 1, "bossTime": 90000, "bossHp": 5})");
  stage.wait(0.5);
  // The menu is still open and follows its tile, so the button returns with the new boss.
  EXPECT_TRUE(stage.shows("Button_AttBoss"));
  stage.receive(MsgType::MAP_BOSS_REMOVE, R"({"x": 301, "y": 321})");  // somebody has beaten it
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("Button_AttBoss"));
}

TEST_F(MapTest, jumpsStayOnTheLand) {
  enterMap();
  for (const Tile outside : {Tile{-1, 5}, {5, 1300}}) {
    EXPECT_FALSE(map().jumpTo(outside));
    EXPECT_EQ(map().ground().centre(), (Tile{300, 320}));
    // Each refused jump opens a message box, which has to go before the next try.
    stage.tap("MessageBox/btn_ok");
    stage.wait(0.5);
  }
  EXPECT_TRUE(map().jumpTo({0, 1200}));
  stage.drag("mapGround", {400, 0});  // over the left corner
  EXPECT_TRUE(map().ground().land().has(map().ground().centre()));
}

TEST_F(MapTest, theFirstQuestionAfterAStayInTheCityIsMarked) {
  change(user()).curSceneId = SCENE_WORLD;
  change(user()).worldMapViewOpt = 0;
  openWorldMap();
  stage.wait(1);
  // The first request carries the 0 set above, the next one a 1. The stp of 1 comes from the jump
  // that looks for bosses.
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_MAP_VIEW))["opt"].toInt(), 0);
  map().jumpTo({40, 40}, Arrival::lookForBosses);
  stage.wait(1);
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_MAP_VIEW))["opt"].toInt(), 1);
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_MAP_VIEW))["stp"].toInt(), 1);
}

}  // namespace
