// The levels of the hero trials.
#pragma once

#include <array>
#include <vector>

#include "protocol/Value.h"

/// What can be fought: up to three stages in each level.
class TrialStages {
 public:
  static constexpr int64_t perLevel = 3;

  TrialStages();
  int64_t levels() const { return int64_t(rows_.size()); }
  /// A HEROLEVEL_BASE row; nothing where there is no stage.
  const Value& at(int64_t level, int64_t position) const;

 private:
  std::vector<std::array<Value, perLevel>> rows_;
};

/// How far the player has come.
struct TrialRun {
  explicit TrialRun(const Value& c = {});

  int64_t level = 0, position = 0;  // where his camp stands; 0: he has not begun
  int64_t highest = 0;              // ever
  int64_t revives = 0, reviveGems = 0;
  bool won = true;  // the last fight
  bool canSweep = false;
  Value history;  // by level, a number for each position; 0: not won

  int64_t marks(int64_t level, int64_t position) const;
  /// The lowest of the five levels that are shown.
  int64_t firstShown(int64_t levels) const;
  /// `result`: the content of MSG_HEROLEVEL_CONQUER_RESULT.
  void apply(const Value& result);
};
