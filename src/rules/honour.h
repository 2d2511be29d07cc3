// What the lord's total honour opens to him. A technology is named by its `techid`.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "protocol/Value.h"

struct HonourTech {
  Value row;  // HORNOR_TECH of its level; of the first while it is not learnt
  int64_t lv = 0, maxLv = 0;
  bool isOpen = false;

  int64_t id() const { return row["techid"].toInt(); }
  bool canRise() const { return isOpen && lv < maxLv; }
  /// The HORNOR_TECH row of the next level; nothing at the top.
  const Value& next() const;
};

/// They open together.
struct HonourRank {
  int64_t need = 0;  // total honour
  std::vector<HonourTech> techs;
};
std::vector<HonourRank> honourRanks();
HonourTech findHonourTech(int64_t id);
/// What a reset gives back, by item.
std::map<int64_t, int64_t> honourRefund();
