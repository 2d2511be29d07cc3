// The line battle.
#pragma once

#include "protocol/Value.h"

/// In place of the city or the map. `stage`: the content of MINI_GAME_STAGE_INIT.
void openCampaign(const Value& stage);
/// What a battle has changed, if the campaign is open. `update`: the content of MINI_GAME_STAGE_UPDATE.
void updateCampaign(const Value& update);
void closeCampaign();
