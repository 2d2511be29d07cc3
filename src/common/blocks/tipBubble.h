#pragma once

#include "common/View.h"
#include "engine/ui/Text.h"

/// A bubble that explains something, on the layout "yaa.csb". It points at what it explains and stays on the
/// screen. The next touch anywhere closes it and still reaches what lies below, so that a touch on another
/// thing opens the next one.
class tipBubble : public View {
 public:
  using View::View;

  /// Moves it above the widget, or below where there is no room.
  void pointAt(const Node& widget);

 protected:
  void init() override;
  void showPlain(const std::string& text, double fontSize, double wrapWidth);
  /// Puts the bubble beside a place of the screen. `way` says where it lies from there: 1 is right or above,
  /// -1 left or below, 0 in the middle; it turns round where there is no room. The tail is at its lower or
  /// upper edge, or at a side.
  void place(const Rect& what, Vec2 way, bool tailAtSide = false);

  Node& bg_ = widget("bg");
  Text& text_ = widget<Text>("Text_Desc");

 private:
  Node& tail_ = widget("tail");
};
