#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/View.h"
#include "engine/ui/Slider.h"

class TextField;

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
  void setCallback(Callback<void(int64_t)> chosen) { chosen_ = std::move(chosen); }

 private:
  void init() override;
  void choose(int64_t count, bool moveSlider = true);

  Slider& slider_ = widget<Slider>("slider_worker");
  TextField* box_ = nullptr;
  int64_t max_ = 0, current_ = 0;
  Callback<void(int64_t)> chosen_;
};
