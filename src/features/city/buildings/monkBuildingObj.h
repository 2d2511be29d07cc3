#pragma once

#include "city/buildings/buildingObj.h"

/// The guards' post: they bring a reward from their patrol, and call when invaders come.
class monkBuildingObj final : public buildingObj {
 public:
  using buildingObj::buildingObj;

  /// Or hides it, if neither is the case.
  void showGainBtn() override;

 private:
  void init() override;
};
