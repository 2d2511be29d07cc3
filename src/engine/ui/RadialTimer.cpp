#include "engine/ui/RadialTimer.h"

#include <numbers>

#include "engine/core/Engine.h"

/// Where a line from the middle leaves the picture, in eighths of a turn.
static Vec2 edge(double eighths) {
  const double angle = eighths * std::numbers::pi / 4, x = std::sin(angle), y = std::cos(angle);
  const double out = 0.5 / std::max(std::abs(x), std::abs(y));
  return {0.5 + x * out, 0.5 + y * out};
}

void RadialTimer::drawPart(Canvas& canvas) {
  const double end = fraction() * 8;
  constexpr double stops[] = {0, 1, 3, 5, 7, 8};  // the top, the corners, the top again
  for (int i = 0; i < 5 && stops[i] < end; i++)
    canvas.pictureTriangle(*picture_, {Vec2{0.5, 0.5}, edge(stops[i]), edge(std::min(stops[i + 1], end))},
                           Rect({}, size()));
}
