/*
 * Lays out text and checks where lines break, how sizes add up and which glyphs come out. The
 * layouts are worked out without a window; rendering a single glyph to pixels is tested at the
 * end. Chinese characters serve as a ruler, as each is exactly as wide as the font size.
 */
#include "engine/draw/Fonts.h"

#include <gtest/gtest.h>

namespace {

// Rebuilds the lines from the glyphs: a new y starts a line, and a glyph's text runs from its byte
// to that of the next one, or to the end. Line breaks have glyphs too but are left out.
std::vector<std::string> lines(const TextLayout& layout, std::string_view text) {
  std::vector<std::string> result;
  for (size_t i = 0; i < layout.glyphs.size(); i++) {
    const auto& glyph = layout.glyphs[i];
    if (i == 0 || glyph.y != layout.glyphs[i - 1].y) result.emplace_back();
    const size_t end = i + 1 < layout.glyphs.size() ? layout.glyphs[i + 1].byte : text.size();
    if (glyph.code != '\n') result.back() += text.substr(glyph.byte, end - glyph.byte);
  }
  return result;
}

}  // namespace

TEST(Fonts, breaksLines) {
  struct Case {
    std::string text;
    double width;
    std::vector<std::string> lines;
  };
  Fonts fonts;
  // A width of 0 does not wrap. At size 20 three Chinese characters take 60 and fit into 61. In 81
  // there is room for four, but then the comma would start the next line, so the fourth goes down
  // with it.
  for (const auto& [text, width, expected] : std::vector<Case>{
           {"one two three", 0, {"one two three"}},
           {"one\ntwo", 0, {"one", "two"}},
           {"march to the castle", 100, {"march to ", "the castle"}},
           {"升级城墙需要木材", 61, {"升级城", "墙需要", "木材"}},
           {"升级城墙，出征", 81, {"升级城", "墙，出征"}},  // no comma at the beginning of a line
           {"升级「城墙」", 61, {"升级", "「城", "墙」"}},  // no opening bracket at its end
           {"Lv升级 up", 61, {"Lv升级 ", "up"}},
           {"incomprehensible", 60, {"incom", "prehe", "nsible"}},
           {"to     ", 25, {"to     "}},  // spaces hang over the edge
       }) {
    const TextLayout layout = fonts.layout(text, {.size = 20, .wrapWidth = width});
    EXPECT_EQ(lines(layout, text), expected);
    EXPECT_EQ(layout.lines, int(expected.size())) << text;
    // Holds for the last case too: the hanging spaces are not part of the width.
    EXPECT_LE(layout.size.width, width > 0 ? width : 1000) << text;
  }
}

TEST(Fonts, sizesAreExact) {
  Fonts fonts;
  const Size small = fonts.layout("Troops 出征 AVATAR", {.size = 10}).size;
  const Size large = fonts.layout("Troops 出征 AVATAR", {.size = 75}).size;
  EXPECT_NEAR(large.width, small.width * 7.5, 0.01);
  EXPECT_NEAR(large.height, small.height * 7.5, 0.01);
  EXPECT_DOUBLE_EQ(fonts.layout("出征", {.size = 30}).size.width, 60);
  EXPECT_LT(fonts.layout("AV", {}).size.width,
            fonts.layout("A", {}).size.width + fonts.layout("V", {}).size.width);  // they lean on each other

  const Size empty = fonts.layout("", {.size = 10}).size, line = fonts.layout("x", {.size = 10}).size;
  // An empty text still has the height of one line.
  EXPECT_EQ(empty, (Size{0, line.height}));
  // The break at the end opens a third line, so there are two gaps of 4.
  EXPECT_DOUBLE_EQ(fonts.layout("x\nx\n", {.size = 10, .lineSpacing = 4}).size.height,
                   3 * line.height + 2 * 4);
}

TEST(Fonts, alignsLinesWithinTheWidest) {
  Fonts fonts;
  for (auto [align, part] : {std::pair{HAlign::left, 0.0}, {HAlign::centre, 0.5}, {HAlign::right, 1.0}}) {
    const TextLayout layout = fonts.layout("出征出征\n出", {.size = 10, .align = align});
    EXPECT_FLOAT_EQ(layout.glyphs[0].x, 0);
    // The lines are 40 and 10 wide, which leaves 30: the last character starts at 0, 15 or 30.
    EXPECT_FLOAT_EQ(layout.glyphs.back().x, float(30 * part));
  }
}

TEST(Fonts, knowsEmojiAndSurvivesBrokenText) {
  Fonts fonts;
  const TextLayout layout = fonts.layout("a\U0001F600\xFF\xE5\x87", {});
  // The letter, the emoji and one glyph for each of the three broken bytes, also for the two that
  // begin a character and do not finish it.
  ASSERT_EQ(layout.glyphs.size(), 5u);
  EXPECT_NE(layout.glyphs[0].face, layout.glyphs[1].face);
  EXPECT_EQ(layout.glyphs[2].code, 0xFFFDu);

  const auto emoji = fonts.glyph(layout.glyphs[1].face, layout.glyphs[1].code, 20);
  const auto letter = fonts.glyph(layout.glyphs[0].face, 'a', 20);
  EXPECT_TRUE(emoji.isEmoji);
  EXPECT_FALSE(letter.isEmoji);
  EXPECT_NEAR(emoji.pixels.height, 21, 1);
  // An outline of 2 adds 2 pixels on either side.
  EXPECT_EQ(fonts.glyph(layout.glyphs[0].face, 'a', 20, 2).pixels.width, letter.pixels.width + 4);
}
