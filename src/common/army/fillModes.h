#pragma once

#include "common/View.h"

/// A way to fill an army (a FillMode), as the player reads it: the id of its name, and its picture.
std::string fillModeName(int64_t mode);
std::string fillModePicture(int64_t mode);

/// The list to choose one from, "fillModes" in a window. It opens where the layout has put it.
class fillModeMenu final : public View {
 public:
  using View::View;
  void choose(int64_t current, Callback<void(int64_t mode)> picked);

 private:
  void init() override;

  Callback<void(int64_t)> picked_;
};
