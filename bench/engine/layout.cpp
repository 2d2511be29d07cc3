// Opening a large window: 200 widgets from a layout that has been read before, as most have.
#include <benchmark/benchmark.h>

#include <fstream>

#include "engine/core/Engine.h"
#include "folders.h"

static void openLayout(benchmark::State& state) {
  auto folder = std::filesystem::temp_directory_path() / "bench_layout";
  std::filesystem::create_directories(folder / "layouts");
  // The stream is a temporary and closes at the end of the statement, so both files are complete
  // before the engine starts.
  std::ofstream(folder / "layouts.index") << "large.csb large.xml\n";
  // Forty rows of a panel, a picture, a text, a button and a bar make the 200 widgets.
  std::ofstream(folder / "layouts/large.xml")
      << R"(<layout file="large.csb"><window size="1200 680"><repeat count="40">
    <panel style="row" size="500 70" name="row{n}"><image picture="item_{n}.png" left="8" size="56 56" name="icon{n}"/>
    <text text="Company {n}" after="icon{n} 8"/><button style="gold" text="Go" right="8"/><bar percent="40" bottom="4"/></panel>
    </repeat></window></layout>)";
  Engine engine({.writable = folder,
                 .resources = {folder, RESOURCE_DIR, GENERATED_RESOURCE_DIR},
                 .draws = false,
                 .audible = false});
  // The folder is left behind after a run, so without overwrite_existing the next one would throw
  // here.
  std::filesystem::copy_file(std::filesystem::path(RESOURCE_DIR) / "layouts/styles.xml",
                             folder / "layouts/styles.xml",
                             std::filesystem::copy_options::overwrite_existing);
  // Loading, replacing the scene and one update are timed together; the engine stays.
  for (auto _ : state) {
    engine.runScene(engine.layouts.load("large.csb"));
    engine.update();
  }
}
BENCHMARK(openLayout)->Unit(benchmark::kMicrosecond);
