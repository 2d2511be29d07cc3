#pragma once

#include "city/buildings/techBuildingObj.h"

/// The watchtower. It researches too, and calls the player to the wars of the alliance.
class towerBuildingObj final : public techBuildingObj {
 public:
  using techBuildingObj::techBuildingObj;

  void showGainBtn() override { startBob(); }
  void hideGainBtn() override { stopBob(); }

 private:
  void init() override;
};
