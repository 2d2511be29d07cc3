/*
 * Draws a named picture over an optional fill and takes the picture's size until another is set.
 * drawnArea decides where the picture lands, for drawing and for touches on shaped images alike,
 * so both agree. Subclasses draw their own pictures through drawPicture.
 */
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
  // Tells sizeChanged that this size comes from the picture; otherwise ownSize_ would be lost and
  // the next picture would not bring its size.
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

Rect Image::drawnArea(const Picture& picture) const {
  Rect area{-overhang_.left, -overhang_.bottom, size().width + overhang_.left + overhang_.right,
            size().height + overhang_.bottom + overhang_.top};
  if ((fits_ || covers_) && picture.size.width > 0 && picture.size.height > 0) {
    // A 50 x 50 picture in a 100 x 50 node without overhang has the ratios 2 and 1. Fitting takes
    // 1 and centres it at x 25; covering takes 2, so it is 100 high and reaches 50 above the top.
    const auto [less, more] =
        std::minmax({area.width / picture.size.width, area.height / picture.size.height});
    const Size drawn = picture.size * (covers_ ? more : less);
    area = {(area.width - drawn.width) / 2, covers_ ? 0 : (area.height - drawn.height) / 2, drawn.width,
            drawn.height};
  }
  return area;
}

void Image::drawPicture(Canvas& canvas, const PicturePtr& picture) const {
  if (!picture) return;
  if (glows_) canvas.state.effect = Effect::add;
  canvas.picture(*picture, drawnArea(*picture));
}

bool Image::takes(Vec2 local) const {
  if (!shaped_ || !picture_) return Node::takes(local);
  const Rect area = drawnArea(*picture_);
  // The touch goes in as a fraction of the drawn area, whatever the picture's scale.
  return engine().pictures.isSolid(*picture_,
                                   {(local.x - area.x) / area.width, (local.y - area.y) / area.height});
}

void Image::load(const Attributes& attributes) {
  fits_ = attributes.flag("fits");
  covers_ = attributes.flag("covers");
  glows_ = attributes.flag("glows");
  shaped_ = attributes.flag("shaped");
  fill_ = attributes.color("fill", fill_);
  // Before Node::load, so that a size given in the layout replaces the picture's own.
  setPicture(attributes.text("picture"));
  Node::load(attributes);
}
