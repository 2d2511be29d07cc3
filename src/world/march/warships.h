// Warships that go along with an army.
#pragma once

#include "common/army/fleet.h"

/// Asks what the ammunition costs, then the player, and fills it up.
void refillAmmunition(int64_t shipType);
/// Warns that the ship leaves the harbour without its guard, until the player wants no more warnings.
void confirmShipLeaves(Callback<void()> action);
