/*
 * Opens the city's scene and lets other code show, hide or leave it. Those three go through
 * mainCity(), which looks the view up in the scene by its node's name, so without a city they do
 * nothing, and showCity() returns false.
 */
#include "city/city.h"

#include "city/CityHud.h"
#include "city/buildings/optionMenu.h"
#include "city/cityView.h"
#include "common/Client.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "protocol/codes.h"
#include "shell/shell.h"
#include "task/task.h"

cityView* mainCity() { return viewAt<cityView>(engine().scene().find("mainCity")); }

/// From the city the map opens behind its loading screen.
static void jumpToPoint(Tile tile) {
  const WorldOpening there{.targetPos = tile};
  user().curSceneId == SCENE_CITY ? openWorldLoading(there) : openWorldMap(there);
}

void openCity() {
  client().answer(Ask::jumpToPoint, jumpToPoint);
  client().answer(Ask::openTaxMenu, [] { openBuildingMenuOfType(BUILDING_TYPE_CENTER, BTN_TAX); });
  auto city = makeView<cityView>();
  // mainCity() searches for this very name; with another one showCity() would find no city.
  city->node().setName("mainCity");
  city->node().setWindow(false);
  engine().runScene(city.release());
  startLessons();
}

bool showCity(bool clouds) {
  if (!mainCity()) return false;
  mainCity()->showScene(clouds);
  return true;
}

void hideCity() {
  if (mainCity()) mainCity()->hideScene();
}

void leaveCity() {
  if (mainCity()) mainCity()->part<CityHud>().goToWorld();
}
