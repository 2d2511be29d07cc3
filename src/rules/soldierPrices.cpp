#include "rules/soldierPrices.h"

#include <algorithm>
#include <cmath>
#include <limits>

PriceRequest priceOfSoldier(const Value& row, double seconds) {
  return {.stock = stockOf(row), .time = seconds, .index = PRICE_JOB_TIME};
}

PriceRequest operator*(PriceRequest one, double count) {
  for (double& price : one.stock) price *= count;
  one.time *= count;
  return one;
}

double maxAffordable(const PriceRequest& one) {
  double count = std::numeric_limits<double>::infinity();
  const Stock owned = ownedStock();
  for (size_t i = 0; i < owned.size(); i++)
    if (one.stock[i] > 0) count = std::min(count, std::floor(owned[i] / one.stock[i]));
  return std::max(count, 1.0);
}

int64_t gemsFor(const PriceRequest& price) {
  constexpr double rest = 1e-6;  // of fractions that should be whole
  return Value(std::ceil(getFinishNowGems(price) - rest)).toInt();
}
