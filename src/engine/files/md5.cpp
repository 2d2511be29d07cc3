#include "engine/files/md5.h"

#include <fmt/format.h>

#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <utility>

// RFC 1321. Words are little-endian, as on every machine that the game runs on.
static_assert(std::endian::native == std::endian::little);

using State = std::array<uint32_t, 4>;

static void mix(State& state, const char* block) {
  static const auto sines = [] {
    std::array<uint32_t, 64> table;
    for (int i = 0; i < 64; ++i) table[size_t(i)] = uint32_t(std::abs(std::sin(i + 1.0)) * 4294967296.0);
    return table;
  }();
  constexpr int kTurns[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

  uint32_t words[16];
  std::memcpy(words, block, sizeof words);
  auto [a, b, c, d] = state;
  for (unsigned i = 0; i < 64; ++i) {
    uint32_t f = 0;
    unsigned word = 0;
    switch (i / 16) {
      case 0:
        f = (b & c) | (~b & d), word = i;
        break;
      case 1:
        f = (d & b) | (~d & c), word = 5 * i + 1;
        break;
      case 2:
        f = b ^ c ^ d, word = 3 * i + 5;
        break;
      case 3:
        f = c ^ (b | ~d), word = 7 * i;
        break;
    }
    const uint32_t turned = std::rotl(a + f + sines[i] + words[word % 16], kTurns[i / 16][i % 4]);
    a = std::exchange(d, std::exchange(c, std::exchange(b, b + turned)));
  }
  state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d};
}

std::string fileMd5(const std::filesystem::path& file) {
  std::ifstream in(file, std::ios::binary);
  State state{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
  std::array<char, 1 << 16> part;
  uint64_t length = 0;
  size_t size = 0;
  do {
    in.read(part.data(), part.size() - 64);
    size = size_t(in.gcount());
    length += size;
    if (in.eof()) {  // a one bit, zeros, and the length in bits fill the last block
      const size_t end = (size + 8) / 64 * 64 + 64;
      std::memset(part.data() + size, 0, end - size);
      part[size] = char(0x80);
      const uint64_t bits = length * 8;
      std::memcpy(part.data() + end - 8, &bits, 8);
      size = end;
    }
    for (size_t at = 0; at < size; at += 64) mix(state, part.data() + at);
  } while (in);
  if (!in.eof()) return "";
  std::string text;
  for (const uint8_t byte : std::bit_cast<std::array<uint8_t, 16>>(state))
    text += fmt::format("{:02x}", byte);
  return text;
}
