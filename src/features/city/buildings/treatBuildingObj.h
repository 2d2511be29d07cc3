#pragma once

#include "city/buildings/buildingObj.h"
#include "common/effects/effectAni.h"

/// The abbey, which heals the wounded.
class treatBuildingObj final : public buildingObj {
 public:
  using buildingObj::buildingObj;

  void showWork() override;
  /// Soldiers are back on their feet.
  void playWorkEffect() override;
  /// Somebody waits to be healed.
  void updateWoundedAni() override;

 private:
  effectAni& addEffect();

  Weak<effectAni> wounded_;
};
