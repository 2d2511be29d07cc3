#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "folders.h"

/// An engine without window, waiting or chance. Problems that it reports fail the test, unless the test takes
/// them.
class EngineStage {
 public:
  explicit EngineStage(std::vector<std::filesystem::path> moreResources = {}, Size screen = {1280, 720})
      : folder_(makeFolder()),
        engine(
            {folder_, paths(std::move(moreResources)), screen, Clock(1'700'000'000'000), false, false, 1}) {
    onProblem([this](const std::string& problem) { problems_.push_back(problem); });
  }
  ~EngineStage() {
    onProblem({});
    for (auto& problem : problems_) ADD_FAILURE() << problem;
    std::error_code ignored;
    std::filesystem::remove_all(folder_, ignored);
  }

  /// What was reported so far; the test takes it upon itself.
  std::vector<std::string> takeProblems() { return std::exchange(problems_, {}); }
  const std::filesystem::path& folder() const { return folder_; }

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
  void tap(Vec2 at) {
    engine.touches.began(0, at);
    engine.touches.ended(0, at);
  }

 private:
  static std::filesystem::path makeFolder() {
    auto pattern = (std::filesystem::temp_directory_path() / "stage-XXXXXX").string();
    return mkdtemp(pattern.data());
  }
  static std::vector<std::filesystem::path> paths(std::vector<std::filesystem::path> more) {
    more.insert(more.end(), {RESOURCE_DIR, GENERATED_RESOURCE_DIR});
    return more;
  }

  std::filesystem::path folder_;
  std::vector<std::string> problems_;

 public:
  Engine engine;
};
