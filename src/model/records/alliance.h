#pragma once

#include <string>

#include "protocol/Value.h"

/// The alliance: the server calls it a family.
struct AllianceState {
  int64_t familyUid = 0;  // 0: in none
  std::string familyName, familyShorName;
  int64_t familyDegree = 0;  // rank
};
