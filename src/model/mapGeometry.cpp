/*
 * Turns tiles into keys and back, computes directions and points, and judges what a tile is and
 * what may stand there. Land comes from a text file for each map, read once and kept in
 * mapRecords; ownership and occupation come from the cells that getCellData returns. The journey
 * decides which map counts, so the same tile can have another key or other land after a change of
 * map. Keys made by tileToKey must therefore be read back on the same map, while fort ids and
 * segment keys don't depend on it.
 */
#include "model/mapGeometry.h"

#include <algorithm>
#include <charconv>
#include <numbers>
#include <random>

#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "model/CfgStore.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "model/records/map.h"
#include "model/state/alliance.h"
#include "protocol/codes.h"

namespace {

// Tiles per side: 1201 runs from 0 to 1200, with 600 in the middle.
constexpr int64_t ownMapSize = 1201, crossMapSize = 101;
// The largest fort id of the own map is 1200 * 10000 + 1200 = 12001200, so two ids fit side by
// side into one int64_t.
constexpr int64_t fortIds = 100'000'000;  // more than there are

constexpr double radians(double degrees) { return degrees * std::numbers::pi / 180; }

double upTo(double most) { return std::uniform_real_distribution(0.0, 1.0)(engine().random) * most; }

// The centre is left out: reach 1 gives 8 tiles, reach 4 gives 80. Coordinates aren't cut off at
// the edge, so callers have to check them.
std::vector<Tile> square(Tile centre, int reach) {
  std::vector<Tile> tiles;
  for (int dx = -reach; dx <= reach; ++dx)
    for (int dy = -reach; dy <= reach; ++dy)
      if (dx || dy) tiles.push_back({centre.x + dx, centre.y + dy});
  return tiles;
}

/// What lies on each tile of a map, row by row.
struct LandFile {
  std::string_view name;
  int64_t size;
};

LandFile landFile() {
  // In SCENE_WORLD the own map is used whatever the journey says, and so it is for journeys with
  // any other event.
  if (user().curSceneId != SCENE_WORLD && (journey().isOnMap() || journey().isAway())) {
    if (journey().event() == CROSS_ACT_FLAG) return {"maps/flagmapdata.txt", crossMapSize};
    if (journey().event() == CROSS_ACT_NETBATTLE) return {"maps/netbattlemapdata.txt", crossMapSize};
  }
  return {"maps/mapdata.txt", ownMapSize};
}

const std::vector<int>& lands(const LandFile& file) {
  auto [at, isNew] = mapRecords().lands.try_emplace(file.name);
  std::vector<int>& ids = at->second;
  // A file that failed to load also leaves its entry, so it is neither read nor reported again.
  if (!isNew) return ids;
  const auto text = engine().files.read(file.name);
  if (text) {
    ids.reserve(file.size * file.size);
    const char *next = text->data(), *end = next + text->size();
    while (next < end) {
      int id = 0;
      const auto number = std::from_chars(next, end, id);
      // Where no number starts, ptr stays at `next`; the step below then skips one character, so
      // the loop moves on even over stray ones.
      if (number.ec == std::errc()) ids.push_back(id);
      next = number.ptr + 1;  // past the comma or the end of the line
    }
  }
  if (ids.size() != size_t(file.size * file.size))
    reportProblem(std::string(file.name) + (text ? " has not one number for each tile" : " is missing"));
  return ids;
}

bool isRoad(int gid) { return gid >= 41 && gid <= 75; }

}  // namespace

