/*
 * Picks the class of the object for a plot by the type of its building. createBuilding() reads the
 * type from the city's state, looks it up in a table of makers and calls the one it finds; a type
 * outside the table gets a plain buildingObj. The makers share one template and one layout.
 */
#include "city/buildings/buildingFactory.h"

#include "city/buildings/barrackBuildingObj.h"
#include "city/buildings/marketBuildingObj.h"
#include "city/buildings/monkBuildingObj.h"
#include "city/buildings/resourceBuildingObj.h"
#include "city/buildings/towerBuildingObj.h"
#include "city/buildings/treatBuildingObj.h"
#include "model/state/buildings.h"

template <class Kind>
static Made<buildingObj> make(cityView& city, int64_t plot) {
  return Made<Kind>(engine().layouts.load("zb.csb"), city, plot);
}

static constexpr std::pair<std::string_view, Made<buildingObj> (*)(cityView&, int64_t)> kinds[] = {
    {BUILDING_TYPE_BARRACK, make<barrackBuildingObj>}, {BUILDING_TYPE_RANGE, make<barrackBuildingObj>},
    {BUILDING_TYPE_HORSE, make<barrackBuildingObj>},   {BUILDING_TYPE_SIEGE, make<barrackBuildingObj>},
    {BUILDING_TYPE_WONDER, make<barrackBuildingObj>},  {BUILDING_TYPE_DOOR, make<barrackBuildingObj>},
    {BUILDING_TYPE_FOOD, make<resourceBuildingObj>},   {BUILDING_TYPE_LUMBER, make<resourceBuildingObj>},
    {BUILDING_TYPE_STONE, make<resourceBuildingObj>},  {BUILDING_TYPE_TOWER, make<towerBuildingObj>},
    {BUILDING_TYPE_ABBEY, make<treatBuildingObj>},     {BUILDING_TYPE_MARKET, make<marketBuildingObj>},
    {BUILDING_TYPE_MONK, make<monkBuildingObj>},
};

Made<buildingObj> createBuilding(cityView& city, int64_t plot) {
  const auto standing = buildingState().building[plot];
  const auto begun = buildingState().buildingDateLine[plot];
  // What stands on the plot goes first; work that has begun serves where nothing stands yet. With
  // neither, the type is empty, matches no name and leads to the plain object below.
  const Value type = standing ? standing->getDef()["type"] : begun ? begun->getDef()["type"] : Value();
  for (auto& [name, makeKind] : kinds)
    if (name == type.text()) return makeKind(city, plot);
  return make<buildingObj>(city, plot);
}
