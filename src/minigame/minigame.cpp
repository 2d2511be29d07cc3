/*
 * Opens a placeholder for the campaign and ignores updates to it.
 */
#include "minigame/minigame.h"

#include "common/placeholder.h"

void openCampaign(const Value&) { openPlaceholder("GameStage", "tid08144"); }
void updateCampaign(const Value&) {}
