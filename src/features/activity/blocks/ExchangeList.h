#pragma once

#include <string>
#include <vector>

#include "common/blocks/TableList.h"

/// Something to be had for what the player has collected.
struct Exchange {
  struct Cost {
    std::string picture;
    int64_t amount = 0, owned = 0;  // no amount: the picture alone
  };
  int64_t itemId = 0;
  std::vector<Cost> price;
  int64_t left = -1;      // how often he may still take it; -1: as often as he likes
  int64_t enoughFor = 0;  // how often he can pay for it, where that is worth telling
  Callback<void()> take;
  bool isPossible = true;
};
/// What a price is paid with, by the item's picture and the player's stock.
Exchange::Cost costOf(const Value& pair);

/// Exchanges as cards, two side by side. The layout includes "exchanges".
class ExchangeList : public GridList<Exchange> {
 public:
  explicit ExchangeList(View& panel);
};
