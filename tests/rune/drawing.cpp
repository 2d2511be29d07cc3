/*
 * Plays the window where runes are drawn from pools. The server first sends the list of pools,
 * then the details of the one the client asks for, and after each order the things that were
 * drawn. The tests send these answers by hand and check which requests go out, what a draw costs
 * at that moment and how the result is shown. Details may arrive late or unasked, so several tests
 * send them in an awkward order on purpose.
 */
#include "common/Shown.h"
#include "tests/rune/RuneTest.h"

namespace {

struct DrawTest : RuneTest {
  // The window is opened before the list arrives, and the list makes it ask for its first pool.
  DrawTest() {
    openRuneSearch();
    stage.wait(0.5);
    receive(MsgType::RUNE_SEARCH_LEFT_LIST, R"({"list": [{"id": 1}, {"id": 2}]})");
  }
  // By default all three free draws of the day are taken, so a draw costs one token or 60 gems.
  // `wait` is the number of seconds until the next free one.
  void pool(int id, int freeTaken = 3, int wait = 0) {
    receive(MsgType::RUNE_SEARCH_RIGHT_INIT,
            fmt::format(
                R"({{"id": {}, "max": 200, "today": 4, "time": 0, "free": 3, "freeNum": {}, "freeTime": {},
                "singleNeed": [78, 1], "singleNeedType": 9008, "singleNeedGem": 60, "tenNeed": [78, 10], "tenNeedItem": 10,
                "tenNeedType": 9017, "tenNeedGem": 540, "runes": [[101, 2], [102, 3], [201, 0], [301, 5], [401, 1]],
                "ids": [2511, 2521]}})",
                id, freeTaken, wait));
  }
  std::string order() { return stage.lastSent(MsgType::RUNE_SEARCH_REQUEST); }
};

TEST_F(DrawTest, theFirstPoolOpensByItself) {
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_SEARCH_RIGHT_INIT), R"({"id":1})");
  pool(1);
  stage.wait(0.5);
  stage.shot("runeSearch");
  stage.sent.clear();
  tap("table_cell[0]");
  // Pool 1 is open already, and asking again would be needless.
  EXPECT_TRUE(stage.sent.empty());
  tap("table_cell[1]");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_SEARCH_RIGHT_INIT), R"({"id":2})");
  pool(2);
  // Nobody asked for this pool, so it must not push pool 2 off the screen.
  pool(1);  // as servers tell it at midnight
  EXPECT_EQ(stage.text("Text_1"), "The temple spring");
  stage.sent.clear();
  stage.mendLink();
  // After the link is mended the client asks again for the pool that is open, not for the one it
  // heard of last.
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_SEARCH_RIGHT_INIT), R"({"id":2})");
  tap("detailBtn");
  stage.shot("runeSearchPoolView");
  EXPECT_EQ(stage.text("runeSearchPoolView/runeItem[5]/nameTxt"), "Plain Bow Rune");
  EXPECT_FALSE(stage.shows("runeSearchPoolView/label_num")) << "how many a draw brings, nobody knows";
}

TEST_F(DrawTest, aPoolThatHasClosedLeavesTheOthers) {
  pool(1);
  tap("table_cell[1]");
  pool(2);
  // The shown data now count as old. What follows is the server's answer to that: a list without
  // pool 2, a refusal for it, and the details of the pool that is left.
  client().shown->outdate();
  stage.wait(0.1);
  receive(MsgType::RUNE_SEARCH_LEFT_LIST, R"({"list": [{"id": 1}]})");
  receive(MsgType::ERROR_ALERT, R"({"alert": "ACTIVITY_NO_OPEN"})");
  pool(1);
  EXPECT_EQ(stage.text("runeSearch/Text_1"), "The old well");
}

