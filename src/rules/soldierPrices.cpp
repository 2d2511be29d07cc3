#include "rules/soldierPrices.h"

#include <algorithm>
#include <cmath>
#include <limits>

PriceRequest priceOfSoldier(const Value& row, double seconds) {
  PriceRequest one{.time = seconds, .index = PRICE_JOB_TIME};
  for (const TroopResource& resource : troopResources) one.*resource.price = row[resource.kind].toNumber();
  return one;
}

PriceRequest operator*(PriceRequest one, double count) {
  for (const TroopResource& resource : troopResources) one.*resource.price *= count;
  one.time *= count;
  return one;
}

double maxAffordable(const PriceRequest& one) {
  double count = std::numeric_limits<double>::infinity();
  for (const TroopResource& resource : troopResources)
    if (const double price = one.*resource.price; price > 0)
      count = std::min(count, std::floor(double(user().*resource.owned) / price));
  return std::max(count, 1.0);
}

int64_t gemsFor(const PriceRequest& price) {
  constexpr double rest = 1e-6;  // of fractions that should be whole
  return Value(std::ceil(getFinishNowGems(price) - rest)).toInt();
}
