// Soldiers: training, healing, research and guards.
#pragma once

#include <cstdint>

#include "protocol/Value.h"

/// What the player has under arms.
void openArmy();
/// About a kind of soldiers. `card`: {soldier: a CFG_SOLDIER id, num, title}. False if that can't be shown.
bool openSoldierInfo(const Value& card);
/// Trains soldiers in that building, or makes traps at the gate.
void openTraining(int64_t plot);
/// `soldiers`: the content of CITY_UP_SOLDIER_INIT.
void openSoldierUpgrade(const Value& soldiers);
/// Pool 0: the wounded of the player's own server, 1: of the cross server, 2: of the flag battle.
void openTreatment(int64_t plot, int pool);
/// `soldiers`: the content of CITY_P_RELIVE_SOLDIER_VIEW.
void openRevival(const Value& soldiers);
/// `push`: the content of MSG_GIFT_PUSH.
void openWoundedHint(const Value& push);
/// What that building can find out; `techid` is pointed at.
void openResearch(int64_t plot, int64_t techid = 0);
void openHonourTechs();
void openWallDefence(int64_t plot);
void openGuards();
void openGuardPatrol();
