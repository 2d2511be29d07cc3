// The player's city.
#pragma once

#include <cstdint>
#include <string_view>

#include "protocol/Value.h"

/// Builds the city and makes it the running scene.
void openCity();
/// Shows the city again that waits behind the world map; false if there is none.
bool showCity();
void hideCity();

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
