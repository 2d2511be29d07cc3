// What the player can do with an army that is on its way.
#pragma once

#include <cstdint>

#include "engine/core/lifetime.h"

struct worldTroopData;

/// What its kind allows: calls it back, hurries it or shows its rally, after the question that belongs to it.
void orderMarch(const worldTroopData& march);

/// The items that call a rally back and that hurry an army.
inline constexpr int64_t ITEM_RECALL = 71, ITEM_SPEED_UP = 72;
/// Lets the player pay with such an item or with gems. Hurrying armies, he may choose gems for the whole day.
void payForMarch(int64_t item, Callback<void(bool useGem)> action);
