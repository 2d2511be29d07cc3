/*
 * Tests the activities in which players or alliances compete: their rankings, goals, prizes and
 * countdowns. A test shows an activity with made-up server data, taps what a player would tap,
 * compares the request with the exact JSON expected, and then sends the answer to see the window
 * change. Requests are read as the newest of their type, so where an older one could pass for it,
 * the record is cleared first.
 */
#include "engine/ui/ScrollView.h"
#include "model/PlayerData.h"
#include "model/state/alliance.h"
#include "tests/activity/ActivityTest.h"

class contests : public ActivityTest {
 protected:
  // The list is a raw JSON array. The type must be the one the client asked for if the window is
  // to show it.
  void answerRanks(int64_t type, const std::string& list) {
    stage.receive(MsgType::WORLD_RANK_LIST,
                  R"({"typeId": )" + std::to_string(type) + R"(, "list": )" + list + "}");
  }
  // Two ranges of places, from "bg" to "ed": the first is place 1 alone, the second reads "No.
  // 2-10".
  void answerPrizes(int64_t type) {
    stage.receive(MsgType::CROSS_SEVER_REWARD, R"({"type": )" + std::to_string(type) + R"(, "award": [
        {"bg": 1, "ed": 1, "rw": [[9008, 500], [104, 2]]}, {"bg": 2, "ed": 10, "rw": [[9008, 50]]}]})");
    stage.wait(0.1);
  }
};

const std::string gifts = R"([[9008, 50], [104, 2]])";
// The second entry has text instead of a number for its value, which must be shown as it is. Its
// first element, 8, is what the monster hunt below matches with the own alliance.
const std::string lords =
    R"([{"item": [7, 90000, "Ada", 30]}, {"item": [8, "???", "Bo"]}, {"item": [9, 500, "Cy"]}])";

TEST_F(contests, payersAreRanked) {
  show(37, R"("min": 1000, "value": 2500, "rank": 3)");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_RANK_LIST), R"({"typeId":14})");
  // The window asked for type 14, so this empty list of type 15 must not take the place of the
  // right one.
  answerRanks(15, "[]");  // somebody else's
  answerRanks(14, lords);
  stage.shot("sumPayRankCell");
  EXPECT_EQ(stage.text("rank[1]/Text_value"), "???");
  EXPECT_EQ(stage.text("Text_own"), "Bought so far: 2,500");
  EXPECT_TRUE(stage.shows("rank[2]/Image_own"));
  // Only the place changes here. The mark must move from row 2 to row 1 though the ranking is not
  // sent again.
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 37, "rank": 2})");  // after a fresh list
  EXPECT_TRUE(stage.shows("rank[1]/Image_own"));
  EXPECT_EQ(stage.text("Text_ownRank"), "Your place: 2");
  stage.tap("Button_GIFT");
  EXPECT_EQ(stage.lastSent(MsgType::CROSS_SEVER_REWARD), R"({"type":9})");
  answerPrizes(9);
  EXPECT_EQ(stage.text("prize[1]/Text_rank"), "No. 2-10");
}

// The view arrives before the list, the other way round than in show, and the window must come up
// all the same. It must also be there before any ranking has been received.
TEST_F(contests, theWindowNeedsNoRanking) {
  openActivities(1, 37);
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 37})");
  stage.receive(MsgType::ACTIVITY_LIST, R"({"list": [{"gp": 1, "id": 37}]})");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("sumPayRankCell"));
  answerRanks(14, lords);
  // Cleared so that only a request made during the next 62 seconds counts, which shows that the
  // ranking is asked for again while the window stays open.
  stage.sent.clear();
  stage.wait(62);
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_RANK_LIST));
  stage.receive(MsgType::ERROR_ALERT, "{}");  // the contest is over
  EXPECT_TRUE(stage.shows("sumPayRankCell"));
}

TEST_F(contests, powerHasGoalsRanksAndPrizes) {
  change(user()).grade = 400;
  show(
      71,
      R"("curRank": 2, "minFight": 100, "list": [{"name": "Ada", "level": 9, "value": 5000}, {"name": "Me", "value": 400}],
      "items": [{"defid": 100, "status": 2}, {"defid": 300, "status": 1, "reward": )" +
          gifts + R"(}, {"defid": 500, "status": 0}])");
  stage.shot("FapRankCell");
  // Goals that can be claimed come first and claimed ones last: 300 is ready and heads the list,
  // although 100 was sent before it. Once 300 is claimed the order is 500, 100, 300, which is why
  // its mark is then looked for in step 2.
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":71,"defid":300,"typeid":0,"num":0})");
  update(59, R"("defid": 300, "status": 2)");  // of another contest
  EXPECT_FALSE(stage.shows("step[0]/Image_got"));
  update(71, R"("defid": 300, "status": 2)");
  EXPECT_TRUE(stage.shows("step[2]/Image_got"));
  stage.tap("btn_fap");
  EXPECT_TRUE(stage.shows("rank[1]/Image_own"));
  stage.tap("btn_reward");
  EXPECT_EQ(stage.lastSent(MsgType::CROSS_SEVER_REWARD), R"({"type":24})");
}

