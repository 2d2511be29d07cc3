/*
 * Checks what is worn and what may take its place, in the outfit window and in the list where the
 * lord chooses. The last argument of own() is the place where a piece is worn; without it the
 * piece lies in the bag. A tap only sends the order, and the test then plays the server's part by
 * calling own() again.
 */
#include "tests/arch/RelicsTest.h"

#include "arch/windows.h"
#include "model/PlayerData.h"
#include "rules/relicBooks.h"

namespace {

struct Outfit : RelicsTest {
  void open() {
    openOutfit();
    stage.wait(0.5);
  }
};

TEST_F(Outfit, theBestOfTheBagIsPutOn) {
  change(user()).propertyValue = parseJson(R"({"BuildTime": 0.25})");
  own(1, 11, 1, 1);
  own(2, 12, 1);
  open();
  EXPECT_EQ(stage.text("Right_info_cell[0]/Right_info_cell_num"), "25%");
  EXPECT_TRUE(stage.shows("left_tool_three/img_add"));
  stage.tap("left_tool_two");
  EXPECT_TRUE(stage.text("ScrollView_node").starts_with("Nothing in your bag"));
  EXPECT_FALSE(stage.shows("Button_Dress"));

  stage.tap("left_tool_three");
  EXPECT_EQ(stage.text("next_pitch"), "Digs best");
  stage.tap("Replace_cell[1]");
  // A new item must not move the choice back to the first and best one: the order below has to be
  // for uid 1.
  own(3, 14, 1);  // an army brings a shell
  EXPECT_EQ(stage.text("next_pitch"), "Digs well");
  stage.tap("Button_Dress");
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_EQUIP), R"({"uid":1})");
  own(1, 11, 1, 1, 0);
  EXPECT_EQ(stage.text("right_pitch_details"), "Digs well");
  // Kind 12 in the bag beats the worn 11, so the worn tool meets a demand for 11 but not one for
  // 12.
  EXPECT_TRUE(stage.shows("left_tool_three/img_better"));
  EXPECT_TRUE(isToolQualityMet(11));
  EXPECT_FALSE(isToolQualityMet(12));
  EXPECT_FALSE(isToolQualityMet(5));
  stage.shot("archDress");
  stage.tap("left_bg");
  EXPECT_TRUE(stage.shows("Right_Info_bg"));
}

/// Two cards of one hero may lie in two places, at two levels.
TEST_F(Outfit, heroesHaveFivePlaces) {
  own(1, 13, 1, 0, 1);
  own(2, 13, 1, 1, 3);
  own(3, 13, 1);
  open();
  stage.tap("left_hero_three");
  EXPECT_EQ(stage.text("right_pitch_details"), "Leads");
  stage.tap("Button_Dress");  // taken
  EXPECT_FALSE(stage.hasSent(MsgType::BOOK_EQUIP));
  stage.tap("Button_discharge");
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_UN_EQUIP), R"({"uid":2})");
  stage.tap("left_hero_two");
  stage.tap("Button_Dress");
  // An order for a hero names the place as index, counted from 1; the one for the tool above
  // carries a uid alone.
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_EQUIP), R"({"uid":3,"index":2})");
}

TEST_F(Outfit, theBestComeFirstWhereTheLordChooses) {
  own(1, 11, 1);
  own(2, 12, 1);
  openLordSlot({.useType = 1, .position = 1});
  stage.wait(0.5);
  EXPECT_EQ(stage.text("layout_item[0]/text_name"), "Gold Spade");
  // These are uids, here those of both tools, so nothing is left to choose.
  openLordSlot({.useType = 1, .position = 1, .taken = {1, 2}});
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("text_empty"));
}

}  // namespace
