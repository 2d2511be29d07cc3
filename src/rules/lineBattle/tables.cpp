/*
 * Reads the battle's tables into typed rows and looks them up by key. load() gathers the files
 * into one Value, the constructor sends each kind through read() and its row function, and the
 * checks there throw before any battle can use the rows. The getters hand out references and
 * pointers into the vectors, so these hold only as long as the Tables object lives and its vectors
 * are not changed.
 */
#include "rules/lineBattle/tables.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "model/dataFiles.h"
#include "model/text.h"
#include "rules/lineBattle/config.h"

namespace LineGame {
namespace {

// The message is only known at run time, hence fmt::runtime; it needs a placeholder that suits the
// id. Since this never returns, callers may go on as if their check had passed.
template <class Id>
[[noreturn]] void fail(const char* message, const Id& id) {
  throw std::runtime_error(fmt::format(fmt::runtime(message), id));
}

// ---- cells that hold lists

std::vector<double> numbers(const Value& cell, char separator) {
  std::vector<double> all;
  const std::string text = cell.toText();
  for (const std::string_view part : me::splitStr(text, separator)) all.push_back(Value(part).toNumber());
  return all;
}
// Goes through double, so fractions are cut off, 2.7 to 2, and whole numbers beyond 2^53 may lose
// their last digits.
std::vector<int64_t> wholes(const Value& cell, char separator) {
  const auto all = numbers(cell, separator);
  return {all.begin(), all.end()};
}
// Anything but exactly two numbers gives the fallback as a whole; half a pair is not kept.
Vec2 pair(const Value& cell, char separator, Vec2 otherwise) {
  const auto both = numbers(cell, separator);
  return both.size() == 2 ? Vec2{both[0], both[1]} : otherwise;
}

// ---- rows

MapRow mapRow(const Value& r) {
  return {r["id"].toInt(), r["mapname"].toText(), wholes(r["pointlist"], '|'), r["enemylv"].toInt(-1),
          r["enemyciv"].toInt(1)};
}
PosRow posRow(const Value& r) {
  const Vec2 tile = pair(r["pos"], ',', {});
  return {r["id"].toInt(),        {int64_t(tile.x), int64_t(tile.y)},
          wholes(r["road"], '|'), r["type"].toInt(),
          r["belong"].toInt(),    r["def"].toInt()};
}
BuildingRow buildingRow(const Value& r) {
  BuildingRow row{.type = r["type"].toInt(),
                  .speed = numbers(r["speed"], ':'),
                  .num = wholes(r["num"], ':'),
                  .update = r["update"].toInt(),
                  .maxsoldiernum = r["maxsoldiernum"].toInt(),
                  .soldiertype = r["soldiertype"].toInt(),
                  .soldieroffset = r["soldieroffset"].toNumber(),
                  .anchor = pair(r["anchor"], '|', {0.5, 0.5}),
                  .scale = r["scale"].toNumber(1)};
  // Cultures count from 1, so model[0] stays empty and a culture can be used as the index
  // directly.
  for (size_t culture = 1; culture < row.model.size(); ++culture) {
    const std::string pictures = r[fmt::format("model{}", culture)].toText();
    for (const std::string_view picture : me::splitStr(pictures, ':'))
      row.model[culture].emplace_back(picture);
  }
  // Towers send no soldiers, so their speed and num may be left empty; the checks below are for
  // the others.
  if (row.isTower()) return row;
  // Needs a value above 0 for each of the four levels: 3:2:1 is too short, and 3:2:1:0 fails for
  // its last value. Further values are allowed but must be positive too.
  const auto isComplete = [](const auto& levels) {
    return levels.size() >= size_t(building_max_level) &&
           std::ranges::all_of(levels, [](auto value) { return value > 0; });
  };
  if (!isComplete(row.speed)) fail("invalid buildingtype#speed for type `{}`", row.type);
  if (!isComplete(row.num)) fail("invalid buildingtype#num for type `{}`", row.type);
  return row;
}
UpgradeRow upgradeRow(const Value& r) { return {r["level"].toInt(), r["hp"].toInt(), r["num"].toInt()}; }
SoldierRow soldierRow(const Value& r) {
  return {r["id"].toInt(),  r["type"].toInt(), r["centerlevel"].toInt(), r["hp"].toInt(),
          r["atk"].toInt(), r["def"].toInt(),  r["speed"].toNumber(),    r["model1"].toInt()};
}
TowerRow towerRow(const Value& r) {
  TowerRow row{.centerlevel = r["centerlevel"].toInt(),
               .speed = r["speed"].toNumber(1),
               .num = r["num"].toInt(1),
               .damagesoilder = r["damagesoilder"].toInt(),
               .atk = r["atk"].toInt(),
               .bulletspeed = r["bulletspeed"].toNumber(100),
               .trajectoryoffsety = r["trajectoryoffsety"].toNumber()};
  // Columns count from 1 and the array from 0: area1 goes to area[0]. Each level must have a range
  // above 0, or loading ends here.
  for (size_t level = 1; level <= row.area.size(); ++level) {
    row.area[level - 1] = r[fmt::format("area{}", level)].toNumber();
    if (row.area[level - 1] <= 0) fail("error `area` for building level: `{}`", level);
  }
  return row;
}
SkillRow skillRow(const Value& r) {
  return {r["id"].toInt(),
          r["skilltype"].toInt(),
          r["powermax"].toInt(),
          r["chargetime"].toNumber(1),
          r["chargetimefixrate"].toNumber(0.3),
          r["num"].toInt(),
          r["icon"].toText()};
}

// Row is deduced from the row function that is passed. A kind without rows is refused, so each
// vector built here has at least one element.
template <class Row>
std::vector<Row> read(const Value& kinds, const char* kind, Row (*row)(const Value&)) {
  const Value& rows = kinds[kind];
  if (rows.size() == 0) fail("Unknown cfg `{}`", kind);
  std::vector<Row> all;
  for (const Value& r : rows.items()) all.push_back(row(r));
  return all;
}

// Searches from the front, so the first of several rows with the same key wins. The result points
// into `rows`, which must outlive it.
template <class Row>
const Row& find(const std::vector<Row>& rows, int64_t Row::*key, int64_t value, const char* message) {
  const auto found = std::ranges::find(rows, value, key);
  if (found == rows.end()) fail(message, value);
  return *found;
}

}  // namespace

// Members are initialised in the order of their declaration, so the first broken kind in that
// order is the one reported.
Tables::Tables(const Value& kinds)
    : maps(read(kinds, "MAP", mapRow)),
      positions(read(kinds, "POS", posRow)),
      buildings(read(kinds, "BUILDING_TYPE", buildingRow)),
      upgrades(read(kinds, "UPGRADE", upgradeRow)),
      soldiers(read(kinds, "SOLDIER", soldierRow)),
      towers(read(kinds, "TOWER", towerRow)),
      skills(read(kinds, "SKILL", skillRow)) {
  // Every garrison, even an empty one, makes a level, and each level has its columns elsewhere.
  int64_t level = 0;
  // ++level comes first, so the later tests see the level expected in this place: rows 1, 2, 4
  // fail at the third. More than four rows fail as well, while fewer pass. Level 1 has to start at
  // hp 0, or a small garrison would have no level.
  for (const UpgradeRow& row : upgrades)
    if (row.level != ++level || level > building_max_level || (level == 1 && row.hp != 0))
      fail("invalid upgrade for level `{}`", row.level);
}

// Builds the same shape that the constructor takes, so the game's own files go through the same
// checks as rows handed in directly.
Tables Tables::load() {
  Value kinds;
  for (const auto& [kind, file] : {std::pair{"MAP", "map"},
                                   {"POS", "pos"},
                                   {"BUILDING_TYPE", "buildingtype"},
                                   {"UPGRADE", "upgrade"},
                                   {"SOLDIER", "soldier"},
                                   {"TOWER", "tower"},
                                   {"SKILL", "skill"}})
    kinds.set(kind, me::readDataFile(fmt::format("config/linegame/{}.json", file)));
  return Tables(kinds);
}

bool Tables::hasMap(int64_t id) const { return std::ranges::count(maps, id, &MapRow::id) > 0; }
const MapRow& Tables::getMap(int64_t id) const {
  return find(maps, &MapRow::id, id, "unknown cfg map for id `{}`");
}
const PosRow& Tables::getPos(int64_t id) const {
  return find(positions, &PosRow::id, id, "Unknown linegame_pos, id = `{}`");
}
const BuildingRow& Tables::getBuilding(int64_t type) const {
  return find(buildings, &BuildingRow::type, type, "unknown cfg for id `{}`");
}

// Takes the last row that fits, not the highest, so the rows of a type must be sorted by rising
// centerlevel: with rows for 1, 10 and 20, level 15 gets the one for 10. Throws if the type is
// unknown or all its rows start later.
const SoldierRow& Tables::getSoldier(int64_t type, int64_t centerLevel) const {
  const SoldierRow* best = nullptr;
  for (const SoldierRow& row : soldiers)
    if (row.type == type && row.centerlevel <= centerLevel) best = &row;
  if (!best) fail("unknown soldier of type `{}`", type);
  return *best;
}

// The same rule as for soldiers, but without a type: the last fitting row wins, and a level below
// all rows throws.
const TowerRow& Tables::getTower(int64_t centerLevel) const {
  const TowerRow* best = nullptr;
  for (const TowerRow& row : towers)
    if (row.centerlevel <= centerLevel) best = &row;
  if (!best) fail("unknown tower for major lv: `{}`", centerLevel);
  return *best;
}

// Unlike the other getters this does not throw, so callers must check for null before they use the
// row.
const SkillRow* Tables::getSkill(int64_t id) const {
  const auto found = std::ranges::find(skills, id, &SkillRow::id);
  return found == skills.end() ? nullptr : &*found;
}

}  // namespace LineGame
