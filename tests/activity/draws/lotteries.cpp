/*
 * Plays draw activities against scripted server answers: a strip that slides to its prize, a light
 * that runs around a ring, and a wheel with a pointer. The first two tests drive the motion code
 * alone; the others open a window, tap, feed in an answer and look at what is shown or sent. The
 * answer decides the prize and the animation has to end on it, so tests wait or skip before they
 * look at the result. Steps within a test build on each other: gems, score and open windows carry
 * over from one to the next.
 */
#include "activity/draws/Strip.h"
#include "activity/draws/ringTurn.h"
#include "model/PlayerData.h"
#include "model/state/ranks.h"
#include "tests/activity/ActivityTest.h"

class lotteries : public ActivityTest {
 protected:
  // Gives a bare "items" member without outer braces, so that further members can be appended.
  // Item numbers repeat every six entries, but the amount equals the id and keeps the prizes
  // apart: i = 1 gives item 101 with amount 1, i = 7 gives item 101 with amount 7.
  static std::string prizes(int count) {
    std::string list;
    for (int i = 1; i <= count; ++i)
      list += (i > 1 ? ", " : "") + std::string("{\"id\": ") + std::to_string(i) + ", \"item\": [" +
              std::to_string(100 + i % 6) + ", " + std::to_string(i) + "]}";
    return "\"items\": [" + list + "]";
  }
  // Starts with a comma because it is joined on behind prizes(). A single draw costs 80 instead of
  // 100, while ten cost 720 either way, so only the single one is reduced. The two history entries
  // take the places 0 and 1 of the record list.
  static constexpr const char* state =
      R"(, "onceNeed": [9017, 80], "tenNeed": [9017, 720], "nomOnceNeed": [9017, 100], "nomTenNeed": [9017, 720],
         "discount": 1, "countdown": 90000, "max": 200, "score": 60, "gotStatus": 0, "gotItems": [[304, 1]],
         "itemsView": [101, 102, 103, 104, 105], "history": [{"name": "Aldric", "itemId": 104, "itemNum": 5},
         {"name": "Rowena", "itemId": 302, "itemNum": 1}])";
  void draw(int64_t id, const std::string& items) {
    update(id, R"("type": 0, "score": 70, "items": )" + items);
  }
};

TEST(Strip, stopsWithTheDrawnPrizeInTheMiddle) {
  for (const int count : {1, 3, 10, 12, 40})
    for (const int prize : {0, count / 2, count - 1}) {
      Strip strip(count);
      // The second run starts from wherever the first one stopped, so a strip that only works from
      // its initial position fails here.
      for (int again = 0; again < 2; ++again) {
        strip.start(prize);
        // The cap keeps a strip that never comes to rest from hanging the test; the checks below
        // then judge wherever it is after 3000 rounds.
        int steps = 0;
        while (strip.runs() && ++steps < 3000) strip.step();
        const auto middle = std::ranges::min_element(
            strip.cells(), {}, [](const Strip::Cell& cell) { return std::abs(cell.x - Strip::width / 2); });
        // The nearest cell must carry the prize and also stand exactly in the middle, so the strip
        // may not stop a fraction short.
        EXPECT_EQ(middle->prize, prize) << count;
        EXPECT_EQ(middle->x, Strip::width / 2);
      }
    }
}

TEST(Ring, runsAroundAndSlowsDown) {
  // Both values fit two whole rounds of 14 slots plus the way to the target: 28 + 8 = 36, and from
  // 13 on to 0 it is one hop, 28 + 1 = 29.
  EXPECT_EQ(ringHops(0, 8), 36);
  EXPECT_EQ(ringHops(13, 0), 29);
  EXPECT_EQ((ringHops(4, 11) + 4) % ringSlots, 11);
  // For the same second argument the wait grows from 0.05 to 0.65 as the first one falls from 6 to
  // 0.
  EXPECT_DOUBLE_EQ(ringWait(0, 5), 0.65);
  EXPECT_DOUBLE_EQ(ringWait(6, 5), 0.05);
  EXPECT_EQ(ringPlace(7), std::pair(4, 3));
  EXPECT_EQ(ringPlace(13), std::pair(0, 1));
}

