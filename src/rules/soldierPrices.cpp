/*
 * Works out how many soldiers the player's stock can pay for; the scarcest resource decides.
 */
#include "rules/soldierPrices.h"

#include <algorithm>
#include <cmath>
#include <limits>

double maxAffordable(const PriceRequest& one) {
  // Infinity is also the result when no price is positive, so callers must cap it themselves.
  double count = std::numeric_limits<double>::infinity();
  for (const TroopResource& resource : troopResources)
    if (const double price = one.*resource.price; price > 0)
      count = std::min(count, std::floor(double(user().*resource.owned) / price));
  return std::max(count, 1.0);
}
