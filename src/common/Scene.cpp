/*
 * Keeps a scene going from its building-up through hiding and return. Parts put their steps and
 * routes into the scene's multimaps; build() runs the steps by number, and onRevMsg() hands each
 * message to the routes of its type. Listener, tick and music start on entering and on coming
 * back, and hideScene() halts all three. becomeReady() comes last: once the clouds, if wanted,
 * have parted, it lets popups up and calls ready().
 */
#include "common/Scene.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/winMgr.h"
#include "engine/core/Action.h"
#include "engine/core/report.h"
#include "model/UserDataModel.h"
#include "model/state/scene.h"

static int64_t msSince(std::chrono::steady_clock::time_point begin) {
  return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - begin)
      .count();
}

// ---------------------------------------------------------------- parts

void ScenePart::onBuild(int step, std::string_view name, Callback<void()> f) {
  // Steps with the same number run in the order in which they were added.
  scene_.steps_.emplace(step, SceneView::Step{name, own(std::move(f))});
}

void ScenePart::onScene(MsgType type, Callback<void(const Value&)> f) {
  scene_.routes_.emplace(type, own(std::move(f)));
}

void ScenePart::onScene(std::initializer_list<MsgType> types, Callback<void(const Value&)> f) {
  for (MsgType type : types) onScene(type, f);
}

void ScenePart::onScene(std::initializer_list<MsgType> types, Callback<void()> f) {
  for (MsgType type : types) onScene(type, [f](const Value&) { f(); });
}

// ---------------------------------------------------------------- building up

void SceneView::onEnter() {
  listen();
  startTick();
  playMusic();
}

void SceneView::onExit() {
  setScenePopupsReady(false);
  stopListening();
  pauseMusic();
}

void SceneView::build() {
  const auto begin = std::chrono::steady_clock::now();
  for (auto& [step, part] : steps_) {
    part.run();
    // The clock isn't reset between steps: two that take 20 and 30 ms are logged as 20 and 50.
    logLine(fmt::format("times= {} = {}", part.name, msSince(begin)));
  }
}

static constexpr int cloudsClose = 1;  // tag of that action

// While the left cloud carries the closing tag, neither popups nor ready() are set off. Without
// clouds both follow within this call, otherwise at the end of the opening move.
void SceneView::becomeReady(bool clouds) {
  // Who leaves as soon as he has come is not held up.
  if (widgetBelow(widget("Panel_Cloud"), "cloud_left").acting(cloudsClose)) return;
  auto done = own([this] {
    setScenePopupsReady(true);
    ready();
  });
  clouds ? openClouds(done) : done();
}

// ---------------------------------------------------------------- messages and time

void SceneView::listen() {
  // Entering and coming back both lead here; with two listeners each message would be handled
  // twice.
  stopListening();
  listener_ = userDataModel().addMsgListener(own([this](const Message& message) { onRevMsg(message); }));
}

void SceneView::stopListening() { userDataModel().removeMsgListener(std::exchange(listener_, 0)); }

// Routes run in the order they were added, then heard(), which also gets messages that have no
// route. The time covers both, and 51 ms are logged while 50 are not.
void SceneView::onRevMsg(const Message& message) {
  constexpr int64_t noticeable = 50;  // milliseconds
  const auto begin = std::chrono::steady_clock::now();
  // A handler may hide the scene, and with it end the routes' turn, but never the routes themselves.
  auto [route, end] = routes_.equal_range(message.t);
  while (route != end) (route++)->second(message.c);
  heard(message);
  if (const int64_t ms = msSince(begin); ms > noticeable)
    logLine(fmt::format("update msg = {} {}", ms, int(message.t)));
}

void SceneView::startTick() {
  engine().timers.stop(tick_);
  tick_ = every(1, [this](double, bool) {
    for (ScenePart* part : parts_) part->onSecond();
  });
}

// ---------------------------------------------------------------- hiding and coming back

void SceneView::hideScene() {
  // A second call must not tell the parts onHide() again.
  if (isHidden()) return;
  pauseMusic();
  winMgr::removeAllWindows();
  node().setVisible(false);
  engine().timers.stop(tick_);
  for (ScenePart* part : parts_) part->onHide();
  stopListening();
}

void SceneView::comeBack(bool clouds, double pause) {
  playMusic();
  listen();
  for (ScenePart* part : parts_) part->onShow();
  startTick();
  node().setVisible(true);
  // A fill made by shows() does nothing while the scene is hidden, yet counts as up to date
  // afterwards. Every fill depends on PART_PLAYER, so this has them all run again.
  userDataModel().partsChanged |= PART_PLAYER;  // what it shows is old
  after(pause, [this, clouds] { becomeReady(clouds); });
}

// ---------------------------------------------------------------- clouds

static constexpr double cloudSeconds = 0.1;

/// Two clouds that cover the screen between them: in the middle, or each off its corner.
static void moveClouds(View& scene, bool away, Callback<void()> then) {
  Node& panel = scene.widget("Panel_Cloud");
  Node& left = scene.widgetBelow(panel, "cloud_left");
  Node& right = scene.widgetBelow(panel, "cloud_right");
  const double w = left.size().width, h = left.size().height;
  const double w2 = right.size().width;
  // If both clouds are 400 by 300, the left one moves between (200, 150) and (-200, -150), the
  // right one between (200, 150) and (600, 450). The left one's height serves for both.
  const Vec2 covering{w / 2, h / 2}, leftAway{-w / 2, -h / 2};
  const Vec2 rightCovering{w2 / 2, h / 2}, rightAway{w2 * 3 / 2, h * 3 / 2};
  panel.setVisible(true);
  left.stopActions();
  right.stopActions();
  left.setPosition(away ? covering : leftAway);
  right.setPosition(away ? rightCovering : rightAway);
  // Both moves take equally long, so the end of the left one stands for both. The panel is hidden
  // only after `then` has run.
  Action move = Action::sequence(
      {Action::moveTo(cloudSeconds, away ? leftAway : covering), Action::call([then, &panel, away] {
         if (then) then();
         if (away) panel.setVisible(false);
       })});
  // Only a closing move is tagged, as becomeReady() looks for it.
  left.run(std::move(move), away ? 0 : cloudsClose);
  right.run(Action::moveTo(cloudSeconds, away ? rightAway : rightCovering));
}

void SceneView::closeClouds(Owned<void()> onClosed) { moveClouds(*this, false, std::move(onClosed)); }

void SceneView::openClouds(Owned<void()> onOpen) { moveClouds(*this, true, std::move(onOpen)); }

// ---------------------------------------------------------------- music

void SceneView::playMusic() {
  soundManager& sounds = client().sounds;
  // Negative until a track has been started; later calls resume that one instead of starting
  // another.
  if (music_ < 0)
    music_ = sounds.playMusic(musicFile_, 0);
  else
    sounds.resume(music_);
  sounds.fadeInMusic(music_);
}

void SceneView::pauseMusic() {
  if (music_ >= 0) client().sounds.pause(music_);
}
