/*
 * Gives a figure a shadow as its child, which is carried along by the figure's own walk.
 */
#include "common/effects/flyAnimation.h"

flyAnimation::flyAnimation(std::string_view armature)
    : mAnimation(armature), shadow_(make<mAnimation>("ying_fxy")) {
  constexpr double shadowOffset = 100;
  setWalkingSpeed(88);
  shadow_.setZ(-1);
  shadow_.setPosition({shadowOffset, -shadowOffset});
}

void flyAnimation::moveTo(Vec2 target, Callback<void()> onArrive, std::string_view action) {
  mAnimation::moveTo(target, std::move(onArrive), action);
  // After the base call, which has set the direction that is read here.
  shadow_.playAction(action, getDirection());
}
