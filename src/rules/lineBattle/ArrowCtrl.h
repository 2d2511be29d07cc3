// Arrows: those of towers and those of the player's skill.
#pragma once

#include <functional>

#include "engine/core/geometry.h"

namespace LineGame {

class BuildingCtrl;
struct TowerRow;

/// One in flight, on a curve.
class BulletCtrl {
 public:
  /// It leaves after `delay`.
  BulletCtrl(Vec2 from, Vec2 to, double speed, std::function<void()> onHit, double delay = 0);

  /// False once it has landed.
  bool update(double seconds);
  bool isFlying() const { return time_ >= 0; }
  Vec2 position() const { return at(time_); }
  /// Where it points to, in degrees clockwise from the right.
  double rotation() const;

 private:
  Vec2 at(double time) const;

  Vec2 from_, bend_, to_;
  double flight_, time_;
  std::function<void()> onHit_;
};

/// The archers of a tower. They shoot at soldiers first, else at the nearest building.
class ArrowCtrl {
 public:
  explicit ArrowCtrl(BuildingCtrl& tower);

  void update(double seconds);
  double range() const;

 private:
  bool shootUnits();
  bool shootBuilding();
  void fire(Vec2 at, std::function<void()> onHit);

  BuildingCtrl* tower_;
  const TowerRow* row_;
  double cooldown_;
};

}  // namespace LineGame
