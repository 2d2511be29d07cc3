#pragma once

#include <string>

#include "engine/core/Node.h"
#include "engine/draw/Fonts.h"

/// A text, as large as it is drawn unless an area was given. Its size is right as soon as it is set.
class Text : public Node {
 public:
  explicit Text(std::string text = "", TextStyle style = {});

  const std::string& text() const { return text_; }
  void setText(std::string text);
  void setText(double number);  // 12, not 12.0
  const TextStyle& style() const { return style_; }
  void setStyle(TextStyle style);
  void setFontSize(double points);
  /// Lines longer than this are wrapped; 0: never.
  void setWrapWidth(double points);
  /// Texts wider than this are drawn smaller; 0: never.
  void setMaxWidth(double points);
  /// Keeps this size whatever the text, which is aligned in it, and drawn smaller if it does not fit. A size
  /// of 0 ends that.
  void setArea(Size area);

  std::string shownText() const override { return text_; }
  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new Text(*this)); }
  Text(const Text&) = default;
  void draw(Canvas& canvas) override;
  void sizeChanged() override;

 private:
  void refresh();

  std::string text_;
  TextStyle style_;
  TextLayout layout_;
  Size area_;
  double maxWidth_ = 0, shrink_ = 1;
  bool refreshing_ = false;
};
