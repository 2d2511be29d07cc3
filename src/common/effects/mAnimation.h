#pragma once

#include <span>

#include "engine/anim/AnimNode.h"

/// Where a figure looks: the first five have pictures of their own, the others are mirrored.
enum Direction {
  DIR_DOWN = 1,  // towards the player
  DIR_DOWN_LEFT,
  DIR_LEFT,
  DIR_UP_LEFT,
  DIR_UP,
  DIR_UP_RIGHT,
  DIR_RIGHT,
  DIR_DOWN_RIGHT,
};

inline constexpr std::string_view ACTION_IDLE = "idle", ACTION_MOVE = "move", ACTION_BUILD = "build",
                                  ACTION_COLLECT = "collect", ACTION_MINING = "mining",
                                  ACTION_PLANT = "plant", ACTION_WOOD = "wood",
                                  ACTION_CGOLD = "cgold";  // carries a sack home

/// A figure that walks and works: a worker ("nongminAni"), a soldier ("bing_soldier_1_3"), a lord ("lord").
/// It stands on its position. Its clips are named after action and direction: "move1" to "move5". What hangs
/// on it is not mirrored.
class mAnimation : public AnimNode {
 public:
  explicit mAnimation(std::string_view armature);

  /// Without a direction it looks where it looked.
  void playAction(std::string_view action, int direction = 0);
  /// A clip by its full name.
  void playAni(std::string_view clip) { play(clip); }
  /// The name of the action alone; nothing plays.
  void setActionName(std::string_view action) { action_ = action; }
  const std::string& getActionName() const { return action_; }
  int getDirection() const { return direction_; }

  /// Turns to a point of its parent and goes on with what it does.
  void faceTo(Vec2 target);
  /// Where `to` lies from `from`; 0 if they are the same place.
  static int calcDirection(Vec2 from, Vec2 to);

  void setWalkingSpeed(double pointsPerSecond) { speed_ = pointsPerSecond; }
  /// Walks straight to a point; then it stands idle, unless somebody says what comes next. Another walk
  /// replaces this.
  virtual void moveTo(Vec2 target, Callback<void()> onArrive = {}, std::string_view action = ACTION_MOVE);
  /// From point to point; an empty path does nothing.
  void moveByPath(std::vector<Vec2> path, Callback<void()> onDone, std::string_view action = ACTION_MOVE);
  /// The first way with its action, the second one with empty hands. Without a second one nobody hears of the
  /// end.
  void moveThereAndBack(std::vector<Vec2> there, std::vector<Vec2> back, Callback<void()> onDone,
                        std::string_view actionThere = ACTION_MOVE);

  /// Which of a building's corners is the farthest from it.
  Vec2 farthestCorner(std::span<const Vec2> corners) const;
  /// For those who walk into a building.
  void hideWhenFacingUp();

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new mAnimation(*this)); }
  mAnimation(const mAnimation&) = default;
  void draw(Canvas& canvas) override;

 private:
  int direction_ = DIR_DOWN;
  std::string action_{ACTION_IDLE};
  double speed_ = 50;
};
