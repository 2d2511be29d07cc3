#pragma once

#include <cstdint>

class Node;

/// So many stars side by side in a row of the layout, in place of what was in it.
void showStars(Node& row, int64_t count, double size = 24);

/// Up to four stars of a hero's skill, likewise.
void showHeroStars(Node& row, int64_t count, double size = 24);
/// A value in half stars, side by side in a <row>, in place of those that were there.
void showHalfStars(Node& row, int64_t halves, bool lit = true, double size = 24);
