#pragma once

#include "engine/ui/Image.h"

/// A box that the player ticks: a picture, with another one over it while it is checked.
class CheckBox : public Image {
 public:
  explicit CheckBox(std::string_view picture = "", std::string_view mark = "");

  bool checked() const { return checked_; }
  void setChecked(bool on) { checked_ = on; }
  void setMark(std::string_view picture);
  /// The player has ticked or unticked it.
  void onChanged(Callback<void(bool checked)> f) { changed_ = std::move(f); }

  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override;
  CheckBox(const CheckBox&) = default;
  void draw(Canvas& canvas) override;
  bool takesClicks() const override { return true; }
  void clicked(Vec2 at) override;

 private:
  PicturePtr mark_;
  bool checked_ = false;
  Callback<void(bool)> changed_;
};
