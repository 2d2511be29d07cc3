// A frame of the city with all that stands and walks in it, at rest and while it is dragged.
#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include "bench/Scene.h"
#include "city/CityBuildings.h"
#include "city/CityCrowds.h"
#include "city/CityWorkers.h"
#include "city/buildings/buildingObj.h"
#include "city/city.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "common/Client.h"
#include "model/UserDataModel.h"
#include "practice/day.h"
#include "protocol/Connection.h"

namespace {

// Looks only at the direct children of the build layer, so a T deeper in the tree isn't counted. A
// child whose class derives from T counts too, as dynamic_cast lets it through.
template <class T>
int count(const cityView& city) {
  return int(std::ranges::count_if(city.buildLayer().children(),
                                   [](const auto& child) { return dynamic_cast<T*>(child.get()); }));
}

// Two passes over the same messages: all but ROLE_INFO first, then the city is opened, then
// ROLE_INFO alone, so that it reaches a city that is already there. What the client sends is
// dropped, and the callers take that handler away again at their end.
void enterCity() {
  gameConn().onSend = [](const Message&) {};
  for (bool role : {false, true}) {
    for (const Message& message : richAccount())
      if ((message.t == MsgType::ROLE_INFO) == role) gameConn().receive(message);
    if (!role) openCity();
  }
}

/// The slowest frame of a player's first look at the city. The loading screen has made the ground and the
/// clouds, but knows of no buildings yet.
void cityFirstFrames(benchmark::State& state) {
  for (auto _ : state) {
    // Built anew in every iteration, so that each one opens the city with a fresh engine and
    // client.
    Scene scene;
    Client client({.secretService = false});
    scene.frame([] {});
    auto prepare = [&](std::string_view picture, double stretch) {
      scene.engine.canvas.prepare(*scene.engine.pictures.get(picture), stretch);
    };
    for (int i = 1; i <= 9; i++) prepare(fmt::format("neicheng_1_{}.jpg", i), 1);
    prepare("clouds.png", 2);
    enterCity();
    double slowest = 0, all = 0;
    for (int i = 0; i < 240; i++) {
      const double seconds = scene.frame([&] {
        scene.engine.clock.wind(1.0 / Clock::stepsPerSecond);
        scene.engine.update();
      });
      slowest = std::max(slowest, seconds), all += seconds;
    }
    // The iteration's time is its single slowest frame. The counter has the sum of all 240 in
    // milliseconds, and each iteration overwrites it, so the last one's is reported.
    state.SetIterationTime(slowest);
    state.counters["all"] = all * 1000;
    gameConn().onSend = {};
  }
}
BENCHMARK(cityFirstFrames)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);

void cityFrame(benchmark::State& state) {
  Scene scene;
  Client client({.secretService = false});
  enterCity();
  const auto second = [&] {
    for (int i = 0; i < Clock::stepsPerSecond; i++) {
      scene.engine.clock.wind(1.0 / Clock::stepsPerSecond);
      scene.engine.update();
    }
  };
  for (int i = 0; i < 60; i++) second();  // the crowds gather

  cityView& city = *mainCity();
  int buildings = 0;
  city.part<CityBuildings>().each([&](buildingObj& building) {
    buildings++;
    building.walkBuilders(3, ACTION_BUILD);
    // Only a barrack gets soldiers: 80 of them, twenty each of 101, 201, 301 and 401, since i % 4
    // runs from 0 to 3.
    for (int i = 0; i < 80 && building.type() == BUILDING_TYPE_BARRACK; i++)
      city.part<CityCrowds>().addTrainedSoldier(building.getToftId(), 100 * (1 + i % 4) + 1);
  });
  second();

  if (const buildingObj* centre = city.part<CityBuildings>().ofType(BUILDING_TYPE_CENTER))
    city.maplayer().centerOnNode(centre->node());
  Node& ground = city.maplayer().mNode();
  const Vec2 place = ground.position();
  double turn = 0;
  const auto frame = [&] {
    scene.engine.clock.wind(1.0 / Clock::stepsPerSecond);
    scene.engine.update();
    if (state.range(0)) ground.setPosition(place + Vec2{300 * std::sin(turn += 0.02), 0});
  };
  // The swing turns 0.02 a frame, so these 400 frames make 8 radians, more than the 6.28 of a full
  // circle: a dragged city has shown its whole path before the timing begins.
  for (int i = 0; i < 400; i++) scene.frame(frame);  // pictures are made, memory is taken
  for (auto _ : state) state.SetIterationTime(scene.frame(frame));
  state.counters["buildings"] = buildings;
  state.counters["walkers"] = count<mAnimation>(city);
  state.counters["quads"] = scene.engine.canvas.count().quads;
  state.counters["calls"] = scene.engine.canvas.count().calls;
  gameConn().onSend = {};
}
BENCHMARK(cityFrame)->ArgName("dragged")->Arg(0)->Arg(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
