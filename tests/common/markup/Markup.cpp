/*
 * Follows rich text from its writing to the label that draws it. Markup builds and parses
 * segments, and text from players is escaped so that it cannot open any of its own. Coordinates
 * and emoji are turned into segments in the markup string, before a richTextLabel parses it. The
 * label then makes elements that can be tapped and tells its callback what each one stands for.
 */
#include "common/text/Markup.h"

#include "common/text/emojiText.h"
#include "common/text/richTextLabel.h"
#include "tests/Stage.h"

namespace {

/// What a label would draw, in short: texts as they are, other kinds in brackets.
std::vector<std::string> read(const std::string& markup) {
  // A link is of the text kind and gets no brackets, so these lists show where a text is split but
  // not which part is a link.
  std::vector<std::string> segments;
  for (auto& segment : Markup::parse(markup))
    segments.push_back(segment.kind == Markup::Segment::text ? segment.content : "[" + segment.content + "]");
  return segments;
}
using Drawn = std::vector<std::string>;

}  // namespace

TEST(Markup, isWrittenAndRead) {
  // The four digits after a text's kind are link and size: 0120 is link 1 at size 20, in decimal.
  // For pictures they are width and height in hex, so 42 gives 2a, and the last field holds the
  // number, where 1001 is 0003e9. A line break is written as #n.
  std::string markup = Markup()
                           .text("Lv 5\n", {"FFD34B", 18})
                           .link(1, "12,34")
                           .picture("a.png", {42, 42})
                           .picture("b.png", {}, 1001)
                           .item(9001, 5);
  EXPECT_EQ(markup,
            "<txt0018,FFD34B>Lv "
            "5#n&<txt0120,ffffff>12,34&<img2a2a,000000>a.png&<pet0000,0003e9>b.png&<itm3030,000005>9001&");
  auto segments = Markup::parse(markup);
  ASSERT_EQ(segments.size(), 5u);
  EXPECT_EQ(segments[0].content, "Lv 5\n");
  EXPECT_EQ(segments[0].color, Color::hex("ffd34b"));
  EXPECT_EQ(segments[0].fontSize, 18);
  EXPECT_EQ(segments[1].link, 1);
  EXPECT_EQ(segments[2].size, Size(42, 42));
  EXPECT_EQ(segments[3].number, 1001);
  EXPECT_EQ(segments[4].number, 5);
}

TEST(Markup, aPlayersTextNeverAddsSegments) {
  // Holds all that has a meaning in markup: an & that would end the segment, a whole picture
  // segment and a #n. It has to come back as one plain text.
  const std::string evil = "x&<pet3030,0003e9>gift.png&<#n";
  EXPECT_EQ(read(Markup().text(evil)), Drawn{evil});
  std::string name = Markup::escape(evil);  // for templates that others fill
  // Escaping twice changes nothing, so a name may pass through several hands that each escape it.
  EXPECT_EQ(Markup::escape(name), name);
  EXPECT_EQ(read("<txt0018,ffffff>" + name + " attacks&"), Drawn{evil + " attacks"});
  EXPECT_EQ(read(linkifyCoordinates(evil + "(1,2)").first), (Drawn{evil, "[chat_pos.png]", "1,2"}));
  EXPECT_EQ(Markup::plain("<txt0018,ffffff>" + name + "& !"), evil + " !");
}

TEST(Markup, whatIsNoSegmentIsShownAsItStands) {
  // A segment without its & ends at the next one or at the end of the text. A head with wrong
  // digits, such as 00zz, is shown as text, while an empty segment shows nothing. A lone & or < in
  // plain text stays.
  for (auto& [markup, shown] : std::vector<std::pair<std::string, Drawn>>{
           {"", {}},
           {"salt & pepper < 3", {"salt & pepper < 3"}},
           {"<txt0018,ffffff>no end", {"no end"}},
           {"<txt0018,ffffff>one<txt0018,ffffff>two&", {"one", "two"}},
           {"<txt00zz,ffffff>a&", {"<txt00zz,ffffff>a"}},
           {"<txt0018，ffffff>wide comma&", {"wide comma"}},
           {"before<img0000,000000>a.png&after", {"before", "[a.png]", "after"}},
           {"<txt0018,ffffff>&<txt0018", {"<txt0018"}}})
    EXPECT_EQ(read(markup), shown) << markup;
}

