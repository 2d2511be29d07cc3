// The line battle.
#pragma once

void openCampaign();
