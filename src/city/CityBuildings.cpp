/*
 * Finds the city's buildings by plot or by type in a map of weak references.
 */
#include "city/CityBuildings.h"

#include "city/buildings/buildingObj.h"

void CityBuildings::init() {}
buildingObj* CityBuildings::at(int64_t plot) const {
  // Null has two causes: no entry, or an entry whose building is gone.
  auto found = buildings_.find(plot);
  return found == buildings_.end() ? nullptr : found->second.get();
}
buildingObj* CityBuildings::ofType(std::string_view type) const {
  for (auto& [plot, building] : buildings_)
    if (building && building->type() == type) return building.get();
  return nullptr;
}
Node* CityBuildings::getCroundworkById(int64_t) const { return nullptr; }
int64_t CityBuildings::findFreeGwork(const Value&) const { return 0; }
void CityBuildings::removeBuilding(int64_t plot) { buildings_.erase(plot); }
void CityBuildings::onHide() {}
