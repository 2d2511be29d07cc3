// What a rune gives, as lines that a player reads.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "rules/runes.h"

/// "+5%" or "+120".
std::string bonusValue(double value);

struct RuneLine {
  enum Kind { title, base, appended } kind;
  std::string text;
  int64_t id = 0;  // RUNE_PROPERTY row of an appended one
};
using RuneLines = std::vector<RuneLine>;
void append(RuneLines& lines, const RuneLines& more);

/// What the level of a rune (RUNE_STRENGTH row) gives every rune of its type and quality.
RuneLines baseLines(const Value& strength);
/// What its own bonuses (RUNE_PROPERTY ids) have grown to at that level.
RuneLines appendedLines(const Value& strength, const Value& apt, bool sorted = false);
/// Both, each with its title.
RuneLines allLines(const runeData& rune);

/// Two runes, or a rune before and after, side by side: the same bonus stands in the same row.
struct ComparedRune {
  Value strength, apt;
};
std::pair<RuneLines, RuneLines> comparedLines(const ComparedRune& left, const ComparedRune& right,
                                              bool sorted);
