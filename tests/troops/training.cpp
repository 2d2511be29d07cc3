/*
 * Follows the training and promotion windows from their first figures to the order sent, and
 * through a running batch to its end. openAt() opens a building's window and answers its question
 * as the server would; answer() alone repeats that answer for a window already open. Counts are
 * bounded by what the building takes, by room and by what can be paid, and the tests set one bound
 * below the others to see it act. The last test reads the soldier information window.
 */
#include "tests/troops/TroopsTest.h"

#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/state/buildings.h"

namespace {

class TrainingTest : public TroopsTest {
 protected:
  /// What the server allows there; each soldier takes 30 seconds.
  void openAt(int64_t plot, int most, int there = 0, int limit = 1000) {
    // The window is opened first and filled by the answer that follows.
    openTraining(plot);
    answer(plot, most, there, limit);
    stage.wait(0.6);
  }
  // most is how many can be trained at once, there how many were trained here already. limit
  // serves both as totalNum, the room for traps, and as wonderMax.
  void answer(int64_t plot, int most, int there = 0, int limit = 1000) {
    receive(MsgType::CITY_P_SOLDIER_VIEW,
            fmt::format(R"({{"bindex": {}, "tranum": {}, "totalNum": {}, "curWonder": {}, "wonderMax": {},
                             "list": [{{"defid": 101, "num": 30000}}, {{"defid": 102, "num": 30000}},
                                      {{"defid": 103, "num": 30000}}, {{"defid": 501, "num": 1000}}]}})",
                        plot, most, limit, there, limit));
  }
  std::string count() { return stage.text("Text_EditBox"); }
  bool can(std::string_view button) { return stage.find(button)->enabled(); }
};

TEST_F(TrainingTest, theFiguresFollowTheSlider) {
  openAt(barrack, 50);
  EXPECT_EQ(stage.text("trainItem[2]/item_name"), "Swordsman");  // the best that can be trained
  // A swordsman costs 300 food: 13 take 3,900 and a fourteenth would need 4,200. 13 x 30 seconds
  // make 6:30.
  EXPECT_EQ(count(), "13");                                      // 4000 food pay for those
  EXPECT_EQ(stage.text("need_time"), "0:06:30");
  stage.shot("trainLayer");

  // By hand the slider goes beyond what can be paid: 50 x 300 = 15,000 food, shown in red. Food
  // that arrives later changes the colour but not the number.
  stage.slide("slider_bar", 100);
  EXPECT_EQ(count(), "50");
  EXPECT_EQ(stage.text("food_num"), "15,000");
  EXPECT_EQ(stage.find("food_num")->color(), COLOR_RED);
  EXPECT_EQ(stage.text("need_time"), "0:25:00");
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 15000})");  // a harvest
  EXPECT_EQ(stage.find("food_num")->color(), COLOR_BEIGE);
  EXPECT_EQ(count(), "50");
  // Food is scarce again, so that the next choice is bounded by it: 4,000 / 100 = 40 militia.
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 4000})");

  stage.tap("trainItem[0]");
  EXPECT_EQ(count(), "40");
  EXPECT_EQ(stage.text("food_num"), "4,000");
  EXPECT_EQ(stage.text("wood_num"), "400");
  // The tap on the locked soldier changes nothing, as the order for 101 below proves.
  stage.tap("trainItem[3]");  // is locked
  stage.tap("btn_train");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_P_SOLDIER), R"({"sid":101,"num":40,"bid":3001,"quick":0})");
}

TEST_F(TrainingTest, newsLeaveTheChoiceAlone) {
  openAt(barrack, 50);
  stage.tap("trainItem[0]");
  // A fifth of 50 is 10.
  stage.slide("slider_bar", 20);
  stage.mendLink();  // the window asks anew
  // With the most now 40, a fifth would be 8. The order still says 10, so the number is kept and
  // not the slider's share.
  answer(barrack, 40, 1);
  stage.tap("btn_train");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_P_SOLDIER), R"({"sid":101,"num":10,"bid":3001,"quick":0})");
}

