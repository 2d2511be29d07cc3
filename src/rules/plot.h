// How a building's picture lies on its plot; tools/buildings.cpp draws it so.
#pragma once

namespace plot {

// The ground of a plot is so many of these wide and high: one for a house, four for the town centre.
constexpr double width = 98, height = 50;
// For what is one plot's side high.
constexpr double rise = 60;

// The picture is larger than the plot, for roofs and shadows: by so much of the plot's width to either side,
// and below.
constexpr double beside = 0.16, below = 0.06;
constexpr double pixels = 1.5;  // for each point

}  // namespace plot
