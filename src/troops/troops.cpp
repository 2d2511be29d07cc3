#include "troops/troops.h"

#include "common/placeholder.h"

void openResearch(int64_t) { openPlaceholder("studyView", "tid08107"); }
void openHonourTechs() { openPlaceholder("honorTechView", "tid08108"); }
