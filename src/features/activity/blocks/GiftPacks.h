#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/blocks/TableList.h"
#include "model/time.h"

/// Something to buy for money, as a card. A text that is empty is not shown.
struct GiftPack {
  int64_t picture = 0;  // its number
  int64_t itemId = 0;   // what is in it
  int64_t offerId = 0;
  std::string title, gems, worth, bonus, discount;
  std::string limit;  // how many may still be bought
  bool isForSale = true;
  std::optional<Deadline> until;  // the end of its sale
};

/// Gift packs side by side. The layout includes "giftPacks".
class GiftPacks {
 public:
  explicit GiftPacks(View& panel);
  void show(std::vector<GiftPack> packs);

 private:
  void fill(Row& card, const GiftPack& pack);

  View& panel_;
  TableList<GiftPack> packs_;
};
