// A frame of the moving world map without the drawing itself: 1201 x 1201 tiles in two layers, and the cells
// that the server has told about.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/core/Engine.h"
#include "engine/map/TiledMap.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "folders.h"

static void movingWorldMap(benchmark::State& state) {
  Engine engine({std::filesystem::temp_directory_path(), {RESOURCE_DIR}, {1280, 720}, Clock(0), false, 1});
  auto& map = engine.scene().make<TiledMap>(1201, 1201);
  const char* pictures[] = {"tile_meadow_1.png", "tile_hills_1.png", "tile_trees_1.png", "own.png"};
  // Numbers start at 1: the floor below uses 1 to 3 at random, the block layer 4.
  for (int i = 0; i < 4; i++) map.setPicture(i + 1, pictures[i]);
  std::vector<uint16_t> floor(1201 * 1201);
  for (auto& number : floor) number = uint16_t(1 + engine.random() % 3);
  map.addLayer("floor", -2, std::move(floor));
  TileLayer& block = map.addLayer("block", -1);
  for (int i = 0; i < state.range(0); i++) {
    // Forty tiles to a row: i = 41 lies at 581, 581, and 1,600 cells fill the square from 580 to
    // 619 around tile 600, 600.
    const Tile tile{580 + i % 40, 580 + i / 40};
    block.setNumber(tile, 4);
    auto& cell = map.make<Image>("building_castle_3.png");
    cell.setPosition(map.pointOf(tile));
    cell.setZ(TiledMap::depthOf(tile));
    cell.make<Text>("Player " + std::to_string(i));
    cell.make<Image>("badge.png");
  }
  double moved = 0;
  for (auto _ : state) {
    moved += 7.3;
    // Taking away pointOf() puts tile 600, 600 at the given point. That point moves 7.3 to the
    // right each frame and fmod brings it back after 137 frames, as 137 x 7.3 is 1000.1, so the
    // map doesn't drift off for good.
    map.setPosition(Vec2{640 + std::fmod(moved, 1000), 360} - map.pointOf({600, 600}));
    engine.clock.wind(1.0 / 60);
    engine.update();
    engine.draw(1280, 720);
  }
  state.counters["quads"] = engine.canvas.count().quads;
}
BENCHMARK(movingWorldMap)->Arg(0)->Arg(400)->Arg(1600)->Unit(benchmark::kMicrosecond);
