#pragma once

#include <map>

#include "practice/World.h"

/// The shop to which an ITEM_FROM row leads; 0: none.
int64_t shopOf(int64_t way);

/// What lords have spent in the discount shop, and the points that they have for others.
struct Merchants {
  explicit Merchants(World&) {}
  std::map<const Lord*, int64_t> spent, until;               // when the discount shop goes
  std::map<const Lord*, std::map<int64_t, int64_t>> points;  // by shop
  void keep(Memory& memory) { memory("spent", spent)("until", until)("points", points); }
};

/// Points that an event gives and only its shop takes.
int64_t& pointsFor(const Lord& lord, int64_t shop);
