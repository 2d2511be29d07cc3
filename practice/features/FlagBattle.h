// Again and again the lords who have signed up are put into camps and fight for the flags of a small land.
// Each flag earns points for the camp that holds it, and for the lord who has taken it.
#pragma once

#include <array>

#include "practice/Land.h"

class FlagBattle {
 public:
  explicit FlagBattle(World& world);
  void keep(Memory& memory);

  // ---- its timetable, which follows from the clock alone
  enum Phase : int64_t { waits, signUp, grouping, fights = 5 };  // as the client numbers them
  Phase phase() const;
  int64_t left() const;  // of the phase
  int64_t begins() const;
  /// Who comes early waits for the others.
  int64_t untilStart() const { return phase() == fights ? leftUntil(opened_ + ready) : 0; }

  // ---- who takes part
  std::set<const Lord*, ByAge> joined;
  bool isOpenTo(const Lord& lord) const { return phase() == fights && joined.contains(&lord); }
  struct Camp {
    std::string name;  // the id of its text
    int64_t points = 0;
    void keep(Memory& memory) { memory("name", name)("points", points); }
  };
  std::array<Camp, 3> camps;
  static size_t campOf(const Lord& lord) { return size_t(lord.uid) % 3; }
  /// Neighbours always take part.
  std::vector<Lord*> members(size_t camp) const;
  /// The best first.
  std::vector<Camp> standing() const;

  // ---- the flags
  static const Value& rowOf(Tile flag);
  Value told(Tile flag, const Lord& viewer) const;
  Value all(const Lord& viewer) const;
  Battle battle(Tile flag) const;
  bool isOurs(Tile flag, const Lord& lord) const;
  void take(Tile flag, Lord& lord);
  void giveUp(Tile flag);

  static constexpr int64_t ranking = 301;  // of its lords
  static constexpr std::pair<int64_t, int64_t> gifts[] = {
      {100, 10}, {300, 20}, {1'000, 50}};  // gems by points

 private:
  static constexpr int64_t ready = 2 * minute;

  void goOn();
  void open();
  void close();
  /// Each minute of the fight.
  void score();
  void changed(Tile flag) const;

  World& world_;
  struct Flag {
    std::optional<size_t> camp = {};
    Lord* lord = nullptr;
    void keep(Memory& memory) { memory("camp", camp)("lord", lord); }
  };
  std::map<Tile, Flag, ByPlace> flags_;
  int64_t opened_ = 0;
};
