// The player's city.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/core/lifetime.h"

class Node;

/// Builds the city and makes it the running scene.
void openCity();
/// Shows the city again that waits behind the world map; false if there is none.
bool showCity();
void hideCity();

// ---- for those who lead the player

/// The first building of that type, if `state` is given only one in it, a BuildingStateKey; null if there is
/// none.
Node* findBuildingModule(std::string_view type, int64_t state = 0);
/// Brings it into the middle of the screen.
void scrollCityTo(Node& node, Callback<void()> then = {});
/// Makes the open build shop point at a building; false if it is not open.
bool pointInBuildShop(std::string_view type);

void openBuildShop();
/// Who of the workers does what.
void openAllotment();
/// What the player gets next.
void openUnlockPreview();
