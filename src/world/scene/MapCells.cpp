/*
 * Asks the server what stands around the middle of the screen whenever the ground comes to rest.
 */
#include "world/scene/MapCells.h"

#include "model/UserDataModel.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "protocol/codes.h"

void MapCells::init() {
  map().ground().onRest = own([this] { requestArea(); });
}

// ---------------------------------------------------------------- asking

void MapCells::requestArea(WorldMapView::Then then) {
  constexpr double rest = 0.4;
  user().curMapCrood = map().ground().centre();
  // Each request restarts the wait: rests at 0 and 0.3 seconds lead to a single question at 0.7.
  engine().timers.stop(request_);
  request_ = after(rest, [this, then] { ask(then); });
}

void MapCells::ask(WorldMapView::Then then) {
  using enum WorldMapView::Then;
  const int64_t scene = user().curSceneId;
  if (scene != SCENE_WORLD && scene != SCENE_CROSS_WORLD) return;
  const Tile at = user().curMapCrood;
  if (then == march && scene == SCENE_WORLD) return marchToPoint(at);
  Connection& server = scene == SCENE_CROSS_WORLD ? crossConn : gameConn;
  // A stored view option is sent once; the exchange puts it back to 1 for the questions that
  // follow.
  server.send(build::WORLD_MAP_VIEW(at.x, at.y, std::exchange(user().worldMapViewOpt, 1),
                                    int(then == lookForBosses && scene == SCENE_WORLD)));
}
