// How a light runs around the ring of prizes.
#pragma once

#include <algorithm>
#include <utility>

inline constexpr int ringSlots = 14;

/// Column and row of a slot: five by four, clockwise from the upper left corner.
constexpr std::pair<int, int> ringPlace(int slot) {
  if (slot < 5) return {slot, 0};
  if (slot < 8) return {4, slot - 4};
  if (slot < 12) return {11 - slot, 3};
  return {0, 14 - slot};
}

/// How many slots it goes on: to the end of the ring, once around, and then long enough to slow down.
constexpr int ringHops(int from, int to) {
  const int extra = to < ringSlots / 2 - 1 ? ringSlots : 0;
  return ringSlots - from + ringSlots + extra + to;
}

/// Seconds that it stays at a slot with so many still to go. It takes longer for the last `slowing` ones.
constexpr double ringWait(int left, int slowing) { return 0.05 + 0.1 * std::max(0, slowing + 1 - left); }
