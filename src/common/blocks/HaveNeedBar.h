#pragma once

#include "common/View.h"

/// How far something is: "350/500" and a bar, bright once there is something to claim.
///
///   HaveNeedBar(row, {.text = "Text_plunderNum", .bar = "LoadingBar"}).show(score, task.need);
class HaveNeedBar {
 public:
  /// An empty name is not there.
  struct Widgets {
    std::string_view text, bar = "";
  };
  HaveNeedBar(View& window, Widgets names) : window_(window), names_(names) {}

  /// More than needed shows as all of it, and so does what is claimed.
  void show(int64_t have, int64_t need, bool claimed = false);

 private:
  View& window_;
  Widgets names_;
};
