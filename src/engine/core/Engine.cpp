/*
 * Builds the engine around a root node and drives its frames. `update` polls network and archives,
 * then moves timers, actions and touches on by the clock's steps, in that order; `draw` paints the
 * tree and then serves the captures asked for. Removed nodes gather in `removed_` through `bury`
 * and are freed as `update` ends, so a handler may remove the node it runs in.
 */
#include "engine/core/Engine.h"

static Engine* current = nullptr;

Engine& engine() { return *current; }

Engine::Engine(Options options)
    : clock(options.clock),
      files(options.writable),
      texts(files),
      pictures(files, texts),
      canvas(pictures, fonts, options.draws),
      layouts(files),
      sounds(files, options.audible),
      random(options.seed),
      touches(*screen_) {
  current = this;
  for (auto& folder : options.resources) files.addSearchPath(folder);
  screen_->setAnchor({0, 0});
  screen_->setSize(options.screen);
  screen_->enter();
  overlay_ = &screen_->make<Node>();
  overlay_->setZ(1);
  overlay_->setPins({.widthPart = 1, .heightPart = 1});
  runScene(std::make_unique<Node>());
}

Engine::~Engine() {
  // Exit handlers still need `engine()`, so `current` is cleared last.
  screen_->exit();
  screen_->endTree();
  screen_.reset();
  std::exchange(removed_, {}).clear();
  current = nullptr;
}

Node& Engine::runScene(std::unique_ptr<Node> view) {
  touches.cancelAll();
  if (scene_) scene_->remove();
  scene_ = &screen_->make<Node>();
  scene_->setPins({.widthPart = 1, .heightPart = 1});
  scene_->setName("scene");
  return scene_->add(std::move(view));
}

void Engine::resize(Size screen) { screen_->setSize(screen); }

void Engine::refreshResources() {
  pictures.refresh();
  layouts.refresh();
  texts.refresh();
  anims.refresh();
}

void Engine::update() {
  http.poll();
  archives.poll();
  // With 8 steps due, 5 run now and 3 stay with the clock for the next call; a gap of more than a
  // second comes as one long step.
  constexpr int mostSteps = 5;  // where steps take longer than they last, frames must be drawn all the same
  for (int i = 0; i < mostSteps; i++) {
    const double seconds = clock.advance();
    if (seconds == 0) break;
    timers.step(seconds);
    actions.step(seconds);
    touches.step(seconds);
  }
  sounds.poll(now());
  std::exchange(removed_, {}).clear();  // as they end, others may be removed
}

void Engine::draw(int windowWidth, int windowHeight) {
  canvas.seconds = now();
  canvas.begin(screen_->size(), windowWidth, windowHeight);
  screen_->visit(canvas);
  canvas.end();
  // The picture is saved while the lambda is made, right after the frame; `done` is left to a
  // timer.
  for (auto& [file, done] : std::exchange(captures_, {}))
    timers.after(0, ownerless([done, saved = canvas.savePng(file)] { done(saved); }));
}

void Engine::capture(std::filesystem::path file, Owned<void(bool)> done) {
  captures_.emplace_back(std::move(file), std::move(done));
}

void Engine::bury(std::unique_ptr<Node> node) {
  if (current) current->removed_.push_back(std::move(node));
}
