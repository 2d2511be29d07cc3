#include "engine/draw/Pixels.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <array>
#include <cmath>

Pixels::Pixels(SDL_Surface* surface) {
  if (!surface) return;
  SDL_Surface* rgba = SDL_ConvertSurfaceFormat(surface, SDL_PIXELFORMAT_RGBA32, 0);
  SDL_FreeSurface(surface);
  if (!rgba) return;
  *this = Pixels(rgba->w, rgba->h);
  for (int y = 0; y < height; ++y) {
    const uint8_t* from = static_cast<const uint8_t*>(rgba->pixels) + size_t(y) * rgba->pitch;
    auto* to = reinterpret_cast<uint8_t*>(&at(0, y));
    for (int x = 0; x < width; ++x, from += 4, to += 4) {
      const int alpha = from[3];
      for (int i = 0; i < 3; ++i) to[i] = uint8_t((from[i] * alpha + 127) / 255);
      to[3] = uint8_t(alpha);
    }
  }
  SDL_FreeSurface(rgba);
}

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
    const int first = int(begin), last = std::min(from.width, int(std::ceil(end - 1e-6)));
    for (int y = 0; y < from.height; ++y) {
      std::array<double, 4> sum{0.5, 0.5, 0.5, 0.5};
      for (int k = first; k < last; ++k) {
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
  return squeezed(squeezed(*this, newWidth), newHeight);
}
