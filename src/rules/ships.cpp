/*
 * Works out how strong warships are, which caps stop them, what technologies have learned and
 * which refit parts there are. A ship carries its present SHIP_DATA row, and the functions on caps
 * go on from there by `nextid`. holdsBack is their common test, so isAtCap and nextBreakthrough
 * agree on what a cap is. Parts are read anew from the bag data at each call.
 */
#include "rules/ships.h"

#include <algorithm>

#include "model/state/items.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "tables/formulas.h"

Amount::Amount(const Value& cell) {
  const Value pairs = parsePairs(cell.text());
  item = pairs[0][0].toInt();
  count = pairs[0][1].toInt();
}

static const Value& shipRow(const Value& id) { return cfgStore().row(CfgType::SHIP_DATA, id); }

int64_t shipTypes() {
  int64_t types = 0;
  // The highest type number serves as the count, which holds as long as the types are numbered
  // without gaps.
  for (const Value& row : cfgStore()[CfgType::SHIP_DATA].items())
    types = std::max(types, row["type"].toInt());
  return types;
}

const Value& newShip(int64_t type) {
  for (const Value& row : cfgStore()[CfgType::SHIP_DATA].items())
    if (row["type"].toInt() == type && row["lv"].toInt() == 1) return row;
  // Static, because the function returns a reference that has to outlive the call. An unknown type
  // gives this empty row.
  static const Value none;
  return none;
}

std::vector<Value> skillsOf(int64_t type) {
  std::vector<Value> skills;
  for (const Value& row : cfgStore()[CfgType::SHIP_SKILL].items())
    if (row["type"].toInt() == type && row["lv"].toInt() == 1) skills.push_back(row);
  std::ranges::sort(skills, {}, [](const Value& row) { return row["order"].toInt(); });
  return skills;
}

int64_t shipPower(const shipData& ship) {
  int64_t power = ship.baseShipCfg["fight"].toInt();
  for (const auto& [order, skill] : ship.skills) power += skill["fight"].toInt();
  // Technologies belong to the type, so they add the same power to each ship of it.
  if (const auto techs = runeState().Warship_Tech.find(ship.type); techs != runeState().Warship_Tech.end())
    for (const auto& [order, tech] : techs->second) power += tech->cfg["fight"].toInt();
  return power;
}

// ---------------------------------------------------------------- caps

static bool holdsBack(const shipData& ship, const Value& row) {
  // `row` is the level to be reached, and a filled `needItem` marks it as capped. A row of level
  // 11 holds the ship back while `overfull` is below 10.
  return !row["needItem"].toText().empty() && ship.overfull < row["lv"].toInt() - 1;
}

bool isAtCap(const shipData& ship) {
  return isTrained(ship) && holdsBack(ship, shipRow(ship.baseShipCfg["nextid"]));
}

Value nextBreakthrough(const shipData& ship) {
  Value row = ship.baseShipCfg;
  // The level has to rise with each row. That ends the walk at the top, even where a last row
  // names itself or an earlier one as the next.
  for (int64_t level = 0; row && row["lv"].toInt() > level; row = shipRow(row["nextid"])) {
    if (holdsBack(ship, row)) return row;
    level = row["lv"].toInt();
  }
  return {};
}

bool canBreakThrough(const shipData& ship, const Value& next) {
  // For a cap before level 11 the ship must be at level 10 or higher with full experience. Whether
  // the player has the items is not looked at.
  return isTrained(ship) && ship.baseShipCfg["lv"].toInt() >= next["lv"].toInt() - 1;
}

// ---------------------------------------------------------------- voyages and technologies

double extraRewardChance(const shipData& ship, const Value& voyage) {
  return extraRewardChance(voyage, ship.type, double(shipPower(ship)));
}

int64_t gainedExperience(const warshipTechData& before, const warshipTechData& now) {
  const int64_t from = before.cfg["level"].toInt(), to = now.cfg["level"].toInt();
  // Without a change of level the result is just the difference of `exp`.
  if (to < from) return 0;
  int64_t gained = now.exp - before.exp;
  Value row = before.cfg;
  for (int64_t level = from; level < to; ++level) {
    row = cfgStore().row(CfgType::SHIP_TECH, row["nextid"]);
    // What a level takes stands in the row of the level reached. From level 1 with 50 to level 3
    // with 10, where the rows of levels 2 and 3 say 100 and 200, it is 10 - 50 + 100 + 200 = 260.
    gained += row["needItem"].toInt();
  }
  return gained;
}

// ---------------------------------------------------------------- parts

static std::vector<ShipPart> allParts() {
  std::vector<ShipPart> parts;
  for (const Value& entry : itemState().shipRefixBagData.items())
    parts.push_back({entry["id"].toInt(), entry["defid"].toInt(), entry["location"].toInt() > 0});
  return parts;
}

std::vector<ShipPart> shipParts(int64_t type) {
  std::vector<ShipPart> parts = allParts();
  std::erase_if(parts, [&](const ShipPart& part) { return part.getDef()["type"].toInt() != type; });
  const auto spare = std::ranges::stable_partition(parts, &ShipPart::isUsed);
  // `spare` starts where the used parts end, so only these are reversed. With A and C used and B
  // and D spare, the bag order A, B, C, D becomes A, C, B, D and then C, A, B, D.
  std::reverse(parts.begin(), spare.begin());
  return parts;
}

int64_t spareParts(int64_t quality) {
  return std::ranges::count_if(allParts(), [&](const ShipPart& part) {
    const Value& row = part.getDef();
    // Parts for all types of ships are counted together.
    return !part.isUsed && row["level"].toInt() == 1 && row["quality"].toInt() == quality;
  });
}
