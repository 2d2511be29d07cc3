#pragma once

#include "common/View.h"

/// What something costs: how much of it the player has, green or red, and how much it takes.
///
///   bool enough = CostRow(*this, {.icon = "text_gold_icon", .owned = "text_gold_num_1", .need =
///   "text_gold_num_2",
///                                 .mark = "gold_icon_enough", .more = "btn_get_more_gold"})
///                     .show(9004, user().gold, price, [this] { openGoldShop(); });
class CostRow {
 public:
  /// An empty name is not there.
  struct Widgets {
    std::string_view icon, owned, need;
    std::string_view mark = "";  // a tick or a cross
    std::string_view more = "";  // the way to get more, shown while there is too little
  };
  CostRow(View& window, Widgets names) : window_(window), names_(names) {}

  /// Whether the player has enough.
  bool show(int64_t item, int64_t owned, int64_t need, Callback<void()> getMore = {});

 private:
  View& window_;
  Widgets names_;
};
