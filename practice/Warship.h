#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "practice/Memory.h"

/// A lord has one of each type. features/Warships.cpp builds and improves them.
struct Warship {
  enum Status : int64_t { withArmy = 1, onGuard, ready, atSea };
  int64_t defId = 0;  // a "ship_data" row
  Status status = ready;
  Status berth = ready;         // what it comes back to
  int64_t exp = 0, endure = 0;  // `endure`: what is left of its shots
  int64_t overfull = 0;         // the level up to which it can rise

  /// A skill of its crew or a technology: a row of its level, and what has been learned for the next one.
  struct Lesson {
    int64_t defId = 0, exp = 0;
    void keep(Memory& memory) { memory("defId", defId)("exp", exp); }
  };
  std::vector<Lesson> skills = {}, tech = {};
  std::vector<int64_t> parts = {};  // that refit it, "ship_refix_skill" rows

  const Value& level() const;
  int64_t type() const { return level()["type"].toInt(); }
  /// As the client foretells voyages with it.
  double power() const;
  /// What its technologies add to an army that it goes along with.
  double bonus(std::string_view name) const;
  /// As MSG_WARSHIP_UPDATE has it.
  Value told() const;
  void keep(Memory& memory) {
    memory("defId", defId)("staus", status)("exp", exp)("endure", endure)("overfull", overfull);
    memory("skills", skills)("tech", tech);
  }
};
