#pragma once

#include "common/View.h"

/// The game's announcement: one text, or sections with a title each.
class noticeLayer final : public View {
 public:
  using View::View;
  void setNotice(const Value& notice);

 private:
  void init() override;
  void refresh();

  Value notice_;
  int open_ = -1;  // the section that is unfolded
};
