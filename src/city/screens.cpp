#include "city/screens.h"

#include "common/placeholder.h"

void openBuildingInfo(buildingObj&) { openPlaceholder("buildingInfoLayer", "tid93320"); }
void openBuildingInfo(const Value&) { openPlaceholder("buildingInfoLayer", "tid93320"); }
void openBuildLevelUp(int64_t) { openPlaceholder("buildLevelUpLayer", "tid90124"); }
