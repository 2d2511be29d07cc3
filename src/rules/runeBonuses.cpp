#include "rules/runeBonuses.h"

#include <fmt/format.h>

#include "engine/core/Engine.h"
#include "model/economy.h"
#include "model/text.h"
#include "rules/runes.h"

static std::string written(double value, Digits digits) {
  if (value < 1) return fmt::format("{:.14g}%", value * 100);  // without the dust of computing
  return digits == Digits::all ? Value(value).toText() : me::formatThousands(value);
}
std::string bonusValue(double value) { return "+" + written(value, Digits::all); }

static std::string lineOf(const std::string& key, const std::string& value) {
  return cfgStore().row(CfgType::LORD_INFO, key)["name"].toText() + ": +" + value;
}

static RuneLines linesOf(const std::vector<std::pair<std::string, double>>& bonuses, Digits digits) {
  RuneLines lines;
  for (const auto& [key, value] : bonuses)
    lines.push_back({RuneLine::base, lineOf(key, written(value, digits))});
  return lines;
}
RuneLines baseLines(const Value& strength, Digits digits) {
  return linesOf(baseBonuses(strength["property"]), digits);
}

RuneLines appendedLines(const Value& strength, const Value& apt, Digits digits, bool sorted) {
  std::vector<RuneAptAttr> bonuses = getRuneAptAttrs(strength["level"].toInt(), apt);
  if (sorted) std::ranges::stable_sort(bonuses, {}, &RuneAptAttr::k);
  RuneLines lines;
  for (const RuneAptAttr& bonus : bonuses) {
    const double value = Value(bonus.v).toNumber();
    const bool asItIs = digits == Digits::all || value == 0;
    lines.push_back({RuneLine::appended,
                     lineOf(bonus.k, (asItIs ? bonus.v : me::formatThousands(value)) + bonus.unit),
                     bonus.id});
  }
  return lines;
}

static constexpr TextId baseTitle = "fromItsLevel"_text, appendedTitle = "ofItsOwn"_text;

void append(RuneLines& lines, const RuneLines& more) { lines.insert(lines.end(), more.begin(), more.end()); }

RuneLines allLines(const runeData& rune, Digits digits) {
  const Value& strength = cfgStore().row(CfgType::RUNE_STRENGTH, rune.glv);
  RuneLines lines;
  const auto put = [&](TextId title, const RuneLines& part) {
    if (part.empty()) return;
    lines.push_back({RuneLine::title, title});
    append(lines, part);
  };
  put(baseTitle, baseLines(strength, digits));
  put(appendedTitle, appendedLines(strength, rune.apt, digits));
  if (lines.empty() && !isWearable(rune)) lines.push_back({RuneLine::title, "givenUpForOthers"_text});
  return lines;
}

std::pair<RuneLines, RuneLines> comparedLines(const ComparedRune& left, const ComparedRune& right,
                                              bool sorted) {
  const auto leftBase = baseBonuses(left.strength["property"]);
  auto rightBase = baseBonuses(right.strength["property"]);
  // The order of the left one, then what only the right one has.
  std::ranges::stable_sort(rightBase, {}, [&](const auto& bonus) {
    return std::ranges::find(leftBase, bonus.first, &std::pair<std::string, double>::first) -
           leftBase.begin();
  });
  RuneLines lines[2];
  const auto put = [&](TextId title, RuneLine::Kind kind, std::array<RuneLines, 2> parts) {
    const size_t rows = std::max(parts[0].size(), parts[1].size());
    for (size_t side : {0, 1}) {
      parts[side].resize(rows, {kind, ""});
      lines[side].push_back({RuneLine::title, title});
      append(lines[side], parts[side]);
    }
  };
  put(baseTitle, RuneLine::base, {linesOf(leftBase, Digits::whole), linesOf(rightBase, Digits::whole)});
  put(appendedTitle, RuneLine::appended,
      {appendedLines(left.strength, left.apt, Digits::whole, sorted),
       appendedLines(right.strength, right.apt, Digits::whole, sorted)});
  return {lines[0], lines[1]};
}
