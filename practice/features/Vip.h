#pragma once

#include <cstdint>

class Lord;

/// More points, which may bring another level, and more time. The client is told.
void addVip(Lord& lord, int64_t points, int64_t milliseconds = 0);
