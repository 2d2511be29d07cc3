// The world map.
#pragma once

#include <optional>

#include "engine/core/lifetime.h"
#include "engine/map/Tile.h"
#include "protocol/Value.h"

/// How the map opens.
struct WorldOpening {
  std::optional<Tile> targetPos;  // in the middle of the screen; else the player's city
  Value targetAction;             // what the map does then: a number, or {act, pos}
  Callback<void()> cloudsOpened;  // once the clouds have given way
};

/// Shows the map beside the city, which hides. It is built the first time.
void openWorldMap(WorldOpening how = {});
bool hasWorldMap();
void hideWorldMap();

void openLands();
/// `taxes`: the content of CITY_TAX_INFO.
void openTaxes(const Value& taxes);
void openWarnings();
/// The alliance gathers for an attack.
void openRallies();

/// Sends an army to station there: from a stronghold if there is one, else from the city.
void marchToPoint(Tile tile);