TEST_F(TrainingTest, soldiersAtOnceCostGems) {
  openAt(barrack, 10);
  stage.tap("btn_imme");
  EXPECT_FALSE(stage.hasSent(MsgType::CITY_P_SOLDIER));
  stage.tap("onceADayBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_P_SOLDIER), R"({"sid":103,"num":10,"bid":3001,"quick":1})");
  EXPECT_TRUE(can("btn_imme")) << "nothing more will come";
}

TEST_F(TrainingTest, theGateHasRoomForSoManyTraps) {
  // 1,000 - 950 leaves room for 50 traps, which counts before the 200 that could be built at once.
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 501, "num": 950}]})");
  openAt(gate, 200);
  EXPECT_EQ(count(), "50");
  stage.slide("slider_bar", 100);
  EXPECT_EQ(count(), "50");
  EXPECT_EQ(stage.text("Text_trapNum"), "Traps: 950/1,000");

  // With no room left the count is 0, and neither way of training can be tapped.
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 501, "num": 1000}]})");
  openAt(gate, 200);
  EXPECT_EQ(count(), "0");
  EXPECT_FALSE(can("btn_train"));
  EXPECT_FALSE(can("btn_imme"));
}

TEST_F(TrainingTest, aFullBuildingSaysSo) {
  openAt(barrack, 0);
  EXPECT_EQ(count(), "0");
  EXPECT_FALSE(can("btn_train"));
  stage.tap("btn_add");
  EXPECT_EQ(stage.text("tip"), "This building can't take more soldiers now.");
  stage.slide("slider_bar", 60);
  EXPECT_EQ(count(), "0");
}

TEST_F(TrainingTest, aBatchRunsUntilItsEnd) {
  // Half of the first soldier's 10 seconds is over. The 0.6 seconds that openAt() waits bring 5.6
  // of 10, which is 56%.
  receive(MsgType::CITY_P_SOLDIER,
          R"({"buildIndex": 3001, "defId": 101, "num": 50, "time": 10000, "ptime": 5000})");
  openAt(barrack, 50);
  EXPECT_FALSE(stage.shows("btn_train"));
  EXPECT_EQ(stage.text("Text_soilderName"), "Militia x50");
  EXPECT_EQ(stage.text("Text_singleTime"), "The next soldier: 56%");
  stage.shot("trainLayer_batch");

  // Opening has already asked for the view; only a cleared list shows that the window asks again.
  stage.sent.clear();
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 1}]})");
  // 49 remain and the next soldier starts afresh, so 0.1 of 10 seconds is 1%.
  receive(MsgType::CITY_P_SOLDIER_FINISH, R"({"buildIndex": 3001, "defId": 101, "num": 49, "time": 10000})");
  stage.wait(0.1);
  EXPECT_EQ(stage.text("Text_soilderName"), "Militia x49");
  EXPECT_EQ(stage.text("Text_singleTime"), "The next soldier: 1%");
  EXPECT_EQ(stage.text("trainItem[0]/item_num"), "1");

  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::CITY_P_SOLDIER_VIEW));
  answer(barrack, 50, 1);
  stage.wait(0.1);
  EXPECT_EQ(stage.text("Text_trapNum"), "Trained here: 1/1,000");

  stage.sent.clear();
  receive(MsgType::CITY_QUICK_ITEM, R"({"bid": 3001})");
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::CITY_P_SOLDIER_VIEW));
  // Comparing the pointers proves that the answer is put into the same window and that it is not
  // built anew.
  const Node* window = stage.find("trainLayer");
  answer(barrack, 50);
  EXPECT_EQ(stage.find("trainLayer"), window);

  stage.tap("trainItem[0]");  // only the frame moves
  stage.tap("trainItem[2]");
  EXPECT_TRUE(stage.shows("trainItem[2]/choose"));
  // Unlike the finish with 49 left, one with 0 ends the batch and closes the window.
  receive(MsgType::CITY_P_SOLDIER_FINISH, R"({"buildIndex": 3001, "defId": 101, "num": 0, "time": 10000})");
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("trainLayer"));
}

TEST_F(TrainingTest, aBatchWhoseBeginningWasLostIsShown) {
  openAt(barrack, 50);
  // The window was opened as idle and has seen no start of this batch. After the link is mended it
  // must offer the speed-up.
  receive(MsgType::CITY_P_SOLDIER_INIT,
          R"({"soldier": [], "prod": [{"buildIndex": 3001, "defId": 103, "num": 5, "time": 30000}]})");
  stage.mendLink();
  EXPECT_TRUE(stage.shows("Button_speedup"));
}

