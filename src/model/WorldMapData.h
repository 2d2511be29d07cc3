#pragma once

#include "model/state/forts.h"
#include "model/state/map.h"

/// The copy of the world map: what stands on the tiles that the player has seen, and who marches there.
struct WorldMapData : MapData, FortData {};

const WorldMapData& worldMapData();
/// For the model alone: everybody else tells what he does.
WorldMapData& mapRecords();
