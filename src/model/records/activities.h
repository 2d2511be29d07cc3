#pragma once

#include "protocol/Value.h"

/// Timed activities.
struct ActivityState {
  int64_t activityId = 0, activityStatus = 0;
  int64_t turnplateScore = 0;  // of the paid treasure strip; a shop takes it
};
