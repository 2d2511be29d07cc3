// Windows about a building of the city.
#pragma once

#include <cstdint>

#include "model/records/resources.h"

class Value;
class buildingObj;
struct randResourceData;

void openBuildingInfo(buildingObj& building);
/// Of a BUILDING row, which may not stand yet.
void openBuildingInfo(const Value& row);
/// What the next level costs and needs.
void openBuildLevelUp(int64_t plot);
/// The same for a new building on a free plot. `goods`: BUILDING_SHOP row.
void openConstruction(int64_t plot, const Value& goods);
/// Another kind in place of the wonder on the plot.
void openWonderChange(int64_t plot);
/// Keeps enemies away for a while.
void openProtection();
/// What an orchard or a mine still holds.
void openSpotInfo(const randResourceData& spot);
