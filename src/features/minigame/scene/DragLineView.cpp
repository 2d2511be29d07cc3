/*
 * Draws a line of the battle as a stretched picture with arrows moving over it. The node lies at
 * the start and is turned towards the end, so all drawing happens along its x axis from 0 to
 * length_. The style selects one colour for the whole length, or two that meet in the middle.
 */
#include "minigame/scene/DragLineView.h"

#include <fmt/format.h>

#include <numbers>

#include "engine/core/Engine.h"
#include "engine/ui/Image.h"

using LineGame::DRAG_LINE_STYLE;

DragLineView::DragLineView(bool drawn) : drawn_(drawn) {
  if (!drawn) return;
  handle_ = &make<Image>("mini_game_control.png");
  handle_->run(Action::forever(Action::rotateBy(4, 360)));
  handle_->run(Action::pulse(0.9));
}

void DragLineView::setEnds(Vec2 from, Vec2 to) {
  const Vec2 way = to - from;
  setPosition(from);
  // Rotation is in degrees and runs against the angle of atan2, hence the minus: a way of (0, 50)
  // gives -90.
  setRotation(-std::atan2(way.y, way.x) * 180 / std::numbers::pi);
  length_ = way.length();
  if (handle_) handle_->setPosition({length_, 0});
}

void DragLineView::setStyle(DRAG_LINE_STYLE style) { style_ = style; }

void DragLineView::blink() {
  run(Action::forever(Action::sequence({Action::fadeTo(0.5, 51), Action::fadeTo(0.5, 255)})));
}

void DragLineView::draw(Canvas& canvas) {
  struct Colours {
    const char *first, *second;  // the second one comes from the other end
  };
  static constexpr Colours colours[] = {{"blue"},          {"red"},         {"yellow"},
                                        {"blue", "blue"},  {"blue", "red"}, {"blue", "yellow"},
                                        {"red", "yellow"}, {"gray"}};
  // Styles count from 1, and the table must keep their order: value 5 takes colours[4], blue and
  // red.
  const auto [first, second] = colours[int(style_) - 1];
  const double middle = second ? length_ / 2 : length_;
  drawPart(canvas, 0, middle, first, true);
  if (second) drawPart(canvas, middle, length_, second, false);
}

void DragLineView::drawPart(Canvas& canvas, double from, double to, std::string_view colour, bool along) {
  const auto picture = [&](std::string_view pattern) {
    return engine().pictures.get(fmt::format(fmt::runtime(pattern), colour));
  };
  const PicturePtr line = picture(drawn_ ? "mini_game_circle_{}.png" : "mini_game_line_{}.png");
  const double height = line->size.height;
  canvas.picture(*line, {from, -height / 2, to - from, height});
  // A gray line carries no arrows.
  if (style_ == DRAG_LINE_STYLE::GRAY) return;

  constexpr double apart = 50, speed = 30;
  const PicturePtr arrow = picture("mini_game_line_arrow_{}.png");
  const Size size = arrow->size;
  // How far the arrows have moved within one gap. When now() is 2, that is 60 mod 50 = 10: arrows
  // along the line stand at 10, 60, 110 and so on. Those of the other end start at 40, and move
  // back as the shift grows.
  const double shift = std::fmod(engine().now() * speed, apart);
  const Canvas::State before = canvas.state;
  for (double x = along ? shift : apart - shift; x < to - from; x += apart) {
    // They come and go at the ends.
    const double near = std::min(x, to - from - x) / 20;
    // Opacity grows over the first 20 points and falls over the last 20: 5 points from an end it
    // is 0.25.
    canvas.state.color = before.color.withAlpha(std::min(1.0, near));
    // Built from the saved transform each time, so the arrows don't add up their offsets; -1
    // mirrors those that run the other way.
    canvas.state.transform = before.transform * Affine{along ? 1.0 : -1.0, 0, 0, 1, from + x, 0};
    canvas.picture(*arrow, {-size.width / 2, -size.height / 2, size.width, size.height});
  }
  canvas.state = before;
}
