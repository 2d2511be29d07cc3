/*
 * Brings pictures from SDL into one format, cuts parts out of them and resizes them. The
 * constructor multiplies colours by alpha, and the averaging in squeezed() relies on that:
 * transparent pixels add no colour of their own.
 */
#include "engine/draw/Pixels.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

Pixels::Pixels(SDL_Surface* surface) {
  if (!surface) return;
  if (surface->format->format != SDL_PIXELFORMAT_RGBA32) {
    SDL_Surface* rgba = SDL_ConvertSurfaceFormat(surface, SDL_PIXELFORMAT_RGBA32, 0);
    // Frees the old surface whether or not the conversion worked.
    SDL_FreeSurface(std::exchange(surface, rgba));
    if (!surface) return;
  }
  width = surface->w, height = surface->h;
  data.reserve(size_t(width) * height);
  for (int y = 0; y < height; ++y) {
    // Rows in a surface may be padded, so each is found by the pitch.
    const auto* bytes = static_cast<const uint8_t*>(surface->pixels) + size_t(y) * surface->pitch;
    const auto* row = reinterpret_cast<const uint32_t*>(bytes);
    data.insert(data.end(), row, row + width);
  }
  SDL_FreeSurface(surface);
  for (uint32_t& pixel : data) {
    const uint32_t alpha = pixel >> 24;
    // Adding 127 rounds to nearest: 200 at alpha 128 becomes 100. At alpha 0 the whole pixel
    // becomes 0.
    const auto times = [&](int shift) { return ((pixel >> shift & 255) * alpha + 127) / 255 << shift; };
    if (alpha < 255) pixel = alpha << 24 | times(16) | times(8) | times(0);
  }
}

// The part must lie wholly inside the picture; this isn't checked.
Pixels Pixels::part(int x, int y, int partWidth, int partHeight) const {
  Pixels result(partWidth, partHeight);
  for (int row = 0; row < partHeight; ++row)
    std::copy_n(&data[size_t(y + row) * width + x], partWidth, &result.at(0, row));
  return result;
}

namespace {

/// Averages every row down (or up) to a new width, and turns the picture on its side: twice gives both
/// directions.
Pixels squeezed(const Pixels& from, int newWidth) {
  Pixels to(from.height, newWidth);
  const double ratio = double(from.width) / newWidth;
  for (int x = 0; x < newWidth; ++x) {
    const double begin = x * ratio, end = begin + ratio;
    // The small amount taken off keeps rounding errors from adding a column that has no share.
    const int first = int(begin), last = std::min(from.width, int(std::ceil(end - 1e-6)));
    for (int y = 0; y < from.height; ++y) {
      // Starting at a half makes the later cut to whole numbers round.
      std::array<double, 4> sum{0.5, 0.5, 0.5, 0.5};
      for (int k = first; k < last; ++k) {
        // The share of column k: from 3 columns to 2, the first new one takes 2/3 of column 0 and
        // 1/3 of column 1.
        const double part = (std::min<double>(end, k + 1) - std::max<double>(begin, k)) / ratio;
        for (int c = 0; c < 4; ++c) sum[c] += part * (from.at(k, y) >> (8 * c) & 255);
      }
      uint32_t pixel = 0;
      for (int c = 0; c < 4; ++c) pixel |= uint32_t(std::min(sum[c], 255.0)) << (8 * c);
      to.at(y, x) = pixel;
    }
  }
  return to;
}

}  // namespace

Pixels Pixels::resized(int newWidth, int newHeight) const {
  if (empty() || (newWidth == width && newHeight == height)) return *this;
  // 30 by 20 to 15 by 10 goes through a picture 20 wide and 15 high, which the second pass turns
  // upright again.
  return squeezed(squeezed(*this, newWidth), newHeight);
}
