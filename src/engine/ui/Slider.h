#pragma once

#include "engine/core/Node.h"
#include "engine/draw/Pictures.h"

/// A thumb on a track, from 0 to 100 percent with fractions. All of its box takes the finger, which may be
/// higher than the track; the track fills up behind the thumb.
class Slider : public Node {
 public:
  Slider();

  double percent() const { return percent_; }
  /// Anything beyond 0 to 100 is cut off; what is no number is 0.
  void setPercent(double percent);
  void setPictures(std::string_view track, std::string_view fill, std::string_view thumb);

  /// The player moves the thumb.
  void onChanged(Callback<void(double percent)> f) { changed_ = std::move(f); }
  /// The player lets go of it; this is the time to put back what may not stay.
  void onReleased(Callback<void()> f) { released_ = std::move(f); }
  /// The finger that holds the thumb moves it no more.
  void endDrag() { dragging_ = false; }
  /// Where the middle of the thumb is at that percentage.
  Vec2 thumbAt(double percent) const;

  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override;
  Slider(const Slider&) = default;
  void draw(Canvas& canvas) override;
  void touched(const TouchEvent& event) override;

 private:
  double thumbWidth() const { return thumb_ ? thumb_->size.width : 0; }

  PicturePtr track_, fill_, thumb_;
  double percent_ = 0;
  double grip_ = 0;  // from the middle of the thumb to the finger
  bool dragging_ = false;
  Callback<void(double)> changed_;
  Callback<void()> released_;
};
