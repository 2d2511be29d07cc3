#include "city/screens.h"

#include "common/placeholder.h"

void openWonderChange(int64_t) { openPlaceholder("wonderChangeView", "tid93962"); }
void openWorkers(buildingObj&) { openPlaceholder("inBuildingView", "tid93800"); }
void openProtection() { openPlaceholder("ProtectedView", "tid93956"); }