TEST_F(lotteries, aStripPlaysOneDrawAndListsTen) {
  // 100 gems pay for one draw at 80 but not for ten at 720, so the first tap must end in a message
  // box and send nothing.
  change(user()).paygem = 100;
  show(78, prizes(12) + state);
  stage.shot("timeTurnplateLayer");
  EXPECT_FALSE(stage.shows("Button_Run10/text_old"));  // costs what it always does
  stage.tap("Button_Run10");
  EXPECT_EQ(claimed(), "");  // there are too few gems
  stage.tap("MessageBox/btn_cancel");
  stage.wait(0.5);
  stage.tap("Button_Run");
  EXPECT_EQ(claimed(), R"({"activityId":78,"defid":0,"typeid":0,"num":1})");
  draw(78, R"([{"id": 5, "item": [104, 5]}])");
  EXPECT_FALSE(stage.find("Button_Run")->enabled());
  EXPECT_EQ(stage.text("text_pro"), "70/200");
  // Three seconds are not enough for the strip to stop, so the button is still locked and skip has
  // something to cut short.
  stage.wait(3);
  EXPECT_FALSE(stage.find("Button_Run")->enabled());
  stage.tap("skip");
  // Once the strip has stopped, a second message with num 0 goes out; the draw itself was sent
  // with num 1.
  EXPECT_EQ(claimed(), R"({"activityId":78,"defid":0,"typeid":0,"num":0})");
  stage.shot("timeTurnplateLayer drawn");

  change(user()).paygem = 720;
  stage.tap("Button_Run10");
  // Ten draws are not played on the strip: the list of prizes must be there at once, without a
  // wait.
  draw(78, R"([{"id": 5, "item": [104, 5]}, {"id": 1, "item": [101, 1]}])");
  EXPECT_TRUE(stage.shows("defSoldierPatrolAward"));
  stage.wait(0.5);
  stage.tap("defSoldierPatrolAward/awardBtn");

  // The score has reached the max of 200 and gotStatus is 1, which makes the box claimable; its
  // claim is told from a draw by num -1. With gotStatus 2 the box disappears.
  update(78, R"("type": 3, "gotStatus": 1, "score": 200)");
  stage.tap("btn_box");
  EXPECT_EQ(claimed(), R"({"activityId":78,"defid":0,"typeid":0,"num":-1})");
  update(78, R"("type": 3, "gotStatus": 2, "score": 200)");
  EXPECT_FALSE(stage.shows("btn_box"));
  EXPECT_FALSE(stage.shows("hint"));              // there is no second one
  // Id 99 is outside the 1 to 12 of this strip, so there is no cell to stop at. The button has to
  // stay usable instead of waiting for a run that cannot end.
  draw(78, R"([{"id": 99, "item": [104, 5]}])");  // no prize of this strip
  EXPECT_TRUE(stage.find("Button_Run")->enabled());
}

TEST_F(lotteries, aRefusalLeavesTheButtons) {
  // Exactly the price of one draw, so the tap must not be stopped for lack of diamonds.
  change(user()).diamond = 80;
  show(49,
       prizes(3) + R"(, "onceNeed": [9008, 80], "tenNeed": [9008, 720], "score": 12345, "countdown": 1000)");
  stage.shot("timeTurnplateLayer points");
  EXPECT_EQ(stage.text("Text_Score"), "12,345");
  stage.tap("Button_Run");
  stage.receive(MsgType::ERROR_ALERT, R"({"alertId": 568})");
  // The countdown of 1000 is in milliseconds and is used up by this second.
  stage.wait(1);
  EXPECT_EQ(stage.text("Text_time_countdown"), "Over");
  stage.tap("Button_Run");
  update(49, R"("type": 2)");
  EXPECT_TRUE(stage.find("Button_Run")->enabled());
  // The score also changes through this message, without an update of the activity.
  stage.receive(MsgType::SHOP_BUY_AMOUNT, R"({"score": 45})");
  EXPECT_EQ(stage.text("Text_Score"), "45");
}

TEST_F(lotteries, aLightRunsAroundTheRing) {
  change(user()).paygem = 100;
  show(95, prizes(14) + state);
  stage.shot("timeTurnplateRing");
  stage.tap("Button_Run");
  draw(95, R"([{"id": 9, "item": [104, 5]}])");
  stage.wait(7);
  // Places count from 0 and ids from 1, so prize 9 lights up place 8. The message with num 0 then
  // goes out without a skip.
  EXPECT_TRUE(stage.shows("Button_item[8]/img_select"));
  EXPECT_EQ(claimed(), R"({"activityId":95,"defid":0,"typeid":0,"num":0})");
  stage.receive(MsgType::TIME_TURNPLARE_RECODE,
                R"({"activityId": 95, "name": "Leofric", "items": [[104, 5]]})");
  stage.tap("Text_record");
  stage.wait(0.5);
  stage.shot("turnPlateHistoryLayer");
  // Place 2 follows the two entries from state. The next record belongs to activity 96 and must
  // not be added to this list.
  EXPECT_EQ(stage.text("Image_recode[2]/Text_name"), "Leofric");
  stage.receive(MsgType::TIME_TURNPLARE_RECODE,
                R"({"activityId": 96, "name": "Cedric", "items": [[104, 5]]})");
  EXPECT_FALSE(stage.shows("Image_recode[3]"));
}

