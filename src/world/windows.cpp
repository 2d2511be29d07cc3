#include "common/placeholder.h"
#include "model/UserDataModel.h"
#include "model/mapGeometry.h"
#include "model/records/map.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "world/world.h"

void openLands() { openPlaceholder("landInfoView", "tid08150"); }
void openTaxes(const Value&) { openPlaceholder("taxView", "tid08270"); }
void openWarnings() { openPlaceholder("warningView", "tid08151"); }
void openRallies() { openPlaceholder("convergeView", "tid93869"); }

void openStrongholds(Tile, int64_t) { openPlaceholder("bastionListView", "tid08340"); }
void openExpedition(Tile, Tile, int64_t) { openPlaceholder("expedLayer", "tid08341"); }

void marchToPoint(Tile tile) {
  // A fort covers many tiles; its own one counts.
  if (const auto cell = worldMapData().mapCellDatas[me::tileToKey(tile)];
      cell && cell->pointType == POINT_FORT_PART)
    tile = cell->fortPoint;
  if (!worldMapData().bastionData.empty()) return openStrongholds(tile, TROOP_STATE_STATION);
  getActiveConn().send(build::WORLD_MAP_PATH(user().x, user().y, tile.x, tile.y, TROOP_STATE_STATION));
}
