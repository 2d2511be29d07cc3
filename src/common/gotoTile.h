// The way to places of the world map, from wherever the player is.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "engine/map/Tile.h"

/// Whether the way out of the city is open yet; tells the player if it is not.
bool canEnterWorldMap();
/// Shows the tile on the world map, which opens if need be.
void gotoTile(Tile tile);

/// Asks first. Then the given events are raised, for the windows that close on them ("mailview").
void jumpToWorldPos(Tile tile, std::initializer_list<std::string_view> events = {});
void jumpToWorldPosWithText(Tile tile, const std::string& question,
                            std::initializer_list<std::string_view> events = {});
