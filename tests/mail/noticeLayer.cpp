/*
 * Checks that the notice board works as a folding list. The headings stay in view, a tap unfolds
 * the text below one of them and folds up the section that was open before, and a second tap on
 * the same heading closes it. The texts are compared without their colour marks.
 */
#include "mail/noticeLayer.h"

#include "engine/ui/ListView.h"
#include "tests/Stage.h"

TEST(noticeLayer, unfoldsOneSectionAtATime) {
  Stage stage;
  stage.open<noticeLayer>([](noticeLayer& board) {
    board.setNotice(
        parseJson(R"({"countx": [{"title": "<txt0024,ffe2a0>Feast&", "count": "<txt0020,f2ead8>Come all&"},
        {"title": "<txt0024,ffe2a0>War&", "count": "<txt0020,f2ead8>To arms&"}]})"));
  });
  EXPECT_EQ(stage.text("ListView_1"), "Feast War");
  stage.tap("Panel_title[1]");
  EXPECT_EQ(stage.text("ListView_1"), "Feast War To arms");
  stage.shot("noticeLayer");
  stage.tap("Panel_title[0]");
  EXPECT_EQ(stage.text("ListView_1"), "Feast Come all War");
  stage.tap("Panel_title[0]");
  EXPECT_EQ(stage.text("ListView_1"), "Feast War");
}

TEST(noticeLayer, scrollsToTheTextOfTheLastSection) {
  Stage stage;
  Value sections = Value::list();
  for (int i = 0; i < 12; i++)
    sections.push(
        Value::table({{"title", "<txt0024,ffe2a0>News&"}, {"count", "<txt0020,f2ead8>All is well&"}}));
  stage.open<noticeLayer>([&](noticeLayer& board) { board.setNotice(Value::table({{"countx", sections}})); });
  auto& list = static_cast<ListView&>(*stage.find("ListView_1"));
  list.scrollToPercent(100);
  stage.tap("Panel_title[11]");
  // Unfolding makes the list longer after it was scrolled to its end. Unless the list follows, the
  // new text would lie below the visible part.
  EXPECT_TRUE(list.atEnd());
}
