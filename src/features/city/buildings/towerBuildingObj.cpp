/*
 * Turns the gain button into a way to the alliance's wars: a tap closes the building menu, then
 * opens the flags.
 */
#include "city/buildings/towerBuildingObj.h"

#include "city/buildings/optionMenu.h"
#include "world/world.h"

void towerBuildingObj::init() {
  buildingObj::init();
  widget<Image>("gain_img").setPicture("zhucheng_mengzhang_zhengchang.png");
  setText("txtGain", "allianceWar"_text);
  widget("txtGain").setVisible(true);
  onClick("gainBtn", [] {
    closeBuildingMenu();
    openFlags();
  });
}
