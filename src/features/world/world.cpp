/*
 * Opens, hides and steers the one world map on behalf of the rest of the game. Callers in the city
 * go through a loading screen, and what they want done there travels along in WorldOpening as
 * callbacks.
 */
#include "world/world.h"

#include "city/city.h"
#include "common/ScriptScreens.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/text.h"
#include "protocol/codes.h"
#include "shell/shell.h"
#include "world/actions/actions.h"
#include "world/scene/CityMove.h"
#include "world/scene/MapTaps.h"

void openWorldMap(WorldOpening how) {
  WorldMapView* map = worldMap();
  if (!map) {
    auto view = makeView<WorldMapView>();
    view->node().setName("pWorldMap");
    view->node().setWindow(false);
    map = &*view;
    // The scene takes over ownership here; the plain pointer stays good for the call to open
    // below.
    engine().scene().add(view.release());
  }
  hideCity();
  if (how.targetPos) winMgr::removeAllWindows();  // they would cover where the player goes
  // The opening is moved away, so targetPos has to be read before this.
  map->open(std::move(how));
}

bool hasWorldMap() { return worldMap(); }

void hideWorldMap() {
  if (worldMap()) worldMap()->hideScene();
}

void showWorldMap() {
  if (worldMap()) worldMap()->showScene();
}

void openWorldTile(Tile tile) {
  // The tap waits for the server's answer, since what can be done at the tile depends on what
  // stands there.
  const WorldOpening there{.targetPos = tile,
                           .landKnown = ownerless([tile] { worldMap()->part<MapTaps>().tap(tile); })};
  user().curSceneId == SCENE_CITY ? openWorldLoading(there) : openWorldMap(there);
}

void showOnMap(Tile tile) {
  if (worldMap()) worldMap()->jumpTo(tile);
}

void openWorldSearch(int64_t page) {
  if (journey().isAway()) return showTip("notDuringServerBattle"_text);  // it finds places at home
  if (user().curSceneId == SCENE_CITY)
    return openWorldLoading({.cloudsOpened = ownerless([page] { openTargetSearch(page); })});
  winMgr::removeAllWindows();  // they would cover what it finds
  openTargetSearch(page);
}

void openCityMove(Tile tile) {
  if (worldMap()) worldMap()->part<CityMove>().open(tile);
}

static const ScriptScreens worldScreens{
    {"cityMove",
     [] {
       openCityMove({614, 489});
     }},
    {"place", [](std::string_view tile) {
       // Expects two numbers with one space between, such as "614 489"; any other count of parts
       // does nothing.
       const auto parts = me::splitStr(tile, ' ');
       if (parts.size() == 2) openWorldTile({Value(parts[0]).toInt(), Value(parts[1]).toInt()});
     }}};
