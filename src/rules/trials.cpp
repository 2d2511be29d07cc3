/*
 * Keeps the stages of the hero trials by level and position, and merges the results of fights into
 * the player's progress. TrialStages reads its table once, when it is constructed; TrialRun is
 * filled from one message and then updated by apply(). Levels and positions count from 1, so every
 * index is one less.
 */
#include "rules/trials.h"

#include <algorithm>

#include "model/CfgStore.h"

TrialStages::TrialStages() {
  constexpr int64_t most = 10'000;
  for (const Value& row : cfgStore()[CfgType::HEROLEVEL_BASE].items()) {
    const int64_t level = row["level"].toInt(), position = row["posi"].toInt();
    if (level < 1 || level > most || position < 1 || position > perLevel) continue;
    // Rows may come in any order: the list grows to the highest level so far, and places without a
    // row stay empty.
    if (level > levels()) rows_.resize(size_t(level));
    rows_[size_t(level - 1)][size_t(position - 1)] = row;
  }
}

const Value& TrialStages::at(int64_t level, int64_t position) const {
  static const Value none;
  const bool isThere = level >= 1 && level <= levels() && position >= 1 && position <= perLevel;
  return isThere ? rows_[size_t(level - 1)][size_t(position - 1)] : none;
}

TrialRun::TrialRun(const Value& c)
    : level(c["currentLv"].toInt()),
      position(c["currentPosi"].toInt()),
      highest(c["max"].toInt()),
      revives(c["revert"].toInt()),
      reviveGems(c["revertGem"].toInt()),
      won(c["isWin"].toBool(true)),
      canSweep(c["cleanAble"].toBool()),
      history(c["history"] ? c["history"].copy() : Value::table()) {}

int64_t TrialRun::marks(int64_t level, int64_t position) const {
  return history[std::to_string(level)][size_t(position - 1)].toInt();
}

int64_t TrialRun::firstShown(int64_t levels) const {
  constexpr int64_t shown = 5, below = 2;
  // Of 10 levels, level 5 shows from 3 and level 10 from 6, so that five still fit; with fewer
  // than five it is 1.
  return std::clamp<int64_t>(level - below, 1, std::max<int64_t>(levels - shown + 1, 1));
}

void TrialRun::apply(const Value& result) {
  TrialRun next(result);
  // What it leaves out has not changed.
  for (const auto& [key, field] : {std::pair{"currentLv", &TrialRun::level},
                                   {"currentPosi", &TrialRun::position},
                                   {"max", &TrialRun::highest},
                                   {"revert", &TrialRun::revives},
                                   {"revertGem", &TrialRun::reviveGems}})
    if (!result.has(key)) next.*field = this->*field;
  // A defeat changes only these three; level, position and history stay as they were.
  if (!next.won) {
    won = false;
    revives = next.revives;
    reviveGems = next.reviveGems;
    return;
  }
  // A level in the result replaces all marks of that level; the other levels keep theirs.
  for (const auto& [level, marks] : next.history.fields()) history.set(level, marks);
  next.history = history;
  if (!result.has("cleanAble")) next.canSweep = canSweep;
  *this = next;
}
