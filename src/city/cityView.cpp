/*
 * Puts the city together from its parts and passes messages, seconds, hiding and showing on to
 * them. The parts register build steps and message handlers, which land in steps_ and routes_. An
 * incoming message runs its routes in order; for the two role messages the last one is buildCity,
 * which runs the steps and then opens the clouds, after which windows may come up. Hiding stops
 * the listener, the tick and the music but keeps parts and tables, so showing has only to start
 * them again.
 */
#include "city/cityView.h"

#include <fmt/format.h>

#include "city/ActivityButtons.h"
#include "city/CityBuildings.h"
#include "city/CityCrowds.h"
#include "city/CityShips.h"
#include "city/CityWindows.h"
#include "city/CityWorkers.h"
#include "city/HarvestEffects.h"
#include "city/HudButtons.h"
#include "city/HudCountdowns.h"
#include "city/HudIndicators.h"
#include "city/HudValues.h"
#include "city/ResourceSpots.h"
#include "city/buildOverview.h"
#include "city/city.h"
#include "city/mapLayer.h"
#include "common/Client.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "engine/core/report.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "task/task.h"

// ---------------------------------------------------------------- parts

void CityPart::onBuild(BuildStep step, std::string_view name, Callback<void()> f) {
  // The multimap sorts by BuildStep, and steps with the same key run in the order they were added.
  // The name is kept as a view, so its text must live as long as the city; a literal does.
  city_.steps_.emplace(step, cityView::Step{name, own(std::move(f))});
}

// Handlers of the same type run in the order they were registered, which follows the order of the
// parts in init.
void CityPart::onCity(MsgType type, Callback<void(const Value&)> f) {
  city_.routes_.emplace(type, own(std::move(f)));
}

void CityPart::onCity(std::initializer_list<MsgType> types, Callback<void(const Value&)> f) {
  // Passed on as a copy and not moved, since the next type needs it too.
  for (MsgType type : types) onCity(type, f);
}

void CityPart::onCity(std::initializer_list<MsgType> types, Callback<void()> f) {
  for (MsgType type : types) onCity(type, [f](const Value&) { f(); });
}

// ---------------------------------------------------------------- from loading to the first free frame

void cityView::init() {
  auto map = makeView<mapLayer>();
  // A plain pointer, as the node takes ownership of the map a few lines below.
  maplayer_ = &*map;
  map->node().setWindow(false);  // the parts of the city find what lies on the ground
  node().add(map.release(), -1);
  buildLayer_ = &widget("buildLayer");
  user().curSceneId = SCENE_CITY;
  user().worldMapViewOpt = 0;

  // The order of these calls is also the order in which the parts get onSecond, onShow and onHide.
  add<HudValues>();
  add<HudButtons>();
  add<CityWorkers>();
  add<CityCrowds>();
  add<CityBuildings>();
  add<CityWindows>();
  add<HudIndicators>();
  add<ActivityButtons>();
  add<ResourceSpots>();
  // This part has a layout of its own and hangs in btnPanel, not on the city's node, so it is
  // entered in parts_ by hand instead of through add.
  auto overview = makeView<buildOverview>("xa.csb", *this);
  parts_.push_back(&*overview);
  widget("btnPanel").add(overview.release());
  add<HarvestEffects>();
  add<CityShips>();
  add<HudCountdowns>();
  // After the parts, so that the HUD shows the new values first.
  routes_.emplace(MsgType::ROLE_INFO, own([this](const Value& c) {
                    buildCity();
                    // Whole seconds: a loading time of 7400 ms is reported as 7.
                    client().sdk.reportLoadingTime(int((me::nowMs() - user().loadingStartTime) / 1000));
                    if (c["opt"].toInt() == -1) gameConn.send(build::ROLE_BUILD_DATA_RERESH());
                  }));
  routes_.emplace(MsgType::ROLE_DATELINE_DATA, own([this](const Value&) { buildCity(); }));
}

void cityView::onEnter() {
  listen();
  startTick();
  playCityMusic();
}

void cityView::onExit() {
  user().scenePopupsReady = false;
  stopListening();
  pauseCityMusic();
  client().events.post("cityViewOnExit");
}

// Runs anew at each of the two role messages, not just after loading, so every step must bear
// being repeated.
void cityView::buildCity() {
  const auto begin = std::chrono::steady_clock::now();
  for (auto& [step, part] : steps_) {
    part.run();
    // Counted from the start of the whole build: two steps of 30 and 20 ms are logged as 30 and
    // 50.
    const auto passed = std::chrono::steady_clock::now() - begin;
    logLine(fmt::format("times= {} = {}", part.name,
                        std::chrono::duration_cast<std::chrono::milliseconds>(passed).count()));
  }
  becomeReady(true);
  if (!user().haveArmyTeams) gameConn.send(build::MSG_ARMY_TEAM_INFO());
}

// Without clouds the city is ready at once, otherwise when they have moved away.
void cityView::becomeReady(bool clouds) {
  auto ready = own([this] {
    user().scenePopupsReady = true;
    after(0, [] { guideHelper::resumeGuide(); });
    client().events.post("cityReady");
  });
  clouds ? openClouds(ready) : ready();
}

