#pragma once

#include <vector>

#include "common/View.h"

/// The menu by which the player sorts a list. The layout includes "runeOrder".
class SortMenu {
 public:
  struct Choice {
    std::string_view button;
    TextId label;
  };
  /// `changed` hears of every order that the player chooses.
  SortMenu(View& window, std::vector<Choice> choices, int first, Callback<void()> changed);
  SortMenu(const SortMenu&) = delete;

  int chosen() const { return chosen_; }

 private:
  int chosen_;
};
