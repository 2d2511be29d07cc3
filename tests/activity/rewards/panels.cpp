/*
 * Puts one reward panel after another on the stage, by activity id, and checks its texts, its
 * order of rows and the claims it sends. In a typical test show gives the full data, a tap sends a
 * claim that claimed reads back, and update delivers the server's change, often only in part.
 * Status numbers differ between panels: a login reward is due at 1 and taken at 2, whereas a card
 * of activity 43 is due at 0 and taken at 1. Units of time differ too.
 */
#include "model/PlayerData.h"
#include "model/state/ranks.h"
#include "tests/activity/ActivityTest.h"

class rewardPanels : public ActivityTest {};

// JSON text with pairs of item id and count, made to be spliced into the raw strings below.
const std::string gifts = R"([[9008, 50], [104, 2]])";

TEST_F(rewardPanels, cumulativeLoginSortsAndKeepsItsRedPoint) {
  change(rankState()).UI_REDPOINT["promotionBtn"]["63"] = 1;
  show(
      63,
      R"("openDate": 0, "list": [{"index": 1, "num": 5, "status": 2, "item": )" + gifts +
          R"(}, {"index": 2, "num": 1, "status": 0}, {"index": 3, "num": 3, "status": 1, "item": [[9008, 5]]}])");
  // An openDate of 0 means that there is no end to count down to.
  EXPECT_EQ(stage.text("Text_countDown"), "Forever");
  // What can be claimed comes first, then what is still to be reached, then what was taken:
  // statuses 1, 0, 2 give days 3, 1, 5.
  for (auto [step, title] : {std::pair{0, "Day 3"}, {1, "Day 1"}, {2, "Day 5"}})
    EXPECT_EQ(stage.text("step[" + std::to_string(step) + "]/Text_title"), title);
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":63,"defid":3,"typeid":0,"num":0})");
  // An empty list for another activity must not clear the rows of this one.
  update(85, R"("list": [])");  // another one
  EXPECT_TRUE(stage.shows("step[2]"));
  // The update names just entry 3, and the others stay as they were. With statuses 2, 0 and 2
  // nothing is left to claim, so the red point has to go.
  update(63, R"("list": [{"index": 3, "num": 3, "status": 2}])");
  EXPECT_EQ(rankState().UI_REDPOINT.at("promotionBtn").count("63"), 0u);
}

TEST_F(rewardPanels, sevenDaysEndWithAWarship) {
  // The days arrive out of order as 7, 2, 1 and so on, but day[0] must be the one with id 1, which
  // is already taken.
  show(
      66,
      R"("countdown": 3, "items": [{"id": 7, "status": 0, "reward": [[632, 1]]}, {"id": 2, "status": 0, "reward": )" +
          gifts + R"(}, {"id": 1, "status": 2, "reward": )" + gifts +
          R"(}, {"id": 3}, {"id": 4}, {"id": 5}, {"id": 6}])");
  stage.shot("SevenLoginCell");
  EXPECT_TRUE(stage.shows("day[0]/node_got"));
  EXPECT_FALSE(stage.find("btn_get")->enabled());
  EXPECT_EQ(stage.text("text_time"), "0:00:03");
  // This countdown is in seconds. Once its 3 seconds are over, the button that was off must be
  // able to claim without a new answer from the server.
  stage.wait(3.1);
  stage.tap("btn_get");
  EXPECT_EQ(claimed(), R"({"activityId":66,"defid":0,"typeid":0,"num":0})");
  update(66, R"("items": [{"id": 1, "status": 1, "reward": [[9008, 5]]}])");
  stage.sent.clear();
  stage.wait(0.3);
  stage.tap("day[0]/Button_bg");  // as good as the button
  EXPECT_TRUE(stage.hasSent(MsgType::ACTIVITY_UPDATE_DETAIL));
}

