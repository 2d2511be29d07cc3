// Heroes of the forts.
#pragma once

void openFortIdentify();
void openHeroLevels();
