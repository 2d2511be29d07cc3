#pragma once

#include "common/View.h"

/// The terms of use. There is no way past them but to agree; who declines leaves the game.
class treatyView final : public View {
 public:
  using View::View;
  void setOkCallback(Owned<void()> accepted) { accepted_ = std::move(accepted); }

 private:
  void init() override;
  void agree();

  Callback<void()> accepted_;
};