TEST_F(lotteries, whatWasWonBeforeTheLinkBrokeIsListed) {
  show(78, prizes(14) + state);
  stage.mendLink();
  stage.receive(MsgType::ACTIVITY_INIT_VIEW,
                R"({"activityId": 78, )" + prizes(14) +
                    R"(, "history": [{"name": "Freya", "itemId": 104, "itemNum": 5}]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Image_recode[0]/Text_name"), "Freya");
}

TEST_F(lotteries, theNextOneHasItsOwnPrizes) {
  // 78 is drawn as a strip and 95 as a ring, and both must replace their prizes. Item 101 stays
  // the same while its amount goes from 1 to 77, so the amount proves the refill.
  for (const int64_t id : {78, 95}) {
    show(id, prizes(14) + state);
    stage.mendLink();  // it has begun meanwhile
    stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": )" + std::to_string(id) +
                                                   R"(, "items": [{"id": 1, "item": [101, 77]}]})");
    EXPECT_EQ(stage.text("Button_item[0]/label_num"), "77") << id;
  }
}

TEST_F(lotteries, aClosedRingTakesNoGems) {
  // The price is 0 and five seconds are left, so neither gems nor time can be what locks the
  // button: "open": false has to do it alone.
  show(96, prizes(4) + R"(, "onceNeed": [9008, 0], "countdown": 5000, "open": false)");
  stage.wait(0.1);
  EXPECT_FALSE(stage.find("Button_Run")->enabled());
  EXPECT_EQ(stage.text("Text_time_countdown"), "Over");
}

// ---------------------------------------------------------------- the wheel

class vigourWheel : public ActivityTest {
 protected:
  vigourWheel() {
    // Eight prizes make sectors of 360 / 8 = 45 degrees. The angles expected below follow from the
    // order of this list.
    show(6, R"("activityNum": 399, "rewarder": [{"name": "A&<b>", "itemId": 104, "itemNumber": 5}], "list":
        [[104, 5], [105, 1], [302, 1], [303, 2], [9008, 50], [80, 10], [331, 1], [9001, 5000]])");
  }
};

TEST_F(vigourWheel, turnsToThePrize) {
  stage.shot("turnplateSubcell");
  stage.tap("Button_star");
  EXPECT_EQ(claimed(), R"({"activityId":6,"defid":0,"typeid":0,"num":0})");
  // The answer names 7 of item 302 where the list has 1, so the sector is found by the item number
  // alone.
  update(6, R"("itemId": 302, "itemNumber": 7, "vigour": 199)");
  stage.receive(MsgType::ACTIVITY_DARW_RECORD, R"({"name": "Rowena", "itemId": 302, "itemNumber": 7})");
  EXPECT_EQ(stage.text("Text_activityScore"), "199");
  EXPECT_FALSE(stage.shows("rewardPopupLayer"));
  stage.wait(9.3);
  EXPECT_TRUE(stage.shows("rewardPopupLayer"));
  // Item 302 is at index 2, hence 2 * 45 = 90 degrees. The tolerance of 17 stays below half a
  // sector, 22.5, so the pointer cannot rest on a neighbour.
  EXPECT_NEAR(std::fmod(stage.find("Image_pointer")->rotation() + 360, 360), 90, 17);
  stage.tap(Vec2{5, 5});
  stage.wait(1);
  stage.shot("turnplateSubcell drawn");

  // The server knows how much he has by now: 199 is what he had.
  stage.sent.clear();
  // The last turn took the number from 399 to 199, a difference of 200, yet a tap at 199 must
  // still be sent and not be refused by the client.
  stage.tap("Button_star");
  EXPECT_NE(claimed(), "");
  stage.receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"alertId": 568})");
  EXPECT_TRUE(stage.shows("tip"));
  EXPECT_FALSE(stage.shows("turnplateSubcell/skip"));
}

