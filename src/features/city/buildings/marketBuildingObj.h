#pragma once

#include "city/buildings/buildingObj.h"

/// Hands out what the caravan has brought.
class marketBuildingObj final : public buildingObj {
 public:
  using buildingObj::buildingObj;

  void refresh() override;
  /// If there is something.
  void showGainBtn() override;
  void hideGainBtn() override { stopBob(); }

 private:
  void init() override;
};
