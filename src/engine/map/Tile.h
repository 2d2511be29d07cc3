#pragma once

#include <cstdint>

/// A place on an isometric map: x grows to the lower right, y to the lower left, (0, 0) is at the top.
struct Tile {
  int64_t x = 0, y = 0;
  bool operator==(const Tile&) const = default;
};
