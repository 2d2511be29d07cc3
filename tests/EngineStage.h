#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "engine/draw/Window.h"
#include "folders.h"
#include "tests/TempFolder.h"

/// An engine without window, waiting or chance. Problems that it reports fail the test, unless the test takes
/// them.
class EngineStage {
 public:
  explicit EngineStage(std::vector<std::filesystem::path> moreResources = {}, Size screen = {1280, 720})
      : engine({folder(), paths(std::move(moreResources)), screen, Clock(1'700'000'000'000),
                window(screen) != nullptr, false, 1}) {
    onProblem([this](const std::string& problem) { problems_.push_back(problem); });
  }
  ~EngineStage() {
    onProblem({});
    for (auto& problem : problems_) ADD_FAILURE() << problem;
  }

  /// What was reported so far; the test takes it upon itself.
  std::vector<std::string> takeProblems() { return std::exchange(problems_, {}); }
  const std::filesystem::path& folder() const { return folder_.path; }

  /// Rows of the test's own in place of the game's, as long as nobody has read that table.
  void rows(std::string_view kind, std::string_view json) {
    const auto file = folder() / "config" / (std::string(kind) + ".json");
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file) << json;
    engine.files.addSearchPath(folder(), true);
  }
  /// Leaves a picture of the screen in the folder that the variable SHOTS names; without it, nothing.
  void shot(const std::string& name) {
    if (!window()) return;
    engine.draw(window()->width(), window()->height());
    const std::filesystem::path folder = std::getenv("SHOTS");
    std::filesystem::create_directories(folder);
    EXPECT_TRUE(engine.canvas.savePng(folder / (name + ".png")));
    window()->present();
  }

  /// Lets the game's time pass, frame by frame.
  void wait(double seconds) {
    for (int frames = int(std::lround(seconds * Clock::stepsPerSecond)); frames > 0; frames--)
      skip(1.0 / Clock::stepsPerSecond);
  }
  /// Leaps ahead, as after a long sleep.
  void skip(double seconds) {
    engine.clock.wind(seconds);
    engine.update();
  }
  /// A layout below res/layouts with nothing in it, as a faulty update may bring it.
  void emptyLayout(const std::string& file) {
    const auto path = folder() / "faulty/layouts" / file;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path) << "<layout/>";
    engine.files.addSearchPath(folder() / "faulty", true);
    engine.refreshResources();
  }
  void tap(Vec2 at) {
    engine.touches.began(0, at);
    engine.touches.ended(0, at);
  }

 private:
  /// To draw pictures with; null unless somebody wants them.
  static Window* window(Size view = {}) {
    static std::unique_ptr<Window> window;
    if (view.width > 0 && std::getenv("SHOTS"))
      window = nullptr, window = std::make_unique<Window>(Window::Options{.view = view, .offscreen = true});
    return window.get();
  }
  static std::vector<std::filesystem::path> paths(std::vector<std::filesystem::path> more) {
    more.insert(more.end(), {RESOURCE_DIR, GENERATED_RESOURCE_DIR});
    return more;
  }

  const TempFolder folder_;  // the engine still writes into it as it ends
  std::vector<std::string> problems_;

 public:
  Engine engine;
};
