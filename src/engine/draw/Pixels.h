// A small picture in memory, on its way to the screen.
#pragma once

#include <cstdint>
#include <vector>

struct SDL_Surface;

/// Rows from the top; red, green, blue, alpha as bytes, the colours already multiplied by alpha.
struct Pixels {
  int width = 0, height = 0;
  std::vector<uint32_t> data;

  Pixels() = default;
  Pixels(int width, int height) : width(width), height(height), data(size_t(width) * height) {}
  /// Takes the surface over; nothing gives an empty picture.
  explicit Pixels(SDL_Surface* surface);

  bool empty() const { return data.empty(); }
  uint32_t& at(int x, int y) { return data[size_t(y) * width + x]; }
  uint32_t at(int x, int y) const { return data[size_t(y) * width + x]; }

  Pixels part(int x, int y, int width, int height) const;
  /// Every new pixel is the average of the area that it covers.
  Pixels resized(int width, int height) const;
};
