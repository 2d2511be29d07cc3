// What the player holds outside of his city.
#pragma once

#include <memory>

#include "engine/map/Tile.h"

struct bastionData;

/// What can be made of a tile of his own: a stronghold, or the city moves there.
void openOwnLand(Tile tile);
void openStronghold(std::shared_ptr<const bastionData> hold);
/// The cost of a stronghold on that tile, or of the next level of one that stands.
void openStrongholdCost(Tile tile, std::shared_ptr<const bastionData> hold = nullptr);
/// The stronghold on that tile gets another name.
void openStrongholdName(Tile tile);
