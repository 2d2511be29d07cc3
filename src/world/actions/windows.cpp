#include "common/placeholder.h"
#include "world/actions/actions.h"

void openMarkList() { openPlaceholder("mapSignLayer", "tid28003"); }
void openTargetSearch(int64_t) { openPlaceholder("find_rune_boos", "tid28001"); }
void openFortList() { openPlaceholder("fortWorld", "tid28002"); }
void openFortGeneral() { openPlaceholder("fortGeneralView", "tid28008"); }
void openThroneNotice() { openPlaceholder("ThroneOpen", "tid28009"); }
void openThroneRecord() { openPlaceholder("ThroneRecord", "tid28010"); }
void openThroneStrategy() { openPlaceholder("ThroneStrategy", "tid28011"); }
