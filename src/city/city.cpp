/*
 * Creates the city, makes it the running scene and gives access to it from elsewhere. No pointer
 * to it is kept: mainCity looks it up in the scene at each call, and the functions that show,
 * hide, search or scroll the city do nothing if it is not there.
 */
#include "city/city.h"

#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "common/Client.h"
#include "protocol/codes.h"
#include "shell/shell.h"
#include "task/task.h"

cityView* mainCity() {
  Node* node = engine().scene().find("mainCity");
  // The city's node can carry other controllers besides the view, such as parts, so the cast picks
  // out the right one. A missing node ends the loop before it starts.
  for (size_t i = 0; node && i < node->controllers().size(); i++)
    if (auto* city = dynamic_cast<cityView*>(node->controllers()[i].get())) return city;
  return nullptr;
}

/// From the city the map opens behind its loading screen.
static Value jumpToPoint(const Value& place) {
  const WorldOpening there{.targetPos = Tile{place["x"].toInt(), place["y"].toInt()}};
  user().curSceneId == SCENE_CITY ? openWorldLoading(there) : openWorldMap(there);
  return {};
}

void openCity() {
  client().answer(Ask::jumpToPoint, jumpToPoint);
  client().hear(Ask::nextTaskStep, [](const Value&) { guideHelper::nextTaskStep(); });
  client().hear(Ask::nextStepByOpt, [](const Value&) { guideHelper::nextStepByOpt(); });
  auto city = makeView<cityView>("zs.csb");
  // mainCity searches for this very name, so the two must change together.
  city->node().setName("mainCity");
  city->node().setWindow(false);
  // The engine takes over the node here; later access goes through mainCity.
  engine().runScene(city.release());
}

bool showCity() {
  if (!mainCity()) return false;
  mainCity()->showScene();
  return true;
}

void hideCity() {
  if (mainCity()) mainCity()->hideScene();
}

Node* findBuildingModule(std::string_view type, int64_t state) {
  Node* found = nullptr;
  if (mainCity())
    mainCity()->part<CityBuildings>().each([&](buildingObj& building) {
      // State 0 means any state, so it cannot be used to search for a building whose state is 0.
      const bool fits = building.type() == type && (state == 0 || building.getState() == state);
      // The walk goes on after a match, so the check on found keeps the first one.
      if (fits && !found) found = &building.node();
    });
  return found;
}

void scrollCityTo(Node& node, Callback<void()> then) {
  // Without a city the callback is dropped, so a caller must not count on it to go on.
  if (mainCity()) mainCity()->maplayer().moveToNode(node, std::move(then));
}

