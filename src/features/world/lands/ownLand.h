// What the player may do with his land, and what it costs.
#pragma once

#include "engine/map/Tile.h"
#include "protocol/Value.h"

/// The city's move to a tile of his own: for an item, for gems, or for nothing.
struct CityMoveOffer {
  bool may = false, withItem = false;
  int64_t gems = 0;
};
CityMoveOffer cityMoveOffer(Tile tile);

/// By the level of the town centre.
int64_t strongholdsAllowed();

/// The row of a stronghold's level, on the server that the player is on.
const Value& strongholdRow(int64_t level);
/// How long that level takes without the lord's bonus.
double strongholdSeconds(const Value& row);