TEST_F(contests, alliancesHuntAMonster) {
  // The alliance's id, not the player's, decides which row of the ranking is the own one.
  change(allianceState()).familyUid = 8;
  const std::string rewards =
      R"("value": 700, "single": [{"need": 500, "status": 1, "reward": )" + gifts + "}]";
  // The countdown is in seconds here, so 60 reads 0:01:00.
  show(54, R"("open": 0, "countDown": 60, "items": [9008, 104])");
  EXPECT_EQ(stage.text("Text_time_countdown"), "Begins in 0:01:00");
  stage.shot("bossSubcell to come");
  show(54, R"("open": 2, "countDown": 60, "refreshCountDown": 2, )" + rewards);
  stage.shot("bossSubcell");
  EXPECT_TRUE(stage.shows("Text_time_refresh"));
  // Outlasts the refresh countdown of 2 seconds, after which its text must be gone.
  stage.wait(2.5);
  EXPECT_FALSE(stage.shows("Text_time_refresh"));
  // A refresh countdown with 9 seconds left is cut short by a view in which the hunt is not open.
  // Its text must go at once instead of running on.
  show(54, R"("open": 2, "countDown": 1, "refreshCountDown": 9)");
  show(54, R"("open": 0, "countDown": 60)");
  EXPECT_FALSE(stage.shows("Text_time_refresh"));
  show(54, R"("open": 2, "countDown": 60, )" + rewards);
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":54,"defid":500,"typeid":0,"num":0})");
  stage.receive(MsgType::ERROR_ALERT, "{}");
  stage.tap("Button_FRank");
  answerRanks(16, lords);
  EXPECT_TRUE(stage.shows("rank[1]/Image_own"));
}

TEST_F(contests, aContestComesAndOpens) {
  show(12, R"("countDown": 60, "list": )" + gifts);
  stage.shot("timeLimitSubcell");
  stage.tap("Button_check");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_RANK_LIST), R"({"typeId":7})");
  // An answer without any list, which the ranking window has to cope with.
  stage.receive(MsgType::WORLD_RANK_LIST, R"({"typeId": 7})");
  winMgr::removeAllWindows();
  // The boxes are sent out of order, 600, 100, 300, and shown by rising goal, so chest 1 is the
  // one for 300. It is the only one with status 1, and a tap on it claims it.
  const std::string boxes = R"("number": 450, "list": [{"key": 600, "status": 0, "items": )" + gifts +
                            R"(}, {"key": 100, "status": 2}, {"key": 300, "status": 1, "items": )" + gifts +
                            "}]";
  show(12, R"("open": 1, "countDown": 60, "smallId": 2, "stage": 2, "singleRanking": 4, )" + boxes);
  stage.shot("timeLimitDetailSubcell");
  EXPECT_EQ(stage.text("Text_rank_process"), "Your place: 4");
  EXPECT_EQ(stage.text("Text_rank_total"), "Not ranked");
  stage.tap("chest[1]/box");
  EXPECT_EQ(claimed(), R"({"activityId":12,"defid":300,"typeid":2,"num":0})");
  // In an update "stage" holds the goal of the box that changed, while in the view above it was 2.
  // The claim's "typeid" is the "smallId" of that view.
  update(12, R"("stage": 300, "status": 2)");
  EXPECT_TRUE(stage.shows("chest[1]/got"));

  show(105, R"("countDown": 60, "smallId": 2, "nextTask": 3, )" + boxes);  // tasks look the same
  stage.shot("timeLimitTask");
  EXPECT_EQ(stage.text("Text_next"), "Next: Hunters");
  stage.tap("chest[1]/box");
  update(105, R"("stage": 300, "status": 2)");
  EXPECT_TRUE(stage.shows("chest[1]/got"));
}

TEST_F(contests, longRulesOfAStageStayWhereTheyWereScrolled) {
  std::string rules;
  for (int line = 0; line < 9; ++line) rules += "Points for this and that, and for more of it.<br/>";
  // The row has id 2 to match the "smallId" below, which is how this text gets into the panel.
  stage.rows("limit_activity", R"([{"id": 2, "desc": ")" + rules + R"("}])");
  show(12, R"("open": 1, "smallId": 2, "list": [{"key": 600, "status": 0}])");
  auto& text = dynamic_cast<ScrollView&>(*stage.find("Panel_richText"));
  text.scrollToPercent(100);
  // The update touches only a box. If it filled in the rules anew, the text would jump back to its
  // top and no longer be at the end.
  update(12, R"("stage": 600, "status": 1)");
  EXPECT_TRUE(text.atEnd());
}

