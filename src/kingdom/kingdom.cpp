#include "kingdom/kingdom.h"

#include "common/placeholder.h"

void openCrossBattle() { openPlaceholder("netBattleEnterLayer", "tid08136"); }
void openThroneResult(bool) { openPlaceholder("netBattleThroneLayer", "tid08137"); }
