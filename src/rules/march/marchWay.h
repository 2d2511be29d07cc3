// Where an army is. It follows from its record and the server's clock alone, whenever somebody looks.
#pragma once

#include <span>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/map/Tile.h"

struct worldTroopData;

/// From where it set out, by the turns of the way, to where it goes.
std::vector<Tile> wayOf(const worldTroopData& march);
/// Whether the server has told of the same march once more.
bool isSameWay(const worldTroopData& a, const worldTroopData& b);
/// How much of the way it has behind it: 0 to 1.
double progressOf(const worldTroopData& march);

struct WayPoint {
  Vec2 at;
  size_t leg = 0;  // of the way, from 0
};
/// Where such a part of a way ends.
WayPoint alongWay(std::span<const Vec2> way, double part);
