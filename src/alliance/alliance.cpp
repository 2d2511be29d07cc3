/*
 * Opens the alliance's techs as a placeholder named "allianceTechView".
 */
#include "alliance/alliance.h"

#include "common/placeholder.h"

void openAllianceTechs() { openPlaceholder("allianceTechView", "tid37000"); }
