/*
 * Plays the window where books are made from finds, with the test acting as the server: it sets
 * what the player owns, passes in messages, taps, and checks the texts shown and the orders sent.
 * Taps on the make button first fill a count in the window; orders leave when time passes, another
 * book is chosen or the window closes. What is still being made is already subtracted on the
 * screen, so a text there can be lower than what own() has set.
 */
#include "tests/arch/RelicsTest.h"
#include "tests/journey.h"
#include "tests/newestTip.h"

#include "model/state/tasks.h"

namespace {

struct Books : RelicsTest {
  // The menus are JSON text spliced into the message, so a test can pass an empty list; menuId 1
  // and the four books are sent in any case.
  void open(const char* menus = "[1, 2]") {
    openArchaeology();
    stage.receive(MsgType::BOOK_INIT,
                  std::string(R"({"menuId": 1, "list": [{"id": 3, "open": 1}, {"id": 4, "open": 1},
        {"id": 5, "open": 1}, {"id": 6, "open": 1}], "menu": )") +
                      menus + "}");
    stage.wait(0.5);
  }
  void tapOk() {
    stage.tap("MessageBox/btn_ok");
    stage.wait(0.5);
  }
  int sent(MsgType type) { return int(std::ranges::count(stage.sent, type, &Message::t)); }
  // The pause is kept short: six taps take 0.12 s, which has to be over before the first order
  // goes out.
  void tap(const char* what) {
    stage.tap(what);
    stage.wait(0.02);
  }
};

TEST_F(Books, areMadeOneByOneAndTheRestAtOnce) {
  own(1, 1, 13);
  own(2, 2, 5);
  open();
  EXPECT_EQ(stage.text("midlist_node/book[0]"), "13");  // by their order, without what is not published
  // This book takes two of kind 1 and one of kind 2: the 13 would do for six, but the 5 allow only
  // five.
  EXPECT_EQ(stage.text("midlist_node/book[1]"), "5");
  stage.receive(MsgType::BOOK_ADD, R"({"id": 7})");  // of the other menu
  EXPECT_FALSE(stage.find("midlist_node/book[3]"));
  own(1, 1, 10);  // some clay is used up for something else
  tap("midlist_node/book[1]");
  EXPECT_EQ(stage.text("midlist_node/book[0]"), "10");
  own(1, 1, 13);
  EXPECT_EQ(stage.text("pitch__name"), "Pot");
  EXPECT_TRUE(stage.text("Button_Altas").starts_with("Forge"));
  for (int i = 0; i < 6; i++) tap("Button_Altas");  // the sixth is one too many
  EXPECT_EQ(stage.text("loading_num"), "x5");
  // Five in the making hold back 5 x 2 = 10 of the 13, though nothing has been ordered yet.
  EXPECT_EQ(stage.text("pitch_group_bg[0]"), "3/2");
  EXPECT_EQ(sent(MsgType::BOOK_COMPOUND), 0);
  stage.shot("archLayer");
  // By now the first one is done and ordered alone, which leaves four waiting.
  stage.wait(0.85);
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_COMPOUND), R"({"id":3,"num":1})");
  tap("Button_Altas");  // whose clay the server has not taken yet
  EXPECT_EQ(stage.text("loading_num"), "x4");
  // Choosing another book orders the four that are left in one go, not one by one.
  tap("midlist_node/book[0]");
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_COMPOUND), R"({"id":3,"num":4})");
  tap("Button_Altas");
  tap("close");
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_COMPOUND), R"({"id":4,"num":1})");
  // Closing has ordered what was left, so the time that passes now must not add a fourth order.
  stage.wait(2);
  EXPECT_EQ(sent(MsgType::BOOK_COMPOUND), 3);
}

TEST_F(Books, waitForTheServerWhileTheLinkIsGone) {
  own(1, 1, 4);
  open();
  tap("Button_Altas");
  // The handler is kept aside, as the same one has to come back for the waiting order to go out.
  auto link = std::exchange(gameConn().onSend, nullptr);
  stage.wait(1);
  EXPECT_TRUE(stage.shows("arch_amintion"));
  gameConn().onSend = std::move(link);
  stage.wait(1);
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_COMPOUND), R"({"id":4,"num":1})");
  // The count of 3 already lacks the one that was made; if the window still held one back, it
  // would show 2.
  stage.receive(MsgType::ROLE_BOOK_ITEM, R"({"list": [{"uid": 1, "defId": 1, "count": 3, "locValue": 1}]})");
  stage.wait(0.1);
  EXPECT_EQ(stage.text("pitch_group_bg[0]"), "3/1");
}

