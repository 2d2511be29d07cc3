#pragma once

#include "common/blocks/tipBubble.h"

/// One text beside a point.
class mTips final : public tipBubble {
 public:
  explicit mTips(Node& node);

  enum class Side { left, right, top, bottom };
  /// The point is one of the screen.
  void showText(const std::string& text, Vec2 point, Side side);

 private:
  void init() override;
  void onEnter() override;
};