TEST_F(DrawTest, drawsAreFreeThenCostTokensThenGems) {
  pool(1, 0, 3);
  EXPECT_EQ(stage.text("freeTxt"), "Free in 0:00:03");
  // The first number is what is left: none of three taken gives 3/3.
  EXPECT_EQ(stage.text("todayFreeTimes"), "3/3");
  stage.wait(4);
  EXPECT_EQ(stage.text("freeTxt"), "Free");
  tap("searchOneBtn");
  // The order looks the same whether the draw is free or costs a token or gems. It does not say
  // how it is paid, and the client merely asks before gems are spent.
  EXPECT_EQ(order(), R"({"type":1,"id":1,"single":1})");
  // The refusal has to release the button; otherwise the next tap would send nothing.
  receive(MsgType::ERROR_ALERT, R"({"alert": "ITEM_NOT_ENOUGH", "alertType": 2})");
  stage.sent.clear();
  pool(1);
  tap("searchOneBtn");
  EXPECT_EQ(order(), R"({"type":1,"id":1,"single":1})") << "also after a refusal";
  receive(MsgType::RUNE_SEARCH_REQUEST, R"({"list": [{"itemType": 1, "id": 2511, "amount": 3}]})");
  stage.wait(0.5);
  // Takes away the tokens, so the next draw can be paid with gems only and has to ask first.
  receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 6})");
  stage.sent.clear();
  tap("runeSearchResult/searchOneBtn");  // no token is left
  stage.shot("runeGemDraw");
  EXPECT_TRUE(stage.sent.empty());
  tap("btn_ok");
  // The price of 60 is within the 120 paid gems.
  EXPECT_EQ(order(), R"({"type":1,"id":1,"single":1})");
  EXPECT_FALSE(stage.shows("runeSearchResult"));
  // Even an empty list has to open the result, since its okBtn is tapped next.
  receive(MsgType::RUNE_SEARCH_REQUEST, R"({"list": []})");
  stage.wait(0.5);
  tap("runeSearchResult/okBtn");
  stage.sent.clear();
  tap("searchTenBtn");
  tap("btn_ok");
  EXPECT_TRUE(stage.shows("MessageBox")) << "too few paid gems";
  EXPECT_TRUE(stage.sent.empty());
}

TEST_F(DrawTest, aFreeDrawIsFreeOnlyOnce) {
  // By this message free draws are left and there is no wait. After one order the client must no
  // longer count on it, and with the tokens gone it asks for gems.
  pool(1, 0);
  tap("searchOneBtn");
  receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 6})");  // no token is left
  receive(MsgType::RUNE_SEARCH_REQUEST, R"({"list": [{"itemType": 1, "id": 2511, "amount": 3}]})");
  stage.wait(0.5);
  stage.sent.clear();
  tap("runeSearchResult/searchOneBtn");  // before the server has told what is free now
  EXPECT_TRUE(stage.sent.empty());
  EXPECT_TRUE(stage.shows("btn_ok"));
}

TEST_F(DrawTest, runesAreTurnedUpBeforeAllIsShown) {
  pool(1);
  tap("searchOneBtn");
  std::string list;
  // Gives eight runes of types 1 to 5 and qualities 1 to 3, with levels 1 and 2 in turn: i = 0 is
  // 101 at level 1, i = 1 is 202 at level 2, i = 7 is 302 at level 2. Each entry ends with a
  // comma, which the list below needs before its first item.
  for (int i = 0; i < 8; i++)
    list += entry(i + 1, 101 + i % 5 * 100 + i % 3, 1 + i % 2, i % 6, R"(, "itemType": 2)") + ",";
  receive(
      MsgType::RUNE_SEARCH_REQUEST,
      fmt::format(
          R"({{"list": [{}{{"itemType": 1, "id": 2512, "amount": 4}}, {{"itemType": 1, "id": 2521, "amount": 1}}]}})",
          list));
  stage.wait(1);
  stage.shot("cardDrawLayer");
  // The runes are still being turned up, and the way out appears only after that or after
  // btn_skip.
  EXPECT_FALSE(stage.shows("okBtn"));
  tap("btn_skip");
  stage.shot("runeSearchResult");
  EXPECT_FALSE(stage.shows("runeCell[0]/lvBox")) << "of the first level";
  EXPECT_TRUE(stage.shows("runeCell[1]/lvBox"));
  // The eight runes fill cells 0 to 7, so the two items follow as 8 and 9.
  EXPECT_EQ(stage.text("itemCell[8]/label_num"), "4");
  EXPECT_FALSE(stage.shows("itemCell[9]/label_num")) << "a single one needs no number";
  tap("runeCell[1]");
  EXPECT_TRUE(stage.shows("runeDetailView"));
  // From a result the rune can be looked at but not improved.
  EXPECT_FALSE(stage.shows("btn_strength"));
}

}  // namespace
