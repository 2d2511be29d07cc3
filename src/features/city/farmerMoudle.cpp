/*
 * Gives a worker one of three looks at random and a walking speed of his own, and sends him home
 * on reset.
 */
#include "city/farmerMoudle.h"

#include "common/me.h"

constexpr std::string_view animations[] = {"nongminAni", "nongminAni_2", "nongminAni_3"};

// randomInt() counts from 1 here: a 3 picks index 2.
farmerMoudle::farmerMoudle() : mAnimation(animations[me::randomInt(std::size(animations)) - 1]) {}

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
