#pragma once

#include "protocol/Value.h"

/// Forts, strongholds and roads.
struct FortState {
  int64_t drillCount = 0;
};

/// Forts, strongholds and roads.
struct FortData {};
