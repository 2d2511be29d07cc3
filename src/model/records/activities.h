#pragma once

#include "protocol/Value.h"

/// Timed activities.
struct ActivityState {
  int64_t activityId = 0, activityStatus = 0;
};
