#pragma once

#include "common/blocks/TableList.h"

/// A kind of rune (RUNE_DATA) in a list of what can be made; the layout includes "hecengItem".
struct ComposeItem {
  Value row;
  int64_t altarLevel = 0;  // that it takes; 0: the player's altar makes it
};
/// Those of a type, the best first; then those that a better altar makes, the next one first.
std::vector<ComposeItem> composeItemsOf(int64_t type);
void fillComposeItem(Row& cell, const ComposeItem& item);
