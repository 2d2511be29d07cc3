#pragma once

#include <limits>

#include "common/blocks/AmountPicker.h"
#include "model/economy.h"

/// How many soldiers a building trains or promotes at once, what they take, and the buttons that order them.
/// A window includes the layout "batch" for it.
class BatchOrder {
 public:
  struct Limits {
    int64_t least = 0, most = 0;  // of one order
    int64_t room = std::numeric_limits<int64_t>::max();
  };
  BatchOrder(View& window, Callback<void(int64_t count, bool atOnce)> order);

  /// Begins with as many as the player can pay for; how many he has chosen of the same kind stays. `one`:
  /// what each of them takes.
  void offer(int64_t kind, const PriceRequest& one, Limits limits);
  /// Gems for having them at once.
  int64_t gems() const { return gems_; }

 private:
  void show();

  View& window_;
  int64_t kind_ = 0;
  PriceRequest one_;
  Limits limits_;
  int64_t gems_ = 0;
  AmountPicker amount_;
};
