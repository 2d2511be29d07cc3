/*
 * Lets a soldier stand idle and now and then walk to a random point near a given place.
 */
#include "city/soldierMoudle.h"

#include "common/me.h"
#include "model/mapGeometry.h"

void soldierMoudle::startStroll(Vec2 place) {
  const auto stroll = [this, place](double, bool) {
    if (getActionName() == ACTION_IDLE && me::randomInt(2) == 1) moveTo(me::randomPointNear(place, 100, 100));
  };
  // The random interval is drawn once and then stays fixed.
  engine().timers.every(double(15 + me::randomInt(15)), -1, stroll, *this);
}

void soldierMoudle::standIdle() {
  setSpeed(0.7);
  playAction(ACTION_IDLE);
}
