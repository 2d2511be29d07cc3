// The kingdom and wars between servers.
#pragma once

#include "engine/map/Tile.h"

/// The list of events across servers.
void openCrossBattle();
/// The same as the court sees them.
void openCrossContests();
/// Who holds the throne, or how it ended.
void openThroneResult(bool ended);
/// What the battle between servers earns.
void openBattleRewards();
void openFlagRewards();
/// Healing that the cross server offers for a while.
void openQuickTreatment();
/// The court, the treasury and the laws.
void openKingdom();
void closeKingdom();
/// The court's mark on a tile, or a new one.
void openKingMark(Tile tile);
