#pragma once

#include "city/CityPart.h"

/// What the buttons of the HUD do.
class HudButtons final : public CityPart {
 public:
  using CityPart::CityPart;

  /// Which buttons of the columns are there, and where.
  void layoutActBtns();

 private:
  void init() override;
  void onShow() override;
};