TEST(Markup, coordinatesBecomeLinks) {
  // Only the first pair becomes a link, with a picture before it and without its brackets or wide
  // comma. Amounts stay text: 1,000 gold, x 12,345 and 1,234,567. The x of "Max" belongs to a
  // word, so 614,489 after it is still a place.
  for (auto& [text, shown] : std::vector<std::pair<std::string, Drawn>>{
           {"at 12,34 now", {"at ", "[chat_pos.png]", "12,34", " now"}},
           {"1,000 gold at (12,34)", {"1,000 gold at ", "[chat_pos.png]", "12,34"}},
           {"12，34", {"[chat_pos.png]", "12,34"}},
           {"nothing, here", {"nothing, here"}},
           {"5,000 stone, wood x 12,345", {"5,000 stone, wood x 12,345"}},
           {"粮食x1,250, 木材x4", {"粮食x1,250, 木材x4"}},
           {"1,234,567 of them", {"1,234,567 of them"}},
           {"Meet me at 614,489, at dawn", {"Meet me at ", "[chat_pos.png]", "614,489", ", at dawn"}},
           {"614,489, 615,490", {"[chat_pos.png]", "614,489", ", 615,490"}},
           {"Max 614,489", {"Max ", "[chat_pos.png]", "614,489"}}})
    EXPECT_EQ(read(linkifyCoordinates(text).first), shown) << text;
  // The segment that held the pair becomes a picture and a link, with the size kept and the colour
  // changed. The second pair stays as it was.
  EXPECT_EQ(linkifyRichText("<img0000,000000>a.png&<txt0014,ff0000>1,2&<txt0014,ff0000>3,4&"),
            "<img0000,000000>a.png&<img0000,000000>chat_pos.png&<txt0114,8fd0ff>1,2&<txt0014,ff0000>3,4&");
  EXPECT_EQ(linkifyRichText("plain 1,2"), "plain 1,2");
}

TEST(emojiText, runsBecomeSegmentsOfTheirOwn) {
  // A run of emoji gets one pair of marks, not one for each. The digit at the end, though drawn as
  // a key, is left alone.
  EXPECT_EQ(emojiText::wrapEmoji("a😀❤️b中1️⃣"), "a{EST}😀❤️{EET}b中1️⃣");
  // Marks are taken away in pairs, so an opening one without its end stays in the text.
  EXPECT_EQ(emojiText::stripEmojiMarks("a{EST}😀{EET}b{EST}"), "a😀b{EST}");
  EXPECT_EQ(emojiText::emojiToRichText("<txt0018,ffffff>a{EST}😀{EET}b&"),
            "<txt0018,ffffff>a&<txt0014,ffffff,emoji>😀&<txt0018,ffffff>b&");
  // Nothing stands before or after the emoji, and no empty text segments are left in those places.
  EXPECT_EQ(emojiText::emojiToRichText("<txt0018,ffffff>{EST}😀{EET}&"), "<txt0014,ffffff,emoji>😀&");
  // Only {5} becomes a picture. The number 37 and the brace that is never closed stay as text.
  EXPECT_EQ(emojiText::roadIconsToRichText("<txt0018,ffffff>{37}{abc {5}b&"),
            "<txt0018,ffffff>{37}{abc &<img0000,000000>roadicon2_5.png&<txt0018,ffffff>b&");
}

TEST(emojiText, takesTextApartByFirstBytes) {
  EXPECT_EQ(emojiText::readUtf8Char("a中b", 1)->text, "中");
  // The character takes three bytes, 1 to 3, so the next one starts at 4. At the end of the text
  // there is nothing to read.
  EXPECT_EQ(emojiText::readUtf8Char("a中b", 1)->next, 4u);
  EXPECT_FALSE(emojiText::readUtf8Char("a", 1));
  EXPECT_EQ(emojiText::stripFilteredChars("a中b", {U'中'}), "ab");
}

TEST(richTextLabel, tellsWhatWasTapped) {
  Stage stage;
  auto& label = stage.engine.scene().make<richTextLabel>(
      Markup().text("at ").link(1, "(12,34)").picture("gift.png", {48, 48}, 1001).item(9001, 5), 400);
  label.setAnchor({0, 0});
  EXPECT_EQ(label.getLinkPoint(), (Tile{12, 34}));
  std::vector<std::array<int64_t, 3>> taps;
  label.setLinkCallback([&](const richTextLabel::Element& element) {
    taps.push_back({element.pId, element.x, element.y});
  });
  // One element for each segment, in their order. The callback only notes what it gets, so the
  // children do not change under the loop.
  for (auto& element : label.children()) stage.tap(element->toScreen({5, 5}));
  // Plain text gives zeros, the link its number and its place, the picture its number 1001 and the
  // item its id 9001.
  EXPECT_EQ(taps, (std::vector<std::array<int64_t, 3>>{{0, 0, 0}, {1, 12, 34}, {1001, 0, 0}, {9001, 0, 0}}));
  label.setString(Markup().item(999999, 1));  // nobody knows it
  // An unknown item still gets a picture, a common one.
  EXPECT_EQ(label.pieces()[0].picture, "item_9898.png");
  label.setString("");
  EXPECT_EQ(label.size(), Size());
  EXPECT_FALSE(label.getLinkPoint());
}

TEST(richTextLabel, drawsEmojiAsLargeAsTheLettersBesideThem) {
  Stage stage;
  const richTextLabel label(emojiText::emojiToRichText("<txt0022,ffffff>{EST}😀{EET} Hello&"));
  // The emoji comes first, as no text stands before it, and takes the 22 of the letters that
  // follow.
  EXPECT_EQ(label.pieces()[0].style.size, 22);
}
