#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/blocks/AmountPicker.h"
#include "engine/draw/Fonts.h"

/// The player picks how many of something to use, from 1 up to a maximum.
class selectNumberView final : public View {
 public:
  using View::View;

  struct Title {
    std::string strTitle = {};
    std::string font = "Arail";
    double fontSize = 24;
    HAlign hAlignment = HAlign::left;
    Color textColor = {};
  };

  void setMax(double n);
  void setTitles(const std::vector<Title>& lines, std::optional<double> margin = {});
  void setOkText(const std::string& text);
  /// The count that the player settles on; nothing when he leaves by a tap beside the window.
  void setCallback(Owned<void(int64_t)> chosen) { chosen_ = std::move(chosen); }

 private:
  void init() override;

  AmountPicker amount_{*this, {.slider = "slider_worker", .field = "editBoxNum"}};
  Callback<void(int64_t)> chosen_;
};
