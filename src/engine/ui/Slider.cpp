/*
 * Turns the finger's place into a percentage and draws track, fill and thumb from it. `thumbAt`
 * maps a percentage to a place, and `touched` applies its reverse, so thumb and finger stay
 * together. Only the player's moves raise events; `setPercent` is silent.
 */
#include "engine/ui/Slider.h"

#include "engine/core/Engine.h"
#include "engine/ui/Attributes.h"

Slider::Slider() {
  setTouchable(true);
  setKeepsDrag(true);
}

// The default copy takes callbacks and a drag along; both belong to the original.
std::unique_ptr<Node> Slider::copy() const {
  auto twin = std::unique_ptr<Slider>(new Slider(*this));
  twin->changed_ = nullptr;
  twin->released_ = nullptr;
  twin->dragging_ = false;
  return twin;
}

void Slider::setPercent(double percent) {
  // `std::clamp` would let NaN through.
  percent_ = std::isnan(percent) ? 0 : std::clamp(percent, 0.0, 100.0);
}

void Slider::setPictures(std::string_view track, std::string_view fill, std::string_view thumb) {
  track_ = engine().pictures.get(track);
  fill_ = engine().pictures.get(fill);
  thumb_ = engine().pictures.get(thumb);
}

Vec2 Slider::thumbAt(double percent) const {
  // The thumb stays inside the box: 200 wide with a thumb of 20, its middle runs from 10 to 190.
  return {thumbWidth() / 2 + percent / 100 * (size().width - thumbWidth()), size().height / 2};
}

void Slider::touched(const TouchEvent& event) {
  const double x = fromScreen(event.at).x, thumb = thumbAt(percent_).x;
  if (event.phase == TouchPhase::began) {
    dragging_ = true;
    grip_ =
        std::abs(x - thumb) <= thumbWidth() / 2 ? x - thumb : 0;  // beside the thumb it jumps to the finger
  }
  // After `endDrag` the rest of the touch is ignored, its release included.
  if (!dragging_) return;
  if (event.phase == TouchPhase::ended || event.phase == TouchPhase::cancelled) {
    dragging_ = false;
    return released_();
  }
  const double before = percent_, way = thumbAt(100).x - thumbAt(0).x;
  // With that box and no grip, a finger at 100 gives (100 - 10) / 180, or 50 percent. A thumb as
  // wide as the box leaves no way to divide by.
  if (way > 0) setPercent((x - grip_ - thumbAt(0).x) / way * 100);
  if (percent_ != before) changed_(percent_);
}

void Slider::draw(Canvas& canvas) {
  const Vec2 thumb = thumbAt(percent_);
  auto strip = [&](const PicturePtr& picture, double width) {
    if (!picture || width <= 0) return;
    const double height = std::min(picture->size.height, size().height);
    canvas.picture(*picture, {0, thumb.y - height / 2, width, height});
  };
  strip(track_, size().width);
  strip(fill_, percent_ > 0 ? thumb.x : 0);
  if (thumb_)
    canvas.picture(*thumb_, Rect(thumb - Vec2{thumb_->size.width, thumb_->size.height} * 0.5, thumb_->size));
}

void Slider::load(const Attributes& attributes) {
  setPictures(attributes.text("track"), attributes.text("fill"), attributes.text("thumb"));
  setPercent(attributes.number("percent"));
  if (track_) setSize({track_->size.width, std::max(track_->size.height, thumb_ ? thumb_->size.height : 0)});
  Node::load(attributes);
}
