/*
 * Flips its state on a click, tells the listener, then passes the click on to the image.
 */
#include "engine/ui/CheckBox.h"

#include "engine/core/Engine.h"
#include "engine/ui/Attributes.h"

CheckBox::CheckBox(std::string_view picture, std::string_view mark) : Image(picture) {
  setMark(mark);
  setTouchable(true);
}

std::unique_ptr<Node> CheckBox::copy() const {
  auto twin = std::unique_ptr<CheckBox>(new CheckBox(*this));
  // The listener belongs to the original; a copy starts without one.
  twin->changed_ = nullptr;
  return twin;
}

void CheckBox::setMark(std::string_view picture) { mark_ = engine().pictures.get(picture); }

void CheckBox::clicked(Vec2 at) {
  // The callback may destroy this box, so the base class is called after it only if the box still
  // lives.
  const Weak<CheckBox> self = this;
  checked_ = !checked_;
  changed_(checked_);
  if (self) Image::clicked(at);
}

void CheckBox::draw(Canvas& canvas) {
  Image::draw(canvas);
  if (checked_) drawPicture(canvas, mark_);
}

void CheckBox::load(const Attributes& attributes) {
  Image::load(attributes);
  setMark(attributes.text("mark"));
  checked_ = attributes.flag("checked");
}
