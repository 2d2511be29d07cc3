/*
 * Passes a walk on to mAnimation, handing over the arrival callback by move.
 */
#include "city/farmerMoudle.h"

void farmerMoudle::moveTo(Vec2 target, Callback<void()> onArrive, std::string_view action) {
  mAnimation::moveTo(target, std::move(onArrive), action);
}
void farmerMoudle::resetFarmer() {}
