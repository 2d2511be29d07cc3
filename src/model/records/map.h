#pragma once

#include "model/Tile.h"
#include "protocol/Value.h"

/// What the lord knows of the world map; the map itself is worldMapData().
struct MapState {
  Tile curMapCrood{100, 100};  // in view
  int64_t stageX = -1, stageY = -1;
  bool bseachCell = false;
  Value needaskBattle;
};

/// Cells, lords, bosses and troops.
struct MapData {};
