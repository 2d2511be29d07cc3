// Opening the world map: 1201 x 1201 tiles of floor and what lies on each of them.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "common/Client.h"
#include "engine/core/Engine.h"
#include "engine/map/TiledMap.h"
#include "folders.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "tests/change.h"

// Adds the blocks that malloc maps on their own to those in its heap, as arrays of a tile map's
// size could otherwise be missed.
static double megabytes() {
  const auto taken = mallinfo2();
  return double(taken.uordblks + taken.hblkhd) / 1e6;
}

static void openLand(benchmark::State& state) {
  Engine engine({.writable = std::filesystem::temp_directory_path() / "bench_land",
                 .resources = {RESOURCE_DIR, GENERATED_RESOURCE_DIR},
                 .draws = false,
                 .audible = false});
  Client client({.secretService = false});
  for (auto _ : state) {
    // Empties what the iteration before has loaded, ahead of the first reading of the memory;
    // otherwise the growth would look too small. The map is still alive at the second reading, so
    // it is counted.
    change(worldMapData()).lands.clear();
    const double before = megabytes();
    const auto map = TiledMap::load("maps/map.tmx");
    loadMapData();
    if (!map || !getMapEventAt(THRONE_TILE)) return state.SkipWithError("there is no land");
    state.counters["MB"] = megabytes() - before;
  }
}
BENCHMARK(openLand)->Unit(benchmark::kMillisecond);
