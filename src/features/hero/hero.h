// Heroes: their cards and skills, the forts that they guard, and the levels of their trials.
#pragma once

#include <cstdint>

/// The player's cards.
void openFortIdentify();
/// The heroes who guard forts, from the one of that fort on.
void openFortGeneral(int64_t fortId);
void openHeroLevels();
/// What heroes, totems and the world can do for the player.
void openHeroSkills();
