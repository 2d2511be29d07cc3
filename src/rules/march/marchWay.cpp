/*
 * Turns a march record into a list of tiles and its countdown into a share of the way, which
 * alongWay() maps to a point and a leg.
 */
#include "rules/march/marchWay.h"
#include "model/mapGeometry.h"

#include <algorithm>

#include "model/records/map.h"

std::vector<Tile> wayOf(const worldTroopData& march) {
  std::vector<Tile> way{march.m_OriPoint};
  for (const Value& turn : march.m_Paths.items()) way.push_back(me::tileOf(turn));
  way.push_back(march.m_TagPoint);
  return way;
}

bool isSameWay(const worldTroopData& a, const worldTroopData& b) {
  constexpr int64_t late = 2'000;  // milliseconds that a message may take
  return a.m_Status == b.m_Status && a.m_OriPoint == b.m_OriPoint && a.m_TagPoint == b.m_TagPoint &&
         a.time == b.time && std::abs(a.countdown.left() - b.countdown.left()) < late;
}

double progressOf(const worldTroopData& march) {
  if (march.time <= 0) return 1;
  // The countdown is in milliseconds, the time in seconds: 15'000 left of 60 gives 0.75.
  return std::clamp(1 - double(march.countdown.left()) / 1000 / march.time, 0.0, 1.0);
}

WayPoint alongWay(std::span<const Vec2> way, double part) {
  const auto length = [&](size_t leg) { return (way[leg + 1] - way[leg]).length(); };
  double left = 0;
  for (size_t leg = 0; leg + 1 < way.size(); leg++) left += length(leg) * part;
  for (size_t leg = 0; leg + 1 < way.size(); leg++) {
    const double here = length(leg);
    // Legs of 3 and 1 with part 0.5 leave 2 to go, so the point lies two thirds along leg 0. For
    // parts from 0 on, a leg without length fails this test and is never divided by.
    if (left < here) return {way[leg] + (way[leg + 1] - way[leg]) * (left / here), leg};
    left -= here;
  }
  return {way.empty() ? Vec2() : way.back(), way.size() < 2 ? 0 : way.size() - 2};
}
