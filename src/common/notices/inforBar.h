#pragma once

#include <optional>

#include "common/View.h"
#include "common/notices/InforNotices.h"
#include "common/userSettings.h"

/// The info bar of the city and of the world map, on what their layouts include from "inforBar": a handle
/// that opens it, and the notices one after the other. New ones come by themselves.
class inforBar final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void showNotice();

  std::optional<InforNotice> shown_;
};
