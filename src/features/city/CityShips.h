#pragma once

#include "city/CityPart.h"
#include "model/records/runes.h"

struct shipData;

/// What lies on the water before the city: the player's warships at their berths, and the ship of an event.
class CityShips final : public CityPart {
 public:
  using CityPart::CityPart;

 private:
  void init() override;
  void onShow() override { refreshWarships(), updateActivityShip(); }
  void refreshWarships();
  void addWarship(Node& berth, const shipData& ship, int64_t finishedTask);
  void updateActivityShip();
};
