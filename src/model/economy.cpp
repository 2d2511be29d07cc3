/*
 * Works out prices, times and outputs by bringing together what the formulas of the tables need:
 * the player's stock and properties, the price constants and the rows of buildings and techs. The
 * arithmetic itself is mostly left to those formulas, so that a preview is a matter of passing the
 * right inputs. Nothing here changes the state.
 */
#include "model/economy.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/records/buildings.h"
#include "model/records/techs.h"
#include "model/state/buildings.h"
#include "model/state/techs.h"
#include "model/text.h"

// Also handed to gemsAtOnce as a function, which can ask it for the constants of a kind.
static const Value& prices(int64_t kind) { return cfgStore().constant(kind); }

double getGemPrice(int64_t kind, double amount) {
  if (kind == 10 || kind == 11) kind = PRICE_JOB_TIME;  // have no brackets of their own
  return gemsForOne(prices(kind), amount);
}

// The order food, wood, stone, gold has to be that of PriceRequest::stock, since maxAffordable
// compares the two by index.
Stock ownedStock() {
  const PlayerData& u = user();
  return {double(u.food), double(u.wood), double(u.stone), double(u.gold)};
}

// The scarcest resource decides: with 1000 food and 500 wood, at 300 and 200 apiece, it is min(3,
// 2) = 2. A resource that costs nothing is passed over, which also avoids a division by zero. A
// price without any resources gives infinity, so check before making an integer of it.
double maxAffordable(const PriceRequest& one) {
  const Stock owned = ownedStock();
  double count = std::numeric_limits<double>::infinity();
  for (size_t i = 0; i < owned.size(); i++)
    if (one.stock[i] > 0) count = std::min(count, std::floor(owned[i] / one.stock[i]));
  return std::max(count, 1.0);
}

// `price` is a copy, because its time is replaced before the gems are counted. That happens for
// building times alone; there `tech` 0 leaves out the lord's speed, and 2 adds that of strongholds
// to it.
double getFinishNowGems(PriceRequest price, bool freeTaken) {
  const PlayerData& u = user();
  if (price.index == PRICE_BUILD_TIME) {
    double faster = price.tech == 0 ? 0 : u.propertyValue["BuildTime"].toNumber();
    if (price.tech == 2) faster += u.propertyValue["StrongholdBuildSpeed"].toNumber();
    price.time = secondsToPay(price.time, faster, freeTaken ? 0 : u.propertyValue["FreeTime"].toNumber());
  }
  return gemsAtOnce(price, ownedStock(), prices);
}

int64_t gemsFor(const PriceRequest& price, bool freeTaken) {
  return wholeGems(getFinishNowGems(price, freeTaken));
}

/// What a property of the lord adds to a speed.
static double faster(std::string_view key) {
  const bool isPercent = cfgStore().row(CfgType::LORD_INFO, key)["isPercent"].toInt() == 1;
  return isPercent ? user().propertyValue[key].toNumber() : 0;
}

// A bonus of 0.25 gives 1 / 1.25 = 0.8, so 100 seconds become 80. A property that LORD_INFO does
// not mark as a percentage gives 1.
double getPropertyFactor(std::string_view key) { return 1 / (1 + faster(key)); }

double getBuildTimeByWorkers(double n, const Value& row) {
  return secondsToBuild(row, n, faster("BuildTime"));
}

int64_t getOutputByWorkers(double n, const Value& row) { return outputOf(row, n); }

double getTechTime(const Value& techRow, const Value& buildingRow, double n) {
  return secondsToStudy(techRow, buildingRow, n, faster("TechTime"));
}

// A tower has its fixed `time1`, whatever the workers and the lord's properties. Otherwise the way
// goes from the tech's record to the building that studies it; if either is not there, an empty
// row is passed on.
double getTechTimeByWorkers(const Value& techRow, double n, std::string_view type) {
  if (type == BUILDING_TYPE_TOWER) return techRow["time1"].toNumber();
  auto tech = techState().techServerDatas[techRow["id"].toInt()];
  auto building = tech ? buildingState().building[tech->buildIndex] : nullptr;
  return getTechTime(techRow, building ? building->getDef() : Value(), n);
}

std::vector<RuneAptAttr> getRuneAptAttrs(int64_t runeLevel, const Value& aptitudeIds) {
  std::vector<RuneAptAttr> attrs;
  for (const Value& id : aptitudeIds.items()) {
    const Value& row = cfgStore().row(CfgType::RUNE_PROPERTY, id);
    // A bonus without a name is left out. Type 1 is a share: 0.125 becomes "12.50" with the unit
    // "%".
    const auto [name, value] = appendedBonus(row, double(runeLevel));
    const bool isShare = row["type"].toInt() == 1;
    if (!name.empty())
      attrs.push_back({id.toInt(), name, isShare ? fmt::format("{:.2f}", value * 100) : Value(value).toText(),
                       isShare ? "%" : ""});
  }
  return attrs;
}

std::vector<Value> getAltarBuildingRows() {
  std::vector<Value> rows;
  for (const Value& row : cfgStore()[CfgType::BUILDING].items())
    if (row["type"].text() == BUILDING_TYPE_ALTAR) rows.push_back(row);
  return rows;
}

// Indices count from 0: it is the second value of the second pair in `ext`.
Value getAltarExtLevel(int64_t buildingId) {
  return parsePairs(cfgStore().row(CfgType::BUILDING, buildingId)["ext"].text())[1][1];
}
