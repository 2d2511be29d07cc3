// The player's city.
#pragma once

#include <cstdint>

/// Builds the city and makes it the running scene.
void openCity();
/// Shows the city again that waits behind the world map; false if there is none.
bool showCity();
void hideCity();

void openBuildShop();
/// Who of the workers does what.
void openAllotment();
/// Sets the builders of what is built on the plot, else those who work there.
void openWorkers(int64_t plot);
/// What the player gets next.
void openUnlockPreview();
