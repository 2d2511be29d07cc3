// The way to places of the world map, from wherever the player is.
#pragma once

#include <string>

#include "engine/map/Tile.h"

/// Whether the way out of the city is open yet; tells the player if it is not.
bool canEnterWorldMap();
/// Shows the tile on the world map, which opens if need be, and closes what lies over it.
void gotoTile(Tile tile);

/// The same, but asks first.
void jumpToWorldPos(Tile tile);
void jumpToWorldPosWithText(Tile tile, const std::string& question);
