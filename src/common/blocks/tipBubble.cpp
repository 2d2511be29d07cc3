#include "common/blocks/tipBubble.h"

#include "common/me.h"

void tipBubble::init() {
  node().setTouchable(true);
  node().setSwallows(false);
  widget("fixLayout").onTouch(own([this](const TouchEvent& event) {
    if (event.phase == TouchPhase::began) close();
  }));
}

void tipBubble::showPlain(const std::string& text, double fontSize, double wrapWidth) {
  TextStyle style = text_.style();
  style.size = fontSize;
  style.wrapWidth = wrapWidth;
  text_.setStyle(std::move(style));
  text_.setText(text);
  bg_.setSize({text_.size().width + 20, text_.size().height + 20});
}

void tipBubble::pointAt(const Node& widget) { place(widget.toScreen().bounds({{}, widget.size()}), {0, 1}); }

/// Where something of that length begins, `gap` away from the place between `low` and `high`.
static double beside(double low, double high, double gap, double length, double room, double way) {
  const double above = high + gap, below = low - gap - length;
  double at = way > 0 ? above : way < 0 ? below : (low + high - length) / 2;
  if (way > 0 && above + length > room && below >= 0) at = below;
  if (way < 0 && below < 0 && above + length <= room) at = above;
  return std::clamp(at, 0.0, std::max(0.0, room - length));
}

void tipBubble::place(const Rect& what, Vec2 way, bool tailAtSide) {
  constexpr double corner = 28;  // the tail keeps away from the round corners
  const Size screen = me::screenSize(), size = bg_.size();
  const double reach = tail_.size().height - 5;  // the rest of the tail covers the bubble's edge
  const Vec2 over{-std::min(corner, size.width / 2), -std::min(corner, size.height / 2)};
  const Vec2 from{beside(what.x, what.right(), tailAtSide ? reach : over.x, size.width, screen.width, way.x),
                  beside(what.y, what.top(), tailAtSide ? over.y : reach, size.height, screen.height, way.y)};
  bg_.setPosition({from.x + size.width * bg_.anchor().x, from.y + size.height * bg_.anchor().y});

  // From the middle of the bubble to the tail, on the edge that faces the place.
  auto along = [](double to, double length) {
    const double most = std::max(0.0, length / 2 - corner);
    return std::clamp(to, -most, most);
  };
  const Vec2 centre{size.width / 2, size.height / 2}, to = what.centre() - from - centre;
  const double out = tail_.size().height / 2 - 5;
  if (tailAtSide) {
    tail_.setRotation(to.x < 0 ? 90 : -90);
    tail_.setPosition(centre + Vec2{std::copysign(centre.x + out, to.x), along(to.y, size.height)});
  } else {
    tail_.setRotation(to.y < 0 ? 0 : 180);
    tail_.setPosition(centre + Vec2{along(to.x, size.width), std::copysign(centre.y + out, to.y)});
  }
}
