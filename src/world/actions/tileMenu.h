// What the player can do with a tile of the world map.
#pragma once

#include "engine/map/Tile.h"

/// Opens the options around the tile, which is in view; those of another one close.
void openTileMenu(Tile tile);
void closeTileMenu();
