#pragma once

#include "common/View.h"

/// A window that needs nothing but to close when its background is clicked.
class mLayout : public View {
 public:
  explicit mLayout(Node& node);

 protected:
  void init() override;
  void onEnter() override;
  void onShown() override;
  void onExit() override;
};
