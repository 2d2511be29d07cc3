/*
 * Shows packs for sale in activities 11, 45 and 21 and checks their limits, their buy buttons and
 * the moment they end. A test passes the packs with show, changes counts with update, and lets
 * time run with stage.wait. The three activities word their limits and keep their time
 * differently, so an expectation for one doesn't carry over to another.
 */
#include "tests/activity/ActivityTest.h"

class giftSubcell : public ActivityTest {
 protected:
  // Runs anew for each test, so 402 is on sale before any pack that refers to it is shown.
  giftSubcell() { sell(402); }
};

TEST_F(giftSubcell, limitedPacksEndWhileOneLooks) {
  show(
      11,
      R"("rewarder": [{"id": 1, "rid": 402, "bg": 1, "itemId": 104, "limit": 2, "value": 1, "time": 5, "descPercent": 80},
                           {"id": 2, "rid": 402, "bg": 2, "itemId": 104, "limit": 1, "value": 1, "time": 60},
                           {"id": 3, "rid": 402, "bg": 3, "itemId": 104, "limit": 1, "value": 0},
                           {"id": 4, "rid": 999, "bg": 3, "itemId": 104, "limit": 1, "value": 0, "time": 60}])");
  // Pack 1 has 1 of 2 bought, hence one left; pack 2 has 1 of 1, hence its button is off although
  // its 60 seconds are still running.
  EXPECT_EQ(stage.text("Panel_item[0]/Text_limit"), "1 left");
  EXPECT_EQ(stage.text("Panel_item[1]/Text_limit"), "Bought");
  EXPECT_FALSE(stage.find("Panel_item[1]/Button_get")->enabled());
  EXPECT_FALSE(stage.find("Panel_item[2]/Button_get")->enabled());
  EXPECT_TRUE(stage.shows("Image_Arrow"));
  stage.shot("giftSubcell");
  stage.tap("Button_Reset");
  EXPECT_EQ(stage.text("tip"), "You have too little of this: Merchant's Scroll");
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_ADD, R"({"iteminfo": {"uid": 1, "defId": 77, "count": 1}})");
  EXPECT_EQ(stage.text("Text_Reset_Gem"), "1/1");
  // A second stack of 77 under another uid: the stacks are added up, 1 + 4, against the one that a
  // reset costs.
  stage.receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 2, "defId": 77, "count": 4}]})");
  stage.mendLink();
  EXPECT_EQ(stage.text("Text_Reset_Gem"), "5/1");
  stage.tap("Panel_item[0]/Button_get");
  EXPECT_EQ(stage.lastSent(MsgType::RECHARGE_CHECK), R"({"rid":402})");
  // Pack 1 was given 5 seconds, so just past them it is over, even with one left to buy.
  stage.wait(5.1);
  EXPECT_EQ(stage.text("Panel_item[0]/Text_limit"), "Over");
  EXPECT_FALSE(stage.find("Panel_item[0]/Button_get")->enabled());
}

TEST_F(giftSubcell, othersAreCounted) {
  show(
      45,
      R"("rewarder": [{"id": 1, "rid": 402, "itemId": 104, "limit": 1}, {"id": 2, "rid": 402, "itemId": 104}])");
  EXPECT_EQ(stage.text("Panel_item[0]/Text_limit"), "Bought 0 of 1");
  EXPECT_FALSE(stage.shows("Button_Reset"));
  // The key is the id of the pack and the value its count: pack 1 reaches its limit of 1, while
  // pack 2 has no limit and stays on sale.
  update(45, R"("gls": {"1": 1})");
  EXPECT_FALSE(stage.find("Panel_item[0]/Button_get")->enabled());
  EXPECT_TRUE(stage.find("Panel_item[1]/Button_get")->enabled());
}

TEST_F(giftSubcell, springPacksEndTogether) {
  // The time stands beside the list and holds for both packs. It is in milliseconds, unlike the
  // seconds within each pack of activity 11.
  show(21, R"("time": 3000, "rewarder": [{"id": 1, "rid": 402, "itemId": 104, "limit": 1},
                                         {"id": 2, "rid": 402, "itemId": 104, "limit": 1, "value": 1}])");
  EXPECT_TRUE(stage.find("Panel_item[0]/Button_get")->enabled());
  EXPECT_FALSE(stage.find("Panel_item[1]/Button_get")->enabled());
  stage.wait(3.1);
  EXPECT_FALSE(stage.find("Panel_item[0]/Button_get")->enabled());
}
