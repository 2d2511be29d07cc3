/*
 * Times the frames of a table of 1,000 rows of which only a few fit the view. One case scrolls,
 * and pays for cloning and filling the rows that come in; the other reloads, with empty nodes for
 * rows, which leaves mostly the table's own work. Both build the engine and the table once, with
 * drawing switched off, and wind the clock by a sixtieth of a second before each update.
 */
#include <benchmark/benchmark.h>

#include "engine/core/Engine.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"

/// One frame of a list of 1,000 rows that a finger drags: 15 points, so that every sixth frame brings a new
/// row.
static void scrollTable(benchmark::State& state) {
  Engine engine({.writable = std::filesystem::temp_directory_path() / "table-bench",
                 .clock = Clock(0),
                 .draws = false});
  auto& table = engine.scene().make<TableView>();
  table.setSize({600, 500});

  // A pattern that never joins the scene. Each row is a clone of it, in which the names text0 to
  // text5 find the texts to fill.
  Node row;
  row.setSize({600, 90});
  for (int i = 0; i < 4; i++) row.make<Image>("frame.png");
  for (int i = 0; i < 6; i++) row.make<Text>().setName("text" + std::to_string(i));
  table.setRows({.count = 1000,
                 .make =
                     [&](int index) {
                       auto copy = row.clone();
                       for (int i = 0; i < 6; i++)
                         static_cast<Text*>(copy->find("text" + std::to_string(i)))
                             ->setText("Row " + std::to_string(index));
                       return copy;
                     },
                 .size =
                     [](int) {
                       return Size{600, 90};
                     }});

  double y = table.offset().y;
  for (auto _ : state) {
    // The rows are 90,000 high and the view 500, so -89,500 is one end of the list. From -25 the
    // next step is -10, and from there it starts over.
    y = y < -15 ? y + 15 : -89'500;
    table.scrollTo({0, y});
    engine.clock.wind(1.0 / 60);
    engine.update();
    engine.draw(1280, 720);
  }
}
BENCHMARK(scrollTable)->Unit(benchmark::kMicrosecond);

/// All rows in view made anew, as when the server sends news.
static void reloadTable(benchmark::State& state) {
  Engine engine({.writable = std::filesystem::temp_directory_path() / "table-bench",
                 .clock = Clock(0),
                 .draws = false});
  auto& table = engine.scene().make<TableView>();
  table.setSize({600, 500});
  table.setRows({.count = 1000,
                 .make = [](int) { return std::make_unique<Node>(); },
                 .size =
                     [](int) {
                       return Size{600, 90};
                     }});
  for (auto _ : state) {
    table.reload();
    engine.clock.wind(1.0 / 60);
    engine.update();
  }
}
BENCHMARK(reloadTable)->Unit(benchmark::kMicrosecond);
