/*
 * Opens a placeholder screen when hero levels are asked for.
 */
#include "hero/hero.h"

#include "common/placeholder.h"

void openHeroLevels() { openPlaceholder("experienceView", "tid08124"); }
