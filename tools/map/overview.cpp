/*
 * Turns a square grid of tiles into a diamond-shaped picture and saves it. paintOverview first
 * asks the callback once for each tile and keeps the answers, then walks over the pixels, maps
 * each one back to the grid and averages nine samples painted by colourOf. Pixels outside the
 * diamond are skipped. The callback is not needed after the first pass, and the caller gets the
 * result of save.
 */
#include "map/overview.h"

#include "town.h"

namespace {

constexpr int width = 1440, height = width / 2, edge = 10;  // pixels; the border is drawn on the edge

Vec colourOf(Overview kind) {
  switch (kind) {
    case Overview::water:
      return rgb(0x74b4c8);
    case Overview::deep:
      return rgb(0x4d8fb0);
    case Overview::grass:
      return rgb(0x98b560);
    case Overview::wood:
      return rgb(0x668c45);
    case Overview::sand:
      return rgb(0xe2cd98);
    case Overview::snow:
      return rgb(0xe9eef2);
    case Overview::scree:
      return rgb(0xa79c80);
    case Overview::mountain:
      return rgb(0x7d7263);
    case Overview::road:
      return rgb(0xd9c08c);
  }
  return {};
}

}  // namespace

bool paintOverview(int size, const std::function<Overview(int, int)>& at, const std::filesystem::path& file) {
  std::vector<Overview> tiles(size_t(size) * size_t(size));
  for (int y = 0; y < size; y++)
    for (int x = 0; x < size; x++) tiles[size_t(y) * size_t(size) + size_t(x)] = at(x, y);
  const auto tile = [&](int x, int y) {
    // The mountain test asks for the neighbour at x - 1, which is -1 along the border.
    x = std::clamp(x, 0, size - 1), y = std::clamp(y, 0, size - 1);
    return tiles[size_t(y) * size_t(size) + size_t(x)];
  };

  Drawn drawn{.width = width, .height = height, .pixels = {}};
  drawn.pixels.resize(size_t(width) * height);
  const float perTile = float(size) / float(height);
  for (int row = 0; row < height; row++)
    for (int column = 0; column < width; column++) {
      auto& pixel = drawn.pixels[size_t(row) * width + size_t(column)];
      const float across = float(column - width / 2) / 2, down = float(row);
      // Row 0, column 720 is the corner (0, 0); row 360, column 0 gives u = 0 and v = size, the
      // left corner.
      const float u = (down + across) * perTile, v = (down - across) * perTile;  // tiles
      const float inside = std::min({u, v, float(size) - u, float(size) - v}) / perTile;
      if (inside < 0) continue;
      Vec colour;
      int shade = 0;
      constexpr int samples = 3;
      for (int i = 0; i < samples; i++)
        for (int j = 0; j < samples; j++) {
          const int x = int(u + (float(i) - 1) * perTile * .35f),
                    y = int(v + (float(j) - 1) * perTile * .35f);
          const Overview kind = tile(x, y);
          colour = colour + colourOf(kind) * (1.f / (samples * samples));
          // The sun stands to the upper left: mountains are dark behind their tops.
          if (kind == Overview::mountain) shade += tile(x - 1, y - 1) == kind ? -1 : 2;
        }
      // Nine mountain samples with mountain behind them sum to -9 and darken to .838; nine without
      // reach 18 and brighten to 1.324.
      colour = colour * (1 + .018f * float(shade));
      const float rim = step(0, edge, inside);
      colour = mix(rgb(0x2e4a5c), colour, .25f + .75f * rim);
      const auto part = [](float value) { return uint8_t(std::clamp(value * 255, 0.f, 255.f)); };
      // Opacity rises over the outermost two pixels, which softens the slanting edge.
      pixel = {part(colour.x), part(colour.y), part(colour.z), part(std::min(inside / 2, 1.f))};
    }
  return save(drawn, file);
}