TEST_F(rewardPanels, busyDaysHaveTabsAndWaysToGo) {
  // The opening tab follows "day": 2. Its entries arrive as 2, 3, 1 and are shown as 1, 2, 3: the
  // one to claim, the unfinished one, the closed one.
  show(69, R"("day": 2, "desc": "Seven days", "list": [{"unlock": 1, "list": [
      {"id": 12, "status": 0, "times": 1, "target": 3}]}, {"unlock": 1, "list": [
      {"id": 2, "status": 0, "times": 0, "target": 1, "item": [[9008, 5]]}, {"id": 3, "status": 3, "times": 1, "target": 500},
      {"id": 1, "status": 1, "times": 5, "target": 5, "item": )" +
               gifts + "}]}, {\"unlock\": 0}]");
  stage.shot("dayActiveCell");
  EXPECT_EQ(stage.text("step[0]/Text_title"), "Collect from your fields");
  EXPECT_TRUE(stage.shows("day3/lock"));
  EXPECT_TRUE(stage.shows("day2/redpoint"));
  // Day 3 has unlock 0, so the tap must leave the steps of day 2 in place.
  stage.tap("day3");
  EXPECT_TRUE(stage.shows("step[0]"));
  // The last step has to be scrolled into view before it can be tapped, and the wait lets the list
  // come to rest.
  stage.drag("steps", {0, 200});
  stage.wait(1);
  stage.tap("step[2]/Button_get");  // below the others, as it is closed
  EXPECT_EQ(stage.text("tip"), "This can't be done any more.");
  stage.drag("steps", {0, -200});
  stage.wait(1);
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":69,"defid":1,"typeid":0,"num":0})");
  // Entry 1 is taken now and sinks from step 0 to step 2, below even the closed one. It was the
  // one thing to claim on day 2, so the tab loses its red point.
  update(69, R"("day": 2, "defid": 1, "status": 2)");
  EXPECT_TRUE(stage.shows("step[2]/Image_got"));
  EXPECT_FALSE(stage.shows("day2/redpoint"));
  stage.tap("day1");
  EXPECT_FALSE(stage.find("step[0]/Button_get")->enabled());  // nowhere to go
  stage.tap("day2");
  // Step 0 is entry 2 by now, which is unfinished: its button leads to where the task is done, and
  // that closes the window.
  stage.tap("step[0]/Button_get");
  EXPECT_FALSE(stage.shows("promotionView"));
}

TEST_F(rewardPanels, payingOnSeveralDays) {
  show(36, R"("day": 3, "num": 300, "value": 120, "list": [{"status": 0, "items": )" + gifts +
               R"(}, {"status": 2, "items": )" + gifts + R"(}, {"status": 1, "items": )" + gifts +
               R"(}, {"status": 2, "items": )" + gifts + "}]");
  stage.shot("dayPayCell");
  EXPECT_EQ(stage.text("chest[1]/dayNum"), "Missed");
  EXPECT_EQ(stage.text("rmb_val"), "Bought today: 120 of 300 gems");
  stage.tap("Button_lingqu");
  EXPECT_EQ(claimed(), R"({"activityId":36,"defid":0,"typeid":0,"num":0})");
  // With the third day at status 2 there is nothing to claim, so the same button now leads to the
  // activities of group 99 instead. The days come without their items here.
  update(36, R"("day": 3, "num": 300, "list": [{"status": 0}, {"status": 2}, {"status": 2}])");
  stage.tap("Button_lingqu");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":99})");
}

TEST_F(rewardPanels, spendingInADay) {
  show(40,
       R"("value": 700, "countdown": 1500, "list": [{"id": 1, "num": 100, "status": 2, "items": [[9008, 5]]},
                                                        {"id": 2, "num": 500, "status": 1, "items": [[9008, 9]]}])");
  // The value of 700 is above the highest goal, so the text is capped at 500/500.
  EXPECT_EQ(stage.text("rmb_val"), "Spent today: 500/500 gems");
  stage.tap("chest[1]/box");
  EXPECT_EQ(claimed(), R"({"activityId":40,"defid":2,"typeid":0,"num":0})");
  // Without a list or a value the panel must still open.
  show(40);  // nothing at all
}

TEST_F(rewardPanels, theFirstPurchase) {
  // One button serves two statuses: at 3 it leads to activity 44, at 1 it claims. At 2 another
  // button, for what was taken, is shown. The updates below go through 1, 2 and back to 3, each
  // with nothing but the status.
  show(1, R"("status": 3, "clientShow": 300, "items": )" + gifts);
  stage.shot("firstBuySubcell");
  EXPECT_EQ(stage.text("text_discount"), "300%");
  update(1, R"("status": 1)");
  stage.tap("Button_lingqu");
  EXPECT_EQ(claimed(), R"({"activityId":1,"defid":0,"typeid":0,"num":0})");
  update(1, R"("status": 2)");
  EXPECT_TRUE(stage.shows("Button_yilingqu"));
  update(1, R"("status": 3)");
  stage.tap("Button_lingqu");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_INIT_VIEW), R"({"id":44})");
}