TEST_F(TrainingTest, theWindowMovesOnToAnIdleBuilding) {
  // The barrack is busy and the gate is not; the window must not carry the batch over.
  receive(MsgType::CITY_P_SOLDIER, R"({"buildIndex": 3001, "defId": 101, "num": 50, "time": 10000})");
  openAt(barrack, 50);
  openAt(gate, 20);
  EXPECT_TRUE(stage.shows("trainLayer/btn_train"));
}

TEST_F(TrainingTest, onlyThoseBelowTheBestArePromoted) {
  // There are no 102 to promote, and 103 is the best that can be trained, which leaves 101.
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 60}, {"defId": 103, "num": 5}]})");
  openAt(barrack, 50);
  EXPECT_FALSE(stage.shows("trainItem[1]/Button_Up"));  // there are none
  EXPECT_FALSE(stage.shows("trainItem[2]/Button_Up"));
  stage.tap("trainItem[0]/Button_Up");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_UP_SOLDIER_INIT), R"({"bid":3001,"sid":101})");
}

TEST_F(TrainingTest, aPromotionStartsWithWhatCanBePaid) {
  openPromotion(barrack, 101);
  // At 100 food each, 4,000 pay for 40, fewer than the 100 allowed and the 120 present. 40 x 60000
  // ms are 40 minutes.
  receive(MsgType::CITY_UP_SOLDIER_INIT,
          R"({"bid": 3001, "oid": 101, "nid": 103, "onum": 120, "nnum": 5, "tranum": 100,
              "time": 60000, "needFood": 100, "needWood": 0, "needStone": 0, "needGold": 0})");
  stage.wait(0.6);
  EXPECT_EQ(count(), "40");
  EXPECT_EQ(stage.text("need_time"), "0:40:00");
  stage.shot("soldierLevelUpLayer");
  // The slider's lower end is one soldier, not none.
  stage.slide("slider_bar", 0);
  EXPECT_EQ(count(), "1");
  stage.tap("btn_imme");
  stage.tap("onceADayBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_UP_SOLDIER), R"({"bid":3001,"sid":101,"num":1,"quick":1})");
  receive(MsgType::CITY_P_SOLDIER, R"({"buildIndex": 3001, "defId": 103, "num": 1, "time": 0})");
  EXPECT_FALSE(stage.shows("soldierLevelUpLayer"));
}

TEST_F(TrainingTest, aTaskPointsAtASoldier) {
  // The second argument is the soldier to point at; he is chosen in place of the best one.
  openTraining(barrack, 102);
  answer(barrack, 50);
  stage.wait(1);
  EXPECT_TRUE(stage.shows("trainItem[1]/choose"));
  EXPECT_TRUE(stage.shows("guideView"));
  stage.tap("btn_train");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_P_SOLDIER), R"({"sid":102,"num":20,"bid":3001,"quick":0})");
}

// ---------------------------------------------------------------- what soldiers can do

TEST_F(TrainingTest, theLordsBonusesStandBesideWhatSoldiersCanDo) {
  // For 102 the bonuses of type 1 and type 5 add up, 0.1 + 0.05 = 15%; that of type 6 is left out.
  // No defence bonus leaves its text empty.
  change(user()).propertyValue =
      parseJson(R"({"AtkBigType1Plus": 0.1, "AtkBigType5Plus": 0.05, "AtkBigType6Plus": 1})");
  open([] { EXPECT_TRUE(openSoldierInfo(102, 1200)); });
  EXPECT_EQ(stage.text("att"), "15");
  EXPECT_EQ(stage.text("att_add"), "+15%");
  EXPECT_EQ(stage.text("def_add"), "");
  EXPECT_EQ(stage.text("s_num"), "1,200");
  EXPECT_EQ(stage.text("skill_panel/name"), "Shield Wall");
  stage.shot("soldierInfoLayer");
  stage.tap("soldierInfoLayer/close");

  // The third argument replaces the title. A trap has no speed, and an id that is not known, such
  // as 7, is refused with false.
  open([] { openSoldierInfo(501, 0, "Soldiers"); });
  EXPECT_EQ(stage.text("speed"), "-");
  EXPECT_EQ(stage.text("Text_17"), "Soldiers");
  EXPECT_EQ(stage.text("s_num"), "0");
  EXPECT_FALSE(openSoldierInfo(7, 1));
}

}  // namespace
