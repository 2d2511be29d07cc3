// Tiles of the world map: their keys and neighbours, what the land on them is, and what may stand there.
#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/map/Tile.h"
#include "protocol/Value.h"

/// Of the player's own map.
inline constexpr Tile THRONE_TILE{600, 600};

namespace me {

// ---- keys

/// Tiles along each side of the map that the player is on, 0 to size - 1.
int64_t getMapSize();
/// Row by row on the map that the player is on; -1 outside of it.
int64_t tileToKey(Tile tile);
Tile keyToTile(int64_t key);

/// Where a message says that something is.
inline Tile tileOf(const Value& place) { return {place["x"].toInt(), place["y"].toInt()}; }

/// Of a fort, a throne and a lord point, the same on every map.
constexpr int64_t tileToFortId(Tile tile) { return tile.x * 10000 + tile.y; }
constexpr Tile fortIdToTile(int64_t id) { return {id / 10000, id % 10000}; }

/// Of the road between two forts, in whichever order they come.
int64_t segmentKey(Tile a, Tile b);
std::pair<Tile, Tile> segmentKeyToPoints(int64_t key);

// ---- directions: degrees, 0 to the right, 90 up

Vec2 pointOnCircle(Vec2 centre, double distance, double angle);
Vec2 pointOnEllipse(Vec2 centre, double radiusX, double radiusY, double angle);
/// The direction in which `to` lies.
double angleOf(Vec2 from, Vec2 to);
/// The rotation of a picture that is anchored at its left middle in `from` and points to `to`.
double lineRotation(Vec2 from, Vec2 to);
/// Up to dx and dy away.
Vec2 randomPointNear(Vec2 centre, double dx, double dy);
Vec2 randomPointAround(Vec2 centre, double radius);

}  // namespace me

/// The 8 tiles around one, and the 48 others of the 7 x 7 square around it. Some may lie outside of the map.
std::vector<Tile> getNeighbourCells(Tile tile);
std::vector<Tile> getCellsInRadius3(Tile tile);

/// In tiles.
double marchDistance(Tile from, Tile to);

/// What the land on a tile is, a MAP_EVENT_DATA row: its name, level and kind. Nothing where there is none.
const Value& getMapEventAt(Tile tile);
/// Reads the lands of the map that the player is on, for a loading screen; otherwise the first look does.
void loadMapData();

/// The number that stands in for a road tile of the floor once it is lit or built on; 0 if there is none.
int tileGidToKind(int gid);

/// Open land that the server has told of.
bool isPlainPoint(Tile tile);
/// Whether the city may move there. `floor` tells the number of a floor tile.
bool canPlaceCity(Tile tile, const std::function<int(Tile)>& floor);
/// Whether others hold the player's city on the map that he is on.
bool isCityHeld();
/// Whether the player may reach the tile from land next to it: the own, or that of friends unless captive.
bool isNearOwnLand(Tile tile);
