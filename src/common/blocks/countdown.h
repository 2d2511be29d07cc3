#pragma once

#include "engine/ui/Bar.h"
#include "engine/ui/Text.h"
#include "model/text.h"
#include "model/time.h"

/// How a text counts down.
struct Countdown {
  /// What it says, of the whole seconds left.
  Callback<std::string(double seconds)> text = me::formatTimeLeft;
  /// Fills up meanwhile; `wholeSeconds` is what all of it stands for.
  Weak<Bar> bar = nullptr;
  double wholeSeconds = 0;
  bool drains = false;  // the bar empties instead
  /// Called once when the time is up and the text is on the screen, never inside `countDown`.
  Callback<void()> onEnd = {};
};

/// Shows on a text how much time is left until it ends or is taken off the screen. Another one on the same
/// text takes its place.
///
///   countDown(widget<Text>("Text_time"), record->countTime, {.onEnd = own([this] { refresh(); })});
void countDown(Text& text, Deadline until, Countdown how = {});
/// The text stays as it is and can be used for something else.
void stopCountdown(Text& text);
