#pragma once

#include "engine/ui/Image.h"

/// A progress bar: its picture, shown up to a part of its length, over an optional picture for the empty bar.
/// A nine-sliced picture keeps its ends at any length.
class Bar : public Image {
 public:
  enum class From { left, right, bottom, top };  // where it grows from

  explicit Bar(std::string_view picture = "") : Image(picture) {}

  /// 0 (empty) to 1 (full). Anything beyond is cut off, and nothing out of nothing is empty.
  double fraction() const { return fraction_; }
  void setFraction(double part, double whole = 1);
  double percent() const { return fraction_ * 100; }
  void setPercent(double percent) { setFraction(percent, 100); }
  void setBack(std::string_view picture);

  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new Bar(*this)); }
  Bar(const Bar&) = default;
  void draw(Canvas& canvas) override;
  virtual void drawPart(Canvas& canvas);

 private:
  PicturePtr back_;
  double fraction_ = 0;
  From from_ = From::left;
};
