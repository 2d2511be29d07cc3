#pragma once

#include "common/View.h"
#include "protocol/Message.h"

/// How far a reward is, as most messages number it.
enum class ClaimState { locked, ready, claimed };

/// The button that claims a reward: grey until that is possible, and a mark in its place afterwards.
///
///   ClaimButton(row).show(ClaimState(task.status), build::WORLD_TASK_GET(task.id));
class ClaimButton {
 public:
  struct Widgets {
    std::string_view button = "Button_get", claimed = "Image_got";
  };
  explicit ClaimButton(View& row) : ClaimButton(row, Widgets()) {}
  ClaimButton(View& row, Widgets names) : row_(row), names_(names) {}

  /// Sends the command; the button rests until the answer of the same type.
  void show(ClaimState state, const Message& claim);
  /// Where claiming takes more than that.
  void show(ClaimState state, Callback<void()> claim);
  /// Leads to where the reward is earned instead, as long as it is locked.
  void leadTo(TextId caption, Callback<void()> go);

 private:
  View& row_;
  Widgets names_;
};
