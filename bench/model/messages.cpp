// From the text of a message to the screens that hear of it, with a rich account in memory.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "practice/day.h"
#include "tests/model/SilentPlayer.h"

namespace {

/// The text that the player is sent, over and over; one screen listens.
void receive(benchmark::State& state, const Message& message, size_t entries = 1) {
  SilentPlayer player;
  for (const Message& m : richAccount()) gameConn().receive(m);
  size_t heard = 0;
  player.model.addMsgListener(ownerless([&](const Message&) { ++heard; }));
  const std::string text = toJson(message);
  for (auto _ : state) gameConn().receive(*readMessage(text));
  state.SetItemsProcessed(state.iterations() * int64_t(entries));
  if (heard != size_t(state.iterations())) state.SkipWithError("not every message was heard");
}

void resourceUpdate(benchmark::State& state) {
  receive(state, {MsgType::ROLE_FOOD_UPDATE, Value::table({{"value", 1'250'400}, {"process", 1}})});
}
BENCHMARK(resourceUpdate);

void chatLine(benchmark::State& state) {
  receive(state, {MsgType::WORLD_CHAT_INFO,
                  Value::table({{"uid", 70},
                                {"name", "Isolde"},
                                {"familyName", "Silver Tide"},
                                {"shorName", "TIDE"},
                                {"vip", 3},
                                {"date", 1'700'000'000'000},
                                {"content", Value::list({"Who marches east tonight?"})}})});
}
BENCHMARK(chatLine);

/// Counted by the tile.
void mapCells(benchmark::State& state) {
  for (const Message& message : richAccount())
    if (message.t == MsgType::WORLD_MAP_VIEW) return receive(state, message, message.c["plist"].size());
}
BENCHMARK(mapCells)->Unit(benchmark::kMicrosecond);

/// A whole sign-in, and what it takes in memory.
void signIn(benchmark::State& state) {
  SilentPlayer player;
  const auto messages = richAccount();
  for (const Message& m : messages) gameConn().receive(m);  // reads the configuration
  player.beginAnew();
  const size_t before = mallinfo2().uordblks;
  for (auto _ : state)
    for (const Message& m : messages) gameConn().receive({m.t, parseJson(toJson(m.c))});
  state.counters["bytes"] = double(mallinfo2().uordblks - before);
}
BENCHMARK(signIn)->Unit(benchmark::kMillisecond);

/// The kind with the most rows: every level of every building.
void readBuildings(benchmark::State& state) {
  SilentPlayer player;
  for (auto _ : state) player.model.cfgStore.load(CfgType::BUILDING);
}
BENCHMARK(readBuildings)->Unit(benchmark::kMillisecond);

}  // namespace
