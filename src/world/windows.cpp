#include "common/placeholder.h"
#include "world/world.h"

void openRallies() { openPlaceholder("convergeView", "tid93869"); }
