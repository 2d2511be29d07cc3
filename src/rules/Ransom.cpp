/*
 * Works out what a ransom still lacks in points and caps each gift by it.
 */
#include "rules/Ransom.h"

#include <algorithm>

int64_t Ransom::chosen() const {
  int64_t points = 0;
  for (const Resource& one : resources) points += one.given * one.points;
  return points;
}

void Ransom::give(size_t resource, int64_t amount) {
  Resource& one = resources[resource];
  // Zeroed first, so that chosen() counts the other resources alone.
  one.given = 0;
  const int64_t missing = std::max<int64_t>(price - paid - chosen(), 0);
  // Rounded up: 250 points missing at 100 a unit need 3.
  const int64_t needed = (missing + one.points - 1) / one.points;
  one.given = std::clamp<int64_t>(amount, 0, std::min(one.owned, needed));
}
