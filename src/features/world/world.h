// The world map.
#pragma once

#include <optional>

#include "engine/core/lifetime.h"
#include "engine/map/Tile.h"
#include "protocol/Value.h"
#include "world/march/march.h"

/// What follows once the map has come to rest at a place: the server tells what is around it, shows its
/// bosses in any case, or an army sets out to station there.
enum class Arrival { look, lookForBosses, march };

/// How the map opens.
struct WorldOpening {
  std::optional<Tile> targetPos;  // in the middle of the screen; else the player's city
  Arrival arrival = Arrival::look;
  Owned<void()> onArrival;     // the place is shown: openTargetSearch(2)
  Owned<void()> landKnown;     // once the server has told what stands there
  Owned<void()> cloudsOpened;  // once the clouds have given way
};

/// Shows the map beside the city, which hides. It is built the first time.
void openWorldMap(WorldOpening how = {});
bool hasWorldMap();
void hideWorldMap();
/// Brings it back as it was.
void showWorldMap();
/// Shows the tile, and once the land around it is known, what the player can do there.
void openWorldTile(Tile tile);
/// Brings the tile into the middle of the open map, under the cursor.
void showOnMap(Tile tile);
/// What pictures explain on the map.
void openBattleLesson();
void openDigLesson();
/// The map with the search for targets, on that page.
enum SearchPage : int64_t {
  SEARCH_BARBARIANS = 1,
  SEARCH_GUARDIANS,
  SEARCH_EVENTS,
  SEARCH_FOOD,
  SEARCH_WOOD,
  SEARCH_STONE,
  SEARCH_GOLD,
  SEARCH_MAZES,
  SEARCH_MONSTERS,  // while they are there
};
void openWorldSearch(int64_t page);

/// The player chooses where his city moves, from that tile on.
void openCityMove(Tile tile);

/// Looks for monsters, events and altars; the page of that number.
void openTargetSearch(int64_t page);
/// All land that the player holds.
void openLands();
/// What the alliance has marked there.
void openAllianceMark(Tile tile);
void openTaxes();
void openWarnings();
/// The hall of war, where the alliance gathers for an attack. The flags belong to the watchtower: the
/// alliance's own door leads past them.
void openRallies(bool withFlags = true);
/// The same hall, at the flags that the watchtower researches.
void openFlags();

/// Sends an army to station there: from a stronghold if there is one, else from the city.
void marchToPoint(Tile tile);
