#pragma once

#include "protocol/Value.h"

/// Rallies, defence history and attack warnings.
struct RallyState {
  int64_t warningListNum = 0;
};
