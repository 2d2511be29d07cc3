/*
 * Opens a placeholder where the window of honour technologies would be.
 */
#include "troops/troops.h"

#include "common/placeholder.h"

void openHonourTechs() { openPlaceholder("honorTechView", "tid08108"); }
