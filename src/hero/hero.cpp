#include "hero/hero.h"

#include "common/placeholder.h"

void openFortIdentify() { openPlaceholder("fortIdentifyView", "tid08123"); }
void openHeroLevels() { openPlaceholder("experienceView", "tid08124"); }
void openHeroSkills() { openPlaceholder("fortHeroSkillPanel", "tid08190"); }
