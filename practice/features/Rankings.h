#pragma once

#include <cstdint>
#include <string>

/// Where the lord stands in every ranking.
inline constexpr int64_t placeOfLord = 12;
/// Who has that place, unless it is the lord's.
std::string playerAt(int64_t place);
