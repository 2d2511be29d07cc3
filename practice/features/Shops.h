#pragma once

#include <map>

#include "practice/World.h"

/// The shop to which an ITEM_FROM row leads; 0: none.
int64_t shopOf(int64_t way);

/// What lords have spent in the discount shop.
struct Merchants {
  explicit Merchants(World&) {}
  std::map<const Lord*, int64_t> spent;
};
