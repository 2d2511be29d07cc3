/*
 * Walks and turns a figure that has clips for five directions and is mirrored for the other three.
 * moveTo picks the direction, plays the action and runs one tagged walk that calls back on
 * arrival; moveByPath and moveThereAndBack chain walks through that callback. direction_ and
 * action_ are kept between calls, so a turn keeps the action and a new action keeps the direction.
 */
#include "common/effects/mAnimation.h"

#include <fmt/format.h>

#include "engine/core/Engine.h"

namespace {

constexpr int walkTag = 0x77616c6b;  // of the one action that moves it

bool isMirrored(int direction) { return direction > DIR_UP; }

}  // namespace

mAnimation::mAnimation(std::string_view armature) : AnimNode(armature) {
  const auto& clips = engine().anims.get(armature)->clips;
  if (std::ranges::find(clips, "move1", &Anim::Clip::name) != clips.end()) play("move1");
}

void mAnimation::playAction(std::string_view action, int direction) {
  // 0 and values out of range leave the old direction.
  if (direction >= DIR_DOWN && direction <= DIR_DOWN_RIGHT) direction_ = direction;
  action_ = action;
  // Mirrored directions take the clip of their counterpart, 10 minus the direction: 6, 7 and 8
  // play 4, 3 and 2.
  play(fmt::format("{}{}", action, isMirrored(direction_) ? DIR_DOWN_RIGHT + 2 - direction_ : direction_));
}

void mAnimation::faceTo(Vec2 target) {
  const int direction = calcDirection(position(), target);
  // The copy keeps the argument from pointing into action_, which playAction assigns to.
  if (direction != 0 && direction != direction_) playAction(std::string(action_), direction);
}

int mAnimation::calcDirection(Vec2 from, Vec2 to) {
  const double distance = std::hypot(to.x - from.x, to.y - from.y);
  if (distance == 0) return 0;
  // Whole degrees, from 0 for a place straight to the left to 180 for one to the right. A little less than pi
  // keeps whole ones whole.
  constexpr double pi = 3.1415926;
  // From (0, 0) to (10, 10) this is 135, and with `up` that gives DIR_UP_RIGHT. Rounding down lets
  // 15.9 still count as left.
  const double angle = std::floor(std::acos((from.x - to.x) / distance) * 180 / pi);
  const bool up = from.y < to.y;
  if (angle <= 15) return DIR_LEFT;
  if (angle <= 75) return up ? DIR_UP_LEFT : DIR_DOWN_LEFT;
  if (angle <= 105) return up ? DIR_UP : DIR_DOWN;
  if (angle <= 165) return up ? DIR_UP_RIGHT : DIR_DOWN_RIGHT;
  return DIR_RIGHT;
}

void mAnimation::moveTo(Vec2 target, Callback<void()> onArrive, std::string_view action) {
  const double distance = std::hypot(target.x - position().x, target.y - position().y);
  playAction(action, calcDirection(position(), target));
  if (!onArrive) onArrive = [this] { playAction(ACTION_IDLE); };
  run(Action::sequence({Action::moveTo(distance / speed_, target), Action::call(std::move(onArrive))}),
      walkTag);
}

void mAnimation::moveByPath(std::vector<Vec2> path, Callback<void()> onDone, std::string_view action) {
  // onDone is not called either.
  if (path.empty()) return;
  const Vec2 next = path.front();
  path.erase(path.begin());
  if (path.empty()) return moveTo(next, std::move(onDone), action);
  // The action is kept as a string, since the view may not live as long as the walk.
  moveTo(
      next,
      [this, path = std::move(path), onDone = std::move(onDone), action = std::string(action)] {
        moveByPath(path, onDone, action);
      },
      action);
}

void mAnimation::moveThereAndBack(std::vector<Vec2> there, std::vector<Vec2> back, Callback<void()> onDone,
                                  std::string_view actionThere) {
  // Stays empty without a way back, and moveTo then lets the figure stand idle. If `there` is
  // empty, the way back is not walked either.
  Callback<void()> turn;
  if (!back.empty())
    turn = [this, back = std::move(back), onDone = std::move(onDone)] { moveByPath(back, onDone); };
  moveByPath(std::move(there), std::move(turn), actionThere);
}

Vec2 mAnimation::farthestCorner(std::span<const Vec2> corners) const {
  const auto distance = [this](Vec2 corner) {
    return std::hypot(corner.x - position().x, corner.y - position().y);
  };
  return corners.empty() ? position() : *std::ranges::max_element(corners, {}, distance);
}

void mAnimation::hideWhenFacingUp() {
  if (direction_ == DIR_UP_LEFT || direction_ == DIR_UP) setVisible(false);
}

void mAnimation::draw(Canvas& canvas) {
  // Flips x within the figure's own width, so it stays in its box: at width 80, x = 10 is drawn at
  // 70.
  if (isMirrored(direction_))
    canvas.state.transform = canvas.state.transform * Affine{-1, 0, 0, 1, size().width, 0};
  AnimNode::draw(canvas);
}
