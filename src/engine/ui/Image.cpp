#include "engine/ui/Image.h"

#include "engine/core/Engine.h"
#include "engine/ui/Attributes.h"

Image::Image(std::string_view picture) { setPicture(picture); }

const std::string& Image::picture() const {
  static const std::string none;
  return picture_ ? picture_->name : none;
}

void Image::setPicture(std::string_view name) {
  picture_ = engine().pictures.get(name);
  if (!ownSize_ || !picture_) return;
  adopting_ = true;
  setSize(picture_->size);
  adopting_ = false;
}

void Image::sizeChanged() {
  if (!adopting_) ownSize_ = false;
}

void Image::draw(Canvas& canvas) {
  if (fill_.a) canvas.fill(Rect({}, size()), fill_);
  drawPicture(canvas, picture_);
}

void Image::drawPicture(Canvas& canvas, const PicturePtr& picture) const {
  if (!picture) return;
  Rect area{-overhang_.left, -overhang_.bottom, size().width + overhang_.left + overhang_.right,
            size().height + overhang_.bottom + overhang_.top};
  if (fits_ && picture->size.width > 0 && picture->size.height > 0) {
    Size drawn =
        picture->size * std::min(area.width / picture->size.width, area.height / picture->size.height);
    area = {(area.width - drawn.width) / 2, (area.height - drawn.height) / 2, drawn.width, drawn.height};
  }
  if (glows_) canvas.state.effect = Effect::add;
  canvas.picture(*picture, area);
}

void Image::load(const Attributes& attributes) {
  fits_ = attributes.flag("fits");
  glows_ = attributes.flag("glows");
  fill_ = attributes.color("fill", fill_);
  setPicture(attributes.text("picture"));
  Node::load(attributes);
}
