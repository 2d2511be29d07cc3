// The forts at which a hero can be tried.
#pragma once

#include <memory>
#include <vector>

#include "common/View.h"
#include "engine/map/Tile.h"

struct fortData;

struct HeroFort {
  std::shared_ptr<const fortData> fort;
  int64_t mine = -1;  // 1: the player's alliance holds it, 0: another one, -1: nobody

  Tile tile() const;
};

/// Those that the alliance holds first, then those of others.
std::vector<HeroFort> fortsOfHero(int64_t herotype);
/// On the layout "heroFort". A tap on its coordinates leads there.
void showHeroFort(View& cell, const HeroFort& fort);
