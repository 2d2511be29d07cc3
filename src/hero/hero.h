// Heroes of the forts.
#pragma once

void openFortIdentify();
void openHeroLevels();
/// Those that help in battle.
void openHeroSkills();
