#include "alliance/alliance.h"

#include "common/placeholder.h"

void openAlliance() { openPlaceholder("allianceview", "tid08119"); }
void openAllianceInvitation(const Value&) { openPlaceholder("allianceInviteView", "tid08120"); }
void openAllianceCityMove() { openPlaceholder("familyCityMoveView", "tid08121"); }
void openAllianceCityMoved(const Value&) { openPlaceholder("familyCityMoveSuccess", "tid08121"); }
void openAllianceCityMoveTips(const Value&) { openPlaceholder("familyCityMoveTips", "tid08121"); }
void openCaptives() { openPlaceholder("captiveView", "tid08122"); }
void openRansom() { openPlaceholder("captiveRansomView", "tid93799"); }
