#pragma once

#include <cstdint>

/// Something that can be given for other items: a HERO_MATERIAL row.
struct HeroExchange {
  int64_t rule, item;
};
/// Asks what the server gives for it; `wanted` is chosen if it is among that.
void openHeroExchange(HeroExchange material, int64_t wanted);
