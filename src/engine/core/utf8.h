// UTF-8 taken apart character by character.
#pragma once

#include <cstddef>
#include <string_view>

/// The character at `position`, which moves behind it; broken bytes read as U+FFFD, one at a time.
inline char32_t nextCharacter(std::string_view text, size_t& position) {
  auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
  const unsigned first = byte(position++);
  if (first < 0x80) return first;
  const int more = first >= 0xF0 && first < 0xF5 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
  if (more == 0 || first >= 0xF5) return 0xFFFD;
  char32_t code = first & (0x3F >> more);
  for (int i = 0; i < more; ++i) {
    if ((byte(position + i) & 0xC0) != 0x80) return 0xFFFD;
    code = code << 6 | (byte(position + i) & 0x3F);
  }
  constexpr char32_t least[] = {0, 0x80, 0x800, 0x10000};
  if (code < least[more] || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000)) return 0xFFFD;
  position += more;
  return code;
}
