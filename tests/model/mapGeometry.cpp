/*
 * Checks the arithmetic of the map (keys, segments, angles), the lands read from the map files,
 * and the rules for building a city or reaching out from owned land. Which map applies depends on
 * where the player is: tiles run from 0 to 1200 at home and from 0 to 100 after beAway. The later
 * tests put cells into the shared map records and then change those same cells, so their checks
 * depend on the order.
 */
#include "model/mapGeometry.h"

#include "model/records/alliance.h"
#include "model/records/cross.h"
#include "model/records/map.h"
#include "protocol/codes.h"
#include "tests/journey.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, tilesHaveKeysOnTheMapOnly) {
  for (Tile tile : {Tile{0, 0}, {1200, 0}, {0, 1200}, {600, 601}})
    EXPECT_EQ(me::keyToTile(me::tileToKey(tile)), tile);
  for (Tile tile : {Tile{-1, 5}, {1201, 5}, {5, -1}, {5, 1201}}) EXPECT_EQ(me::tileToKey(tile), -1);
  beAway();
  // The smaller map is 101 tiles wide, so the key is 100 * 101 + 100.
  EXPECT_EQ(me::tileToKey({100, 100}), 10'200);
  EXPECT_EQ(me::tileToKey({101, 0}), -1);

  // Still away here: fort ids and segment keys do not depend on the map in use, or tiles beyond
  // 100 would fail.
  EXPECT_EQ(me::tileToFortId(THRONE_TILE), 6'000'600);
  EXPECT_EQ(me::fortIdToTile(6'000'600), THRONE_TILE);
  const int64_t road = me::segmentKey({1150, 1200}, {1150, 50});
  EXPECT_EQ(road, me::segmentKey({1150, 50}, {1150, 1200}));
  // A segment has one key for both directions, and its points come back with {1150, 50} first,
  // whichever end was given first.
  EXPECT_EQ(me::segmentKeyToPoints(road), (std::pair{Tile{1150, 50}, Tile{1150, 1200}}));
}

TEST_F(ModelTest, directionsGoRoundFromTheRight) {
  for (double angle : {0.0, 45.0, -90.0, 170.0}) {
    const Vec2 point = me::pointOnCircle({10, 20}, 5, angle);
    EXPECT_NEAR(me::angleOf({10, 20}, point), angle, 1e-9);
    EXPECT_NEAR((point - Vec2{10, 20}).length(), 5, 1e-9);
  }
  EXPECT_NEAR(me::lineRotation({0, 0}, {0, 5}), -90, 1e-9);
  for (int i = 0; i < 100; ++i) {
    // The first function keeps each axis within its own limit, a box; the second keeps the
    // distance within 80, a circle. The points are random, hence the many tries.
    const Vec2 near = me::randomPointNear({0, 0}, 100, 30);
    EXPECT_TRUE(std::abs(near.x) <= 100 && std::abs(near.y) <= 30);
    EXPECT_LE(me::randomPointAround({0, 0}, 80).length(), 80);
  }
}

TEST_F(ModelTest, eachMapHasLandsOfItsOwn) {
  rows("map_event_data", R"([{"id": 309, "landlv": 3}, {"id": 419, "landlv": 4}])");
  std::filesystem::create_directories(folder() / "maps");
  const auto write = [&](const char* name, int size, Tile special) {
    std::ofstream file(folder() / "maps" / name);
    for (int y = 0; y < size; ++y)
      for (int x = 0; x < size; ++x)
        file << (Tile{x, y} == special ? 419 : 309) << (x + 1 < size ? "," : ",\n");
  };
  write("mapdata.txt", 1201, {1200, 7});
  write("flagmapdata.txt", 101, {100, 100});
  const auto level = [](Tile tile) { return getMapEventAt(tile)["landlv"].toInt(); };
  loadMapData();
  EXPECT_EQ(level({1200, 7}), 4);
  EXPECT_EQ(level({1199, 7}), 3);
  EXPECT_EQ(level({1201, 7}), 0);
  // Without a check of the limits, {-1, 8} would give the index 8 * 1201 - 1, which is that of
  // {1200, 7}, and so level 4 instead of 0.
  EXPECT_EQ(level({-1, 8}), 0);
  beAway(CROSS_ACT_FLAG);
  EXPECT_EQ(level({100, 100}), 4);
  EXPECT_EQ(level({101, 7}), 0);
  user.curSceneId = SCENE_WORLD;  // not there yet
  // The scene decides which file counts: back in SCENE_WORLD the home map's lands apply, though
  // beAway was called before.
  EXPECT_EQ(level({1200, 7}), 4);
}

