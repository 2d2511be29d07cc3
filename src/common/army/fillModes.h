#pragma once

#include "common/View.h"

/// The name and the picture of a way to fill an army (a FillMode).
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
