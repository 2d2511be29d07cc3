/*
 * Opens a placeholder for each of the kingdom's windows, from a window name and a text id.
 * Arguments such as the tile or the `ended` flag are not passed on.
 */
#include "kingdom/kingdom.h"

#include "common/placeholder.h"

void openCrossBattle() { openPlaceholder("netBattleEnterLayer", "tid08136"); }
void openThroneResult(bool) { openPlaceholder("netBattleThroneLayer", "tid08137"); }
void openCrossRewards(const Value&) { openPlaceholder("kingdom_cross_rewards", "tid28012"); }
void openFlagRewards() { openPlaceholder("netFlagRewards", "tid28012"); }
void openQuickTreatment() { openPlaceholder("crossQuickTreat", "tid28013"); }
void openKingdom() { openPlaceholder("kingdomMainView", "tid30036"); }
void openKingMark(Tile) { openPlaceholder("mapMarkKing", "tid91930"); }