TEST_F(rewardPanels, theFundPaysAtEveryLevel) {
  sell(5);
  // The levels arrive as 1, 20, 10 and are shown by level, whatever their status: level 10,
  // already taken, is step 1 and level 20 is step 2. The claim uses the level as its defid.
  show(10, R"("rechargeId": 5, "active": false, "multiplying": [500, 12000], "changeLimit": 980, "list": [
      {"lv": 1, "status": 1, "rewarder": [9017, 100]}, {"lv": 20, "status": 0, "rewarder": [9017, 100]},
      {"lv": 10, "status": 2, "rewarder": [9017, 100]}])");
  stage.shot("foundationSubcell");
  EXPECT_EQ(stage.text("step[2]/Text_title"), "Town centre level 20");
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":10,"defid":1,"typeid":0,"num":0})");
  update(10, R"("list": [{"lv": 1, "status": 0}])");
  EXPECT_TRUE(stage.shows("step[1]/Image_got"));
}

TEST_F(rewardPanels, thePlanForEveryDay) {
  sell(6);
  show(
      23,
      R"("rid": 6, "rwd": 7101, "buy": 1, "nm": 3, "tl": 7, "ls": {"1": 1}, "tr": [[1, 7101], [3, 7102], [7, 7103]])");
  stage.shot("EveryDayBuy");
  EXPECT_FALSE(stage.find("Button_buy")->enabled());
  EXPECT_TRUE(stage.shows("chest[0]/got"));
  // The claim carries the place of the chest counted from 1, so chest[1] sends 2 and not the 3
  // that its entry begins with.
  stage.tap("chest[1]/box");
  EXPECT_EQ(claimed(), R"({"activityId":23,"defid":2,"typeid":0,"num":0})");
  stage.receive(MsgType::ERROR_ALERT, "{}");
  // This chest can't be claimed yet, so a tap shows what is in it.
  stage.tap("chest[2]/box");
  EXPECT_TRUE(stage.shows("giftDetailCell"));
  update(23, R"("gls": [1, 1])");  // marks from the first one on may come as a list
  EXPECT_TRUE(stage.shows("chest[1]/got"));
  EXPECT_FALSE(stage.shows("chest[2]/got"));
}

TEST_F(rewardPanels, privilegesAreBoughtInOrder) {
  for (int id : {501, 502, 503}) sell(id, "$9.99", R"("kxgold": 500, "items": [[104, 5]])");
  // With the first one bought, just the second is for sale; the third has to wait until the update
  // lists the second as bought too. The std of 3000 is in milliseconds, and after it even the
  // third can't be bought.
  show(33, R"("gls": [1], "list": [501, 502, 503], "cd": "300,80", "std": 3000)");
  stage.shot("activityVIP");
  EXPECT_EQ(stage.text("up_discount"), "80%");
  EXPECT_TRUE(stage.shows("a_v_cell[0]/a_v_buying"));
  EXPECT_TRUE(stage.find("a_v_cell[1]/a_v_Button_buy")->enabled());
  EXPECT_FALSE(stage.find("a_v_cell[2]/a_v_Button_buy")->enabled());
  update(33, R"("gls": [1, 2])");
  EXPECT_TRUE(stage.find("a_v_cell[2]/a_v_Button_buy")->enabled());
  stage.wait(3.1);
  EXPECT_FALSE(stage.find("a_v_cell[2]/a_v_Button_buy")->enabled());
}

TEST_F(rewardPanels, landsOpenChests) {
  show(68, R"("leftTm": 3600, "landLv": 12, "tasks": [[5, 3, 3], [2, 1, 4], [3, -1, 2], [1, 4, 4]],
      "landLvSts": {"1": {"totlaLandLv": 5, "status": 1, "rewards": [[9008, 5]]}, "2": {"totlaLandLv": 10, "rewards": [[9008, 5]]},
                    "3": {"totlaLandLv": 30, "rewards": [[9008, 5]]}})");
  stage.shot("LandExpandCell");
  EXPECT_EQ(stage.text("step[0]/Text_title"), "Take 3 lands");
  EXPECT_EQ(stage.text("step[1]/Text_title"), "Own a stronghold");
  // The third step lies below the visible part and is scrolled into view before its text is read.
  stage.drag("steps", {0, 200});
  stage.wait(1);
  EXPECT_EQ(stage.text("step[2]/Text_title"), "Take 8 lands");
  // A landLv of 12 reaches the 10 of entry 2 but not the 30 of entry 3. The claim for a chest has
  // typeid 1 and carries the key of the entry in num, while defid stays 0.
  stage.tap("chest[1]/box");
  EXPECT_EQ(claimed(), R"({"activityId":68,"defid":0,"typeid":1,"num":2})");
}

