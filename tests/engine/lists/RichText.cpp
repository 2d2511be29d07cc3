/*
 * Checks how RichText lays out pieces of text and pictures, and which piece a tap reaches. Pieces
 * become child nodes in reading order, and one piece may become several children when it is broken
 * over lines. The expected sizes are mostly measured with a plain Text of the same style, so they
 * don't depend on the font's exact numbers.
 */
#include "engine/ui/RichText.h"

#include "engine/ui/Text.h"
#include "tests/EngineStage.h"

namespace {

// Returns the texts in the order of the children and leaves pictures out.
std::vector<std::string> drawn(RichText& rich) {
  std::vector<std::string> texts;
  for (auto& element : rich.children())
    if (auto* text = dynamic_cast<Text*>(element.get())) texts.push_back(text->text());
  return texts;
}

}  // namespace

TEST(RichText, piecesWrapTogetherLikeOneText) {
  EngineStage stage;
  TextStyle style{.size = 20};
  Text plain("The king of the north", style);
  RichText rich;
  rich.setPieces({{.text = "The king", .style = style}, {.text = " of the north", .style = style}});
  EXPECT_NEAR(rich.size().width, plain.size().width, 1);
  EXPECT_EQ(rich.size().height, plain.size().height);
  // Just wide enough for "The king of", with 2 to spare for rounding. The second piece is
  // therefore split after " of", and the space at the break is dropped.
  rich.setWrapWidth(Text("The king of", style).size().width + 2);
  EXPECT_EQ(drawn(rich), (std::vector<std::string>{"The king", " of", "the north"}));
  EXPECT_EQ(rich.size().height, 2 * plain.size().height);
  rich.setLineSpacing(10);
  EXPECT_NEAR(rich.size().height, 2 * plain.size().height + 10, 0.01);
}

TEST(RichText, picturesStandInTheMiddleOfTheirLine) {
  EngineStage stage;
  RichText rich;
  rich.setPieces({{.text = "a"}, {.picture = "sword.png", .size = {40, 60}}, {.text = "b\nc"}});
  // The children are a, the picture, b and c, as the line break splits the last piece in two.
  EXPECT_EQ(rich.children()[1]->box().height, 60);
  EXPECT_EQ(rich.children()[0]->box().centre().y, rich.children()[1]->box().centre().y);
  EXPECT_EQ(rich.children()[2]->box().x, rich.children()[1]->box().right());
  // The picture sets the first line's height, and c adds a line of its own.
  EXPECT_EQ(rich.size().height, 60 + rich.children()[3]->box().height);
}

TEST(RichText, aTapGivesTheElement) {
  EngineStage stage;
  auto& below = stage.engine.scene().make<Node>();
  // Fills the scene behind the rich text and counts the taps that get through to it.
  below.setPins({.widthPart = 1, .heightPart = 1});
  int through = 0;
  below.onClick([&] { through++; });
  auto& rich = stage.engine.scene().make<RichText>();
  rich.setAnchor({0, 0});
  rich.setPieces({{.text = "plain "}, {.text = "link", .id = 7}});
  std::string tapped;
  rich.onTap([&](Node& element, const RichText::Piece& piece) {
    tapped = piece.text + "/" + dynamic_cast<Text&>(element).text();
  });
  stage.tap(rich.children()[0]->toScreen({3, 3}));
  EXPECT_EQ(tapped, "plain /plain ");
  // A piece without an id reports the tap but lets it through, while the link with its id keeps
  // it.
  EXPECT_EQ(through, 1);
  stage.tap(rich.children()[1]->toScreen({3, 3}));
  EXPECT_EQ(tapped, "link/link");
  EXPECT_EQ(through, 1);
}
