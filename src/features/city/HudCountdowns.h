#pragma once

#include "city/CityPart.h"
#include "model/time.h"

/// What the HUD counts down to: the end of the city's protection, the merging of two servers, the battle for
/// the throne and the closing of the discount shop.
class HudCountdowns final : public CityPart {
 public:
  using CityPart::CityPart;

 private:
  void init() override;
  void refresh();
  void explain(std::string_view icon, Callback<TextId()> text);
  void updateProtectIcon();
  void updateThrone();
  void updateElevenBtn();
  void showTime(std::string_view label, Deadline until, Callback<void()> onEnd = {});
};
