/*
 * Shows how healing goes: a bar while it runs, one effect at its end, and another while wounded
 * wait and the abbey is neither healing nor in BUILD_STATE_STRUCT.
 */
#include "city/buildings/treatBuildingObj.h"

#include "common/Client.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "model/text.h"

void treatBuildingObj::showWork() {
  buildingObj::showWork();
  const PlotWork healing = workOn(getToftId());
  if (healing.state != BUILD_STATE_TREAT) return;
  workBar().setIcon("icon_b6.png");
  // With 30 of 120 seconds left the bar stands at 75. The floor of 0.001 keeps a duration of zero
  // from being divided by.
  workBar().show(me::formatTimeLeft(std::ceil(healing.left())),
                 100 - healing.left() * 100 / std::max(0.001, healing.whole));
}

effectAni& treatBuildingObj::addEffect() {
  auto& effect = icon().make<effectAni>("scene_build_work_3_05");
  effect.setPins({});  // in the middle of whatever picture comes
  return effect;
}

void treatBuildingObj::playWorkEffect() { addEffect().playBuildWork(true); }

void treatBuildingObj::updateWoundedAni() {
  const bool waits = soldierState().wounded_soldier_exist && getState() != BUILD_STATE_TREAT &&
                     getState() != BUILD_STATE_STRUCT;
  // Acts on a change alone, so repeated calls do not stack effects.
  if (waits == bool(wounded_)) return;
  if (!waits) return wounded_->remove();
  wounded_ = addEffect();
  wounded_->playBuildWork();
}
