// How large things are on the world map.
#pragma once

#include "rules/plot.h"

namespace land {

constexpr int width = 248, height = 124;  // of a tile, in points
/// Things are half as large as in the city: a tile is so many plots wide and deep.
constexpr float plots = 5, scale = width / (plots * plot::width);
/// A tile's picture reaches so far beyond it, in points: to the left and right, and below.
constexpr int beside = 36, below = 16;
constexpr float pixels = 1.5;  // for each point; the names of the files say so

}  // namespace land
