/*
 * Uses the gain button for two calls, a patrol reward and an invasion, and opens the window that
 * belongs to whichever is current.
 */
#include "city/buildings/monkBuildingObj.h"

#include "activity/activity.h"
#include "model/state/soldiers.h"
#include "troops/troops.h"

static bool rewardWaits() { return soldierState().guard_patrol_status == 2; }
static bool invadersCome() { return soldierState().guard_resist_status == 1; }

void monkBuildingObj::init() {
  buildingObj::init();
  onClick("gainBtn", [] {
    // If both are current the reward goes first, as it does for the picture in `showGainBtn`.
    if (rewardWaits())
      openGuardPatrol();
    else if (invadersCome())
      openActivities(eventGroup, ACTIVITY_ID_RESIST_INVASION_2);
  });
}

void monkBuildingObj::showGainBtn() {
  if (!rewardWaits() && !invadersCome()) return stopBob();
  widget<Image>("gain_img").setPicture(rewardWaits() ? "zhucheng_caijie_shichang.png" : "boss_82.png");
  startBob();
}
