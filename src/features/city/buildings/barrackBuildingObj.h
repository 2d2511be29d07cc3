#pragma once

#include "city/buildings/buildingObj.h"

/// Trains soldiers, or makes traps if it is the gate.
class barrackBuildingObj final : public buildingObj {
 public:
  using buildingObj::buildingObj;

  void showWork() override;
};
