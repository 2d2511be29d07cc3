#pragma once

#include "common/blocks/ItemCell.h"
#include "engine/ui/ScrollView.h"

/// Items side by side in a scroll view of the layout, however many they are; a tap on one tells about it.
///
///   RewardRow(row, "ListView_1").show(award);                        // [[9001, 500], [9008, 10]]
///   RewardRow(*this, "list", {.perRow = 4}).show(parsePairs(text));  // "9001:500,9008:10"
class RewardRow {
 public:
  struct Look {
    double scale = 0.7;
    int perRow = 0;        // 0: all in one row
    Size pitch = {};       // from one to the next; close together unless given
    bool centred = false;  // if they need no scrolling
    Callback<void(ItemCell& cell, int64_t defId)> each = {};
  };
  RewardRow(View& window, std::string_view where) : RewardRow(window, where, Look()) {}
  RewardRow(View& window, std::string_view where, Look look)
      : where_(window.widget<ScrollView>(where)), look_(std::move(look)) {}

  /// In place of those that were there.
  void show(const Value& pairs);

 private:
  ScrollView& where_;
  Look look_;
};