TEST_F(rewardPanels, theRoadOfBattlesHasThreeKinds) {
  // All entries are of type 2, so the kind shown at first has no steps, and the red point on
  // Button_kill is the hint that something waits there.
  show(107, R"("countDown": 50, "list": [{"type": 2, "index": 3, "status": 0, "score": 9, "need": 5},
      {"type": 2, "index": 1, "status": 2, "score": 1, "need": 5}, {"type": 2, "index": 2, "status": 1, "score": 5, "need": 5}])");
  EXPECT_FALSE(stage.shows("step[0]"));
  EXPECT_TRUE(stage.shows("Button_kill/redpoint"));
  stage.tap("Button_kill");
  stage.shot("fightRoadCell");
  // The entries came with indexes 3, 1, 2, but the one with status 1 is put on top, so step 0
  // claims index 2.
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":107,"defid":2,"typeid":2,"num":0})");
}

TEST_F(rewardPanels, trainingAsksForTheNextStageOnce) {
  // The text stops right after the key leftTm, so that each use can append its own number of
  // seconds.
  const std::string state =
      R"("curSt": 2, "sc": 1500, "scLmt": 6000, "fRwd": [9008, 500], "doneMap": {"1": 0},
      "rwd": {"1": [[9008, 5], [104, 1], [80, 2]], "2": [[9008, 5]], "3": [[9008, 5]]}, "leftTm": )";
  show(67, state + "2");
  stage.shot("HolyLandTrainCell");
  EXPECT_EQ(stage.text("text_score"), "1,500/6,000");
  // Stage 1 lies before the current stage 2, and its 0 in doneMap marks it as not completed.
  EXPECT_EQ(stage.text("stage[0]/state"), "Not completed");
  stage.sent.clear();
  // leftTm is 2, so the stage ends at 2 seconds. Nothing may be sent at 2.1, but by 3.1 the
  // request must be out.
  stage.wait(2.1);
  EXPECT_FALSE(stage.hasSent(MsgType::ACTIVITY_INIT_VIEW)) << "the server may not be there yet";
  stage.wait(1);
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_INIT_VIEW), R"({"id":67})");
  stage.sent.clear();
  // The answer still has the old stage, now with no time left. Asking again at once would repeat
  // without end, so the panel must keep quiet.
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 67, )" + state + "0}");
  stage.wait(2);
  EXPECT_FALSE(stage.hasSent(MsgType::ACTIVITY_INIT_VIEW));
}

TEST_F(rewardPanels, mealsAreEatenOnce) {
  const std::string meals =
      R"("open": 1, "power": 60, "dlist": [{"beginDate": "12:00", "endDate": "14:00"}, {"beginDate": "18:00", "endDate": "20:00"}])";
  show(7, meals);
  stage.shot("freshMeatSubcell");
  stage.tap("Button_eat");
  EXPECT_EQ(claimed(), R"({"activityId":7,"defid":0,"typeid":0,"num":0})");
  // An update with no fields is enough to count as eaten, though the data still has open at 1.
  update(7);
  EXPECT_FALSE(stage.find("Button_eat")->enabled());
  stage.mendLink();  // by then it is evening
  // A full answer replaces what the panel remembered: the very same data makes the button usable
  // again for the next meal.
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 7, )" + meals + "}");
  EXPECT_TRUE(stage.find("Button_eat")->enabled());
}

TEST_F(rewardPanels, strongholdsAreWon) {
  // A processNum of 0 marks the first fort, titled with firstFamily. For the other, the 5 of
  // occNum is capped at the processNum of 3, hence 3/3. The bare 5000 among the reward pairs has
  // to be coped with as well.
  show(83, R"("countdown": 90000, "startDate": 1700000000000, "closeDate": 1700900000000, "list": [
      {"processNum": 0, "firstFamily": "Lions", "rewarder": [[104, 1], [80, 3], 5000]},
      {"processNum": 3, "huan": 2, "occNum": 5, "rewarder": [[104, 1]]}])");
  stage.shot("allianceStrongholdSubcell");
  EXPECT_EQ(stage.text("Panel_stronghold[0]/Text_title"), "First fort: Lions");
  EXPECT_EQ(stage.text("Panel_stronghold[1]/Text_title"), "Forts taken in ring 2: 3/3");
}

