#include "engine/map/Ground.h"

namespace {

/// From 0 to 1, the same for the same place.
double chance(int64_t x, int64_t y) {
  uint32_t h = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u;
  h = (h ^ h >> 13) * 1274126177u;
  return (h >> 8 & 0xffff) / 65535.0;
}

/// Changes slowly across the land, so that no two places of a pattern look the same.
double tone(double x, double y) {
  const double i = std::floor(x), j = std::floor(y);
  auto smooth = [](double k) { return k * k * (3 - 2 * k); };
  const auto left = int64_t(i), top = int64_t(j);
  const double u = smooth(x - i), v = smooth(y - j);
  return std::lerp(std::lerp(chance(left, top), chance(left + 1, top), u),
                   std::lerp(chance(left, top + 1), chance(left + 1, top + 1), u), v);
}

/// Plants differ in colour from place to place, other ground only in how bright it is.
Color toneAt(double x, double y, bool green) {
  const double wide = tone(x / 9.3, y / 9.3), near = tone(x / 2.7 + 50, y / 2.7);
  auto byte = [](double k) { return uint8_t(std::lround(255 * std::min(1.0, k))); };
  if (!green) return {byte(0.91 + 0.1 * wide), byte(0.92 + 0.09 * wide), byte(0.93 + 0.08 * near)};
  return {byte(0.80 + 0.24 * wide), byte(0.86 + 0.07 * wide + 0.09 * near), byte(0.84 + 0.12 * near)};
}

int64_t mod(int64_t value, int64_t by) { return (value % by + by) % by; }

}  // namespace

void Ground::draw(Canvas& canvas, size_t index, Tile tile, const Around& around, Vec2 at, Size size) const {
  const Cover& cover = covers_[index];
  std::array<double, 9> on;
  bool any = false, all = true;
  for (size_t i = 0; i < 9; i++) {
    on[i] = cover.kinds >> around[i] & 1;
    any = any || on[i] > 0, all = all && on[i] > 0;
  }
  if (!any) return;

  const double half = size.width / 2, step = size.height / 2;
  const Size whole = cover.picture->size;
  const auto across = std::max<int64_t>(1, std::lround(whole.width / size.width) - 1),
             down = std::max<int64_t>(1, std::lround(whole.height / size.height) - 1);
  const Vec2 middle{double(mod(tile.x - tile.y, 2 * across) + 1) * half,
                    whole.height - double(mod(tile.x + tile.y, 2 * down) + 1) * step};
  // x and y count tiles from the upper corner of this one.
  auto corner = [&](double x, double y, double share) {
    const Vec2 off{(x - y) * half, (1 - x - y) * step};
    const double reached = share > 0 ? std::min(1.0, share + cover.reach) : 0;
    return Canvas::Corner{
        at + off,
        {(middle.x + off.x) / whole.width, (middle.y + off.y) / whole.height},
        (toneAt(double(tile.x) + x, double(tile.y) + y, index == 0) * cover.color).withAlpha(reached)};
  };
  auto shared = [&](size_t a, size_t b, size_t c) { return (on[4] + on[a] + on[b] + on[c]) / 4; };
  const auto top = corner(0, 0, shared(0, 1, 3)), right = corner(1, 0, shared(1, 2, 5)),
             bottom = corner(1, 1, shared(5, 7, 8)), left = corner(0, 1, shared(3, 6, 7));
  if (all) return canvas.pictureBetween(*cover.picture, {top, right, bottom, left});
  const auto centre = corner(0.5, 0.5, on[4]);
  canvas.pictureBetween(*cover.picture, {centre, top, right, bottom});
  canvas.pictureBetween(*cover.picture, {centre, bottom, left, top});
}
