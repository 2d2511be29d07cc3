#include "city/buildings/marketBuildingObj.h"

#include "model/Journey.h"
#include "model/records/items.h"
#include "protocol/build.h"

void marketBuildingObj::init() {
  buildingObj::init();
  widget<Image>("gain_img").setPicture("zhucheng_caijie_shichang.png");
  onClick("gainBtn", [] {
    if (auto caravan = user().packageData) sendCommand(build::GET_PACKAGE(caravan->id));
  });
}

void marketBuildingObj::initBuildForData() {
  buildingObj::initBuildForData();
  showGainBtn();
}

void marketBuildingObj::showGainBtn() {
  constexpr int64_t arrived = 2;
  const auto caravan = user().packageData;
  if (caravan && caravan->status == arrived) startBob();
}
