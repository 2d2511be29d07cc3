// Which of the player's items cover what is missing, with little waste. Nothing here knows a widget or a
// server.
#pragma once

#include <cstdint>
#include <vector>

/// A stack of items and how many of them are to be used.
struct UsedItem {
  int64_t uid = 0, defId = 0;
  double effect = 0;         // of one
  int64_t count = 0;         // owned
  bool isUniversal = false;  // also good for something else, so it is better kept
  int64_t used = 0;
  bool operator==(const UsedItem&) const = default;
};
using UsedItems = std::vector<UsedItem>;

/// Stacks of the choice, the strongest first; none if there are no items. Waste up to `margin` is no reason
/// to take smaller items.
UsedItems chooseItems(UsedItems owned, double missing, double margin);

/// The same effect with as few universal items as possible. `owned` has what they can be replaced with.
UsedItems spareUniversalItems(UsedItems chosen, const UsedItems& owned);

double effectOf(const UsedItems& chosen);
