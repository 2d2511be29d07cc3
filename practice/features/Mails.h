#pragma once

#include <cstdint>

#include "protocol/Value.h"

/// What a report says of a battle: a summary (1), or unit by unit (2).
Value battleReport(int64_t index, const Value& ownName);
