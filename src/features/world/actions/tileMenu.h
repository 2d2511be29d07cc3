// What the player can do with a tile of the world map.
#pragma once

#include <optional>

#include "engine/map/Tile.h"

/// Opens the options around the tile, which comes to the middle of the screen; those of another one close.
void openTileMenu(Tile tile);
void closeTileMenu();
/// Whose options are open.
std::optional<Tile> tileMenuPlace();
