/*
 * Lists the places from which an order can start, picks one of them, and tells why no army can
 * leave. originsOf() puts the city at index 0 even without soldiers, and bestOrigin() relies on
 * that.
 */
#include "rules/march/origins.h"

#include <algorithm>
#include <cmath>

#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "model/records/resources.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "protocol/codes.h"

std::vector<MarchOrigin> originsOf(const MarchOrder& order) {
  const auto origin = [&order](Tile tile, std::string name, ById<soldierNumData> soldiers) {
    MarchOrigin made{.tile = tile, .name = std::move(name), .soldiers = std::move(soldiers)};
    for (const auto& row : ArmyChoice(made.soldiers).rows) made.count += row.num;
    made.distance = std::round(marchDistance(tile, order.tag) * 10) / 10;
    return made;
  };
  std::vector<MarchOrigin> origins{origin({user().x, user().y}, user().name, soldierState().soldierData)};
  for (const auto& [id, stronghold] : worldMapData().bastionData) {
    // A stronghold can't march against itself; only for TROOP_STATE_STATION does it stay in the
    // list.
    if (stronghold->point == order.tag && order.status != TROOP_STATE_STATION) continue;
    MarchOrigin other = origin(stronghold->point, stronghold->name, stronghold->getArmyMap());
    other.stronghold = stronghold;
    if (other.count > 0) origins.push_back(std::move(other));
  }
  // The city is always there, so begin() + 1 is valid. Equal rounded distances keep their order.
  std::ranges::stable_sort(origins.begin() + 1, origins.end(), {}, &MarchOrigin::distance);
  return origins;
}

size_t bestOrigin(const std::vector<MarchOrigin>& origins) {
  if (origins.size() < 2) return 0;
  // The city must be strictly nearer: at 5.0 against 5.0 the stronghold wins.
  return origins[0].count > 0 && origins[0].distance < origins[1].distance ? 0 : 1;
}

TextId whyNobodyMarches() {
  if (!hasSoldiers()) return "noSoldiers"_text;
  const auto out = std::ranges::count_if(worldMapData().troopData,
                                         [](const auto& entry) { return entry.second->uid == user().uid; });
  // With no march out there is no message, even if the limit is 0.
  return out && out >= user().propertyValue["TroopsAdd"].toInt() ? "allMarchesAreOut"_text : TextId();
}
