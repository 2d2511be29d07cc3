#pragma once

#include "city/CityPart.h"

/// Soldiers at their ease in the city, and the guards on their round.
class CityCrowds final : public CityPart {
 public:
  using CityPart::CityPart;

  /// A soldier comes out of the building where he was trained and joins his kind.
  void addTrainedSoldier(int64_t plot, int64_t soldierId);
  /// The crowds appear anew, one kind after the other.
  void showSoldierCrowds();
  void checkShowGuards();

  void onHide() override;

 private:
  void init() override;
};
