#pragma once

#include <string_view>

/// How a piece of text looks in markup.
struct colorPreset {
  std::string_view hex = "ffffff";
  int size = 20;
};

namespace colorPresets {
inline constexpr colorPreset red{"ff2828"}, green{"21ff21"}, white{"ffffff"}, black{"000000"}, blue{"5cbcff"},
    yellow{"ffd34b"}, pink{"ff54ad"};
}
