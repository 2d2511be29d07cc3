#pragma once

#include "common/View.h"
#include "engine/ui/Text.h"

struct InforNotice;

/// The info bar of the city and of the world map, on what their layouts include from "inforBar": a handle
/// that opens it, and the notices one after the other, the oldest first. New ones come by themselves.
class inforBar final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void open(bool on);
  void showNextInfor();
  void showHint();
  void refresh();  // the counts

  Node& handle_ = widget("Infor_open_Btn");
  Node& bar_ = widget("Infor_bg");
  Node& place_ = widget("Infor_node_Panel");
  Node& next_ = widget("Infor_next_Btn");
  Node& close_ = widget("Infor_close_Btn");
  bool hinting_ = false;  // there is nothing to tell
};
