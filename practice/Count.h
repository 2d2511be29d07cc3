// What the tables ask for, in the words of their column "comConType", which also leads the player there:
// "upBuilding:center", "tradeArmy:barrack|101", "gather:".
#pragma once

#include <string>
#include <vector>

#include "practice/Deed.h"
#include "protocol/Value.h"

class Lord;

/// How far a lord has come with it. Deeds count from the moment that it is made; what can stand already, like
/// buildings, counts whenever it came about.
class Count {
 public:
  enum Since { now, birth };
  Count(const Lord& lord, const Value& condition, Since since = now);

  int64_t value() const { return total() - before_; }
  /// Whether that deed changes it.
  bool hears(const Deed& deed) const;
  void keep(auto& memory) { memory("before", before_); }

 private:
  struct Word;
  static const Word& word(std::string_view name);
  int64_t total() const;

  const Lord* lord_;
  const Word* word_;
  std::vector<std::string> parts_;  // what stands behind the colon, between "|"
  int64_t before_ = 0;
};
