// The arena: a tournament between players of several servers, in three divisions.
#pragma once

#include <cstdint>

/// `history`: the tournament before.
void openArena(bool history = false);
/// What its places win.
void openArenaPrizes();
void openArenaRules();
/// A hero card of that item, with so many stars.
void showHeroCard(int64_t defId, int64_t level);
