#pragma once

#include <map>

#include "practice/World.h"

/// The shop to which an ITEM_FROM row leads; 0: none.
int64_t shopOf(int64_t way);

/// What lords have spent in the discount shop, and what its prices are multiplied by.
struct Merchants {
  explicit Merchants(World&) {}
  static double factor(int64_t spent) { return spent > 0 ? 0.9 : 1; }
  std::map<const Lord*, int64_t> spent;
};
