/*
 * Draws one of three pictures by state and keeps a text child as its caption. The dim picture goes
 * before the pressed one, and where neither applies the normal one is drawn. title_ points into
 * the button's own children, so a copy has to find its caption anew.
 */
#include "engine/ui/Button.h"

#include "engine/core/Engine.h"
#include "engine/ui/Attributes.h"

static constexpr double pressedScale = 0.95;

Button::Button(std::string_view picture) : Image(picture) {
  title_ = &make<Text>("", TextStyle{.size = 26, .bold = true, .align = HAlign::centre, .outline = 1.5});
  title_->setPins({});
  setTouchable(true);
}

// The copied pointer still leads to the original's caption. This needs the caption to be the first
// child.
void Button::cloned() { title_ = static_cast<Text*>(children().front().get()); }

void Button::setPictures(std::string_view normal, std::string_view pressed, std::string_view dim) {
  setPicture(normal);
  pressedPicture_ = engine().pictures.get(pressed);
  dimPicture_ = engine().pictures.get(dim);
}

void Button::setTitle(std::string title) { title_->setText(std::move(title)); }

void Button::setBright(bool on) {
  bright_ = on;
  // Without a dim picture the whole button turns grey instead.
  if (!dimPicture_) setGrey(!on);
}

void Button::pressedChanged(bool pressed) {
  // A repeated state ends here, or the button would shrink twice. Multiplying by 0.95 and later by
  // its inverse keeps a scale that was set elsewhere.
  if (pressed == std::exchange(pressed_, pressed)) return;
  double k = pressed ? pressedScale : 1 / pressedScale;
  setScale(scaleX() * k, scaleY() * k);
}

void Button::draw(Canvas& canvas) {
  if (!bright_ && dimPicture_)
    drawPicture(canvas, dimPicture_);
  else if (pressed_ && pressedPicture_)
    drawPicture(canvas, pressedPicture_);
  else
    Image::draw(canvas);
}

void Button::load(const Attributes& attributes) {
  pressedPicture_ = engine().pictures.get(attributes.text("pressed"));
  dimPicture_ = engine().pictures.get(attributes.text("dim"));
  Image::load(attributes);
  setTouchable(attributes.flag("touch", true));
  TextStyle style = title_->style();
  style.size = attributes.number("fontsize", style.size);
  title_->setStyle(style);
  title_->setColor(attributes.color("titlecolor"));
  title_->setPins({.offset = attributes.point("titleoffset")});
  setTitle(engine().texts.written(attributes.text("text")));
  // Needs the size that Image::load has set: a width of 100 leaves 80 for the caption, 300 leaves
  // 268.
  const double frame = std::min(16.0, size().width / 10);  // small buttons have little room for their words
  title_->setMaxWidth(std::max(0.0, size().width - 2 * attributes.number("padding", frame)));
}
