/*
 * Turns the server's campaign record and the configuration tables into what the player has reached
 * and may do next. A StageProgress is filled from the record; position() finds the map's place in
 * the culture's order, and open() and gate() use that place to convert between counts on this map
 * and counts over all maps. The free functions below read table rows on their own and keep nothing
 * between calls.
 */
#include "rules/lineBattle/campaign.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/text.h"

static std::vector<int64_t> numbersIn(const Value& list) {
  std::vector<int64_t> all;
  const std::string text = list.toText();
  for (const std::string_view part : me::splitStr(text, ',')) all.push_back(Value(part).toInt());
  return all;
}

StageProgress::StageProgress(const Value& record)
    : mapId(record["mapId"].toInt(1)), max(record["max"].toInt()) {
  for (const Value& stage : record["points"].items()) points.push_back(stage.toInt());
}

bool StageProgress::isWon(int64_t stage) const { return std::ranges::count(points, stage) > 0; }

int64_t StageProgress::position() const {
  // The order is a list of map ids: with 3,1,2 and map 1 the position is 2. A map that is not
  // listed counts as the first.
  const auto order = numbersIn(cfgStore().row(CfgType::COUNTRY, user().countryId)["miniGameMapOrder"]);
  const auto found = std::ranges::find(order, mapId);
  return found == order.end() ? 1 : found - order.begin() + 1;
}

int64_t StageProgress::open() const {
  // max counts over all maps, so the stages of the earlier ones are taken off: with max 20,
  // position 1 has all 15 open and position 2 has 5.
  const int64_t here = max - (position() - 1) * stagesPerMap;
  return here < 0 ? 1 : std::min(here, stagesPerMap);
}

const Value& StageProgress::gate() const {
  // Rows are numbered through all maps: at position 2 with 3 won, the next is 15 + 3 + 1 = 19.
  const int64_t number = (position() - 1) * stagesPerMap + won() + 1;
  const Value& next = cfgStore().row(CfgType::MINI_GAME_GATE_AWARD, number);
  return next ? next : cfgStore().row(CfgType::MINI_GAME_GATE_AWARD, number - 1);
}

// ---------------------------------------------------------------- stages

int64_t stageOwner(const Value& stage, int64_t country) {
  const std::string owners = stage["areaAscription"].toText();
  for (const std::string_view pair : me::splitStr(owners, ';')) {
    // An entry names the culture first and the owner second; one without exactly two parts is
    // passed over.
    const auto both = numbersIn(pair);
    if (both.size() == 2 && both[0] == country) return both[1];
  }
  return 0;
}

std::vector<int64_t> neighbours(const Value& stage) { return numbersIn(stage["areaAdjacent"]); }

std::vector<Value> stagesOf(int64_t mapId) {
  std::vector<Value> all;
  for (const Value& row : cfgStore()[CfgType::MINI_GAME_MAP].items())
    if (row["mapId"].toInt() == mapId) all.push_back(row);
  std::ranges::sort(all, {}, [](const Value& row) { return row["id"].toInt(); });
  return all;
}

// ---------------------------------------------------------------- boxes and skills

std::array<StageBox, 3> boxesOf(int64_t position) {
  const Value& row = cfgStore().row(CfgType::MINI_GAME_MAP_AWARD, position);
  std::array<StageBox, 3> boxes;
  for (int64_t number = 5; StageBox & box : boxes) {
    const std::string text = row[fmt::format("box{}", number)].toText();
    // Without a semicolon the whole text is the threshold and the rewards stay empty; both calls
    // of min keep substr from starting past the end, where it would throw.
    const size_t end = std::min(text.find(';'), text.size());
    box = {number, Value(text.substr(0, end)).toInt(number),
           parsePairs(std::string_view(text).substr(std::min(end + 1, text.size())))};
    number += 5;
  }
  return boxes;
}

double barFraction(int64_t won, const std::array<StageBox, 3>& boxes) {
  constexpr double widths[] = {170, 147, 123}, all = 473;  // from box to box, and beyond the last one
  double reached = 0;
  // With thresholds 5, 10, 15 and 7 won: (170 + 147 * 2 / 5) / 473, about 0.48. Equal thresholds
  // would divide by zero but for the max.
  for (int64_t i = 0, before = 0; i < 3; before = boxes[size_t(i++)].threshold) {
    const double count = double(std::max<int64_t>(1, boxes[size_t(i)].threshold - before));
    reached += widths[i] * std::clamp(double(won - before) / count, 0.0, 1.0);
  }
  return reached / all;
}

std::vector<Value> openSkills(int64_t max) {
  std::map<int64_t, Value> best;  // by kind
  for (const Value& row : cfgStore()[CfgType::MINI_GAME_LINE_SKILL].items()) {
    const int64_t level = row["centerlevel"].toInt();
    Value& known = best[row["skilltype"].toInt()];
    // The first row of a kind is taken whatever its level, so that a kind not open yet is still
    // listed. Rows of a kind therefore have to start with the lowest level.
    if (!known || (level <= max && level > known["centerlevel"].toInt())) known = row;
  }
  std::vector<Value> all;
  for (const auto& [kind, row] : best) all.push_back(row);
  return all;
}
