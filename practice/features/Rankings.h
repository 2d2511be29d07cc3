#pragma once

#include <cstdint>

/// Where the lord stands in every ranking.
inline constexpr int64_t placeOfLord = 12;
