// What soldiers cost to be trained, promoted and healed.
#pragma once

#include "model/economy.h"

/// What one soldier of a CFG_SOLDIER row takes in so many seconds.
PriceRequest priceOfSoldier(const Value& row, double seconds = 0);
/// So many of them.
PriceRequest operator*(PriceRequest one, double count);
/// How many of them the player can pay for, but at least one.
double maxAffordable(const PriceRequest& one);
/// Whole gems for having it at once.
int64_t gemsFor(const PriceRequest& price);
