#include "city/buildings/treatBuildingObj.h"

#include "common/Client.h"
#include "model/records/soldiers.h"
#include "model/text.h"

void treatBuildingObj::startTreat(int pool) {
  const auto jobs = pool == 0   ? &SoldierState::revertingSoldiers
                    : pool == 2 ? &SoldierState::revertingSoldiers_f
                                : &SoldierState::revertingSoldiers_c;
  workBar().setIcon("icon_b6.png");
  startWork(BUILD_STATE_TREAT, [this, jobs] {
    const auto healing = (user().*jobs)[getToftId()];
    if (!healing) return stopWork();
    const double left = double(healing->countdown.left()), whole = std::max(1.0, double(healing->time));
    workBar().show(me::formatTimeLeft(std::ceil(left / 1000)), 100 - left * 100 / whole);
  });
}

void treatBuildingObj::finishTreat() {
  client().sounds.playEffect(soundFiles::MUSIC_EFFECT_CITY_END_STUDY);
  stopWork();
}

effectAni& treatBuildingObj::addEffect() {
  auto& effect = icon().make<effectAni>("scene_build_work_3_05");
  effect.setPins({});  // in the middle of whatever picture comes
  return effect;
}

void treatBuildingObj::playWorkEffect() { addEffect().playBuildWork(true); }

void treatBuildingObj::updateWoundedAni() {
  const bool waits =
      user().wounded_soldier_exist && getState() != BUILD_STATE_TREAT && getState() != BUILD_STATE_STRUCT;
  if (waits == bool(wounded_)) return;
  if (!waits) return wounded_->remove();
  wounded_ = addEffect();
  wounded_->playBuildWork();
}
