/*
 * Turns table rows and bonuses into prices, times, yields and chances, and keeps no state between
 * calls. priceOf() and priceToHeal() build a PriceRequest, operator* multiplies it, gemsAtOnce()
 * turns it into gems and wholeGems() rounds them up. What depends on workers goes through
 * lerpByWorkers().
 */
#include "tables/formulas.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <sstream>

#include "tables/gameConstants.h"

constexpr double rest = 1e-6;  // of fractions that should be whole

double gemsForOne(const Value& brackets, double amount) {
  if (amount <= 0) return 0;
  std::istringstream in(brackets.toText());
  double upTo = 0, price = 0;
  // Stops at the first bracket that holds the amount, and its price goes for the whole: with
  // "60:2,3600:1", 100 units cost 1 each, 100 gems in all. Beyond the last bracket the last price
  // stays.
  for (char mark; in >> upTo >> mark >> price && amount > upTo;) in >> mark;
  return price;
}

PriceRequest priceOf(const Value& row, double seconds, PriceKind kind) {
  return {.stock = stockOf(row), .time = seconds, .index = kind};
}

PriceRequest operator*(PriceRequest one, double count) {
  for (double& amount : one.stock) amount *= count;
  one.time *= count;
  return one;
}

double gemsAtOnce(const PriceRequest& price, const Stock& owned, const Value& (*prices)(int64_t kind)) {
  const auto gems = [&](int64_t kind, double amount) {
    // A surplus counts as nothing, so plenty of one resource never pays for the lack of another.
    return gemsForOne(prices(kind), amount) * std::max(0.0, amount);
  };
  double all = gems(price.index, price.time);
  for (size_t i = 0; i < owned.size(); i++) all += gems(resources[i].price, price.stock[i] - owned[i]);
  return all;
}

int64_t wholeGems(double gems) { return Value(std::ceil(gems - rest)).toInt(); }

// A factor in thousandths: 1 when nothing is spent, then falling towards 0.25.
double discountFor(double spent) {
  return std::round(1000 * (2 / std::pow(5 * spent + 18200, 0.1) + 0.25)) / 1000;
}

// 600 seconds with 0.5 faster and 300 free leave 100. The result is negative when the free time is
// longer; gemsAtOnce() then charges nothing for it.
double secondsToPay(double seconds, double faster, double free) {
  return seconds / (1 + std::min(faster, 0.98)) - free;
}

// From (10, 100) to (20, 60), 15 workers give 80 and 25 give 40. Equal bounds would divide by
// zero, so they give va.
double lerpByWorkers(double n, double a, double b, double va, double vb) {
  return a == b ? va : va - (va - vb) * (n - a) / (b - a);
}

/// The same with the bounds and values of rows.
static double lerp(double n, const Value& bounds, const char* a, const char* b, const Value& values,
                   const char* va, const char* vb) {
  return lerpByWorkers(n, bounds[a].toNumber(), bounds[b].toNumber(), values[va].toNumber(),
                       values[vb].toNumber());
}

double secondsToBuild(const Value& row, double workers, double faster) {
  return lerp(workers, row, "farmer", "maxfarmer", row, "time", "time2") / (1 + faster);
}

int64_t outputOf(const Value& row, double workers) {
  return Value(std::floor(1.2 * lerp(workers, row, "infarmer", "inmaxfarmer", row, "out1", "out2"))).toInt();
}

// The bounds for workers come from the building, the two times from the technology.
double secondsToStudy(const Value& tech, const Value& building, double workers, double faster) {
  return lerp(workers, building, "infarmer", "inmaxfarmer", tech, "time1", "time2") / (1 + faster);
}

double secondsOfAllianceStudy(const Value& tech, double shorter) {
  return std::ceil(tech["time"].toNumber() * (1 - shorter) - rest);
}

int64_t contributionFor(const Value& tech, double more) {
  return Value(std::floor(tech["getgongxian"].toNumber() * (1 + more) + rest)).toInt();
}