TEST_F(vigourWheel, isFilledAnewOnAnotherDayUnlessItTurns) {
  change(rankState()).UI_REDPOINT["promotionBtn"]["6"] = 1;
  stage.tap("Button_star");
  update(6, R"("itemId": 302, "itemNumber": 7, "vigour": 199)");
  stage.tap("table_cell[0]");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_INIT_VIEW), R"({"id":6})");
  // Arrives while the wheel turns. The number may change at once, but the prizes must stay, or the
  // pointer would stop at a sector that no longer holds the prize.
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 6, "activityNum": 599, "list": [[104, 77]],
      "rewarder": [{"name": "Sigrun", "itemId": 302, "itemNumber": 7}]})");
  EXPECT_EQ(stage.text("Text_activityScore"), "599");
  EXPECT_EQ(stage.text("prize[0]/label_num"), "5");
  stage.wait(9.3);
  EXPECT_TRUE(stage.shows("rewardPopupLayer"));
  stage.tap(Vec2{5, 5});
  stage.wait(1);
  stage.mendLink();
  // The test hands over no second view, so 77 and Sigrun come from the one that arrived during the
  // turn.
  EXPECT_EQ(stage.text("prize[0]/label_num"), "77");
  EXPECT_NE(stage.text("Panel_player").find("Sigrun"), std::string::npos);
}

TEST_F(vigourWheel, isTrueWhenThePlayerComesBack) {
  stage.receive(MsgType::ACTIVITY_LIST, R"({"list": [{"gp": 1, "id": 6}, {"gp": 1, "id": 39}]})");
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 39})");
  stage.tap("table_cell[0]");
  // The page is shown again before its view has been answered; the answer then brings the number
  // up to date.
  EXPECT_TRUE(stage.shows("turnplateSubcell"));
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":1,"id":6})");
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 6, "activityNum": 599})");
  EXPECT_EQ(stage.text("Text_activityScore"), "599");
}

TEST_F(vigourWheel, canBeHurriedAndRefuses) {
  stage.tap("Button_star");
  stage.receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"alertId": 568})");
  stage.wait(0.3);
  stage.tap("Button_star");
  update(6, R"("itemId": 9001, "itemNumber": 5000)");
  stage.tap("turnplateSubcell/skip");
  EXPECT_TRUE(stage.shows("rewardPopupLayer"));
  // Item 9001 is at index 7, and 7 * 45 = 315. A skipped turn ends exactly there, without the
  // spread allowed after a full one.
  EXPECT_DOUBLE_EQ(stage.find("Image_pointer")->rotation(), 315);
  stage.wait(0.5);
  stage.tap(Vec2{5, 5});
  stage.wait(0.5);
  stage.tap("Button_star");
  update(6, R"("itemId": 9001, "itemNumber": 5000)");
  stage.wait(9);
  // The rotation is not brought back below 360: the same prize again means 19 whole turns on top
  // of 315.
  EXPECT_NEAR(stage.find("Image_pointer")->rotation(), 315 + 19 * 360, 17);  // all around once more
}

TEST_F(vigourWheel, tellsWhereVigourComesFrom) {
  stage.tap("Button_question");
  stage.receive(MsgType::ACTIVITY_VIGOUR_INFO,
                R"({"sv": 1200, "pv": 5, "list": [{"key": 1, "value": 100}, {"key": 2, "value": 7}]})");
  stage.wait(0.5);
  stage.shot("turnplateDetailCell");
  EXPECT_EQ(stage.text("Node_yesterday/Text_activityNum"), "7");
  stage.mendLink();
  // Key 2 is what the line for yesterday shows. It is left out here, so the 7 from before must
  // give way to 0.
  stage.receive(MsgType::ACTIVITY_VIGOUR_INFO, R"({"sv": 100, "list": [{"key": 1, "value": 100}]})");
  EXPECT_EQ(stage.text("Node_yesterday/Text_activityNum"), "0");
  stage.tap("Button_Tips");
  stage.receive(MsgType::CITY_TURNPLATE_DETAIL,
                R"({"detail": [{"id": 1, "value": 400}, {"id": 2, "value": 5}, {"id": 3, "value": 7},
                    {"id": 99, "value": 1}]})");
  stage.wait(0.5);
  stage.shot("turnplateDetailInfo");
  // The rows do not keep the order of the message: id 3 comes first, and id 1, which has reached
  // 400 of 400, comes last. Id 99 gets no row.
  EXPECT_EQ(stage.text("ImageView_Bg[0]/Text_itemNum").substr(0, 2), "7/");
  EXPECT_EQ(stage.text("ImageView_Bg[2]/Text_itemNum"), "400/400");
  EXPECT_FALSE(stage.shows("ImageView_Bg[3]"));
}
