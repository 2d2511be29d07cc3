/*
 * Sends activity messages to the model and checks the records they leave in user, along with the
 * tips, boxes and popups asked of host. ACTIVITY_INIT_VIEW creates or refreshes the record under
 * its activityId, and ACTIVITY_UPDATE_DETAIL then changes parts of it. Some activities have a
 * record type of their own, while others keep the sent content as it came in sentActivityData.
 * Messages must arrive in that order, as an update has nothing to change before the first view.
 */
#include "model/records/activities.h"
#include "model/Ask.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, eachActivityKeepsItsOwnRecord) {
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 24, "countDown": 5000, "list": [1]})");
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 58, "countDown": 5, "list": [2]})");
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 49, "score": 8})");
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 49, "type": 1})");
  wait(1);
  // The labour record takes its countDown in milliseconds, so 5000 less one second leaves 4000.
  // The exchange below was sent 5, which until reads as seconds, and ends at the same 4000.
  auto labour = user.getActivity<labourData>(ACTIVITY_ID_LABOUR);
  ASSERT_TRUE(labour);
  EXPECT_EQ(labour->countDown.left(), 4000);
  // Asking for a record under the wrong type gives null, not a cast of the other type.
  EXPECT_FALSE(user.getActivity<sentActivityData>(ACTIVITY_ID_LABOUR));
  auto exchange = user.getActivity<sentActivityData>(ACTIVITY_ID_LIMIT_EXCHANGE);
  ASSERT_TRUE(exchange);
  EXPECT_EQ(toJson(exchange->content["list"]), "[2]");
  EXPECT_EQ(exchange->until("countDown").left(), 4000);
  // The update for 49 carried no score, so the 8 from the first view stays.
  EXPECT_EQ(user.turnplateScore, 8);
}

// Activity 34 takes an update as a plain merge, but for 69 the update names a place inside the
// list.
TEST_F(ModelTest, updatesReachWhatWasSent) {
  auto content = [&](int64_t id) { return toJson(user.getActivity<sentActivityData>(id)->content); };
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 34, "value": 1})");
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 34, "value": 2})");
  EXPECT_EQ(content(34), R"({"activityId":34,"value":2})");
  receive(MsgType::ACTIVITY_INIT_VIEW,
          R"({"activityId": 69, "day": 2, "list": [{}, {"list": [{"id": 7, "status": 1}]}]})");
  // Days count from 1, so day 2 is the second entry of the list, where item 7 gets status 2. The
  // next message names day 9, beyond the end of the list, and must change nothing.
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 69, "day": 2, "defid": 7, "status": 2})");
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 69, "day": 9, "defid": 7, "status": 0})");
  EXPECT_EQ(content(69), R"({"activityId":69,"day":2,"list":[{},{"list":[{"id":7,"status":2}]}]})");
}

TEST_F(ModelTest, activityListsAreSortedByNumber) {
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 10, "list": [{"lv": 30}, {"lv": 10}, {"lv": 20}]})");
  EXPECT_EQ(toJson(user.getActivity<foundationData>(10)->dlist), R"([{"lv":10},{"lv":20},{"lv":30}])");
  // The lv sent as text still finds the entry with the number 20. Only the status is added, and lv
  // keeps its type.
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 10, "list": [{"lv": "20", "status": 1}]})");
  EXPECT_EQ(toJson(user.getActivity<foundationData>(10)->dlist),
            R"([{"lv":10},{"lv":20,"status":1},{"lv":30}])");

  // Activity 12 changes its record type: without "open" it is a notice with a countdown in
  // seconds, and with "open" it holds the details.
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 12, "countDown": 60})");
  EXPECT_EQ(user.getActivity<timeLimitNoticeData>(12)->countDown.left(), 60'000);
  receive(MsgType::ACTIVITY_INIT_VIEW,
          R"({"activityId": 12, "open": 1, "list": [{"key": "10"}, {"key": "9"}]})");
  // This view has no list, so the one sent before must remain for the update below.
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 12, "open": 2})");
  // The stage 9 is matched to the key "9". That entry comes before "10" because keys are compared
  // as numbers; as text, "10" would be first.
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 12, "stage": 9, "status": 2})");
  EXPECT_EQ(toJson(user.getActivity<timeLimitDetailData>(12)->list),
            R"([{"key":"9","status":2},{"key":"10"}])");

  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 14, "needs": {"2002": "5", "1001": "3"}})");
  EXPECT_EQ(user.getActivity<festivalExchangeData>(14)->needs,
            (std::map<int64_t, int64_t>{{1001, 3}, {2002, 5}}));
}

// Activities 48 and 88 have no record here, and 88 even uses the same item id 4. Neither may touch
// the sign-in days.
TEST_F(ModelTest, updatesLeaveOtherActivitiesAlone) {
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 3, "list": [{"defId": 4, "status": 1}]})");
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 48, "status": 1})");
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 88, "id": 4, "status": 0})");
  // The id picks the day by its defId. The status goes to that day, but active belongs to the
  // whole record.
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 3, "id": 4, "status": 2, "active": true})");
  auto days = user.getActivity<signInData>(ACTIVITY_ID_SIGN_IN);
  ASSERT_TRUE(days);
  EXPECT_EQ(toJson(days->items), R"([{"defId":4,"status":2}])");
  EXPECT_TRUE(days->active);
}

