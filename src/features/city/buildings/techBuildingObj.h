/*
 * Ties research to the building's work state: the start passes BUILD_STATE_STUDY on with a time
 * bar to show, and a resync shows that bar again while the state lasts.
 */
#pragma once

#include "city/buildings/buildingObj.h"
#include "model/records/buildings.h"

/// Researches technologies.
class techBuildingObj : public buildingObj {
 public:
  using buildingObj::buildingObj;

  void startTeching(double) override {
    startWork(BUILD_STATE_STUDY, [this] { showTimeBar(); });
  }
  void finishTeching() override { stopWork(); }
  void resyncTeching() override {
    if (getState() == BUILD_STATE_STUDY) showTimeBar();
  }
};
