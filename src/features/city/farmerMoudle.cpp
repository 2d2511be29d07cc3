#include "city/farmerMoudle.h"

void farmerMoudle::moveTo(Vec2 target, Callback<void()> onArrive, std::string_view action) {
  setSpeed(1.2);
  mAnimation::moveTo(target, std::move(onArrive), action);
}

void farmerMoudle::resetFarmer() {
  stopActions();
  setPosition(homePoint);
  setVisible(false);
  playAction(ACTION_IDLE);
  stop();  // nobody sees him
  workToftId = -1;
  farmerJob = FARMER_JOB_FREE;
}
