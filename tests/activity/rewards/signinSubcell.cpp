/*
 * Tests the sign-in calendar of activity 3 and the advanced one of 88, which has to be bought. The
 * days come as a list through show, a tap on a due day sends the claim, and the update that
 * follows marks it as taken and clears the red point. Cells count from 0, so day 5 is
 * Button_item[4].
 */
#include "model/state/ranks.h"
#include "tests/activity/ActivityTest.h"

class signinSubcell : public ActivityTest {};

TEST_F(signinSubcell, claimsTheDayOnce) {
  change(rankState()).UI_REDPOINT["promotionBtn"]["3"] = 1;
  std::string days;
  for (int day = 1; day <= 28; ++day)
    days += (day > 1 ? "," : "") + std::string(R"({"defId": )") + std::to_string(day) +
            R"(, "dshow": 1, "status": )" +
            (day < 5    ? "2"
             : day == 5 ? "1"
                        : "0") +
            R"(, "items": [[9008, 1000]]})";
  show(3, R"("list": [)" + days + "]");
  stage.shot("signinSubcell");
  stage.tap("Button_item[5]/Image_quality");  // a day to come
  EXPECT_FALSE(stage.hasSent(MsgType::ACTIVITY_UPDATE_DETAIL));
  // The tap on day 6 opened a tip in place of a claim; it is put away before the next day is
  // tapped.
  stage.tap("itemDetailTip/Button_5");

  stage.tap("Button_item[4]/Image_quality");
  EXPECT_EQ(claimed(), R"({"activityId":3,"defid":5,"typeid":0,"num":0})");
  // An error is no proof of a claim: the day stays due and the red point stays until the update
  // arrives.
  stage.receive(MsgType::ERROR_ALERT, R"({"v": "ALREADY_SIGN"})");
  stage.wait(0.1);
  EXPECT_TRUE(stage.shows("Button_item[4]/Panel_today"));
  EXPECT_EQ(rankState().UI_REDPOINT.at("promotionBtn").count("3"), 1u);
  update(3, R"("id": 5, "status": 2)");
  EXPECT_TRUE(stage.shows("Button_item[4]/Panel_gray"));
  EXPECT_FALSE(stage.shows("Button_item[4]/shuangbei"));
  EXPECT_EQ(rankState().UI_REDPOINT.at("promotionBtn").count("3"), 0u);
  EXPECT_FALSE(stage.shows("Button_buy"));
}

TEST_F(signinSubcell, opensAtTheDayThatIsDue) {
  std::string days;
  // The days have no defId here, so their place in the list has to do. Day 60 is cell 59, far
  // down, and must be in view without a drag.
  for (int day = 1; day <= 70; ++day)
    days += (day > 1 ? "," : "") + std::string(R"({"status": )") + (day == 60 ? "1" : "0") + "}";
  show(3, R"("list": [)" + days + "]");
  EXPECT_TRUE(stage.shows("Button_item[59]/Panel_today"));
}

TEST_F(signinSubcell, theAdvancedOneIsBoughtOnce) {
  sell(401);
  // Pairs are split by semicolons, and the one for rechargeId 401 counts: 60, not the 20 that
  // belongs to 7.
  show(88, R"("rechargeId": 401, "clientShow": "7,20;401,60", "list": [{"defId": 1, "items": [[9008, 5]]}])");
  EXPECT_EQ(stage.text("Button_buy").substr(0, 5), "$4.99");
  EXPECT_EQ(stage.text("text_discount"), "60%");
  stage.tap("Button_buy");
  EXPECT_EQ(stage.lastSent(MsgType::RECHARGE_CHECK), R"({"rid":401})");
  // One update does two things: active takes the buy button away, and status 1 makes day 1 due.
  update(88, R"("id": 1, "status": 1, "rechargeId": 401, "active": true)");
  EXPECT_FALSE(stage.shows("Button_buy"));
  EXPECT_TRUE(stage.shows("Panel_today"));
}
