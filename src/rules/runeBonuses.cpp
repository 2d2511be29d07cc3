/*
 * Turns the bonuses of runes into lines of text, for one rune or for two side by side. The numbers
 * come from strength rows and a rune's own bonus ids, the names from LORD_INFO, and each line
 * keeps its kind so that a view can style it. allLines leaves out empty sections, while
 * comparedLines pads them, so its two lists are equally long.
 */
#include "rules/runeBonuses.h"

#include "engine/core/Engine.h"
#include "model/economy.h"
#include "model/text.h"
#include "rules/runes.h"

// A value below 1 is a share: 0.05 is written as 5%, 120 as a plain number. Exactly 1 is already a
// plain number, not 100%.
static std::string written(double value) {
  return value < 1 ? me::formatNumber(value * 100) + "%" : me::formatNumber(value);
}
std::string bonusValue(double value) { return "+" + written(value); }

static std::string lineOf(const std::string& key, const std::string& value) {
  return cfgStore().row(CfgType::LORD_INFO, key)["name"].toText() + ": +" + value;
}

static RuneLines linesOf(const std::vector<std::pair<std::string, double>>& bonuses) {
  RuneLines lines;
  for (const auto& [key, value] : bonuses) lines.push_back({RuneLine::base, lineOf(key, written(value))});
  return lines;
}
RuneLines baseLines(const Value& strength) { return linesOf(baseBonuses(strength["property"])); }

RuneLines appendedLines(const Value& strength, const Value& apt, bool sorted) {
  std::vector<RuneAptAttr> bonuses = getRuneAptAttrs(strength["level"].toInt(), apt);
  // Stable, so bonuses with the same key stay in the order getRuneAptAttrs gave them.
  if (sorted) std::ranges::stable_sort(bonuses, {}, &RuneAptAttr::k);
  RuneLines lines;
  for (const RuneAptAttr& bonus : bonuses)
    lines.push_back({RuneLine::appended,
                     lineOf(bonus.k, me::formatNumber(Value(bonus.v).toNumber()) + bonus.unit), bonus.id});
  return lines;
}

static constexpr TextId baseTitle = "fromItsLevel"_text, appendedTitle = "ofItsOwn"_text;

// `more` must be another list than `lines`, as a vector cannot insert a range of its own elements.
void append(RuneLines& lines, const RuneLines& more) { lines.insert(lines.end(), more.begin(), more.end()); }

RuneLines allLines(const runeData& rune) {
  const Value& strength = cfgStore().row(CfgType::RUNE_STRENGTH, rune.glv);
  RuneLines lines;
  const auto put = [&](TextId title, const RuneLines& part) {
    if (part.empty()) return;
    lines.push_back({RuneLine::title, title});
    append(lines, part);
  };
  put(baseTitle, baseLines(strength));
  put(appendedTitle, appendedLines(strength, rune.apt));
  // Just a universal rune without bonuses gets this line; a wearable one without bonuses gives an
  // empty list.
  if (lines.empty() && !isWearable(rune)) lines.push_back({RuneLine::title, "givenUpForOthers"_text});
  return lines;
}

std::pair<RuneLines, RuneLines> comparedLines(const ComparedRune& left, const ComparedRune& right,
                                              bool sorted) {
  const auto leftBase = baseBonuses(left.strength["property"]);
  auto rightBase = baseBonuses(right.strength["property"]);
  // The order of the left one, then what only the right one has.
  std::ranges::stable_sort(rightBase, {}, [&](const auto& bonus) {
    // The rank is the place in the left list, and a key missing there ranks behind all of them.
    // With Atk, Carry on the left, the right list Carry, Def, Atk has ranks 1, 2, 0 and becomes
    // Atk, Carry, Def.
    return std::ranges::find(leftBase, bonus.first, &std::pair<std::string, double>::first) -
           leftBase.begin();
  });
  RuneLines lines[2];
  const auto put = [&](TextId title, RuneLine::Kind kind, std::array<RuneLines, 2> parts) {
    const size_t rows = std::max(parts[0].size(), parts[1].size());
    for (size_t side : {0, 1}) {
      // The shorter side gets blank lines of the same kind, so the next title stands in the same
      // row on both sides. The title is added even if both parts are empty.
      parts[side].resize(rows, {kind, ""});
      lines[side].push_back({RuneLine::title, title});
      append(lines[side], parts[side]);
    }
  };
  put(baseTitle, RuneLine::base, {linesOf(leftBase), linesOf(rightBase)});
  put(appendedTitle, RuneLine::appended,
      {appendedLines(left.strength, left.apt, sorted), appendedLines(right.strength, right.apt, sorted)});
  return {lines[0], lines[1]};
}
