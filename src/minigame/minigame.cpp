#include "minigame/minigame.h"

#include "common/placeholder.h"

void openCampaign() { openPlaceholder("GameStageLayer", "tid08144"); }
