/*
 * Lets the gain button bob once the caravan has arrived, checked at each refresh, and sends for
 * its load on a tap.
 */
#include "city/buildings/marketBuildingObj.h"

#include "model/Journey.h"
#include "model/records/items.h"
#include "model/state/items.h"
#include "protocol/build.h"

void marketBuildingObj::init() {
  buildingObj::init();
  widget<Image>("gain_img").setPicture("zhucheng_caijie_shichang.png");
  onClick("gainBtn", [] {
    // Looked up at the tap, as the caravan may have changed since.
    if (auto caravan = itemState().packageData) sendCommand(build::GET_PACKAGE(caravan->id));
  });
}

void marketBuildingObj::refresh() {
  buildingObj::refresh();
  showGainBtn();
}

void marketBuildingObj::showGainBtn() {
  const auto caravan = itemState().packageData;
  if (caravan && caravan->status == packageData::arrived) startBob();
}
