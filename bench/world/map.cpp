// The world map with a full HUD, 60 places and 100 marches in view: how long it takes to open, a frame at
// rest and while it is dragged, and what is left in the memory after a journey across the whole land.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "bench/Scene.h"
#include "common/Client.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "practice/day.h"
#include "protocol/Connection.h"
#include "protocol/codes.h"
#include "tests/change.h"
#include "world/scene/MapCells.h"

namespace {

constexpr Tile middle{612, 488};

void receive(MsgType type, const Value& c) { gameConn().receive({type, c}); }

/// Cities, monsters and land around a place: `count` of them, and who lives there.
Value landAround(Tile place, int count) {
  // The tiles fill rows of eight, from four before the place to three after it when there are 60.
  // Every fourth point has the boss fields; the others are of type 100 and have a lord whose uid
  // is the point's own, 1000 + i.
  Value points = Value::list(), lords = Value::list();
  for (int i = 0; i < count; i++) {
    const Tile tile{place.x - 4 + i % 8, place.y - 4 + i / 8};
    Value point = Value::table({{"x", tile.x}, {"y", tile.y}, {"uid", 1000 + i}, {"state", i % 3}});
    if (i % 4) {
      point.set("type", 100);
      // For i = 7 the centerId is 10101 + 20000 + 7 = 30108.
      lords.push(Value::table({{"uid", 1000 + i},
                               {"name", "Lord " + std::to_string(i)},
                               {"shorName", "OAK"},
                               {"centerId", 10101 + 10000 * (i % 5) + i % 20}}));
    } else {
      // Only multiples of 4 come here, so i % 8 alternates: 2 for point 0, 1 for point 4, 2 for
      // point 8.
      for (const char* field : {"bossId", "bossTime", "bossHp"}) point.set(field, i % 8 ? 1 : 2);
    }
    points.push(point);
  }
  return Value::table({{"plist", points}, {"list", lords}, {"max_cell_nums", 200}, {"distance", 20}});
}

void march(int count) {
  change(user()).maxMarchLines = count;
  // The marches run from y 484 to 493, with x varied at both ends. Even the last of 300 has
  // 150,500 left on its countdown.
  Value list = Value::list();
  for (int i = 0; i < count; i++)
    list.push(Value::table({{"id", i + 1},
                            {"uid", 1000 + i},
                            {"status", 42},
                            {"ox", middle.x - 4 + i % 9},
                            {"oy", middle.y - 4},
                            {"x", middle.x + 4 - i % 7},
                            {"y", middle.y + 5},
                            {"time", 600'000},
                            {"countdown", 300'000 - i * 500},
                            {"type", i % 3 - 1}}));
  receive(MsgType::WORLD_ARMY_DP, Value::table({{"list", list}}));
}

// The state that the cases here start from: the account is read in, its map cells are thrown away,
// so that they don't mix with those from landAround(), and the current scene is set to the world.
// The handler is in place before the messages, so that replies to them go nowhere. The client is
// declared after the scene, so it is made later and goes first.
struct Map {
  Scene scene;
  Client client{{.secretService = false}};
  Map() {
    gameConn().onSend = [](const Message&) {};
    for (const Message& message : richAccount()) gameConn().receive(message);
    change(worldMapData()).mapCellDatas.clear();
    change(user()).curSceneId = SCENE_WORLD;
  }
  ~Map() { gameConn().onSend = {}; }
  void step() {
    scene.engine.clock.wind(1.0 / Clock::stepsPerSecond);
    scene.engine.update();
  }
};

void openMap(benchmark::State& state) {
  for (auto _ : state) {
    Map map;
    // Drawn before the timing, so that the cost of a first frame isn't laid on the map.
    map.scene.frame([] {});
    if (state.range(0)) {
      openWorldMap({.targetPos = middle});
      for (int i = 0; i < 120; i++) map.scene.frame([&] { map.step(); });
      hideWorldMap();
    }
    state.SetIterationTime(map.scene.frame([&] {
      openWorldMap({.targetPos = middle});
      map.step();
    }));
  }
}
BENCHMARK(openMap)->ArgName("again")->Arg(0)->Arg(1)->Iterations(3)->UseManualTime()->Unit(
    benchmark::kMillisecond);

void mapFrame(benchmark::State& state) {
  Map map;
  openWorldMap({.targetPos = middle});
  receive(MsgType::WORLD_MAP_VIEW, landAround(middle, 60));
  march(int(state.range(1)));
  double turn = 0;
  const auto frame = [&] {
    map.step();
    if (state.range(0))
      map.scene.engine.touches.moved(0, Vec2{640, 330} + Vec2{300 * std::sin(turn += 0.02), 0});
  };
  for (int i = 0; i < 60; i++) map.scene.frame(frame);  // pictures are made, memory is taken
  // The finger comes down only after the first 60 frames, at the point around which frame() swings
  // it, 300 to each side; 30 more frames pass before the timing.
  if (state.range(0)) map.scene.engine.touches.began(0, {640, 330});
  for (int i = 0; i < 30; i++) map.scene.frame(frame);
  for (auto _ : state) state.SetIterationTime(map.scene.frame(frame));
  state.counters["places"] = double(worldMap()->part<MapCells>().count());
  state.counters["quads"] = map.scene.engine.canvas.count().quads;
  state.counters["calls"] = map.scene.engine.canvas.count().calls;
}
BENCHMARK(mapFrame)
    ->ArgNames({"dragged", "marches"})
    ->Args({0, 100})
    ->Args({1, 100})
    ->Args({0, 300})
    ->Args({1, 300})
    ->Iterations(100)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

/// From one end of the land to the other and back, ten times; what the first journey leaves is not counted.
void crossTheLand(benchmark::State& state) {
  Map map;
  openWorldMap({.targetPos = middle});
  const auto journey = [&] {
    // Stops every 12 tiles from 60 to 1140, 91 in all. A patch of landAround() is eight tiles
    // wide, so patches don't overlap, and a journey brings 5,460 different places.
    for (int64_t x = 60; x < 1150; x += 12) {
      worldMap()->jumpTo({x, x});
      receive(MsgType::WORLD_MAP_VIEW, landAround({x, x}, 60));
      for (int i = 0; i < 40; i++) map.step();
    }
    for (int i = 0; i < 600; i++) map.step();  // what was left behind is cleared away
  };
  journey();
  for (auto _ : state) {
    const auto before = mallinfo2().uordblks;
    for (int i = 0; i < 10; i++) journey();
    // As doubles, because the sizes are unsigned and a difference below zero would wrap.
    state.counters["KiB more"] = (double(mallinfo2().uordblks) - double(before)) / 1024;
  }
  state.counters["records"] = double(worldMapData().mapCellDatas.size());
}
BENCHMARK(crossTheLand)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
