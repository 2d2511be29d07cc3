// What the player does on the world map, apart from marches (march/) and the menu of a tile (tileMenu.h).
#pragma once

#include "engine/map/Tile.h"
#include "protocol/Value.h"

/// Where the player or his alliance has marked something.
void openMarkList();
/// Looks for monsters, events and altars; the page of that number.
void openTargetSearch(int64_t page = 0);
/// The forts of the land, from the answer to WORLD_FORTRESS_INIT.
void openFortList();

// ---- the throne
/// It can be fought for, or who has won it.
void openThroneNotice();
void openThroneRecord();
void openThroneStrategy();
