// Ships and warships.
#pragma once

#include <cstdint>

#include "engine/core/lifetime.h"

/// Voyages for ships that lie idle.
void openSailing();
/// Of that type, whether the player has such a ship or may build one; 0: the one that he saw last.
void openWarships(int64_t type = 0);
/// What a ship is that the player may win.
void showWarship(int64_t type);

// ---- duels with the warships of others
void openWarshipBattle();
/// How one went that was reported by mail.
void openDuelReport(int64_t mail);

// ---- for those that sail along with an army
/// Asks what the ammunition costs, then the player, and fills it up.
void refillAmmunition(int64_t shipType);
/// Warns that the ship leaves the harbour without its guard, until the player wants no more warnings.
void confirmShipLeaves(Owned<void()> action);
