/*
 * Flies arrows and lets towers shoot them. ArrowCtrl::update() waits out the cooldown, then tries
 * soldiers and after them a building; fire() hands the game a bullet with a callback. BulletCtrl
 * runs that callback on landing, so damage falls at the end of the flight, with the strength taken
 * at the shot.
 */
#include "rules/lineBattle/ArrowCtrl.h"

#include <algorithm>
#include <numbers>

#include "rules/lineBattle/GameMgr.h"

namespace LineGame {

// ---------------------------------------------------------------- in flight

BulletCtrl::BulletCtrl(Vec2 from, Vec2 to, double speed, std::function<void()> onHit, double delay)
    : from_(from), to_(to), time_(-delay), onHit_(std::move(onHit)) {
  const Vec2 way = to - from;
  // At least 1, so that equal points cause no division by zero.
  const double distance = std::max(way.length(), 1.0);
  flight_ = distance / speed;
  // The flatter the shot, the higher it rises; short ones less.
  const double rise = 3 * 40 * std::min(1.0, flight_) *
                      (1 - std::atan2(std::abs(way.y), std::abs(way.x)) / (std::numbers::pi / 2));
  // Flips the perpendicular for shots to the left, so the curve bulges upwards both ways.
  const double side = way.x < 0 ? -1 : 1;
  // The perpendicular is as long as the way, hence the division. A level shot over 300 that lasts
  // a second or more has its bend 150 along and 120 up; a vertical one stays straight.
  bend_ = (from + to) * 0.5 + Vec2{-way.y, way.x} * (side * rise / distance);
}

bool BulletCtrl::update(double seconds) {
  time_ += seconds;
  // Time starts at minus the delay: a delay of 0.5 and a flight of 1 land after 1.5 seconds. The
  // caller must drop the bullet on false, or onHit_ would run again.
  if (time_ < flight_) return true;
  onHit_();
  return false;
}

Vec2 BulletCtrl::at(double time) const {
  const double t = std::clamp(time / flight_, 0.0, 1.0), u = 1 - t;
  // A cubic Bézier curve whose first two control points are both from_. It is drawn towards bend_
  // without touching it.
  return from_ * (u * u * u + 3 * u * u * t) + bend_ * (3 * u * t * t) + to_ * (t * t * t);
}

double BulletCtrl::rotation() const {
  // Takes the direction from two points close by in time; before the start they coincide and the
  // angle is 0.
  const Vec2 way = at(time_ + 0.01) - at(time_ - 0.01);
  return -std::atan2(way.y, way.x) * 180 / std::numbers::pi;
}

// ---------------------------------------------------------------- towers

ArrowCtrl::ArrowCtrl(BuildingCtrl& tower)
    : tower_(&tower),
      row_(&tower.game.tables().getTower(tower.game.getCampLevel(tower.getCamp()))),
      cooldown_(row_->speed) {}

double ArrowCtrl::range() const {
  // Follows the camp's present level, while row_ stays as it was at construction. Levels count
  // from 1.
  const TowerRow& now = tower_->game.tables().getTower(tower_->game.getCampLevel(tower_->getCamp()));
  return now.area[size_t(tower_->getLevel() - 1)];
}

void ArrowCtrl::update(double seconds) {
  cooldown_ -= seconds;
  // With nothing in reach the cooldown stays spent, so the tower shoots as soon as something
  // comes.
  if (cooldown_ > 0 || !(shootUnits() || shootBuilding())) return;
  cooldown_ = row_->speed;
  tower_->game.onEvent({.kind = Event::shot, .at = tower_->getPosition()});
}

void ArrowCtrl::fire(Vec2 at, std::function<void()> onHit) {
  const Vec2 top = tower_->getPosition() + Vec2{0, row_->trajectoryoffsety};
  tower_->game.shoot({top, at, row_->bulletspeed, std::move(onHit)});
}

bool ArrowCtrl::shootUnits() {
  struct Aim {
    double distance;
    const TroopCtrl* troop;
    const UnitCtrl* unit;
  };
  std::vector<Aim> near;
  const double reach = range();
  for (const auto& troop : tower_->game.getTroops()) {
    if (troop->camp == tower_->getCamp()) continue;
    for (const UnitCtrl& unit : troop->units())
      if (const double distance = (unit.at - tower_->getPosition()).length();
          unit.hp > 0 && distance <= reach)
        near.push_back({distance, troop.get(), &unit});
  }
  // Noted before aiming: soldiers in reach hold the tower's attention even if none can be led.
  const bool isAny = !near.empty();
  std::ranges::sort(near, {}, &Aim::distance);
  // One arrow for each of the nearest; a unit without a predicted place is not replaced by the
  // next.
  near.resize(std::min(near.size(), size_t(row_->num)));
  for (const Aim& aim : near) {
    Vec2 place;
    if (!aim.troop->predictPosition(*aim.unit, row_->bulletspeed, place)) continue;
    // Keeps the unit's id, not its pointer, as the unit may be gone on landing.
    fire(place, [&game = tower_->game, place, unit = aim.unit->id, damage = row_->damagesoilder] {
      game.onEvent({.kind = Event::hit, .at = place});
      game.hurtUnit(unit, damage);
    });
  }
  return isAny;
}

bool ArrowCtrl::shootBuilding() {
  BuildingCtrl* nearest = nullptr;
  double reach = range();
  for (const auto& building : tower_->game.getBuildings()) {
    const double distance = (building->getPosition() - tower_->getPosition()).length();
    // The reach shrinks to the best distance so far; at equal distance the later building wins.
    if (building->getCamp() != tower_->getCamp() && distance <= reach)
      nearest = building.get(), reach = distance;
  }
  if (!nearest) return false;
  // Both buildings are held by pointer and must outlive the flight.
  fire(nearest->getPosition(), [tower = tower_, nearest, damage = row_->atk] {
    nearest->onUnitsArrive(*tower, nullptr, damage, true);
  });
  return true;
}

}  // namespace LineGame
