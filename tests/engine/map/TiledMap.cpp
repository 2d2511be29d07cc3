/*
 * Checks an isometric map from its geometry to its files. Tiles turn into points and back, layers
 * hold a number per tile, and drawing is judged by the count of quads on the canvas. The last test
 * writes small map files into the stage's folder and loads them, expecting one reported problem
 * for a file that can't be used.
 */
#include "engine/map/TiledMap.h"

#include <fstream>

#include "tests/EngineStage.h"

TEST(TiledMap, tilesAndPointsConvertBothWays) {
  EngineStage stage;
  TiledMap map(1201, 1201);
  // Tile {0, 0} is the top of the diamond. A step along x goes right and down, a step along y left
  // and down, by half a tile: 124 and 62.
  EXPECT_EQ(map.pointOf({0, 0}), (Vec2{1201 * 124, map.size().height - 62}));
  EXPECT_EQ(map.pointOf({1, 0}) - map.pointOf({0, 0}), (Vec2{124, -62}));
  EXPECT_EQ(map.pointOf({0, 1}) - map.pointOf({0, 0}), (Vec2{-124, -62}));
  // A point is in a tile while |dx| / 124 + |dy| / 62 is below 1. The offsets come close: 120 /
  // 124 and 60 / 124 + 30 / 62 are both 0.97. Tile {-1, -3} shows that tiles outside the map are
  // not clamped.
  for (Tile tile : {Tile{0, 0}, Tile{600, 600}, Tile{1200, 0}, Tile{0, 1200}, Tile{1200, 1200}, Tile{-1, -3}})
    for (Vec2 off : {Vec2{}, Vec2{120, 0}, Vec2{-120, 0}, Vec2{0, 60}, Vec2{0, -60}, Vec2{60, 30}})
      EXPECT_EQ(map.tileAt(map.pointOf(tile) + off), tile) << tile.x << " " << tile.y;
  // 70 / 124 + 35 / 62 = 1.13, so the point is past the edge, in the neighbour to the upper right.
  EXPECT_EQ(map.tileAt(map.pointOf({5, 5}) + Vec2{70, 35}), (Tile{5, 4}));
}

TEST(TiledMap, itKnowsTheTileInTheMiddleOfTheScreen) {
  EngineStage stage;
  auto& root = stage.engine.scene().make<Node>();
  root.setAnchor({0, 0});
  root.setPosition({-70, 30});
  auto& map = root.make<TiledMap>(101, 101);
  map.setScale(0.5);
  // Puts a map point in the middle of the screen. The parent's shift is undone by fromScreen, the
  // map's own scale by the factor 0.5.
  const auto positionFor = [&](Vec2 point) {
    const Size screen = stage.engine.screen().size();
    return root.fromScreen({screen.width / 2, screen.height / 2}) - point * 0.5;
  };
  map.setPosition(positionFor(map.pointOf({3, 0})));
  EXPECT_EQ(map.centerTile(), (Tile{3, 0}));
}

TEST(TiledMap, changedTilesGoBackToWhatTheMapWasMadeWith) {
  EngineStage stage;
  TiledMap map(3, 2);
  TileLayer& floor = map.addLayer("floor", -2, {1, 2, 3, 4, 5, 6});
  TileLayer& block = map.addLayer("block", -1);
  EXPECT_EQ(map.layer("floor"), &floor);
  // Numbers run row by row: {2, 1} is index 1 * 3 + 2 = 5, which holds 6.
  EXPECT_EQ(floor.number({2, 1}), 6);
  floor.setNumber({2, 1}, 0);
  block.setNumber({0, 0}, 7);
  // Unchecked, this would land on index 3, which is tile {0, 1}; that one has to stay 0 below.
  block.setNumber({3, 0}, 7);  // outside
  EXPECT_EQ(floor.number({2, 1}), 0);
  EXPECT_EQ(block.number({0, 0}), 7);
  EXPECT_EQ(block.number({0, 1}), 0);
  EXPECT_EQ(floor.number({-1, 0}), 0);
  floor.reset({2, 1});
  EXPECT_EQ(floor.number({2, 1}), 6);
}

