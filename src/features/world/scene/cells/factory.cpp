/*
 * Makes the node and the view for a cell of the map, taking class, name, size and layer from one
 * table by point type, with plain land for types not listed. The same table serves fits, which
 * tells whether a shown view still suits the data, and isWorthACell, which tells whether a tile
 * needs a view.
 */
#include <map>

#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/mapGeometry.h"
#include "world/scene/cells/kinds.h"

namespace {

// Gives the view classes one common signature, so that the table can hold plain function pointers.
template <class T>
mapCellBase& make(Node& node, WorldMapView& map, Tile tile) {
  return viewOn<T>(node, map, tile);
}

struct Kind {
  std::string_view name;
  mapCellBase& (*make)(Node&, WorldMapView&, Tile);
  int tiles = 1;  // along each side
  MapLayer layer = MapLayer::cells;
};

const Kind& kindOf(int64_t pointType) {
  static const std::map<int64_t, Kind> kinds{
      {POINT_CITY, {"city", make<cityMapCell>, 2}},
      {POINT_STATION, {"station", make<stationMapCell>}},
      {POINT_FORT, {"fort", make<fortressMapCell>, 3, MapLayer::bigCells}},
      {POINT_THRONE, {"throne", make<throneMapCell>, 7, MapLayer::bigCells}},
      {POINT_STRONGHOLD, {"stronghold", make<strongholdMapCell>}}};
  // A single object for every type not listed, so that isWorthACell can know it by its address.
  static const Kind land{"land", make<mapCellBase>};
  const auto kind = kinds.find(pointType);
  return kind == kinds.end() ? land : kind->second;
}

/// Some cross-server events have a throne on less land.
int tilesOf(const Kind& kind, const mapCellData& cell) {
  constexpr int small = 3;
  // Looks at the first tile outside a throne of 3: 3 / 2 + 1 is 2 tiles along x. A throne part
  // there means the full 7; another type, or no data, means the small one.
  const auto beyond = getCellData({cell.crood.x + small / 2 + 1, cell.crood.y});
  const bool isSmall = cell.pointType == POINT_THRONE && !(beyond && beyond->pointType == POINT_THRONE_PART);
  return isSmall ? small : kind.tiles;
}

}  // namespace

mapCellBase& makeMapCell(WorldMapView& map, const mapCellData& cell) {
  const Kind& kind = kindOf(cell.pointType);
  const int tiles = tilesOf(kind, cell);
  const Size tile = map.ground().land().tileSize();
  Node& node = map.ground().layer(kind.layer).add(std::make_unique<Node>(), TiledMap::depthOf(cell.crood));
  node.setName(std::string(kind.name));
  node.tag = me::tileToFortId(cell.crood);
  node.setSize({tile.width * tiles, tile.height * tiles});
  // An even number of tiles reaches back from its own one.
  node.setPosition(map.ground().pointOf(cell.crood) + Vec2{0, tiles % 2 ? 0 : tile.height / 2});
  // The view comes last, on a node that already has its name, size and place.
  return kind.make(node, map, cell.crood);
}

bool fits(const mapCellBase& shown, const mapCellData& cell) {
  // Only the kind counts: a city in place of another city still fits.
  return shown.node().name() == kindOf(cell.pointType).name;
}

bool isWorthACell(const mapCellData& cell) {
  // Addresses are compared, not contents. Plain land gets a cell only if something is on it;
  // giving up counts just for the player's own tile.
  return &kindOf(cell.pointType) != &kindOf(POINT_LAND) || cell.hasEvent() || cell.hasBoss() ||
         cell.hasDefenseEvent() || cell.isWarFree() || (cell.isGivingUp() && cell.ownerId == user().uid) ||
         cell.getStationTroop() || cell.getArchTroop() || cell.getEventTroop();
}
