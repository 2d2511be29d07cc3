#pragma once

#include "model/records/forts.h"
#include "model/records/map.h"

/// The copy of the world map: what stands on the tiles that the player has seen, and who marches there.
struct WorldMapData : MapData, FortData {};

WorldMapData& worldMapData();
