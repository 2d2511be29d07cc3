#include "city/screens.h"

#include "common/placeholder.h"

void openBuildingInfo(buildingObj&) { openPlaceholder("buildingInfoLayer", "tid93320"); }
void openBuildLevelUp(int64_t) { openPlaceholder("buildLevelUpLayer", "tid90124"); }
void openWonderChange(int64_t) { openPlaceholder("wonderChangeView", "tid93962"); }
void openWorkers(buildingObj&) { openPlaceholder("inBuildingView", "tid93800"); }
