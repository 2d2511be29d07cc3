// Windows about a building of the city.
#pragma once

#include <cstdint>

#include "protocol/Value.h"

class buildingObj;
struct randResourceData;

void openBuildingInfo(buildingObj& building);
/// Of a kind of building, by its BUILDING row.
void openBuildingInfo(const Value& def);
/// What the next level costs and needs.
void openBuildLevelUp(int64_t plot);
/// Another kind in place of the wonder on the plot.
void openWonderChange(int64_t plot);
/// Keeps enemies away for a while.
void openProtection();
/// What an orchard or a mine still holds.
void openSpotInfo(const randResourceData& spot);