TEST_F(ModelTest, roadTilesHaveALitTwin) {
  for (auto [gid, kind] :
       {std::pair{40, 0}, {41, 241}, {60, 244}, {61, 246}, {75, 255}, {76, 0}, {240, 0}, {300, 300}})
    EXPECT_EQ(tileGidToKind(gid), kind) << gid;
}

TEST_F(ModelTest, aCityNeedsOwnOpenLandAwayFromRoadsAndEdges) {
  // Makes the 3 by 3 cells around a centre the player's own open land, which is the ground a city
  // needs.
  const auto own = [&](Tile centre) {
    for (int64_t dx = -1; dx <= 1; ++dx)
      for (int64_t dy = -1; dy <= 1; ++dy) {
        auto cell = std::make_shared<mapCellData>(Tile{centre.x + dx, centre.y + dy}, POINT_LAND);
        cell->occState = OCC_STATE_OWN;
        putMapCell(cell);
      }
  };
  own({4, 600});
  own({5, 700});
  own({300, 300});
  Tile road{-1, -1};
  // The road is captured by reference, so setting it below moves the one tile of gid 60. Until
  // then it lies at {-1, -1}, off the map.
  const auto floor = [&](Tile tile) { return tile == road ? 60 : 1; };
  // The land is owned in both cases; x = 4 is too near to the edge and x = 5 is just far enough.
  EXPECT_FALSE(canPlaceCity({4, 600}, floor));
  EXPECT_TRUE(canPlaceCity({5, 700}, floor));
  // One step to the right the city would need x = 302, but the owned cells end at 301.
  EXPECT_FALSE(canPlaceCity({301, 300}, floor));
  // A road 4 tiles away on both axes forbids the city, one 5 tiles away does not.
  for (auto [tile, allowed] : {std::pair{Tile{304, 304}, false}, {{305, 305}, true}}) {
    road = tile;
    EXPECT_EQ(canPlaceCity({300, 300}, floor), allowed);
  }
  // A corner cell that is no longer open land is enough to forbid it, even if it is still owned.
  mapRecords().mapCellDatas[me::tileToKey({301, 301})]->pointType = POINT_STATION;
  EXPECT_FALSE(canPlaceCity({300, 300}, floor));
}

TEST_F(ModelTest, captivesReachFromTheirOwnLandOnly) {
  auto land = std::make_shared<mapCellData>(Tile{10, 10}, POINT_LAND);
  putMapCell(land);
  EXPECT_FALSE(isNearOwnLand({11, 11}));
  land->occState = OCC_STATE_ALLIED;
  EXPECT_TRUE(isNearOwnLand({11, 11}));
  // Only direct neighbours count, corners included: {11, 11} touches {10, 10}, {12, 11} does not.
  EXPECT_FALSE(isNearOwnLand({12, 11}));
  user.captor = std::make_shared<captorData>();
  // Allied land served until now; with a captor set it no longer does, and only own land helps.
  EXPECT_FALSE(isNearOwnLand({11, 11}));
  land->occState = OCC_STATE_OWN;
  EXPECT_TRUE(isNearOwnLand({11, 11}));
}