TEST_F(rewardPanels, picturesAndQuestions) {
  show(70, R"("openDate": 1700000000000, "endDate": 1700900000000)");
  EXPECT_TRUE(stage.shows("Text_1"));
  EXPECT_FALSE(stage.shows("Button_Go"));
  // Activity 75 has a button, unlike 70, and status 1 switches it off.
  show(75, R"("status": 0)");
  stage.shot("SimpleCell");
  stage.tap("Button_Go");
  update(75, R"("status": 1)");
  EXPECT_FALSE(stage.find("Button_Go")->enabled());
}

TEST_F(rewardPanels, cardsBringSomethingEveryDay) {
  sell(301, "$4.99", R"("items": [[9017, 300]])");
  // The clientShow text pairs a card with its percentage, here 301 with 70. Card 301 is not bought
  // yet, while 302 is on its fourth day with a reward due.
  show(43, R"("clientShow": "301,70", "list": [
      {"id": 301, "status": -1, "limit": 3, "title": "Resources", "content": "Every day for a week.", "time": 90000, "items": )" +
               gifts + R"(}, {"id": 302, "status": 0, "day": 4, "items": )" + gifts + "}]");
  stage.shot("monthCardCell");
  EXPECT_EQ(stage.text("text_discount"), "70%");
  stage.tap("cardItem[1]");
  EXPECT_EQ(stage.text("Text_Time"), "Day 4 of the card");
  stage.tap("Button_Get");
  EXPECT_EQ(claimed(), R"({"activityId":43,"defid":302,"typeid":0,"num":0})");
  // The update for a card has its fields at the top level, not in a list, and id tells which card
  // is meant.
  update(43, R"("id": 302, "status": 1, "day": 4, "items": [])");
  EXPECT_TRUE(stage.shows("Image_got"));
}

TEST_F(rewardPanels, aPackForNewLords) {
  // One gem short of the price of 100: the tap must lead to the activities of group 99 and claim
  // nothing. With exactly 100 below, it claims.
  change(user()).diamond = 99;
  const std::string pack =
      R"("price": 100, "itemId": 9008, "clientShow": "100,80", "time": 60, "items": )" + gifts;
  show(64, pack + R"(, "status": 1)");
  stage.shot("newComerSubcell");
  stage.tap("Button_buy");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":99})");
  change(user()).diamond = 100;
  show(64, pack + R"(, "status": 1)");
  stage.tap("Button_buy");
  EXPECT_EQ(claimed(), R"({"activityId":64,"defid":0,"typeid":0,"num":0})");
  update(64, R"("status": 2, "price": 100)");
  EXPECT_FALSE(stage.find("Button_buy")->enabled());
}

TEST_F(rewardPanels, listsWithoutMore) {
  sell(1, "$0.99", R"("icon": 1, "kxgold": 60)");
  stage.receive(MsgType::RECHARGE,
                R"({"list": [{"id": 2, "type": 1, "rmb": "$4.99", "icon": 2, "kxgold": 300}]})");
  show(44);
  stage.shot("rechargeGemCell");
  EXPECT_FALSE(stage.shows("ritem[1]"));
  show(5, R"("list": [{"defId": 7, "price": 100, "money": 40, "status": 3, "items": [[9008, 5]]}])");
  // The money field is what is still missing, not what was paid: 40 to go of 100.
  EXPECT_EQ(stage.text("step[0]/Text_title"), "Buy gems for 100, 40 to go");
  show(2, R"("list": [{"defId": 1, "status": 1, "items": [[9008, 5]]}])");
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":2,"defid":1,"typeid":0,"num":0})");
  show(24,
       R"("countDown": 5000, "list": [{"bg": 2, "name": "Harvest", "gem": 600, "rid": 2, "itemId": 7101}])");
  stage.shot("LabourActivity");
  stage.tap("Button_detail");
  EXPECT_EQ(stage.text("giftDetailCell/prom_reward_cell[3]/p_reward_num"), "5");
}
