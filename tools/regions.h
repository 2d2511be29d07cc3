// The six regions where line battles are fought, with fifteen stages each: the tables say which ones are
// neighbours, and the map is painted from the same.
#pragma once

#include <array>
#include <set>
#include <utility>

#include "solids.h"

namespace regions {

constexpr int count = 6, stages = 15;
/// Points of the map.
constexpr int width = 1000, height = 470, margin = 60;  // the coast may reach beyond it

struct Point {
  float x, y;  // y down
};

class Region {
 public:
  explicit Region(int number) : salt_(number * 100) {
    // Five columns of three, each stage somewhere in its cell.
    for (int i = 0; i < stages; i++) {
      const float column = float(i / 3), row = float(i % 3);
      places_[size_t(i)] = {
          width * (.13f + .185f * column + .07f * (chance(i, 1, salt_) - .5f)),
          height * (.22f + .28f * row + .1f * (chance(i, 2, salt_) - .5f) + (i / 3 % 2 == 0 ? -.03f : .03f))};
    }
  }

  /// Of its flag.
  Point place(int stage) const { return places_[size_t(stage)]; }
  /// Whose land it is there; -1: water.
  int stageAt(float x, float y) const {
    // Borders and coasts wind.
    const float u = x + 46 * (noise(x / 60, y / 60, salt_ + 1) - .5f) +
                    16 * (noise(x / 17, y / 17, salt_ + 2) - .5f),
                v = y + 46 * (noise(x / 60, y / 60, salt_ + 3) - .5f) +
                    16 * (noise(x / 17, y / 17, salt_ + 4) - .5f);
    int nearest = 0;
    float best = 1e9f;
    for (int i = 0; i < stages; i++) {
      const float away = std::hypot(u - places_[size_t(i)].x, 1.15f * (v - places_[size_t(i)].y));
      if (away < best) best = away, nearest = i;
    }
    return best < 88 + 34 * noise(x / 90, y / 90, salt_ + 5) ? nearest : -1;
  }

  /// Those that share a border, and by boat those beside each other: every stage can be reached.
  std::set<std::pair<int, int>> neighbours() const {
    constexpr int step = 4, enough = 5;
    std::array<std::array<int, stages>, stages> borders{};
    for (int y = 0; y + step < height; y += step)
      for (int x = 0; x + step < width; x += step) {
        const int here = stageAt(float(x), float(y));
        for (const int beside : {stageAt(float(x + step), float(y)), stageAt(float(x), float(y + step))})
          if (here >= 0 && beside >= 0 && here != beside) borders[size_t(here)][size_t(beside)]++;
      }
    std::set<std::pair<int, int>> all;
    for (int a = 0; a < stages; a++)
      for (int b = 0; b < stages; b++)
        if (borders[size_t(a)][size_t(b)] + borders[size_t(b)][size_t(a)] >= enough || std::abs(a - b) == 3 ||
            (std::abs(a - b) == 1 && a / 3 == b / 3))
          all.insert({a, b});
    return all;
  }

 private:
  int salt_;
  std::array<Point, stages> places_;
};

}  // namespace regions
