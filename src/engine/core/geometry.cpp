/*
 * Reads a colour from text: "#8a7444" gives 138, 116 and 68, opaque.
 */
#include "engine/core/geometry.h"

#include <charconv>

Color Color::hex(std::string_view digits) {
  if (digits.starts_with('#')) digits.remove_prefix(1);
  uint32_t rgb = 0;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), rgb, 16);
  // The end is compared because from_chars stops quietly at the first bad digit, as in "12345g".
  if (digits.size() != 6 || error != std::errc() || end != digits.data() + digits.size()) return {};
  return {uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb)};
}
