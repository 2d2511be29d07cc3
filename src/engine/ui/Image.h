#pragma once

#include <string_view>

#include "engine/core/Node.h"
#include "engine/draw/Pictures.h"

/// A picture, also as the frame and background of what lies in it. It has the picture's own size until it is
/// given another; then it is stretched, or with `setFits` kept in shape.
class Image : public Node {
 public:
  explicit Image(std::string_view picture = "");

  void setPicture(std::string_view name);
  const std::string& picture() const;
  /// Drawn as large as fits, in the picture's own shape.
  void setFits(bool on) { fits_ = on; }
  /// The same, but so large that it leaves nothing free: it stands on the lower edge and reaches beyond the
  /// others.
  void setCovers(bool on) { covers_ = on; }
  /// The picture reaches beyond the node: shadows, roofs over a plot. Only touches of what is shaped mind it.
  void setOverhang(Insets points) { overhang_ = points; }
  /// Takes touches where its picture can be seen, rather than in its box.
  void setShaped(bool on) { shaped_ = on; }
  /// A colour behind the picture, or without one.
  void setFill(Color fill) { fill_ = fill; }

  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new Image(*this)); }
  Image(const Image&) = default;
  void draw(Canvas& canvas) override;
  void drawPicture(Canvas& canvas, const PicturePtr& picture) const;
  void sizeChanged() override;
  bool takes(Vec2 local) const override;

  PicturePtr picture_;

 private:
  Rect drawnArea(const Picture& picture) const;

  Color fill_{0, 0, 0, 0};
  Insets overhang_;
  bool ownSize_ = true, adopting_ = false, fits_ = false, covers_ = false, glows_ = false, shaped_ = false;
};
