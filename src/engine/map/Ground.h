#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/draw/Canvas.h"
#include "engine/map/Tile.h"

/// The land below a map's tiles. Each tile has a kind of ground; where kinds meet, one runs into the other
/// along a natural edge. Its pictures are patterns that repeat after some tiles to the right and down, and
/// show one more in either direction.
class Ground {
 public:
  struct Cover {
    PicturePtr picture;
    uint32_t kinds = 0;  // a bit for each kind that it lies on
    double reach = 0;    // how far beyond them, about in tiles
    Color color;
  };
  /// The kinds of a tile and those around it, row by row.
  using Around = std::array<uint8_t, 9>;

  /// Later ones lie on earlier ones.
  void add(Cover cover) { covers_.push_back(std::move(cover)); }
  size_t covers() const { return covers_.size(); }
  /// One cover of one tile, whose middle is at `at`.
  void draw(Canvas& canvas, size_t cover, Tile tile, const Around& around, Vec2 at, Size size) const;

 private:
  std::vector<Cover> covers_;
};
