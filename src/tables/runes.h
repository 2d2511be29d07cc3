// What refining and awakening a rune asks for.
#pragma once

#include <cstdint>

/// Levels of the town centre, and the stars that a rune needs for it.
inline constexpr int64_t REFINES_FROM = 15, AWAKENS_FROM = 30, AWAKENING_STARS = 4;