// ---------------------------------------------------------------- messages and time

void cityView::listen() {
  // Listening twice would handle every message twice, so an earlier listener goes first.
  stopListening();
  listener_ = userDataModel().addMsgListener(own([this](const Message& message) { onRevMsg(message); }));
}

// The exchange sets listener_ to 0, so a second call does not hand in the old id again.
void cityView::stopListening() { userDataModel().removeMsgListener(std::exchange(listener_, 0)); }

void cityView::onRevMsg(const Message& message) {
  // A handler may hide the city, and with it end the routes' turn, but never the routes themselves.
  auto [route, end] = routes_.equal_range(message.t);
  while (route != end) (route++)->second(message.c);
  // The tax that comes by itself answers nobody.
  if (message.t == MsgType::CITY_TAX_INFO && message.c["init"].toBool()) return;
  // Reached for messages without a route as well, and after the handlers have run.
  hideWaitMask();
}

void cityView::startTick() {
  // onEnter and showScene both come here; a timer left over would give the parts two ticks a
  // second.
  engine().timers.stop(tick_);
  tick_ = every(1, [this](double, bool) {
    for (CityPart* part : parts_) part->onSecond();
  });
}

// ---------------------------------------------------------------- to the world map and back

void cityView::hideScene() {
  // Visibility of the node is the one sign of being hidden, so a second call ends here and the
  // parts do not hear onHide twice.
  if (isHidden()) return;
  pauseCityMusic();
  winMgr::removeAllWindows();
  node().setVisible(false);
  engine().timers.stop(tick_);
  for (CityPart* part : parts_) part->onHide();
  stopListening();
}

void cityView::showScene(bool clouds) {
  user().curSceneId = SCENE_CITY;
  // A city that is already visible still has its listener, tick and music; starting over would
  // tell the parts onShow without an onHide before it.
  if (!isHidden()) return becomeReady(clouds);
  playCityMusic();
  user().worldMapViewOpt = 0;
  // Listening comes before the request, so that its answer is heard. The data are asked for again
  // because messages passed the city by while it was hidden.
  listen();
  gameConn.send(build::ROLE_BUILD_DATA_RERESH());
  for (CityPart* part : parts_) part->onShow();
  startTick();
  node().setVisible(true);
  after(0.6, [this, clouds] { becomeReady(clouds); });
}

// ---------------------------------------------------------------- clouds

static constexpr double cloudSeconds = 0.1;

/// Two clouds that cover the screen between them: in the middle, or each off its corner.
static void moveClouds(View& city, bool away, Callback<void()> then) {
  Node& panel = city.widget("Panel_Cloud");
  Node& left = city.widgetBelow(panel, "cloud_left");
  Node& right = city.widgetBelow(panel, "cloud_right");
  const double w = left.size().width, h = left.size().height;
  const double w2 = right.size().width;
  // With clouds of 800 by 600 the left one moves between (400, 300) and (-400, -300), the right
  // one between (400, 300) and (1200, 900).
  const Vec2 covering{w / 2, h / 2}, leftAway{-w / 2, -h / 2};
  const Vec2 rightCovering{w2 / 2, h / 2}, rightAway{w2 * 3 / 2, h * 3 / 2};
  panel.setVisible(true);
  // A move still under way would pull against the new one. Stopping it also drops its callback, so
  // of two calls in quick succession only the later one reports back.
  left.stopActions();
  right.stopActions();
  // The start is set outright, so the move does not depend on where the last one left the clouds.
  left.setPosition(away ? covering : leftAway);
  right.setPosition(away ? rightCovering : rightAway);
  // The left cloud alone carries the callback, as both take equally long. After closing, the panel
  // stays visible and covers the city until openClouds; after opening, it is hidden once the
  // callback has run.
  left.run(Action::sequence(
      {Action::moveTo(cloudSeconds, away ? leftAway : covering), Action::call([then, &panel, away] {
         if (then) then();
         if (away) panel.setVisible(false);
       })}));
  right.run(Action::moveTo(cloudSeconds, away ? rightAway : rightCovering));
}

void cityView::closeClouds(Callback<void()> onClosed) {
  guideHelper::closeGuide();
  moveClouds(*this, false, std::move(onClosed));
}

void cityView::openClouds(Callback<void()> onOpen) { moveClouds(*this, true, std::move(onOpen)); }

// ---------------------------------------------------------------- music

void cityView::playCityMusic() {
  soundManager& sounds = client().sounds;
  // Negative until the music has been started once; from then on the same id is resumed, so the
  // piece goes on where it was paused.
  if (music_ < 0)
    music_ = sounds.playMusic(soundFiles::MUSIC_BACK_CITY, 0);
  else
    sounds.resume(music_);
  sounds.fadeInMusic(music_);
}

void cityView::pauseCityMusic() {
  // Nothing to pause before the first start.
  if (music_ >= 0) client().sounds.pause(music_);
}
