#pragma once

#include "common/View.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

/// What a building trains, makes or heals: a picture, a text, and how far it has come.
class WorkBar final : public View {
 public:
  using View::View;

  void show(const std::string& info, double percent);
  void hide() { node().setVisible(false); }
  void setIcon(std::string_view picture) { icon_.setPicture(picture); }

 private:
  Image& icon_ = widget<Image>("fIcon");
  Text& info_ = widget<Text>("fInfo");
  Text& share_ = widget<Text>("fInfo_num");
  Bar& bar_ = widget<Bar>("fLoadbar");
};