TEST_F(ModelTest, boughtGiftsAreCounted) {
  for (std::string id : {"11", "21"}) {
    // Tips from the first activity would otherwise be counted again for the second.
    host.tips.clear();
    receive(MsgType::ACTIVITY_INIT_VIEW,
            R"({"activityId": )" + id + R"(, "rewarder": [{"id": 5, "time": 90}, {"id": 6}, {"id": 7}]})");
    // Gifts 5 and 7 are known and give one tip each, even though 7 was bought twice. Gift 8 is not
    // in the list and gives none.
    receive(MsgType::ACTIVITY_UPDATE_DETAIL,
            R"({"activityId": )" + id + R"(, "gls": {"5": 1, "7": 2, "8": 1}})");
    EXPECT_EQ(host.tips, (Lines{"purchaseSuccessful", "purchaseSuccessful"})) << id;
  }
  const auto& gifts = user.getActivity<newSpringGiftData>(21)->rewarder;
  EXPECT_EQ(gifts[0].time->left(), 90'000);
  // A gift sent without a time has no countdown at all, rather than one that has run out.
  EXPECT_FALSE(gifts[1].time);
  EXPECT_EQ(gifts[2].value, 2);
}

// An update may carry just the fields that changed. Fields it leaves out keep their value, and a
// countdown among them must go on running instead of starting again.
TEST_F(ModelTest, whatAnUpdateLeavesOutHasNotChanged) {
  // All that say whether an event runs, and how long.
  for (std::string id : {"15", "20", "27", "34", "48", "50", "53", "54", "66", "67", "68", "104", "107"}) {
    receive(MsgType::ACTIVITY_INIT_VIEW,
            R"({"activityId": )" + id + R"(, "open": 1, "countdown": 60, "value": 1, "list": [1]})");
    wait(20);
    receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": )" + id + R"(, "value": 2})");
    const auto event = user.getActivity<sentActivityData>(Value(id).toInt());
    ASSERT_TRUE(event) << id;
    EXPECT_EQ(toJson(event->content),
              R"({"activityId":)" + id + R"(,"open":1,"countdown":60,"value":2,"list":[1]})");
    // The content still says 60, but 20 seconds had passed before the update, so 40 remain. A
    // restart on the update would give 60'000.
    EXPECT_EQ(event->until("countdown").left(), 40'000) << id;
  }
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 64, "price": 9, "items": [[1, 2]], "status": 1})");
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 64, "status": 2})");
  const auto pack = user.getActivity<newComerData>(64);
  EXPECT_EQ(toJson(pack->items) + pack->price.toText() + std::to_string(pack->status), "[[1,2]]92");
}

// A second view is merged into the first: endDate and wuXunNm are replaced, and the openDate it
// lacks is kept.
TEST_F(ModelTest, exchangesKeepTheirDates) {
  receive(MsgType::ACTIVITY_INIT_VIEW,
          R"({"activityId": 27, "openDate": 100, "endDate": 200, "wuXunNm": 1})");
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 27, "endDate": 300, "wuXunNm": 3})");
  EXPECT_EQ(toJson(user.getActivity<sentActivityData>(27)->content),
            R"({"activityId":27,"openDate":100,"endDate":300,"wuXunNm":3})");
}

TEST_F(ModelTest, wishesAreShownOneByOneAndCounted) {
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 28, "haveNum": "1", "synHave": [[5, 1], [6, 1]]})");
  // Both items get a popup of their own. The id "6" is text but matches the 6 in synHave, whose
  // entry becomes the sent id and num.
  receive(MsgType::ACTIVITY_WISH, R"({"items": [[6, 1], [9, 2]], "id": "6", "num": 2})");
  // An empty list and an empty text count as not sent, so neither wipes what the wish just stored.
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 28, "synHave": [], "haveNum": ""})");
  receive(MsgType::ACTIVITY_AURGURY, R"({"haveNum": "4"})");
  auto activity = user.getActivity<composeData>(28);
  EXPECT_EQ(toJson(activity->synHave), R"([[5,1],["6",2]])");
  EXPECT_EQ(activity->haveNum.text(), "4");
  EXPECT_EQ(host.asked[Ask::showRewardPopup].size(), 2u);
}

TEST_F(ModelTest, theWheelQueuesItsWinners) {
  // With no record for the wheel yet, this winner is dropped, so the queue later starts with Ada.
  receive(MsgType::ACTIVITY_DARW_RECORD, R"({"name": "too early"})");
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 6, "rewarder": [{"name": "Ada"}]})");
  receive(MsgType::ACTIVITY_DARW_RECORD, R"({"name": "Bo"})");
  const auto& winners = user.getActivity<turnplateData>(6)->rewardersQueue;
  ASSERT_EQ(winners.size(), 2u);
  EXPECT_EQ(winners[1]["name"].text(), "Bo");
  // The reward of the wheel is announced here without a popup.
  receive(MsgType::ACTIVITY_FINISH_REWARD, R"({"activityId": 6, "items": [[1, 1]]})");
  EXPECT_FALSE(host.asked.contains(Ask::showRewardPopup));
}

TEST_F(ModelTest, monthCardsAndCodes) {
  receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 43, "list": [{"id": 1}, {"id": 2}]})");
  receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 43, "id": 2, "status": 1})");
  EXPECT_EQ(user.getActivity<sentActivityData>(43)->content["list"][1]["status"].toInt(), 1);

  // Only 1 is a success. 0 and -4 have messages of their own, the latter even as text, and other
  // values share the general failure. A null must land there too and not be read as 0.
  for (const char* value : {"1", "0", "\"-4\"", "-5", "7", "null"})
    receive(MsgType::EXCHANGE_ACTIVITY, std::string(R"({"value": )") + value + "}");
  EXPECT_EQ(host.tips, Lines{"giftCodeRedeemed"});
  EXPECT_EQ(host.boxes, (Lines{"noSuchGiftCode", "giftCodeNotForServer", "giftCodeFailed", "giftCodeFailed",
                               "giftCodeFailed"}));
}
