#pragma once

#include <cstdint>

/// A tile of the world map.
struct Tile {
  int64_t x = 0, y = 0;
  bool operator==(const Tile&) const = default;
};
