/*
 * Tests the windows that sell offers for a limited time: pages for pushed offers, and lists opened
 * by openTimeGifts and openGiftList. The fixture puts 1101 on sale, offer builds one entry and
 * receive wraps several into a list message. An offer can end by its countdown, by a pushed status
 * or by missing from a newer list, and each way must switch off the buy button.
 */
#include "tests/activity/ActivityTest.h"

class giftOffers : public ActivityTest {
 protected:
  giftOffers() { sell(1101); }
  // The countdown is in milliseconds, so 3000 is shown as 0:00:03. Of the statuses used here, 0
  // can be bought, 2 is over and 3 is bought.
  static Value offer(int id, int status = 0, int countdown = 60'000) {
    const std::string pack =
        R"({"id": 1101, "rid": 1101, "bg": 2, "itemId": 7102, "descPercent": 70, "kxgold": 500, "descPrice": 30, "limit": 2})";
    return parseJson(R"({"id": )" + std::to_string(id) + R"(, "status": )" + std::to_string(status) +
                     R"(, "countdown": )" + std::to_string(countdown) + R"(, "lpd": )" + pack + "}");
  }
  void receive(MsgType type, std::initializer_list<Value> list) {
    stage.receive(type, toJson(Value::table({{"id", 2}, {"list", Value::list(list)}})));
  }
};

TEST_F(giftOffers, pushedOnesArePages) {
  openPushedGifts(Value::list({offer(1, 0, 3000), offer(2, 2), offer(3)}));
  stage.wait(0.5);
  stage.shot("limitGiftView");
  EXPECT_FALSE(stage.shows("Image_Left_arr"));
  EXPECT_EQ(stage.text("text_time"), "0:00:03 (2 left)");
  stage.wait(3);
  EXPECT_EQ(stage.text("text_time"), "The offer is over");
  EXPECT_FALSE(stage.find("btn_buy")->enabled());
  stage.tap("Image_right_arr");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("Image_Left_arr"));
  // Offer 9 was not among those opened. No check follows these two pushes, so they need only be
  // handled without a crash.
  stage.receive(MsgType::MSG_GIFT_PUSH, toJson(offer(3, 3)));
  stage.receive(MsgType::MSG_GIFT_PUSH, toJson(offer(9, 3)));
}

TEST_F(giftOffers, shortOnesAreMarkedAsReadOnce) {
  openTimeGifts();
  // An empty list must not open a window.
  receive(MsgType::MSG_TIME_GIFT_LIST_UPDATE, {});
  EXPECT_FALSE(stage.shows("limitTimeGiftView"));
  openTimeGifts(2);
  // This push comes ahead of the list and has no pack in it, so it must do no harm while there is
  // nothing to update.
  stage.receive(MsgType::MSG_TIME_GIFT_PUSH, R"({"id": 2, "status": 0})");
  receive(MsgType::MSG_TIME_GIFT_LIST_UPDATE, {offer(1), offer(2), offer(3, 3)});
  stage.wait(0.5);
  stage.shot("limitTimeGiftView");
  // Opening at offer 2 reports that one as read, while offer 1 in cell 0 keeps its red point.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_TIME_GIFT_READ), R"({"id":2})");
  EXPECT_TRUE(stage.shows("table_cell[0]/redpoint"));
  stage.tap("btn_buy");
  EXPECT_EQ(stage.lastSent(MsgType::RECHARGE_CHECK), R"({"rid":1101})");
  stage.receive(MsgType::RECHARGE_CHECK, "{}");
  stage.wait(1);

  stage.receive(MsgType::MSG_TIME_GIFT_PUSH, R"({"id": 2, "status": 2})");
  stage.wait(2);
  EXPECT_EQ(stage.text("text_time"), "The offer is over");
  EXPECT_FALSE(stage.find("btn_buy")->enabled());
}

TEST_F(giftOffers, whoLooksAtOneThatGoesBuysNoOther) {
  // Expects offer 2 to be for sale at first, then sends a list without it. The window must stay on
  // the offer that went and not move on to another, or the next tap on the button would buy
  // something the player never chose.
  const auto expectItIsOver = [this](MsgType type, std::initializer_list<Value> left) {
    stage.wait(0.5);
    EXPECT_TRUE(stage.find("btn_buy")->enabled());
    stage.mendLink();
    receive(type, left);
    EXPECT_EQ(stage.text("text_time"), "The offer is over");
    EXPECT_FALSE(stage.find("btn_buy")->enabled());
  };
  openTimeGifts(2);
  receive(MsgType::MSG_TIME_GIFT_LIST_UPDATE, {offer(1), offer(2)});
  expectItIsOver(MsgType::MSG_TIME_GIFT_LIST_UPDATE, {offer(1)});
  stage.tap("limitTimeGiftView/close");
  openTimeGifts(2);
  // Status 3 arrives before the offer drops out of the list, so the text must stay at Bought and
  // not turn into the one for offers that ran out.
  receive(MsgType::MSG_TIME_GIFT_LIST_UPDATE, {offer(1), offer(2, 3)});
  stage.wait(0.5);
  receive(MsgType::MSG_TIME_GIFT_LIST_UPDATE, {offer(1)});
  EXPECT_EQ(stage.text("text_time"), "Bought");
  stage.tap("limitTimeGiftView/close");
  openGiftList();
  receive(MsgType::MSG_GIFT_LIST_UPDATE, {offer(2)});
  expectItIsOver(MsgType::MSG_GIFT_LIST_UPDATE, {});
}
