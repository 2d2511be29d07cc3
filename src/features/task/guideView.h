#pragma once

#include "common/View.h"

/// The tutorial's overlay above all windows: a hand points at a control, or the adviser speaks. There is one
/// at a time; a new one takes the place of the old.
class guideView final : public View {
 public:
  using View::View;

  /// Points at a control and follows it. If it is `forced`, all else is dim and refuses touches until the
  /// next step; else the next tap takes the hand away, wherever it is. `onTap` hears of the tap first.
  static guideView& showGuideView(Node& target, bool forced, Callback<void()> onTap = {});
  /// The adviser says a row of GUIDE_TEXT, until a tap.
  static void showDialog(int64_t dialogId, Callback<void()> onTap);
  /// Null while nothing is shown.
  static guideView* current();
  /// Of which step it is.
  int64_t step() const { return step_; }

 private:
  static guideView& open();
  /// Takes no touches for a moment, so that a tap that was meant for something else does no harm.
  void show(std::string_view part, double restSeconds, Callback<void()> onTap);
  void hintTouched(const TouchEvent& touch);
  void pointerTouched(const TouchEvent& touch);
  void follow();
  void dimAround(const Rect& hole);
  /// The control can't be used any more.
  bool isStuck() const;

  Weak<Node> target_;
  Rect hole_;  // around it
  Callback<void()> onTap_;
  int64_t step_ = 0;
  double readyAt_ = 0;
  double pressedAt_ = 0;  // when the player has used the control last; 0: not yet
};