namespace me {

int64_t getMapSize() { return journey().isAway() ? crossMapSize : ownMapSize; }

// On the map of 1201, tile (3, 2) has the key 2 * 1201 + 3 = 2405, and keyToTile gets 3 back as
// the remainder and 2 as the quotient.
int64_t tileToKey(Tile tile) {
  const int64_t size = getMapSize();
  return tile.x >= 0 && tile.y >= 0 && tile.x < size && tile.y < size ? tile.y * size + tile.x : -1;
}

Tile keyToTile(int64_t key) { return {key % getMapSize(), key / getMapSize()}; }

int64_t segmentKey(Tile a, Tile b) {
  // Sorting the ids makes both directions of a road share one key: (1, 2) and (3, 4) give 10002
  // and 30004, and so 1000200030004. Reading the key back yields the smaller id first, whichever
  // way it was built.
  const auto [first, second] = std::minmax({tileToFortId(a), tileToFortId(b)});
  return first * fortIds + second;
}

std::pair<Tile, Tile> segmentKeyToPoints(int64_t key) {
  return {fortIdToTile(key / fortIds), fortIdToTile(key % fortIds)};
}

Vec2 pointOnCircle(Vec2 centre, double distance, double angle) {
  return pointOnEllipse(centre, distance, distance, angle);
}

// With unequal radii the angle is not the direction of the point: 45 degrees with radii 2 and 1
// gives about (1.41, 0.71), which lies at some 27 degrees.
Vec2 pointOnEllipse(Vec2 centre, double radiusX, double radiusY, double angle) {
  return centre + Vec2{radiusX * std::cos(radians(angle)), radiusY * std::sin(radians(angle))};
}

double angleOf(Vec2 from, Vec2 to) {
  return std::atan2(to.y - from.y, to.x - from.x) * 180 / std::numbers::pi;
}

double lineRotation(Vec2 from, Vec2 to) { return -angleOf(from, to); }

Vec2 randomPointNear(Vec2 centre, double dx, double dy) {
  return centre + Vec2{upTo(2 * dx) - dx, upTo(2 * dy) - dy};
}

// The distance is spread evenly, not the area, so points crowd towards the centre: half of them
// fall within half the radius.
Vec2 randomPointAround(Vec2 centre, double radius) { return pointOnCircle(centre, upTo(radius), upTo(360)); }

}  // namespace me

std::vector<Tile> getNeighbourCells(Tile tile) { return square(tile, 1); }
std::vector<Tile> getCellsInRadius3(Tile tile) { return square(tile, 3); }

double marchDistance(Tile from, Tile to) { return std::hypot(double(from.x - to.x), double(from.y - to.y)); }

void loadMapData() { lands(landFile()); }

const Value& getMapEventAt(Tile tile) {
  const LandFile file = landFile();
  const std::vector<int>& ids = lands(file);
  // Uses the width of the file instead of tileToKey, since landFile also looks at the scene and
  // the event, and getMapSize doesn't. The index may be meaningless for a tile outside; it is used
  // only if `known` holds.
  const auto place = size_t(tile.y * file.size + tile.x);
  const bool known =
      tile.x >= 0 && tile.y >= 0 && tile.x < file.size && tile.y < file.size && place < ids.size();
  return cfgStore().row(CfgType::MAP_EVENT_DATA, known ? ids[place] : 0);
}

int tileGidToKind(int gid) {
  if (gid >= 241) return gid;
  constexpr int kinds[] = {241, 242, 243, 244, 246, 250, 255};
  // Five road numbers in a row share a kind: 58 gives (58 - 41) / 5 = 3 and so 244, and 75, the
  // last, gives 255.
  return isRoad(gid) ? kinds[(gid - 41) / 5] : 0;
}

bool isPlainPoint(Tile tile) {
  auto cell = getCellData(tile);
  return cell && cell->pointType == POINT_LAND;
}

// The tile and its 8 neighbours must be free land, and the 9 x 9 square must be off the edge and
// without roads. That keeps the city between 5 and 1195 on both axes. A tile without cell data
// counts as not free.
bool canPlaceCity(Tile tile, const std::function<int(Tile)>& floor) {
  const auto isFree = [&](Tile t) {
    auto cell = getCellData(t);
    return cell && cell->getOccState() == OCC_STATE_OWN && cell->pointType == POINT_LAND;
  };
  const auto isOpen = [&](Tile t) {
    const int64_t last = ownMapSize - 1;  // outside, as is the first
    // The bounds are tested first, so `floor` is never called for a tile outside the map.
    return t.x > 0 && t.y > 0 && t.x < last && t.y < last && !isRoad(floor(t));
  };
  return isFree(tile) && isOpen(tile) && std::ranges::all_of(square(tile, 1), isFree) &&
         std::ranges::all_of(square(tile, 4), isOpen);
}

bool isCityHeld() {
  const AllianceState& own = allianceState();
  return (journey().isAway() ? own.captorThere : own.captor) != nullptr;
}

// One suitable neighbour is enough. Neighbours without cell data count as nobody's, so they never
// help.
bool isNearOwnLand(Tile tile) {
  const bool captive = isCityHeld();
  return std::ranges::any_of(getNeighbourCells(tile), [&](Tile neighbour) {
    auto cell = getCellData(neighbour);
    const int64_t state = cell ? cell->getOccState() : OCC_STATE_NONE;
    return state == OCC_STATE_OWN || (!captive && (state == OCC_STATE_ALLIED || state == OCC_STATE_LX));
  });
}
