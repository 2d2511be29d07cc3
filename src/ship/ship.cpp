/*
 * Opens a placeholder with its own text for each ship screen, whatever the warship type.
 */
#include "ship/ship.h"

#include "common/placeholder.h"

void openSailing() { openPlaceholder("sailView", "tid08128"); }
void openWarships(int64_t) { openPlaceholder("warshipView", "tid08129"); }
void openWarshipBattle() { openPlaceholder("warshipPvPView", "tid92432"); }
