/*
 * Builds the world map at the first opening and uses it again later. A new map joins the scene
 * before the city hides and open runs.
 */
#include "world/world.h"

#include "city/city.h"
#include "world/scene/WorldMapView.h"

void openWorldMap(WorldOpening how) {
  WorldMapView* map = worldMap();
  if (!map) {
    auto view = makeView<WorldMapView>("WorldMapView");
    view->node().setName("pWorldMap");
    view->node().setWindow(false);
    map = &*view;
    engine().scene().add(view.release());
  }
  hideCity();
  map->open(std::move(how));
}

bool hasWorldMap() { return worldMap(); }

void hideWorldMap() {
  if (worldMap()) worldMap()->hideScene();
}
