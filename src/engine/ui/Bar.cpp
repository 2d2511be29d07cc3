/*
 * Keeps progress as a fraction from 0 to 1 and, when drawing, turns it into a strip of the picture
 * over the optional background.
 */
#include "engine/ui/Bar.h"

#include "engine/core/Engine.h"
#include "engine/ui/Attributes.h"

void Bar::setFraction(double part, double whole) {
  double fraction = part / whole;
  // 0 / 0 gives NaN, which clamp would not catch; 5 / 0 is infinite and ends as 1.
  fraction_ = std::isnan(fraction) ? 0 : std::clamp(fraction, 0.0, 1.0);
}

void Bar::setBack(std::string_view picture) { back_ = engine().pictures.get(picture); }

void Bar::draw(Canvas& canvas) {
  if (back_) canvas.picture(*back_, Rect({}, size()));
  if (picture_ && fraction_ > 0) drawPart(canvas);
}

void Bar::drawPart(Canvas& canvas) {
  Rect part{0, 0, 1, 1};
  const bool lengthwise = from_ == From::left || from_ == From::right;
  (lengthwise ? part.width : part.height) = fraction_;
  // Growing from the right, a fraction of 0.3 starts the strip at 0.7, so it stays at the right
  // edge.
  if (from_ == From::right) part.x = 1 - fraction_;
  if (from_ == From::top) part.y = 1 - fraction_;
  const Size all = size();
  const Rect area{part.x * all.width, part.y * all.height, part.width * all.width, part.height * all.height};
  // Without slices the picture is cut where the bar ends; a sliced one is drawn whole into the
  // shorter area.
  if (picture_->slice == Insets{})
    canvas.picturePart(*picture_, part, area);
  else
    canvas.picture(*picture_, area);
}

void Bar::load(const Attributes& attributes) {
  Image::load(attributes);
  setBack(attributes.text("back"));
  setPercent(attributes.number("percent"));
  const auto from = attributes.text("from", "left");
  from_ = from == "right"    ? From::right
          : from == "bottom" ? From::bottom
          : from == "top"    ? From::top
                             : From::left;
}
