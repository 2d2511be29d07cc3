#pragma once

#include "common/View.h"

/// Points at a control: a hint, which goes with the next tap, wherever that is, or as soon as a window opens
/// over the control.
void hintAt(Node& control);
/// The same for some seconds, once in a player's life; `key` says what it is about.
void hintOnce(Node& control, std::string_view key);

/// The overlay above all windows: a hand points at a control, or the adviser speaks. There is one at a time;
/// a new one takes the place of the old.
class guideView final : public View {
 public:
  using View::View;

  /// Leads the player: all but the control is dim and refuses touches, until somebody closes the view. While
  /// a window lies over the control, the hand rests and the window can be used. `onTap` hears whether the
  /// control was hit, before it is used.
  static guideView& showGuideView(Node& target, Owned<void(bool hit)> onTap);
  /// The adviser says a row of GUIDE_TEXT, until a tap.
  static guideView& showDialog(int64_t dialogId, Owned<void()> onTap = {});
  /// Null while nothing is shown.
  static guideView* current();

  const Node* target() const { return target_.get(); }
  /// Whether it only points, and leaves the player free.
  bool isHint() const { return target_ && !leads_; }

 private:
  friend void hintAt(Node& control);
  static guideView& open(Node& layer);
  static guideView& pointAt(Node& target, bool leads);
  /// Takes no touches for a moment, so that a tap that was meant for something else does no harm.
  void rest(double seconds) { readyAt_ = engine().now() + seconds; }
  void touched(const TouchEvent& touch);
  void follow();
  void dimAround(const Rect& hole);
  bool isCovered();

  Weak<Node> target_;
  Rect hole_;  // around it
  Callback<void(bool)> onTap_;
  bool leads_ = false, wasSeen_ = false, covered_ = false;
  double readyAt_ = 0;
};
