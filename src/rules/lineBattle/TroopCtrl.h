// Soldiers on the road.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "rules/lineBattle/tables.h"

namespace LineGame {

struct UnitCtrl {
  int64_t id;
  Vec2 at;
  int64_t hp;  // 0: fallen, or arrived
};

/// A group that walks straight from one place to another.
class TroopCtrl {
 public:
  TroopCtrl(int64_t camp, int64_t count, const SoldierRow& soldier, Vec2 from, Vec2 to)
      : camp(camp), soldier(soldier), from(from), to(to), pending_(count) {}

  const int64_t camp;
  const SoldierRow& soldier;
  const Vec2 from, to;
  std::vector<UnitCtrl>& units() { return units_; }
  std::function<void()> onArrive = [] {};  // of each soldier
  std::function<void()> onRemove = [] {};  // of each, whether he has arrived or fallen

  /// Some more set out, all others walk on. `makeUnit` places a soldier near `from`.
  template <class F>
  void update(double seconds, F makeUnit) {
    for (int64_t n = std::min(pending_, int64_t(std::ceil(200 * seconds))); n > 0; --n, --pending_)
      units_.push_back(makeUnit(*this));
    walk(seconds);
  }
  void takeDamage(UnitCtrl& unit, int64_t damage) { unit.hp = std::max<int64_t>(0, unit.hp - damage); }
  /// Lets go of those who are not on the road any more.
  void removeFallen();
  bool isOver() const { return pending_ == 0 && units_.empty(); }

  /// Where the soldier is once an arrow of that speed has flown as far as he has still to go; false if he is
  /// faster.
  bool predictPosition(const UnitCtrl& unit, double arrowSpeed, Vec2& place) const;

  double smoke = 0;  // so long a fight of theirs can still be seen

 private:
  void walk(double seconds);

  int64_t pending_;
  std::vector<UnitCtrl> units_;
};

using Troops = std::vector<std::unique_ptr<TroopCtrl>>;

/// Who of different camps has run into each other.
class Contacts {
 public:
  struct Fighter {
    TroopCtrl* troop;
    UnitCtrl* unit;
  };
  const std::vector<std::pair<Fighter, Fighter>>& find(const Troops& troops);

 private:
  struct Entry {
    Fighter fighter;
    int next;  // in the same cell
  };
  std::vector<int> cells_;  // the first entry of each
  std::vector<Entry> entries_;
  std::vector<std::pair<Fighter, Fighter>> found_;
};

}  // namespace LineGame
