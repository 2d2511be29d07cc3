/*
 * Finds a font for each character, measures and places text, and draws single glyphs as pictures.
 * layout() picks the style's face with faceNamed(), measures the characters with measure(), cuts
 * them into lines and then sets these on baselines counted upwards from the bottom. The face
 * number in each placed glyph is an index into the `faces` of this same Fonts object, and glyph()
 * expects it back. Faces are opened on first need and stay until the destructor. Their current
 * size is shared state, so code that measures or draws sets it first.
 */
#include "engine/draw/Fonts.h"

#include <SDL2/SDL_ttf.h>
#include <fmt/format.h>
#include <fontconfig/fontconfig.h>

#include <unordered_map>

#include "engine/core/report.h"
#include "engine/core/utf8.h"

namespace {

constexpr const char* ownFamily = "Noto Sans CJK SC";
constexpr const char* titleFamily = "Noto Serif CJK SC";  // as "title"
constexpr const char* emojiFamily = "Noto Color Emoji";

// In parts of the size. All fonts share one line box, in which capitals and Chinese characters look centred.
constexpr double lineHeight = 1.24, descent = 0.26;
// At size 100 an emoji moves the pen by 120, and its picture is 108 high: 90 above the baseline
// and 18 below.
constexpr double emojiAdvance = 1.2, emojiHeight = 1.08, emojiDescent = 0.18;

struct FontFile {
  std::string path;
  int index = 0;
  bool exact = false;  // it has the family's name
};

/// What fontconfig thinks is nearest; with a character, a font that has it.
FontFile findFont(const std::string& family, bool bold, char32_t code = 0) {
  FcPattern* wish = FcPatternCreate();
  FcPatternAddString(wish, FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
  FcPatternAddInteger(wish, FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
  if (code) {
    FcCharSet* characters = FcCharSetCreate();
    FcCharSetAddChar(characters, code);
    FcPatternAddCharSet(wish, FC_CHARSET, characters);
    // The pattern keeps its own reference to the set.
    FcCharSetDestroy(characters);
  }
  // Both substitutions must come before the match: they apply the user's configuration and fill in
  // what the wish leaves open.
  FcConfigSubstitute(nullptr, wish, FcMatchPattern);
  FcDefaultSubstitute(wish);
  FcResult result;
  FcPattern* match = FcFontMatch(nullptr, wish, &result);
  FcPatternDestroy(wish);
  FontFile found;
  if (!match) return found;
  FcChar8* text = nullptr;
  if (FcPatternGetString(match, FC_FILE, 0, &text) == FcResultMatch)
    found.path = reinterpret_cast<char*>(text);
  FcPatternGetInteger(match, FC_INDEX, 0, &found.index);
  // A font can carry several family names, for instance in different languages, and one equal name
  // is enough. The strings belong to `match`, so it is destroyed only after the last of them was
  // read.
  for (int i = 0; FcPatternGetString(match, FC_FAMILY, i, &text) == FcResultMatch; i++)
    found.exact |= FcStrCmpIgnoreCase(text, reinterpret_cast<const FcChar8*>(family.c_str())) == 0;
  FcPatternDestroy(match);
  return found;
}

// These get neither width nor picture. Glyphs are drawn one at a time, so joiners and variation
// selectors have nothing to act on. Line breaks and tabs fall into the first range.
bool isInvisible(char32_t c) {
  return c < ' ' || (c >= 0x7F && c < 0xA0) || (c >= 0x200B && c <= 0x200F) || (c >= 0x2028 && c <= 0x202E) ||
         (c >= 0x2060 && c <= 0x206F) || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF ||
         (c >= 0x1F3FB && c <= 0x1F3FF);  // skin tones
}
/// Chinese, Japanese and Korean writing breaks between any two characters.
bool isWide(char32_t c) { return (c >= 0x2E80 && c < 0xD7B0) || (c >= 0xF900 && c < 0xFB00) || c >= 0xFF00; }
// Characters that must not begin a line.
bool closes(char32_t c) {
  return std::u32string_view(U"、。，．：；？！）】》」』〕〉”’…—～％!%),.:;?]}").find(c) !=
         std::u32string_view::npos;
}
// Characters that must not be left behind at the end of a line.
bool opens(char32_t c) {
  return std::u32string_view(U"（【《「『〔〈“‘([{").find(c) != std::u32string_view::npos;
}

}  // namespace

bool isSpace(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000 || c == 0x200B; }

// In "a b" the break is refused before the space and allowed after it. So spaces stay at the end
// of the upper line, where layout() leaves them out of its width.
bool mayBreakLine(char32_t before, char32_t next) {
  if (isSpace(next)) return false;
  if (isSpace(before)) return true;
  return (isWide(before) || isWide(next)) && !closes(next) && !opens(before);
}

struct Fonts::Inside {
  struct Known {
    int face;
    float advance;  // in parts of the size
  };
  // The font is a bare pointer that is copied when `faces` grows, so a Face must not close it
  // itself; ~Fonts() does.
  struct Face {
    TTF_Font* font = nullptr;
    bool bold = false, emoji = false;
    double size = 0;  // pixels
    std::unordered_map<char32_t, Known> known{};
    std::unordered_map<uint32_t, float> kerning{};

    /// Sizes go by eighths of a pixel: the library only takes whole points, but any resolution.
    void setSize(double pixels) {
      // Nine points at this resolution are 9 * resolution / 72 = resolution / 8 pixels: for 24
      // pixels it is 192. The member `size` remembers this resolution, not the pixels, to skip
      // needless changes.
      const int resolution = std::max(8, int(std::lround(pixels * 8)));
      // Emoji keep the size they were opened with; glyph() scales their picture instead.
      if (emoji || size == resolution) return;
      size = resolution;
      TTF_SetFontSizeDPI(font, 9, resolution, resolution);
    }
    int advance(char32_t code) {
      int value = 0;
      TTF_GlyphMetrics32(font, code, nullptr, nullptr, nullptr, nullptr, &value);
      return value;
    }
  };
  std::vector<Face> faces;
  // Keys are family names as asked for, and also the paths of fonts that faceWith() opened for
  // single characters.
  std::map<std::pair<std::string, bool>, int> byName;
  int emoji = -1;

  // Advances are measured once at a size where rounding doesn't show, and serve every size.
  static constexpr double measured = 1000;

  int open(const FontFile& file, bool bold, bool emojis = false) {
    if (!TTF_WasInit()) TTF_Init();
    Face face{.font = TTF_OpenFontIndex(file.path.c_str(), 9, file.index), .bold = bold, .emoji = emojis};
    // A face that failed still takes its place in the list: its index stays valid, has() denies
    // every character, and the problem is reported once per attempt to open it.
    if (!face.font)
      reportProblem(fmt::format("Can't open the font \"{}\": {}", file.path, TTF_GetError()));
    else
      TTF_SetFontHinting(face.font, TTF_HINTING_LIGHT);
    faces.push_back(std::move(face));
    return int(faces.size()) - 1;
  }

  // An empty name stands for the game's own family, which accepts whatever fontconfig finds
  // nearest. Any other family must match exactly, or the name is bound to the own face of the same
  // weight.
  int faceNamed(const std::string& family, bool bold) {
    auto [place, isNew] = byName.try_emplace({family, bold}, -1);
    if (!isNew) return place->second;
    const bool own = family.empty();
    const std::string wanted = own ? ownFamily : family == "title" ? titleFamily : family;
    FontFile file = findFont(wanted, bold);
    if (own && !file.exact)
      reportProblem(fmt::format("The font \"{}\" is not installed; \"{}\" stands in", ownFamily, file.path));
    // The inner call may add an entry, but a std::map leaves `place` valid.
    return place->second = own || file.exact ? open(file, bold) : faceNamed("", bold);
  }

  int emojiFace() {
    if (emoji < 0) emoji = open(findFont(emojiFamily, false), false, true);
    return emoji;
  }

  bool has(int face, char32_t code) {
    return faces[face].font && TTF_GlyphIsProvided32(faces[face].font, code);
  }

  // Ordinary characters try the preferred face, then emoji, then whichever font fontconfig finds
  // for them. Pictographs ask the emoji face first, so that a text font's plain version doesn't
  // win. If nothing has the character, the preferred face is returned and draws its own sign for a
  // missing glyph.
  int faceWith(char32_t code, int preferred) {
    const bool pictograph = code >= 0x1F000;
    if (!pictograph && has(preferred, code)) return preferred;
    if (has(emojiFace(), code)) return emoji;
    if (has(preferred, code)) return preferred;
    const FontFile other = findFont(ownFamily, faces[preferred].bold, code);
    // Keyed by path, so further characters from the same file share one face.
    auto [place, isNew] = byName.try_emplace({other.path, faces[preferred].bold}, -1);
    if (isNew) place->second = open(other, faces[preferred].bold);
    return has(place->second, code) ? place->second : preferred;
  }

  // Results are kept with the preferred face, not with the one that has the glyph, since the
  // choice depends on where the search began.
  Known measure(char32_t code, int preferred) {
    auto [place, isNew] = faces[preferred].known.try_emplace(code, Known{preferred, 0});
    // The entry just made already holds the right answer for an invisible character: the preferred
    // face and no advance.
    if (!isNew || isInvisible(code)) return place->second;
    const int index = faceWith(code, preferred);
    Face& face = faces[index];
    Known known{index, 0};
    if (face.emoji) {
      known.advance = emojiAdvance;
    } else if (face.font) {
      face.setSize(measured);
      known.advance = float(face.advance(code) / measured);
    }
    return faces[preferred].known[code] = known;  // opening a face may have moved them all
  }

  /// The font's own pair table is only read when a whole text is measured, so the pair is measured between
  /// two bars.
  double kern(char32_t left, char32_t right, int index) {
    // Only pairs of Latin letters and signs are kerned. The limit also keeps both codes within 16
    // bits, as the key and the array below need.
    if (left <= ' ' || right <= ' ' || left >= 0x250 || right >= 0x250 || !faces[index].font) return 0;
    Face& face = faces[index];
    auto [place, isNew] = face.kerning.try_emplace(left << 16 | right, 0.f);
    if (!isNew) return place->second;
    face.setSize(measured);
    const uint16_t pair[] = {'|', uint16_t(left), uint16_t(right), '|', 0};
    int width = 0;
    TTF_SizeUNICODE(face.font, pair, &width, nullptr);
    // What the text is wider or narrower than its four advances is the kerning: 1710 against 1780
    // gives -70, or -0.07 of the size.
    const int alone = 2 * face.advance('|') + face.advance(left) + face.advance(right);
    return place->second = float((width - alone) / measured);
  }
};

Fonts::Fonts() : inside_(std::make_unique<Inside>()) {}

Fonts::~Fonts() {
  for (auto& face : inside_->faces) TTF_CloseFont(face.font);
}

// Runs in three passes: measure all characters, cut the lines with x counted from each line's
// beginning, then shift every line to its alignment and baseline. Kerning is left out at a line's
// beginning and between different faces.
TextLayout Fonts::layout(std::string_view text, const TextStyle& style) {
  TextLayout result{.style = style};
  auto& glyphs = result.glyphs;
  glyphs.reserve(text.size());
  const int face = inside_->faceNamed(style.font, style.bold);
  for (size_t at = 0; at < text.size();) {
    const auto byte = uint32_t(at);
    const char32_t code = nextCharacter(text, at);
    const auto known = inside_->measure(code, face);
    glyphs.push_back({code, known.face, 0, 0, byte, float(known.advance * style.size)});
  }

  struct Line {
    size_t begin, end;
    double width;  // without the spaces at its end
  };
  std::vector<Line> lines;
  // breakAt isn't reset with a new line; it counts only while it lies behind `begin`.
  size_t begin = 0, breakAt = 0;  // breakAt: where the line may be cut, if behind its beginning
  double x = 0, width = 0, widthAtBreak = 0;
  auto endLine = [&](size_t end, double lineWidth) {
    lines.push_back({begin, end, lineWidth});
    result.size.width = std::max(result.size.width, lineWidth);
    begin = end;
    x = width = 0;
  };
  for (size_t i = 0; i < glyphs.size(); i++) {
    auto& glyph = glyphs[i];
    if (i > begin) {
      const auto& before = glyphs[i - 1];
      if (before.face == glyph.face) x += inside_->kern(before.code, glyph.code, glyph.face) * style.size;
      if (mayBreakLine(before.code, glyph.code)) breakAt = i, widthAtBreak = width;
    }
    // Spaces may run over the edge without a break. As i > begin, a line takes at least one glyph
    // however narrow the wrap width is, so the loop moves on. The 0.01 absorbs rounding.
    if (style.wrapWidth > 0 && i > begin && !isSpace(glyph.code) &&
        x + glyph.advance > style.wrapWidth + 0.01) {
      const bool between = breakAt > begin;
      const size_t next = between ? breakAt : i;  // a word longer than the line is cut
      endLine(next, between ? widthAtBreak : width);
      // Goes back to the first glyph of the new line, whose x must be found again. With glyphs 15
      // wide and a limit of 100, the seventh glyph of "aaaa bbbb" would reach 105; the line ends
      // at 60 and work resumes at the first b.
      i = next - 1;
      continue;
    }
    glyph.x = float(x);
    x += glyph.advance;
    if (!isSpace(glyph.code)) width = x;
    // The line break belongs to the line that it ends, so a text ending in one gets an empty last
    // line.
    if (glyph.code == '\n') endLine(i + 1, width);
  }
  endLine(glyphs.size(), width);

  result.lines = int(lines.size());
  result.size.height = result.lines * style.size * lineHeight + (result.lines - 1) * style.lineSpacing;
  // For size 100, two lines and a spacing of 10, the height is 258 and the baselines lie at 160
  // and 26.
  double baseline = result.size.height - (lineHeight - descent) * style.size;
  for (const auto& line : lines) {
    // Lines are aligned within the widest line, not within the wrap width.
    const double free = result.size.width - line.width;
    const double left = style.align == HAlign::left ? 0 : style.align == HAlign::right ? free : free / 2;
    for (size_t i = line.begin; i < line.end; i++) {
      glyphs[i].x += float(left);
      glyphs[i].y = float(baseline);
    }
    baseline -= lineHeight * style.size + style.lineSpacing;
  }
  return result;
}

namespace {

/// The shape grown by `width` on all sides; its edge stays smooth.
Pixels grown(const Pixels& shape, double width) {
  const int reach = int(std::ceil(width));
  Pixels result(shape.width + 2 * reach, shape.height + 2 * reach);
  for (int dy = -reach; dy <= reach; dy++)
    for (int dx = -reach; dx <= reach; dx++) {
      // Full strength up to `width` from the shape, then fading over one pixel. With a width of
      // 1.5, an offset of (1, 0) gives 256, (2, 0) gives 128 and (2, 2) nothing.
      const auto strength = uint32_t(std::clamp(width + 1 - std::hypot(dx, dy), 0.0, 1.0) * 256);
      if (!strength) continue;
      for (int y = 0; y < shape.height; y++)
        for (int x = 0; x < shape.width; x++) {
          uint32_t& to = result.at(x + reach + dx, y + reach + dy);
          to = std::max(to, (shape.at(x, y) >> 24) * strength >> 8);
        }
    }
  // Until here a pixel held only its alpha, in the lowest byte. This copies it to all four: 0x80
  // becomes 0x80808080, white multiplied by alpha.
  for (uint32_t& pixel : result.data) pixel *= 0x01010101;
  return result;
}

}  // namespace

Fonts::GlyphPixels Fonts::glyph(int index, char32_t code, double size, double outline) {
  auto& face = inside_->faces[index];
  if (!face.font || isInvisible(code) || isSpace(code) || (face.emoji && outline > 0)) return {};
  face.setSize(size);
  Pixels drawn(TTF_RenderGlyph32_Blended(face.font, code, {255, 255, 255, 255}));
  // Crops to what is visible. Colours are already multiplied by alpha, so a fully transparent
  // pixel is exactly 0; if there are no others, left stays at or beyond right.
  int left = drawn.width, right = 0, top = drawn.height, bottom = 0;
  for (int y = 0; y < drawn.height; y++)
    for (int x = 0; x < drawn.width; x++)
      if (drawn.at(x, y)) {
        left = std::min(left, x), right = std::max(right, x + 1);
        top = std::min(top, y), bottom = y + 1;
      }
  if (left >= right) return {};
  GlyphPixels result{drawn.part(left, top, right - left, bottom - top)};
  if (face.emoji) {
    const double scale = emojiHeight * size / result.pixels.height;
    const int width = std::max(1, int(std::lround(result.pixels.width * scale)));
    const int height = std::max(1, int(std::lround(emojiHeight * size)));
    result.pixels = result.pixels.resized(width, height);
    result.left = int(std::lround((emojiAdvance * size - width) / 2));
    result.top = int(std::lround((emojiHeight - emojiDescent) * size));
    result.isEmoji = true;
    return result;
  }
  // A glyph that reaches left of the pen or above the font's box moves the whole picture.
  int minX = 0, maxY = 0;
  TTF_GlyphMetrics32(face.font, code, &minX, nullptr, nullptr, &maxY, nullptr);
  const int ascent = TTF_FontAscent(face.font);
  // With minX = -3 the picture starts 3 pixels left of the pen, so an uncropped one gets left =
  // -3. With an ascent of 40 and maxY = 43, its top lies 43 above the baseline.
  result.left = left - std::max(0, -minX);
  result.top = ascent + std::max(0, maxY - ascent) - top;
  if (outline > 0) {
    result.pixels = grown(result.pixels, outline);
    // grown() adds this many pixels on each side, so the corner moves out by as much.
    result.left -= int(std::ceil(outline));
    result.top += int(std::ceil(outline));
  }
  return result;
}
