/*
 * Replaces the content of a row with star pictures, up to a fixed limit. Hero stars are drawn as
 * pairs of halves, and a count of zero or less leaves the row empty.
 */
#include "common/blocks/Stars.h"

#include "engine/ui/Image.h"

void showStars(Node& row, int64_t count, double size) {
  constexpr int64_t most = 20;  // more would reach beyond any row
  row.removeChildren();
  for (int64_t i = 0; i < std::min(count, most); i++) row.make<Image>("ui_ty_star.png").setSize({size, size});
}

void showHeroStars(Node& row, int64_t count, double size) {
  constexpr int64_t most = 4;
  showHalfStars(row, 2 * std::min(count, most), true, size);
}

void showHalfStars(Node& row, int64_t halves, bool lit, double size) {
  constexpr int64_t most = 20;
  row.removeChildren();
  // Each picture uses up two halves, and a single one left over becomes a half star: 5 gives two
  // whole stars and a half.
  for (halves = std::min(halves, most); halves > 0; halves -= 2)
    row.make<Image>(halves > 1 ? (lit ? "yaosai_15.png" : "yaosai_17.png")
                               : (lit ? "yaosai_16.png" : "yaosai_18.png"))
        .setSize({size, size});
}
