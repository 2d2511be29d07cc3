/*
 * Opens a placeholder for two activities, each with its own text.
 */
#include "activity/activity.h"

#include "common/placeholder.h"

void openMaze() { openPlaceholder("mazeTreasureLayer", "tid08134"); }
void openHolyLand(const Value&) { openPlaceholder("holeLandLayer", "tid08200"); }
