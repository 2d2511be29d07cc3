#pragma once

#include "city/CityPart.h"

/// What only the city's HUD has: who works and who rests, the ways to build and to the world, full stores,
/// fires and the weather.
class CityHud final : public CityPart {
 public:
  using CityPart::CityPart;

  /// The banner of the age that the city has reached.
  void setTroopFlag(int64_t era);
  void goToWorld();

 private:
  void init() override;
  void refresh();
  void refreshValues();
  void refreshNewBuildings();
  void callToAlliance();
  /// Which stores are full.
  void updateResFullTips();
  /// The button of the function that opens next.
  void refreshUnlockEntry();
  void refreshFires();
  void showSeasonEffect();

  bool burns_ = false;
};
