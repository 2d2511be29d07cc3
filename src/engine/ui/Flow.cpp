/*
 * Lines up the children that are not templates and takes on their total size. Changes of
 * direction, gap, children or child sizes lead to arrange, which measures in a first pass and
 * places in a second.
 */
#include "engine/ui/Flow.h"

#include "engine/ui/Attributes.h"

void Flow::setHorizontal(bool on) {
  horizontal_ = on;
  arrange();
}

void Flow::setGap(double points) {
  gap_ = points;
  arrange();
}

void Flow::load(const Attributes& attributes) {
  Node::load(attributes);
  gap_ = attributes.number("gap");
  const int align = attributes.oneOf("align", {"centre", "left", "bottom", "right", "top"});
  // A missing value gives 0 and leaves the alignment alone; left and bottom are low, right and top
  // high.
  if (align > 0) across_ = align < 3 ? Across::low : Across::high;
}

void Flow::arrange() {
  // Setting the size or moving children may lead back here; the flag ends such a nested call.
  if (std::exchange(busy_, true)) return;
  double along = 0, across = 0;
  for (auto& child : children()) {
    if (child->isTemplate()) continue;
    Rect box = child->box();
    along += (horizontal_ ? box.width : box.height) + (along > 0 ? gap_ : 0);
    across = std::max(across, horizontal_ ? box.height : box.width);
  }
  setSize(horizontal_ ? Size{along, across} : Size{across, along});
  double at = 0;  // from the left or the top
  for (auto& child : children()) {
    if (child->isTemplate()) continue;
    Rect box = child->box();
    double spare = across - (horizontal_ ? box.height : box.width);
    double side = across_ == Across::low ? 0 : across_ == Across::high ? spare : spare / 2;
    // y runs upwards, so a column counts down from its top: heights 10 and 20 with a gap of 5 give
    // 35, and corners at 25 and 0.
    Vec2 corner = horizontal_ ? Vec2{at, side} : Vec2{side, along - at - box.height};
    // Moves the child by the distance between its box and the wanted corner, since its position
    // need not be that corner.
    child->setPosition(child->position() + corner - Vec2{box.x, box.y});
    at += (horizontal_ ? box.width : box.height) + gap_;
  }
  busy_ = false;
}
