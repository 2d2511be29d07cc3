/*
 * Times turning text into values and back: two messages read, one built and written, a large table
 * parsed, and single fields looked up in it. The table comes from kindText(), which the last two
 * cases share. DoNotOptimize keeps the compiler from dropping results that nobody uses.
 */
#include "protocol/Value.h"

#include <benchmark/benchmark.h>

#include "protocol/build.h"

namespace {

const std::string resourceUpdate = R"({"t":20363,"v":1,"c":{"id":9001,"value":1234567,"add":50}})";
const std::string chatLine =
    R"({"t":20431,"v":1,"c":{"uid":100234,"name":"Marcus the Bold","date":1700000000000,"text":"Who joins the rally )"
    R"(on the fortress at 600, 600?","familyName":"Iron Wolves","shorName":"IWO","degree":3,"fightNum":1250000,)"
    R"("noticeId":0,"title":12,"worldDegree":0,"head":4,"image":2,"vip":7,"nationIcon":3,"voice":{}}})";

void decodeMessage(benchmark::State& state, const std::string& text) {
  for (auto _ : state) benchmark::DoNotOptimize(readMessage(text));
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK_CAPTURE(decodeMessage, resourceUpdate, resourceUpdate);
BENCHMARK_CAPTURE(decodeMessage, chatLine, chatLine);

void encodeMessage(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(toJson(build::CITY_P_SOLDIER(3, 500, 4012)));
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(encodeMessage);

// A configuration kind of 10,000 rows with 20 fields each.
const std::string& kindText() {
  // Made by the first call and kept for the rest of the run, so the callers can hold the
  // reference.
  static const std::string text = [] {
    Value kind;
    for (int id = 10001; id <= 20000; ++id) {
      Value row = Value::table(
          {{"id", id}, {"name", "tid" + std::to_string(id)}, {"icon", "zhucheng_tubiao_shibing.png"}});
      // Seventeen number fields join id, name and icon to make the 20. The remainder by 97 varies
      // them between 0 and 96: row 10001 gets 10.
      for (const auto* field : {"type", "level", "hp", "attack", "defence", "speed", "load", "food", "wood",
                                "stone", "gold", "time", "power", "quality", "sort", "shopId", "next"})
        row.set(field, id % 97);
      kind.set(std::to_string(id), row);
    }
    return toJson(kind);
  }();
  return text;
}

void readKind(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(parseJson(kindText()));
  state.SetBytesProcessed(state.iterations() * int64_t(kindText().size()));
}
BENCHMARK(readKind)->Unit(benchmark::kMillisecond);

void findRowAndField(benchmark::State& state) {
  const Value kind = parseJson(kindText());
  std::vector<std::string> ids;
  for (const auto& [id, row] : kind.fields()) ids.emplace_back(id);
  size_t i = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(kind[ids[i]]["power"].toInt());
    // 7919 has no factor in common with 10,000, so every row has its turn before one comes again,
    // and neighbours in time lie far apart: 0, 7919, 5838, 3757.
    i = (i + 7919) % ids.size();
  }
}
BENCHMARK(findRowAndField);

}  // namespace
