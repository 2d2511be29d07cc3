#pragma once

#include "city/CityPart.h"

/// What the HUD says of the player, and the marks that draw him to its buttons.
class HudValues final : public CityPart {
 public:
  using CityPart::CityPart;

  void refreshHud();

 private:
  void init() override;
  void onShow() override;
};