TEST_F(contests, alliancesHavePointsOfTheirOwn) {
  // Two sets of goals share the window, the player's own and the alliance's. The claim tells them
  // apart by "typeid", 1 for the alliance, and the red point on the button announces the
  // alliance's ready goal before its page is opened.
  show(104, R"("countdown": 9000, "value": 150, "score": 20, "maxValue": 100, "familyValue": 900,
      "rewards": [{"score": 200, "state": 0}, {"score": 100, "state": 2}],
      "familyRewards": [{"score": 500, "state": 1, "reward": )" +
                gifts + "}]");
  stage.shot("AllianceStrengthCell");
  EXPECT_EQ(stage.text("text_daily_score"), "Today: 20/100");
  EXPECT_TRUE(stage.shows("Button_FRank/redpoint"));
  stage.tap("Button_FRank");
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":104,"defid":500,"typeid":1,"num":0})");
  update(104, R"("familyRewards": [{"score": 500, "state": 2}])");
  EXPECT_TRUE(stage.shows("step[0]/Image_got"));
}

TEST_F(contests, theNextOneFollowsWhileOneLooks) {
  // This countdown is in milliseconds. Half a second passes in show and one more below, so the
  // 1500 are used up just when "Over" is expected; a second later the client asks for the next
  // contest.
  show(104, R"("countdown": 1500, "familyValue": 900, "familyRewards": [{"score": 500}])");
  stage.tap("Button_FRank");
  stage.sent.clear();
  stage.wait(1);
  EXPECT_EQ(stage.text("Text_time_countdown"), "Over");
  stage.wait(1);
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_INIT_VIEW), R"({"id":104})");
  stage.receive(MsgType::ACTIVITY_INIT_VIEW,
                R"({"activityId": 104, "countdown": 60000, "familyRewards": [{"score": 700}]})");
  EXPECT_EQ(stage.text("Text_time_countdown"), "Time left: 0:01:00");
  // The new view has no "familyValue", so the count starts from 0 instead of keeping the old 900.
  EXPECT_EQ(stage.text("step[0]/Text_progress"), "0/700");  // still those of the alliance
}

TEST_F(contests, everyDayBringsPoints) {
  const std::string boxes =
      R"("integralItems": [{"integeral": 300, "Items": [{"defId": 9008, "defNum": 5}]}, {"integeral": 100, "Items": []}])";
  // The box for 100 points is sent second but shown first, as boxes are sorted by their points.
  show(16, R"("open": 0, "countDown": 60, )" + boxes);
  EXPECT_EQ(stage.text("box[0]/Text_rank"), "100 points");
  show(16, R"("open": 1, "numIntegral": 30, "list": [{"smallId": 1, "num": 7}, {"smallId": 999}], )" + boxes);
  stage.shot("highVeryDaySubcell");
  EXPECT_EQ(stage.text("task[0]/Text_2"), "+10 (5)");
  stage.tap("Button_tasks");
  // The contest closes while the tasks are being looked at, and the window must go back to the
  // boxes.
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 16, "open": 0, )" + boxes + "}");
  EXPECT_TRUE(stage.shows("box[0]"));
}

TEST_F(contests, prizesOfAContest) {
  openContestPrizes(1);
  stage.wait(0.5);
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIMIT_REWARDS), R"({"type":1})");
  // Each key is the last place of a range that begins after the key before it, so 2 and 10 give
  // "No. 3-10". The keys are text and come unsorted; they must be ordered as numbers, since as
  // text "10" would stand before "2".
  stage.receive(
      MsgType::ACTIVITY_LIMIT_REWARDS,
      R"({"type": 1, "award": {"10": [[9008, 5]], "2": [[9008, 50]], "1": [[9008, 500]], "50": [[9008, 1]]}})");
  stage.shot("timeLimitRewardSubcell");
  for (auto [row, places] : {std::pair{"0", "No. 1"}, {"1", "No. 2"}, {"2", "No. 3-10"}})
    EXPECT_EQ(stage.text(std::string("Panel_cell[") + row + "]/Text_rank"), places);
  stage.tap("Button_total");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIMIT_REWARDS), R"({"type":2})");
  // The prizes of the total ranking come as a plain array, in which the position gives the place:
  // the second entry is "No. 2".
  stage.receive(MsgType::ACTIVITY_LIMIT_REWARDS, R"({"type": 2, "award": [[[9008, 900]], [[9008, 90]]]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Panel_cell[1]/Text_rank"), "No. 2");
  // The invasion gives prizes for waves instead of places, and its answer has a message type of
  // its own.
  openContestPrizes(55);
  stage.receive(MsgType::ACTIVITY_RESISTINVASION_REWARDS,
                R"({"id": 55, "award": [{"wave": 5, "rw": [[9008, 5]]}]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Panel_cell[0]/Text_rank"), "Wave 5");
}
