#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

/// A picture to press, with a caption. `bright` is only its look: a dim button may still answer with a tip.
class Button : public Image {
 public:
  explicit Button(std::string_view picture = "");

  void setPictures(std::string_view normal, std::string_view pressed = "", std::string_view dim = "");
  const std::string& title() const { return title_->text(); }
  void setTitle(std::string title);
  Text& titleText() { return *title_; }
  bool bright() const { return bright_; }
  void setBright(bool on);

  std::string shownText() const override { return title(); }
  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new Button(*this)); }
  Button(const Button&) = default;
  void cloned() override;
  void draw(Canvas& canvas) override;
  void pressedChanged(bool pressed) override;

 private:
  Text* title_ = nullptr;  // a child, so that it fades and greys with the button
  PicturePtr pressedPicture_, dimPicture_;
  bool bright_ = true, pressed_ = false;
};
