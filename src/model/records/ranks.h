#pragma once

#include "protocol/Value.h"

/// Achievements, red points and rank lists.
struct RankState {
  int64_t rankAlliancedatashow = 1;
};
