#pragma once

#include "common/View.h"

/// A goal of the world with its progress, time and rewards, on a row of a list or a page of its own. A tap
/// tells all about it.
class WorldTaskCard final : public View {
 public:
  using View::View;

  /// `task`: an entry of WORLD_TASK_LIST. `claimed`: its reward was claimed.
  void show(const Value& task, Callback<void()> claimed);

 private:
  void showTime(const Value& task);
  void showClaim(const Value& task, Callback<void()> claimed);
};
