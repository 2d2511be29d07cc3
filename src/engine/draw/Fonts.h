// Text measured and placed, without a screen: sizes are right as soon as a text is set.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"

enum class HAlign { left, centre, right };

struct TextStyle {
  std::string font;  // a file or family name; empty or unknown: the game's own
  double size = 24;  // points
  bool bold = false;
  double wrapWidth = 0;  // 0: one line per line break
  double lineSpacing = 0;
  HAlign align = HAlign::left;
  double outline = 0;  // width in points
  Color outlineColor{20, 16, 12, 255};
  Vec2 shadow{};  // offset in points; (0, 0): none
  bool operator==(const TextStyle&) const = default;
};

/// A text cut into lines and glyphs. Origin at the lower left of its size.
struct TextLayout {
  struct Glyph {
    char32_t code = 0;
    int face = 0;      // which of the fonts has it (text, emoji)
    float x = 0, y = 0;  // pen position on the baseline
    uint32_t byte = 0;  // where it begins in the text, for cursors
  };
  TextStyle style;
  Size size;
  int lines = 0;
  std::vector<Glyph> glyphs;
};

class Fonts {
 public:
  Fonts();
  ~Fonts();

  TextLayout layout(std::string_view utf8, const TextStyle& style);

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
  friend class Canvas;
};
