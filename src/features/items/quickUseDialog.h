#pragma once

#include <string>
#include <string_view>

#include "engine/core/lifetime.h"
#include "protocol/Value.h"
#include "rules/quickUse.h"

/// Which items are to be used; none once nothing is missing any more.
struct QuickUse {
  UsedItems items;
  std::string sum;  // what they bring together
  std::string verdict;
  bool isEnough = false;
  /// Sends the order; `items` as orders have them. `done` closes the dialog.
  Owned<void(const Value& items, Owned<void()> done)> order;
};
/// The player sees what would be used before it is, unless he has chosen not to be asked again that day.
void askQuickUse(Owned<QuickUse()> what);
