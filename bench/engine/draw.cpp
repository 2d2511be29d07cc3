// Frames full of sprites, frames and texts; "whole_ms" has the painting in.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "bench/Scene.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

static size_t allocations = 0;
// Replaces the program's global new, so that measure() can count what a frame takes through it;
// direct calls of malloc don't show. It throws when memory runs out, as callers of new don't
// expect null.
[[gnu::noinline]] void* operator new(size_t size) {
  allocations++;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
// Must be free(), since the memory above comes from malloc().
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

// Reports two times for the same frames: the iteration's is the processor time that Scene::frame()
// returns, without canvas.end() and present(), while whole_ms is the wall clock around the entire
// call.
template <class F>
void measure(benchmark::State& state, Scene& scene, F move) {
  for (int i = 0; i < 20; i++) scene.frame(move);  // pictures are made, memory is taken
  size_t taken = 0;
  double whole = 0;
  for (auto _ : state) {
    const size_t before = allocations;
    const auto start = std::chrono::steady_clock::now();
    state.SetIterationTime(scene.frame(move));
    whole += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    taken += allocations - before;
  }
  // Divides by the iterations, so whole_ms and allocations are per frame; quads and calls are set
  // as they stand.
  const auto average = benchmark::Counter::kAvgIterations;
  state.counters["whole_ms"] = {whole * 1000, average};
  state.counters["allocations"] = {double(taken), average};
  state.counters["quads"] = scene.engine.canvas.count().quads;
  state.counters["calls"] = scene.engine.canvas.count().calls;
}

void movingSprites(benchmark::State& state) {
  Scene scene;
  std::vector<Image*> sprites;
  for (int i = 0; i < state.range(0); i++) {
    auto& sprite = scene.engine.scene().make<Image>(i % 2 ? "item_10001.png" : "item_10023.png");
    sprite.setSize({32, 32});
    sprites.push_back(&sprite);
  }
  double turn = 0;
  measure(state, scene, [&] {
    turn += 0.01;
    // Sine and cosine keep x between 40 and 1240 and y between 40 and 680. The index shifts the
    // phase, so that the sprites spread out.
    for (size_t i = 0; i < sprites.size(); i++)
      sprites[i]->setPosition(
          {640 + 600 * std::sin(turn + double(i)), 360 + 320 * std::cos(turn * 1.3 + double(i) * 2)});
  });
}
BENCHMARK(movingSprites)->Arg(20000)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Rows of frames, icons and outlined texts over the whole screen.
void busyScreen(benchmark::State& state) {
  Scene scene;
  auto& root = scene.engine.scene();
  for (int row = 0; row < 12; row++)
    for (int column = 0; column < 8; column++) {
      auto& cell = root.make<Image>("panel_bg.png");
      cell.setAnchor({0, 0});
      // With the anchor at the corner, 8 columns of 160 and 12 rows of 60 fill 1280 x 720. Four
      // nodes in each of the 96 cells make 384.
      cell.setPosition({column * 160.0, row * 60.0});
      cell.setSize({156, 56});
      auto& icon = cell.make<Image>("item_10023.png");
      icon.setPosition({30, 28});
      icon.setSize({48, 48});
      icon.setGrey(column % 3 == 0);
      cell.make<Text>("Stone Wall Lv 12", TextStyle{.size = 12, .outline = 1}).setPosition({105, 38});
      cell.make<Text>("升级需要木材", TextStyle{.size = 13}).setPosition({105, 16});
    }
  measure(state, scene, [] {});
}
BENCHMARK(busyScreen)->UseManualTime()->Unit(benchmark::kMillisecond);

void textLayout(benchmark::State& state) {
  Fonts fonts;
  for (auto _ : state)
    benchmark::DoNotOptimize(
        fonts.layout("March to the northern gate and hold it until the bell rings. 守住北门直到钟声响起。",
                     {.size = 20, .wrapWidth = 300}));
}
BENCHMARK(textLayout)->Unit(benchmark::kMicrosecond);

}  // namespace
