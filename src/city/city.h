// The player's city.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/core/lifetime.h"
#include "protocol/Value.h"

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

/// On the page that sells a type of building, with a hint at its card; "gems" is the page of gem packs.
void openBuildShop(std::string_view type = "");
/// Makes the open build shop point at a building; false if it is not open.
bool pointInBuildShop(std::string_view type);
/// Who of the workers does what.
void openAllotment();
/// Sets the builders of what is built on the plot, else those who work there.
void openWorkers(int64_t plot);
/// What the player gets next.
void openUnlockPreview();
/// The server's advice to become stronger. `push`: the content of MSG_GIFT_PUSH.
void openPowerUpgrade(const Value& push);
/// Another lord has driven the city away.
void openExileNotice();
