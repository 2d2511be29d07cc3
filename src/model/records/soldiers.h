#pragma once

#include "protocol/Value.h"

/// Soldiers, training, hospital and guards.
struct SoldierState {
  int64_t treatNumAdd = 0;
  int64_t armyQueueNum = 0;
  int64_t guard_patrol_status = 0, guard_resist_status = 0;
};
