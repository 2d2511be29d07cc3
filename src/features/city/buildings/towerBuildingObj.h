#pragma once

#include "city/buildings/buildingObj.h"

/// The watchtower. It researches too, and calls the player to the wars of the alliance.
class towerBuildingObj final : public buildingObj {
 public:
  using buildingObj::buildingObj;

  void showGainBtn() override { startBob(); }
  void hideGainBtn() override { stopBob(); }

 private:
  void init() override;
};
