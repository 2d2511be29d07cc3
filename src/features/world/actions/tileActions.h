// What the options of a tile do.
#pragma once

#include "rules/tileButtons.h"

/// With the marks that the map shows there.
TileFacts markedTileFacts(Tile tile);
/// False if the player has only been told why not; the options then stay open.
bool chooseTileOption(TileOption option, Tile tile);

/// The two ways to mark a place, or to take a mark away: the player's own, or for the whole alliance.
void openMarkChoice(Tile tile);
void openUnmarkChoice(Tile tile);
/// Drives the city there away from the alliance's land.
void openExile(Tile city);
/// All land that the player may hold is taken.
void openLandLesson();
