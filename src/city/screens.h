// Windows about a building of the city.
#pragma once

#include <cstdint>

class buildingObj;
struct randResourceData;

void openBuildingInfo(buildingObj& building);
/// What the next level costs and needs.
void openBuildLevelUp(int64_t plot);
void openWonderChange(int64_t plot);
/// Who builds there, or works there.
void openWorkers(buildingObj& building);
/// Keeps enemies away for a while.
void openProtection();
/// What an orchard or a mine still holds.
void openSpotInfo(const randResourceData& spot);
