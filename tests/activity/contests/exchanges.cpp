/*
 * Tests the activities in which medals, points or collected things are traded for goods. Each view
 * carries both the player's stock and the offers, and a test checks which offers can be taken, how
 * many at once and what the claim says. Updates then bring a smaller stock or a lower limit, and
 * the window has to follow.
 */
#include "model/PlayerData.h"
#include "tests/activity/ActivityTest.h"

class exchanges : public ActivityTest {};

TEST_F(exchanges, medalsBuyGoods) {
  change(user()).diamond = 5;
  // A limit of -1 means no limit and shows no text, 3 is the number left, and 0 means used up and
  // is marked as got.
  show(27, R"("wuXunNm": 100, "list": [{"defId": 1, "limit": -1, "price": [[7406, 20]]},
      {"defId": 2, "limit": 3, "price": [[7406, 80], [9008, 10]]}, {"defId": 3, "limit": 0, "price": [[7406, 5]]}])");
  stage.shot("medalSubcell");
  EXPECT_EQ(stage.text("exchange[0]/Text_left"), "");
  EXPECT_EQ(stage.text("exchange[1]/Text_left"), "Left: 3");
  EXPECT_TRUE(stage.shows("exchange[2]/Image_got"));
  stage.tap("exchange[1]/Button_get");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_MEDAL_EXCHANGE), R"({"defId":2})");
  // The empty list comes with the new number of medals, which must be taken over all the same.
  update(27, R"("wuXunNm": 20, "list": [])");
  EXPECT_EQ(stage.text("Text_MedelNum"), "Medals: 20");
}

TEST_F(exchanges, onesOwnPointsAndTheRestSayHowMany) {
  show(31,
       R"("moonScore": 250, "desc": "Moon coins", "list": [{"defId": 1, "limit": 5, "price": [[7407, 100]]},
      {"defId": 2, "limit": -1, "price": [[7407, 300]]}])");
  // 300 coins are asked and only 250 are there, so a tip appears and no number is asked for.
  stage.tap("exchange[1]/Button_get");
  EXPECT_EQ(stage.text("tip"), "Not enough moon coins.");
  stage.tap("exchange[0]/Button_get");
  stage.wait(0.5);
  stage.shot("GoodsExchangeView");
  stage.tap("btn_add");
  // The number starts at 1, so two steps would make 3. But 250 coins pay for only two at 100 each,
  // and it must stop at 2.
  stage.tap("btn_add");
  stage.tap("btn_ok");
  EXPECT_EQ(claimed(), R"({"activityId":31,"defid":1,"typeid":0,"num":2})");
  update(31, R"("moonScore": 50, "list": [{"defId": 1, "limit": 3}])");
  EXPECT_EQ(stage.text("exchange[0]/Text_left"), "Left: 3");
}

TEST_F(exchanges, festivalsTradeSets) {
  // "needs" is what the player has. Nothing of 7403 is there, so the second set cannot be traded.
  show(
      14,
      R"("needs": {"7401": 3, "7402": 1}, "items": [{"id": 7101, "need": [7401, 7402]}, {"id": 7102, "need": [7401, 7403]}])");
  stage.shot("nationalDaySubcell");
  EXPECT_FALSE(stage.find("exchange[1]/Button_get")->enabled());
  stage.tap("exchange[0]/Button_get");
  stage.wait(0.5);
  stage.tap("btn_ok");
  EXPECT_EQ(claimed(), R"({"activityId":14,"defid":7101,"typeid":0,"num":1})");
  // The new stock replaces the old one as a whole: 7402 is no longer named, so the first set is
  // out of reach too.
  update(14, R"("needs": {"7401": 2})");
  EXPECT_FALSE(stage.find("exchange[0]/Button_get")->enabled());
}

TEST_F(exchanges, pointsAndGoodLuck) {
  change(user()).uid = 8;
  // "gd" pays for the exchanges: 60 is enough for 50 but not for 90. "sc" opens the chests: 1500
  // reaches 1000 but not 2000, and 7101 is already in "gls", so chest 1 is the one to claim.
  show(20, R"("open": 1, "show": 1, "gd": 60, "sc": 1500, "countdown": 60, "gls": {"7101": 1},
      "er": [{"id": 104, "need": [7406, 50], "max": 3, "cur": 1}, {"id": 303, "need": [7406, 90], "max": 3}],
      "tr": [{"id": 7101, "need": [500]}, {"id": 7102, "need": [1000]}, {"id": 7103, "need": [2000]}])");
  stage.shot("NewYear");
  EXPECT_FALSE(stage.find("exchange[1]/Button_get")->enabled());
  stage.tap("exchange[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":20,"defid":104,"typeid":1,"num":0})");
  // The first claim gets an error as its answer, and the next one must still go out.
  stage.receive(MsgType::ERROR_ALERT, "{}");
  stage.tap("chest[1]/box");
  EXPECT_EQ(claimed(), R"({"activityId":20,"defid":7102,"typeid":2,"num":0})");
  update(20, R"("typeid": 2, "show": 1, "gls": {"7101": 1, "7102": 1})");
  EXPECT_TRUE(stage.shows("chest[1]/got"));
  stage.tap("Button_AllRank");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_RANK_LIST), R"({"typeId":9})");
  stage.receive(MsgType::WORLD_RANK_LIST,
                R"({"typeId": 9, "list": [{"item": [7, 9, "Ada", 5, "OAK"]}, {"item": [8, 5, "Me"]}]})");
  EXPECT_TRUE(stage.shows("rank[1]/Image_own"));
  stage.tap("Button_RankGift");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIMIT_REWARDS), R"({"type":3})");
}

TEST_F(exchanges, tasksBringPointsForAShop) {
  show(58, R"("open": 0, "countDown": 60)");
  stage.tap("Button_Shop");
  EXPECT_EQ(stage.text("tip"), "It is not the time for this.");
  // The second task is done and can be claimed, so it moves ahead of the first. The number after
  // the @ is put into the text, as in "Train 10 soldiers".
  show(
      58,
      R"("open": 1, "countDown": 60, "list": [{"id": 1, "desc": "tid44080@50", "awardNum": 40, "times": 5, "target": 50, "status": 0},
      {"id": 2, "desc": "tid44081@10", "awardNum": 40, "times": 10, "target": 10, "status": 1}])");
  stage.shot("limitExchangeCell");
  EXPECT_EQ(stage.text("step[0]/Text_title"), "Train 10 soldiers");
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":58,"defid":2,"typeid":0,"num":0})");
  update(58, R"("list": [{"id": 2, "desc": "tid44081@10", "status": 2}])");
  EXPECT_TRUE(stage.shows("step[0]/Image_got"));
  // The same button only gave a tip while the event was closed; now it asks for the shop.
  stage.tap("Button_Shop");
  EXPECT_EQ(stage.lastSent(MsgType::SHOP_INIT), R"({"shopId":16})");
}
