/*
 * Checks the collection of books with the techs it opens, then the window that raises a tech by
 * giving finds away. The fixture lays down its own config tables and a red point before the window
 * opens, then answers with two menus: the first is open with 4 of 10 points, the second still
 * lacks a book. Later answers replace this state, and choices already made have to fit the new
 * one.
 */
#include "tests/arch/RelicsTest.h"

#include "arch/windows.h"
#include "model/state/items.h"

namespace {

struct Manual : RelicsTest {
  Manual() {
    stage.rows("book_tech_menu", R"([{"id": 1, "typeid": 1, "name": "Builders", "unlockneednum": 2},
        {"id": 2, "typeid": 1, "name": "Farmers", "unlockneednum": 2}])");
    // Tech 10 needs 10 points and takes finds of kinds 1 and 2; tech 11 is its next level and the
    // last one.
    stage.rows("book_tech", R"([
        {"id": 10, "name": "Masonry", "level": 1, "icon": 1, "desc": "Speed", "beforetxt": "+1%", "successtxt": "+2%", "exp": 10, "useType": "1,2"},
        {"id": 11, "name": "Masonry", "level": 2, "icon": 1, "desc": "Speed", "beforetxt": "+2%", "exp": 0, "useType": "1"}])");
    change(itemState()).archRedPoints = parseJson(R"({"3": 1})");
    openManual();
    stage.receive(MsgType::MSG_BOOK_TECH_MENU, R"({"list": [
        {"id": 1, "techId": 10, "exp": 4, "active": 2, "book": [[3, 1], [4, 1], [5, 0]]},
        {"id": 2, "techId": 10, "exp": 0, "active": 1, "book": [[3, 1], [5, 0]]}]})");
    stage.wait(0.5);
  }
};

TEST_F(Manual, booksOpenTechs) {
  stage.shot("archManualLayer");
  EXPECT_EQ(stage.text("Image_Item[0]/Text_process"), "4/10");
  EXPECT_EQ(stage.text("Image_Item[1]/Text_process"), "Books found: 1/2");
  EXPECT_FALSE(stage.find("Image_Item[1]/Button_LevelUp")->enabled());
  EXPECT_TRUE(stage.shows("cbox3/redpoint"));
  stage.tap("Image_Item[0]/book[2]");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("archManualInfo/Text_tech_pro"), "Not in your collection yet.");
  stage.tap("archManualInfo/close");
  // Both menus have typeid 1, so this tab is empty; opening it is also what clears its red point.
  stage.tap("cbox3");
  EXPECT_FALSE(stage.find("Image_Item[0]"));
  stage.tap("archManualLayer/close");
  openManual();  // what was seen once is no news
  stage.receive(MsgType::MSG_BOOK_TECH_MENU);
  EXPECT_FALSE(stage.shows("cbox3/redpoint"));
}

TEST_F(Manual, commonFindsAreUsedFirst) {
  own(1, 14, 9);  // of kind 12, which is neither 1 nor 2
  own(2, 1, 2);
  own(3, 1, 50);
  own(4, 3, 1);  // no find
  stage.tap("Image_Item[0]/Button_LevelUp");
  stage.wait(0.5);
  EXPECT_FALSE(stage.find("list/book[2]"));
  // Six points are missing (10 - 4) and each find gives one, so the tap takes 6 of the 50 and not
  // all.
  stage.tap("list/book[1]");
  EXPECT_EQ(stage.text("list/book[1]"), "6/50");
  EXPECT_EQ(stage.text("Text_process"), "10/10");
  stage.tap("list/book[0]");  // takes no more
  EXPECT_EQ(stage.text("list/book[0]"), "0/2");
  stage.tap("list/book[1]");
  // Fills up in the order of the list: 2 from the first pile and 4 from the second make the 6 that
  // are missing.
  stage.tap("Button_ChooseAll");
  EXPECT_EQ(stage.text("list/book[0]"), "2/2");
  EXPECT_EQ(stage.text("list/book[1]"), "4/50");
  stage.shot("archManualTechLevel");

  stage.tap("archManualTechLevel/Button_LevelUp");
  stage.tap("MessageBox/btn_ok");
  stage.wait(0.5);
  // Both piles are of kind 1, so bid repeats: it is the kind, not the uid, which would be 2 and 3.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_BOOK_TECH_UP_LEVL),
            R"({"techId":10,"blist":[{"bid":1,"num":2},{"bid":1,"num":4}]})");
  stage.receive(MsgType::MSG_BOOK_TECH_UP_LEVL, R"({"id": 1, "techId": 11, "exp": 0, "upLevel": 1})");
  EXPECT_EQ(stage.text("archManualTechLevel/Text_Title"), "Masonry Lv.2");
  EXPECT_EQ(stage.text("archManualTechLevel/Text_process"), "Highest level");
  stage.wait(3);  // the word that praises him
  stage.tap("Button_ChooseAll");
  EXPECT_EQ(stage.text("list/book[0]"), "0/2");
}

/// Or has been given already, by an order whose answer was lost.
TEST_F(Manual, whatIsGoneIsNotChosenAnyMore) {
  own(2, 1, 2);
  own(3, 1, 50);
  stage.tap("Image_Item[0]/Button_LevelUp");
  stage.wait(0.5);
  stage.tap("Button_ChooseAll");
  // A pile that now holds less than was chosen from it loses its whole choice, 2 becoming 0 and
  // not 1; the other pile keeps its 4.
  own(2, 1, 1);
  EXPECT_EQ(stage.text("list/book[0]"), "0/1");
  EXPECT_EQ(stage.text("list/book[1]"), "4/50");
  // At 9 of 10 only one point is missing, fewer than the 4 chosen, so that choice is dropped as
  // well.
  stage.receive(MsgType::MSG_BOOK_TECH_MENU,
                R"({"list": [{"id": 1, "techId": 10, "exp": 9, "active": 2, "book": []}]})");
  EXPECT_EQ(stage.text("archManualTechLevel/Text_process"), "9/10");
  EXPECT_EQ(stage.text("list/book[1]"), "0/50");
  stage.tap("archManualTechLevel/Button_LevelUp");
  EXPECT_FALSE(stage.shows("MessageBox")) << "none is chosen";
}

}  // namespace
