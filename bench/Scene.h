// Frames drawn offscreen. The times leave out what the graphics driver does with the collected calls, which a
// machine without a graphics chip also spends on painting.
#pragma once

#include <ctime>

#include "engine/core/Engine.h"
#include "engine/draw/Window.h"
#include "folders.h"

class Scene {
 public:
  Scene()
      : window_({.title = "bench", .offscreen = true}),
        engine({.writable = std::filesystem::temp_directory_path() / "bench",
                .resources = {RESOURCE_DIR, GENERATED_RESOURCE_DIR},
                .audible = false}) {}

  /// `move` changes the nodes, as the game does between two frames. Returns the seconds of work.
  template <class F>
  double frame(F move) {
    const double start = seconds();
    move();
    engine.canvas.begin(engine.screen().size(), window_.width(), window_.height());
    engine.screen().visit(engine.canvas);
    const double own = seconds() - start;
    engine.canvas.end();
    window_.present();
    return own;
  }

 private:
  /// The processor's time for this thread: other programs and the driver's painting threads don't count.
  static double seconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
  }

  Window window_;

 public:
  Engine engine;
};
