#pragma once

#include "common/blocks/ItemCell.h"

/// Items side by side in a list, scroll view or panel of the layout; a tap on one tells about it.
///
///   RewardRow(row, "ListView_1").show(award);                        // [[9001, 500], [9008, 10]]
///   RewardRow(*this, "list", {.perRow = 4}).show(parsePairs(text));  // "9001:500,9008:10"
class RewardRow {
 public:
  struct Look {
    double scale = 0.7;
    int perRow = 0;   // 0: all in one row
    Size pitch = {};  // from one to the next; close together unless given
    Callback<void(ItemCell& cell, int64_t defId)> each = {};
  };
  RewardRow(View& window, std::string_view where) : RewardRow(window, where, Look()) {}
  RewardRow(View& window, std::string_view where, Look look)
      : where_(window.widget(where)), look_(std::move(look)) {}

  /// In place of those that were there.
  void show(const Value& pairs);

 private:
  Node& where_;
  Look look_;
};
