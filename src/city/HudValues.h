#pragma once

#include "city/CityPart.h"

/// What the HUD says of the player.
class HudValues final : public CityPart {
 public:
  using CityPart::CityPart;

  void refreshHud();
  /// The banner of the age that the city has reached.
  void setTroopFlag(int64_t era);

 private:
  void init() override;
  void onShow() override;
  void onSecond() override;
  void refreshVip();
};
