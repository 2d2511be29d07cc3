#include "troops/troops.h"

#include "common/placeholder.h"

void openArmy() { openPlaceholder("armyView", "tid08101"); }
bool openSoldierInfo(const Value&) { return false; }  // what the item itself says serves until then
void openTraining(int64_t) { openPlaceholder("trainLayer", "tid08102"); }
void openSoldierUpgrade(const Value&) { openPlaceholder("soldierLevelUpLayer", "tid08103"); }
void openTreatment(int64_t, int) { openPlaceholder("treatView", "tid08104"); }
void openRevival(const Value&) { openPlaceholder("fuhuoView", "tid08105"); }
void openWoundedHint(const Value&) { openPlaceholder("curePush", "tid08106"); }
void openHonourTechs() { openPlaceholder("honorTechView", "tid08108"); }
void openWallDefence(int64_t) { openPlaceholder("wallDefenceView", "tid08109"); }
void openGuards() { openPlaceholder("defSoldierLayer", "tid08110"); }
void openGuardPatrol() { openPlaceholder("defSoldierPatrol", "tid08111"); }