TEST_F(Books, oneOfAKindIsRaisedUntilItsLastLevel) {
  own(1, 1, 4);
  open();
  tap("midlist_node/book[2]");
  EXPECT_FALSE(stage.shows("Button_LevelUp"));
  tap("Button_Altas");
  tap("Button_Altas");
  EXPECT_EQ(newestTip(stage), "This one is being made already.");
  stage.wait(1);
  own(9, 5, 1);
  stage.receive(MsgType::BOOK_COMPOUND);
  EXPECT_EQ(stage.text("pitch_have"), "You have this one.");
  EXPECT_EQ(stage.text("pitch_details_sr"), "+1%");
  EXPECT_EQ(stage.text("midlist_node/book[2]"), "Raise it!");
  // This only previews the next level; the order is given by the make button, with the uid and not
  // the book's id.
  tap("Button_LevelUp");
  EXPECT_EQ(stage.text("pitch_details_sr"), "+2%");
  tap("Button_Altas");
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_COMPOUND_LEVEL), R"({"uid":9})");

  own(9, 5, 1, 1);
  stage.receive(MsgType::BOOK_COMPOUND_LEVEL);
  EXPECT_EQ(stage.text("pitch_details_sr"), "+2%");
  EXPECT_EQ(stage.text("pitch_group_bg[0]"), "4/99");
  // Level 2 is the last of this kind: the way up disappears and the make button must send nothing.
  own(9, 5, 1, 2);
  stage.receive(MsgType::BOOK_COMPOUND_LEVEL);
  EXPECT_FALSE(stage.shows("Button_LevelUp"));
  stage.sent.clear();
  tap("Button_Altas");
  EXPECT_TRUE(stage.sent.empty());
}

TEST_F(Books, menusTurnOnTheirRing) {
  open("[1, 2]");
  stage.tap("left_list_panel/menu[1]");
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_INIT), R"({"id":2})");
  // After a refusal the first menu and its books have to be there still, although the second one
  // was tapped.
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "BOOK_MENU_NOT_ACTIVE", "alertType": 2})");
  EXPECT_TRUE(stage.shows("left_list_panel/menu[0]/chosen"));
  EXPECT_TRUE(stage.shows("midlist_node/book[2]"));
  stage.receive(MsgType::BOOK_MENU_ADD, R"({"id": 9})");
  EXPECT_TRUE(stage.find("left_list_panel/menu[2]"));
  stage.tap("left_list_panel/menu[1]");
  stage.receive(MsgType::BOOK_INIT, R"({"menuId": 2, "menu": [1, 2, 9], "list": []})");
  EXPECT_FALSE(stage.shows("Button_Altas"));  // an empty menu
  stage.sent.clear();
  // After a break the window asks again for the menu on view, here 2, and not for the first one.
  stage.mendLink();
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_INIT), R"({"id":2})");
  stage.wait(0.5);
  stage.drag("left_list_panel/menu[1]", {0, -120});
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_INIT), R"({"id":1})");
}

TEST_F(Books, theGameMayEndMeanwhile) {
  own(1, 1, 4);
  open();
  // The test ends with one still in the making, so the running work has to go down with the stage
  // without failing.
  tap("Button_Altas");
  EXPECT_EQ(stage.text("loading_num"), "x1");
}

TEST_F(Books, thereMayBeNone) {
  open("[]");
  stage.receive(MsgType::BOOK_INIT, R"({"list": [{"id": 777, "open": 1}]})");
  EXPECT_FALSE(stage.shows("Button_Altas"));
}

TEST_F(Books, findsHaveTheirSites) {
  own(1, 1, 4);
  open();
  tap("midlist_node/book[1]");
  stage.tap("pitch_group_bg[1]");
  EXPECT_TRUE(stage.text("MessageBox/msg").ends_with("once you have made something of each other kind."));
  tapOk();
  stage.tap("pitch_group_bg[0]");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_ARCH_ITEM_SEARCH), R"({"mid":1,"x":30,"y":40})");
  stage.receive(MsgType::MSG_ARCH_ITEM_SEARCH, R"({"list": [
      {"defId": 11, "x": 31, "y": 40, "occ": true, "nearest": true, "mostProb": true, "dist": 1, "boss": "", "ms": [1, 2]},
      {"defId": 12, "x": 9999, "y": 40, "occ": false, "dist": 7.5, "boss": "tid90864", "ms": [1]}]})");
  stage.wait(0.5);
  stage.shot("ArchSearchPathView");
  EXPECT_EQ(stage.text("layout_cell[0]/text_name"), "Farmland   (31,40)");
  EXPECT_FALSE(stage.shows("layout_cell[0]/text_status"));
  EXPECT_TRUE(stage.shows("layout_cell[0]/text_status2"));
  EXPECT_EQ(stage.text("layout_cell[1]/text_event"), "On guard: Guards");
  stage.tap("layout_cell[1]/btn_go");  // beyond the map
  tapOk();
  EXPECT_TRUE(stage.shows("ArchSearchPathView"));

  std::optional<Tile> gone;
  stage.client.answer(Ask::jumpToPoint, ownerless([&](Tile tile) { gone = tile; }));
  stage.tap("layout_cell[0]/btn_go");  // the way out is not open yet
  EXPECT_FALSE(gone);
  // The same tap works once this id is in the set: it jumps to the tile and closes the window.
  change(taskState()).newBtnIDs.insert(BTN_ID_BATTLE);
  stage.tap("layout_cell[0]/btn_go");
  EXPECT_EQ(gone, (Tile{31, 40}));
  EXPECT_FALSE(winMgr::getWindow("archLayer"));

  open();
  beAway();
  stage.sent.clear();
  stage.tap("pitch_group_bg[0]");
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_ARCH_ITEM_SEARCH));
}

}  // namespace
