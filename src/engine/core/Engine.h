#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <random>
#include <vector>

#include "engine/anim/Anims.h"
#include "engine/core/Action.h"
#include "engine/core/Clock.h"
#include "engine/core/Job.h"
#include "engine/core/Node.h"
#include "engine/core/Timers.h"
#include "engine/core/Touches.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Fonts.h"
#include "engine/draw/Pictures.h"
#include "engine/files/Archives.h"
#include "engine/files/Files.h"
#include "engine/net/Http.h"
#include "engine/sound/Sounds.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Texts.h"

class TextField;

/// Everything that the client rests on, from the frame loop to the sounds. One exists at a time, made by
/// `main` or a test; code reaches it through `engine()`.
class Engine {
  std::unique_ptr<Node> screen_ = std::make_unique<Node>();

 public:
  struct Options {
    std::filesystem::path writable;                // for all that is stored
    std::vector<std::filesystem::path> resources;  // search paths
    Size screen{1280, 720};                        // in points
    Clock clock;
    bool draws = true;    // false: no screen at all
    bool audible = true;  // false: silent, though every sound ends on time
    uint32_t seed = std::random_device()();
  };
  explicit Engine(Options options);
  ~Engine();

  Clock clock;
  Files files;
  Fonts fonts;
  Texts texts;
  Pictures pictures;
  Canvas canvas;
  Layouts layouts;
  Anims anims;
  Sounds sounds;
  Http http;
  Archives archives;
  std::mt19937 random;

  Timers timers;
  Actions actions;

  /// Seconds of the game's time.
  double now() const { return double(clock.ms()) / 1000; }

  // ---- the screen, lowest first: the running scene, then what survives a change of scene
  Node& screen() { return *screen_; }
  Node& scene() { return *scene_; }
  Node& overlay() { return *overlay_; }
  Touches touches;
  /// The field that is typed into; the window passes keys and texts on to it.
  Weak<TextField> focus;
  /// Makes the view the running scene, inside a scene node of its own; the old scene ends.
  Node& runScene(std::unique_ptr<Node> view);
  /// The visible area has another shape now; pinned nodes follow.
  void resize(Size screen);

  /// Resources have come or gone, or are searched elsewhere: what is shown from now on is read anew.
  void refreshResources();
  /// Moves everything on by the time that has passed.
  void update();
  void draw(int windowWidth, int windowHeight);
  /// Stores the next frame as a PNG.
  void capture(std::filesystem::path file, Owned<void(bool saved)> done);
  /// Removed nodes are kept until the end of the frame, since handlers remove what they belong to.
  static void bury(std::unique_ptr<Node> node);

 private:
  Node* scene_ = nullptr;
  Node* overlay_ = nullptr;
  std::vector<std::unique_ptr<Node>> removed_;
  std::vector<std::pair<std::filesystem::path, Callback<void(bool)>>> captures_;
};

Engine& engine();
