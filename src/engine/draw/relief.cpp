/*
 * Shades a flat drawing as if its light areas bulged between dark outlines. giveRelief turns
 * brightness into a field of heights, blurs it at three widths and reads the slopes of the results
 * as light or shadow, which it mixes into the pixels in place. The heights are complete before the
 * first pixel changes, so the shading doesn't feed on itself.
 */
#include "engine/draw/relief.h"

#include <algorithm>

namespace {

using Field = std::vector<float>;

/// The average over 2 * radius + 1 values in a line, for all lines, and the result lies on its side.
void blurLines(const Field& from, Field& to, int width, int height, int radius) {
  const float part = 1.f / float(2 * radius + 1);
  for (int y = 0; y < height; y++) {
    const float* row = &from[size_t(y) * width];
    // Beyond its edges the picture goes on as it ends.
    const auto at = [&](int x) { return row[std::clamp(x, 0, width - 1)]; };
    float sum = 0;
    // Starts one step left of the first window, so that from x = 0 on the loop only adds the value
    // that enters and drops the one that leaves, whatever the radius.
    for (int x = -radius - 1; x < radius; x++) sum += at(x);
    for (int x = 0; x < width; x++) {
      sum += at(x + radius) - at(x - radius - 1);
      to[size_t(x) * height + y] = sum * part;
    }
  }
}

// Each pass lays the picture on its side, so the second one takes width and height swapped, blurs
// the columns and turns it back.
Field blurred(const Field& field, int width, int height, int radius) {
  Field across(field.size()), result(field);
  for (int i = 0; i < 2; i++) {
    blurLines(result, across, width, height, radius);
    blurLines(across, result, height, width, radius);
  }
  return result;
}

}  // namespace

void giveRelief(Pixels& pixels) {
  const int width = pixels.width, height = pixels.height, size = std::min(width, height);
  if (size < 24) return;
  // Outlines and what is empty are valleys.
  Field face(pixels.data.size());
  for (size_t i = 0; i < face.size(); i++) {
    const uint32_t p = pixels.data[i];
    const float light = float((p & 255) * 3 + (p >> 8 & 255) * 5 + (p >> 16 & 255) * 2) / 2550;
    const float k = std::clamp((light - .12f) / .22f, 0.f, 1.f);
    // A soft step from 0 at a lightness of .12 to 1 at .34; halfway, at .23, k and the face are
    // both .5.
    face[i] = k * k * (3 - 2 * k);
  }
  const float strength = std::clamp(float(size) / 90, .35f, 1.f);  // small signs would only get dirty
  const int fine = std::max(1, size / 70), wide = std::max(2, size / 22), whole = std::max(3, size / 9);
  const Field near = blurred(face, width, height, fine), far = blurred(face, width, height, wide),
              all = blurred(face, width, height, whole);
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++) {
      const size_t i = size_t(y) * width + x;
      uint32_t& p = pixels.data[i];
      const uint32_t alpha = p >> 24;
      constexpr uint32_t translucent = 204;  // light, shadow and mist have no face
      if (alpha <= translucent) continue;
      // Fades in above the limit: alpha 230 gets 26 / 51, about half of the strength.
      const float solid = strength * float(alpha - translucent) / (255 - translucent);
      const auto slope = [&](const Field& f) {
        return (f[i + (x + 1 < width)] - f[i - (x > 0)]) * .55f +
               (f[i + (y + 1 < height ? width : 0)] - f[i - (y > 0 ? width : 0)]) * .85f;
      };
      // A wider blur flattens the slopes, so each is multiplied by its radius to count again.
      float lit =
          slope(near) * float(fine) * .35f + slope(far) * float(wide) * .8f + slope(all) * float(whole) * .9f;
      lit = std::clamp(lit, -1.f, 1.f) * solid;
      const float hollow = (1 - far[i]) * .08f * face[i] * solid;
      const float dark = std::max(0.f, -lit) * .55f + hollow, bright = std::max(0.f, lit) * face[i];
      const auto channel = [&](int shift, float warm, float cool) {
        float c = float(p >> shift & 255);
        c *= 1 - dark * cool;
        c += (c * .75f + float(alpha) * .2f * warm) * bright * (1.15f - c / float(alpha));
        // No channel may exceed alpha, as the colours are premultiplied.
        return uint32_t(std::clamp(c, 0.f, float(alpha))) << shift;
      };
      p = alpha << 24 | channel(0, 1.f, 1.f) | channel(8, .96f, 1.f) | channel(16, .84f, .82f);
    }
}
