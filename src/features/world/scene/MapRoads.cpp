/*
 * Repaints single tiles of the floor, so that roads between linked forts look lit and a station
 * gets a piece joining it to the road. light works out the lit tiles from the line segments and
 * hands those that changed to lay, which puts the tile back and then applies what stations_ and
 * lit_ say. The station methods end in lay too.
 */
#include "world/scene/MapRoads.h"

#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"

void MapRoads::init() {
  onBuild(hudStep, "roads", [this] { light(); });
  onScene({MsgType::WORLD_FORTRESS_UPDATE, MsgType::WORLD_FORTRESS_FAMILY_UPDATE, MsgType::FAMILY_FORT_LIST},
          [this] { light(); });
}

/// The new land shows its own floor.
void MapRoads::onNewLand() {
  // Emptied before light(), so that every lit tile counts as changed and is laid on the new floor.
  stations_.clear();
  lit_.clear();
  light();
}

void MapRoads::light() {
  buildFortRoads();
  std::set<int64_t> lit;
  for (const auto& [key, segment] : worldMapData().lineSegmentDatas) {
    if (segment->state != 1) continue;
    auto [from, to] = me::segmentKeyToPoints(key);
    const auto step = [](int64_t a, int64_t b) { return int64_t(b > a) - int64_t(b < a); };
    const Tile way{step(from.x, to.x), step(from.y, to.y)};
    // A slanting pair would step past its end: from (0,0) to (2,1) runs through (1,1) and (2,2)
    // and misses it. A straight one from (3,5) to (7,5) lights x 4 to 6, without the ends.
    if (way.x && way.y) continue;  // roads run along the tiles
    for (Tile at{from.x + way.x, from.y + way.y}; at != to; at = {at.x + way.x, at.y + way.y})
      lit.insert(me::tileToFortId(at));
  }
  // From here lit holds the old tiles and lit_ the new ones, which lay reads. With 4, 5 before and
  // 5, 6 now, only 4 and 6 are laid.
  std::swap(lit, lit_);
  std::set<int64_t> changed;
  std::ranges::set_symmetric_difference(lit, lit_, std::inserter(changed, changed.end()));
  for (const int64_t tile : changed) lay(me::fortIdToTile(tile));
}

void MapRoads::lay(Tile tile) {
  TileLayer& floor = map().ground().floor();
  floor.reset(tile);
  // A station's piece goes before the light of the road.
  for (const auto& [key, piece] : stations_)
    if (piece.post == tile) return floor.setNumber(tile, piece.number);
  if (!lit_.contains(me::tileToFortId(tile))) return;
  if (const int bright = tileGidToKind(floor.number(tile))) floor.setNumber(tile, bright);
}

void MapRoads::joinStation(Tile station, Tile post) {
  const Tile aside{station.x - post.x, station.y - post.y};
  // A way leads from the road to the station.
  const int number = aside == Tile{-1, 0}   ? 243
                     : aside == Tile{1, 0}  ? 244
                     : aside == Tile{0, -1} ? 241
                     : aside == Tile{0, 1}  ? 242
                                            : 0;
  if (!number) return leaveStation(station);
  stations_[me::tileToFortId(station)] = {post, number};
  lay(post);
}

void MapRoads::leaveStation(Tile station) {
  const auto there = stations_.find(me::tileToFortId(station));
  if (there == stations_.end()) return;
  const Tile post = there->second.post;
  // Erased before laying, or lay would find the piece again.
  stations_.erase(there);
  lay(post);
}
