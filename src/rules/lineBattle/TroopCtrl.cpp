/*
 * Moves the soldiers of a troop towards its goal, clears away those who are done, and finds
 * soldiers of different camps who touch. Zero hp marks both the fallen and the arrived, so
 * removeFallen treats them alike.
 */
#include "rules/lineBattle/TroopCtrl.h"

#include "rules/lineBattle/config.h"

namespace LineGame {

void TroopCtrl::walk(double seconds) {
  for (UnitCtrl& unit : units_) {
    if (unit.hp == 0) continue;
    const Vec2 way = to - unit.at;
    const double left = way.length();
    if (left <= building_drag_size / 2) {
      // Marked only, as erasing here would upset the loop; removeFallen follows it.
      unit.hp = 0;
      onArrive();
    } else {
      unit.at += way * (soldier.speed * seconds / left);
    }
  }
  removeFallen();
}

void TroopCtrl::removeFallen() {
  // The units are gone before the first onRemove runs, once for each of them.
  for (size_t gone = std::erase_if(units_, [](const UnitCtrl& unit) { return unit.hp == 0; }); gone > 0;
       --gone)
    onRemove();
}

bool TroopCtrl::predictPosition(const UnitCtrl& unit, double arrowSpeed, Vec2& place) const {
  const double left = (to - unit.at).length();
  if (left <= 0 || soldier.speed > arrowSpeed) return false;
  place = unit.at + (to - unit.at) * (soldier.speed / arrowSpeed);
  return true;
}

// ---------------------------------------------------------------- contacts

/// Cells as wide as two soldiers: whoever touches is in the same one or beside it.
constexpr double cell = 2 * unit_radius;
constexpr int across = 64;  // the edges share the outermost ones

const std::vector<std::pair<Contacts::Fighter, Contacts::Fighter>>& Contacts::find(const Troops& troops) {
  found_.clear();
  // With no troops the test is never called, so front() is not reached.
  const auto isOther = [&](const auto& troop) { return troop->camp != troops.front()->camp; };
  if (std::ranges::none_of(troops, isOther)) return found_;

  cells_.assign(across * across, -1);
  entries_.clear();
  // Kept between 1 and 62, so that the neighbours' places run from 0 to 4095 and stay inside the
  // grid.
  const auto number = [](double at) { return std::clamp(int(at / cell + across / 2), 1, across - 2); };
  for (const auto& troop : troops)
    for (UnitCtrl& unit : troop->units()) {
      const int place = number(unit.at.y) * across + number(unit.at.x);
      for (const int beside : {-across - 1, -across, -across + 1, -1, 0, 1, across - 1, across, across + 1})
        for (int i = cells_[size_t(place + beside)]; i >= 0; i = entries_[size_t(i)].next) {
          const Fighter& other = entries_[size_t(i)].fighter;
          if (other.troop->camp == troop->camp) continue;
          const Vec2 apart = other.unit->at - unit.at;
          if (apart.x * apart.x + apart.y * apart.y < cell * cell)
            found_.push_back({other, {troop.get(), &unit}});
        }
      // Entered only after its own search, so a unit never meets itself and each pair is found
      // once.
      entries_.push_back({{troop.get(), &unit}, cells_[size_t(place)]});
      cells_[size_t(place)] = int(entries_.size()) - 1;
    }
  return found_;
}

}  // namespace LineGame