double secondsToTrain(const Value& soldier, const Value& building, double workers, double faster) {
  return lerp(workers, building, "infarmer", "inmaxfarmer", soldier, "traintime", "traintime2") /
         (1 + faster);
}

PriceRequest priceToHeal(const PriceRequest& training, double count, double part, double cheaper,
                         double faster) {
  // One soldier takes 1 second and ten take 19; without the check, none would take -1. The stock
  // is not multiplied by count, so `training` has to be the price of them all.
  PriceRequest price{.time = count > 0 ? (2 * count - 1) / (1 + faster) : 0, .index = PRICE_JOB_TIME};
  for (size_t i = 0; i < price.stock.size(); i++)
    price.stock[i] = std::floor(training.stock[i] / part / (1 + cheaper) + rest);
  return price;
}

double gemsToRevive(const Value& soldier, double count) {
  return std::ceil(soldier["fuhuocost"].toNumber() * count - rest);
}

std::pair<std::string, double> appendedBonus(const Value& row, double level) {
  enum { fraction = 1, whole };
  constexpr double highest = 30;
  const int64_t type = row["type"].toInt();
  std::istringstream in(row["property"].toText());  // "AtkBigType1Plus:0.01|0.05"
  std::string name;
  double least = 0, most = 0;
  char mark = 0;
  if (type < fraction || type > whole || !std::getline(in, name, ':') || !(in >> least)) return {};
  // A single number holds for all levels; a failed read may have overwritten `most`, so it is set
  // again.
  if (!(in >> mark >> most)) most = least;
  // Level 1 gives `least` and level 30 `most`: "0.01|0.05" comes to about 0.029 at level 15.
  const double value = least + (level - 1) * (most - least) / (highest - 1);
  return {name, type == whole ? std::floor(value) : value};
}

// 10 tiles at speed 50 without a bonus: 2400 / 250 = 9.6, so 9 seconds.
double secondsToMarch(double tiles, double slowest, double faster) {
  return std::floor(tiles * 240 / (slowest * 5 * (1 + faster)));
}

int64_t staminaOfBoss(const Value& boss) {
  constexpr std::pair<int64_t, int64_t> byLooks[] = {
      {83, STAMINA_FOR_BOSS}, {84, STAMINA_FOR_DRAGON}, {86, STAMINA_FOR_TYRANT}};
  for (const auto& [icon, row] : byLooks)
    if (boss["icon"].toInt() == icon) return row;
  return 0;
}

// The reach is a square, not a circle: a city 13 tiles off on both axes still counts.
bool isHelpedFrom(Tile fort, Tile city) {
  constexpr int64_t reach = 13;
  return std::abs(fort.x - city.x) <= reach && std::abs(fort.y - city.y) <= reach;
}

// Rounds down twice: 0.5 each for 7 seconds is 3.5, then 3, then 1 gem.
int64_t gemsToReturn(double each, int64_t seconds) { return int64_t(std::floor(each * double(seconds))) / 3; }

double extraRewardChance(const Value& voyage, int64_t shipType, double power) {
  const bool isFavoured = shipType == voyage["type"].toInt();
  const double base =
      voyage["probability"].toNumber() + (isFavoured ? voyage["extprobability"].toNumber() : 0);
  const double expected = voyage["fight"].toNumber();
  const double strength = expected > 0 ? std::max(0.0, power / expected) : 1;
  // The table counts in hundredths of a percent: 2000 gives 20, and half the expected power adds
  // 25, so 45.
  return std::min(100.0, base / 100 + 50 * strength);
}

double strengthOf(const Value& army, const Value& (*soldier)(int64_t id)) {
  double sum = 0;
  for (const Value& kind : army.items())
    sum += kind[1].toNumber() * soldier(kind[0].toInt())["fight"].toNumber();
  return sum;
}
