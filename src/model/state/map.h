#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "engine/map/Tile.h"
#include "model/ById.h"
#include "protocol/Value.h"

struct bossData;
struct mapCellData;
struct overLordData;
struct worldTroopData;

/// What the lord knows of the world map; the map itself is worldMapData().
struct MapState {
  Tile curMapCrood{100, 100};  // in view
  int64_t stageX = -1, stageY = -1;
  Value needaskBattle;
};
const MapState& mapState();

/// Cells, lords, bosses and troops.
struct MapData {
  ById<mapCellData> mapCellDatas;    // by tile key
  ById<bossData> bossDatas;          // by tile key
  ById<overLordData> overLordDatas;  // players by uid, lord points by their negative fort id
  ById<overLordData> throneDatas;    // by fort id
  ById<worldTroopData> troopData;

  std::map<std::string_view, std::vector<int>> lands;  // MAP_EVENT_DATA ids by tile, of the maps read so far
};

void lookAtTile(Tile middle);
/// They are asked for anew.
void forgetMarches();
void forgetMarch(int64_t id);
void forgetCells();
void forgetCell(Tile tile);
/// Monsters and finds whose time is over. Returns where they were.
std::vector<Tile> forgetGuestsGone();
/// Far cells by their keys, and the lords who have none of the others.
void forgetCells(const std::vector<int64_t>& far);
