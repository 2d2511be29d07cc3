// The alliance's rallies, and armies that help its members.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/core/lifetime.h"

struct worldTroopData;

/// Who takes part in a rally. `attackId`: the attackers' side of one against the alliance; 0 for its own.
void openRallyTeam(int64_t teamId, int64_t attackId = 0);
/// The armies of a march: of its rally, or what is left of one of the player's own.
void openMarchDetails(const worldTroopData& march);
/// The player's help for an ally, which he can call home from there.
void openHelpDetails(int64_t marchId);
/// How rallies have ended.
void openRallyHistory();

/// Hostile acts end the protection of a new lord, and an attack any other shield; he is asked before. Other
/// servers know of no shields.
void withoutShield(Owned<void()> act, bool isAttack = false);
