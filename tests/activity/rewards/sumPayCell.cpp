/*
 * Shows the same three steps under the activity ids 34, 39 and 46 and checks their order, what a
 * claim sends and where the button of an unreached step leads. Every test starts with show, and
 * step[n] counts rows as sorted on screen, not as listed in the state.
 */
#include "tests/activity/ActivityTest.h"

class sumPayCell : public ActivityTest {
 protected:
  // With a value of 600, step 500 can be claimed (status 1), 1000 is not reached (status 0) and
  // 100 is claimed already (status 2). The dates lie 60000 ms apart, hence the countdown of
  // 0:01:00.
  const std::string state = R"("value": 600, "openDate": 1700000000000, "endDate": 1700000060000, "list": [
      {"id": 1000, "status": 0, "items": [[9008, 5]]}, {"id": 100, "status": 2, "items": [[9008, 5]]},
      {"id": 500, "status": 1, "items": [[9008, 5], [104, 2]]}])";
};

TEST_F(sumPayCell, claimsWhatIsReachedAndLeadsToTheRest) {
  show(34, state);
  EXPECT_EQ(stage.text("step[0]/Text_progress"), "500/500");
  EXPECT_EQ(stage.text("Text_time_countdown"), "Time left: 0:01:00");
  stage.shot("sumPayCell");
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":34,"defid":500,"typeid":0,"num":0})");
  update(34, R"("value": 600, "list": [{"id": 500, "status": 2}, {"id": 1000, "status": 0}])");
  // The claimed 500 sinks below 1000. Progress stops at the goal, so 600 read as 500/500 before
  // and reads 600/1,000 now.
  EXPECT_EQ(stage.text("step[0]/Text_progress"), "600/1,000");
  stage.wait(60);
  EXPECT_FALSE(stage.shows("Text_time_countdown"));
  EXPECT_EQ(stage.text("Text_countDown"), "Over");

  stage.tap("step[0]/Button_get");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":99})");
  stage.receive(MsgType::ACTIVITY_LIST, R"({"list": [{"gp": 99, "id": 44}]})");
  EXPECT_TRUE(stage.shows("promotionView"));
}

TEST_F(sumPayCell, spendingLeadsNowhereAndPutsClaimsFirst) {
  show(39, state);
  EXPECT_EQ(stage.text("step[0]/Text_progress"), "500/500");
  EXPECT_FALSE(stage.find("step[1]/Button_get")->enabled());
  EXPECT_TRUE(stage.shows("step[2]/Image_got"));
}

TEST_F(sumPayCell, theAltarHasToBeOpen) {
  show(46, state);
  stage.tap("step[1]/Button_get");
  EXPECT_EQ(stage.text("tip"), "The rune altar is not open yet.");
  EXPECT_FALSE(stage.shows("promotionView"));
}
