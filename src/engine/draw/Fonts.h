// Text measured and placed, without a screen: sizes are right as soon as a text is set.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/draw/Pixels.h"

enum class HAlign { left, centre, right };

struct TextStyle {
  std::string font;  // "title" or a family name; empty or unknown: the game's own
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

/// A text cut into lines and glyphs. Origin at the lower left of its size. Outline and shadow reach beyond
/// the size.
struct TextLayout {
  struct Glyph {
    char32_t code = 0;   // also spaces and line breaks, so that every character has its place
    int face = 0;        // which of the fonts has it
    float x = 0, y = 0;  // pen position on the baseline
    uint32_t byte = 0;   // where it begins in the text, for cursors
    float advance = 0;   // to the next one
  };
  TextStyle style;
  Size size;  // as wide as the widest line; an empty text is one line high
  int lines = 0;
  std::vector<Glyph> glyphs;
};

bool isSpace(char32_t c);
/// Whether a line may end between the two characters.
bool mayBreakLine(char32_t before, char32_t next);

class Fonts {
 public:
  Fonts();
  ~Fonts();

  TextLayout layout(std::string_view utf8, const TextStyle& style);

  /// A glyph as a white picture (emoji in their colours), or its outline as a solid shape.
  struct GlyphPixels {
    Pixels pixels;          // empty for a space
    int left = 0, top = 0;  // of its upper left corner, seen from the pen
    bool isEmoji = false;
  };
  /// `size` and `outline` in pixels; 0 for the glyph itself.
  GlyphPixels glyph(int face, char32_t code, double size, double outline = 0);

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};