TEST(TiledMap, onlyWhatIsInViewIsDrawn) {
  EngineStage stage;
  auto& map = stage.engine.scene().make<TiledMap>(1201, 1201);
  map.setPicture(1, "cursor_green.png");
  map.addLayer("floor", 0, std::vector<uint16_t>(1201 * 1201, 1));
  auto quadsAt = [&](Tile centre) {
    map.setPosition(Vec2{640, 360} - map.pointOf(centre));
    stage.engine.draw(1280, 720);
    return stage.engine.canvas.count().quads;
  };
  // A diamond covers half of its bounding box: 248 * 124 / 2 = 15376 points, so about 60 tiles
  // fill the screen. Up to twice that is allowed for those cut by the edges.
  const double perTile = map.tileSize().width * map.tileSize().height / 2, screenful = 1280 * 720 / perTile;
  EXPECT_GT(quadsAt({600, 600}), screenful);
  EXPECT_LT(quadsAt({600, 600}), screenful * 2);
  EXPECT_LT(quadsAt({0, 0}), quadsAt({600, 600}));  // the corner
  EXPECT_EQ(quadsAt({-30, -30}), 0);
}

TEST(TiledMap, groundsRunIntoTheirNeighbours) {
  EngineStage stage;
  auto& map = stage.engine.scene().make<TiledMap>(5, 5);
  for (int kind : {1, 2}) map.setGround(kind, kind);
  const auto picture = stage.engine.pictures.get("cursor_green.png");
  // kinds is a set of bits, one per ground: 1 << 1 | 1 << 2 is 6 and takes in both.
  map.addCover({.picture = picture, .kinds = 1 << 1 | 1 << 2});
  map.addCover({.picture = picture, .kinds = 1 << 2});
  std::vector<uint16_t> numbers(25, 1);
  numbers[12] = 2;  // a pond in the middle
  TileLayer& floor = map.addLayer("floor", 0, numbers);
  auto quads = [&] {
    stage.engine.draw(1280, 720);
    return stage.engine.canvas.count().quads;
  };
  // The pond and its 8 neighbours make 9 tiles with two quads each, so 25 + 18 = 43 are expected.
  const int everywhere = 25, pondAndShore = 2 * 9;
  EXPECT_EQ(quads(), everywhere + pondAndShore);
  floor.setNumber({2, 2}, 1);  // whatever is built there, the ground stays
  EXPECT_EQ(quads(), everywhere + pondAndShore);
}

TEST(TiledMap, mapFilesAreReadAndBrokenOnesReported) {
  EngineStage stage;
  stage.engine.files.addSearchPath(stage.folder());
  auto write = [&](std::string_view name, std::string_view text) {
    std::ofstream(stage.folder() / name) << text;
  };
  // The temporary stream closes at the end of its statement, so the file is complete before it is
  // loaded.
  write("small.tmx", R"(<?xml version="1.0"?>
<map version="1.10" orientation="isometric" width="2" height="2" tilewidth="64" tileheight="32" infinite="0">
 <tileset firstgid="1" name="ground" tilewidth="64" tileheight="32" tilecount="2" columns="0">
  <tile id="0"><image source="cursor_green.png"/></tile>
  <tile id="1"><image source="cursor_red.png"/></tile>
 </tileset>
 <layer id="1" name="floor" width="2" height="2"><data encoding="csv">
1,2,
2147483650,0
</data></layer>
 <layer id="2" name="hill" width="2" height="2" visible="0" opacity="0.5"><data encoding="csv">0,0,0,1</data></layer>
</map>)");
  auto map = TiledMap::load("small.tmx");
  ASSERT_TRUE(map);
  EXPECT_EQ(map->size(), (Size{128, 64}));
  EXPECT_EQ(map->layer("floor")->number({1, 0}), 2);
  // 2147483650 is 2^31 + 2: the top bit is the format's flag for a mirrored tile and must not
  // become part of the number.
  EXPECT_EQ(map->layer("floor")->number({0, 1}), 2);  // drawn mirrored elsewhere
  EXPECT_FALSE(map->layer("hill")->visible());
  EXPECT_EQ(map->layer("hill")->opacity(), 127.5);

  write("broken.tmx", "<map><layer></map>");
  write("flat.tmx", R"(<map orientation="orthogonal" width="2" height="2" tilewidth="64" tileheight="32"/>)");
  // In turn: XML that doesn't close its layer, an orientation other than isometric, no such file,
  // and a path that climbs out of the search folder.
  for (auto file : {"broken.tmx", "flat.tmx", "missing.tmx", "../small.tmx"}) {
    EXPECT_FALSE(TiledMap::load(file));
    EXPECT_EQ(stage.takeProblems().size(), 1u) << file;
  }
}
