/*
 * Assembles the city from a ground map and a set of parts, then fills it when the player's data
 * arrive. init() lays the ground and adds the parts under a cover of clouds; heard() waits for the
 * role messages and calls buildCity(), which builds, marks the view ready and asks for the army
 * teams if they are not there yet. Later showScene() brings a hidden city back.
 */
#include "city/cityView.h"

#include "city/CityBuildings.h"
#include "city/CityCrowds.h"
#include "city/CityHud.h"
#include "city/CityShips.h"
#include "city/CityWindows.h"
#include "city/CityWorkers.h"
#include "city/HarvestEffects.h"
#include "city/HudCountdowns.h"
#include "city/ResourceSpots.h"
#include "city/buildOverview.h"
#include "city/mapLayer.h"
#include "common/Client.h"
#include "common/sound/soundFiles.h"
#include "hud/Hud.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/state/soldiers.h"
#include "protocol/build.h"
#include "protocol/codes.h"

cityView::cityView(Node& node) : SceneView(node, soundFiles::MUSIC_BACK_CITY) {}

cityView& CityPart::city() const { return static_cast<cityView&>(scene()); }

void cityView::init() {
  auto map = makeView<mapLayer>();
  maplayer_ = &*map;
  map->node().setWindow(false);  // the parts of the city find what lies on the ground
  node().add(map.release(), -1);
  // The lookup reaches into the map, so it has to follow the add above.
  buildLayer_ = &widget("buildLayer");
  enterScene(SCENE_CITY);

  addHud(*this);
  add<CityHud>();
  add<CityWorkers>();
  add<CityCrowds>();
  add<CityBuildings>();
  add<CityWindows>();
  add<ResourceSpots>();
  auto overview = makeView<buildOverview>("xa.csb", *this);
  // Registered before release(), which leaves overview without the view and hands it to the panel.
  addPart(*overview);
  widget("btnPanel").add(overview.release());
  add<HarvestEffects>();
  add<CityShips>();
  add<HudCountdowns>();
  // Clouds cover the city until the player's data are there.
  widget("Panel_Cloud").setVisible(true);
}

void cityView::buildCity() {
  build();
  becomeReady(true);
  if (!soldierState().haveArmyTeams) sendCommand(build::MSG_ARMY_TEAM_INFO());
}

void cityView::ready() { client().events.post(News::cityReady); }

/// After the parts, so that the HUD shows the new values first.
void cityView::heard(const Message& message) {
  if (message.t == MsgType::ROLE_INFO || message.t == MsgType::ROLE_DATELINE_DATA) buildCity();
  if (message.t == MsgType::ROLE_INFO) {
    client().sdk.reportLoadingTime(int((me::nowMs() - user().loadingStartTime) / 1000));
    if (message.c["opt"].toInt() == -1) sendCommand(build::ROLE_BUILD_DATA_RERESH());
  }
}

void cityView::showScene(bool clouds) {
  enterScene(SCENE_CITY);
  // A city that is in view is just made ready; one that was hidden asks for its building data
  // again before it comes back.
  if (!isHidden()) return becomeReady(clouds);
  sendCommand(build::ROLE_BUILD_DATA_RERESH());
  comeBack(clouds, 0.6);
}
