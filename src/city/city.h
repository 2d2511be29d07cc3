// The player's city.
#pragma once

/// Builds the city and makes it the running scene.
void openCity();
/// Shows the city again that waits behind the world map; false if there is none.
bool showCity();
void hideCity();

void openBuildShop();
/// Who of the workers does what.
void openAllotment();
/// What the player gets next.
void openUnlockPreview();
