/*
 * Tests the window of a levelled pass: rewards along a track, boxes, tasks, and the sale of levels
 * and of the pass itself. Every test starts with open(), which builds a track of 100 levels for a
 * player at level 12, shows the window and then forgets what was sent. A message found later was
 * therefore caused by the test's own steps. Answers from the server change the window piece by
 * piece, and a new level or a payment makes it ask for the whole pass again.
 */
#include "activity/activity.h"
#include "model/PlayerData.h"
#include "tests/Stage.h"

class holyLand : public testing::Test {
 protected:
  // Builds both rows from two borders: levels up to claimed get state 2, those up to 12 get 1, the
  // rest 0. With the default, 1 to 6 are taken, 7 to 12 can be claimed and 13 to 100 are closed.
  // The high row follows the same rule only if buy is not 0; otherwise it is 0 throughout.
  void open(int64_t buy, int claimed = 6) {
    std::string normal, high;
    for (int id = 1; id <= 100; ++id) {
      const char* state = id <= claimed ? "2" : id < 13 ? "1" : "0";
      const std::string comma = id > 1 ? ", " : "";
      normal += comma + "[" + std::to_string(id) + ", " + state + "]";
      high += comma + "[" + std::to_string(id) + ", " + (buy ? state : "0") + "]";
    }
    const std::string pass = R"({"season": 1, "level": 12, "score": 30, "maxScore": 100, "dailyScroll": 20,
        "dailyMaxScroll": 300, "leftTime": 90000, "clickAll": true, "boxState": [1, 0, 0], "addition": 1.5, "buy": )" +
                             std::to_string(buy) + ", \"normal\": [" + normal + "], \"high\": [" + high +
                             "]}";
    stage.receive(MsgType::TASK_LIST,
                  R"({"list": [{"id": 5, "defId": 1201, "progress": 2, "item": [[1, 2, 5]]},
        {"id": 6, "defId": 1211, "progress": 2, "item": [[1, 2, 5]]}, {"id": 7, "defId": 1212, "progress": 3}]})");
    openHolyLand();
    stage.wait(0.1);
    stage.receive(MsgType::MSG_HOLELAND_INFO, pass);
    // The window may ask for the pass while it opens; without this, the later checks for that
    // message would prove nothing.
    stage.sent.clear();
    stage.wait(0.5);
  }
  Stage stage;
};

TEST_F(holyLand, claimsAlongTheTrack) {
  open(0);
  stage.shot("holeLandLayer");
  // Cell 6 is level 7, the first one that can be claimed, and it has to be in view without
  // scrolling.
  EXPECT_EQ(stage.text("Image_cell[6]/Text_cell_level"), "7");
  EXPECT_TRUE(stage.shows("Image_cell[6]/vpitem1/Image_lock"));
  EXPECT_EQ(stage.text("Text_next_level"), "Level 20");
  stage.tap("Image_cell[6]/normalitem/Button_bg");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_HILELAND_GETGIFT), R"({"all":false,"type":1,"id":7})");
  // The answer cuts both rows down to two levels, so the track must cope with becoming shorter.
  // clickAll false locks the button that claims everything.
  stage.receive(MsgType::MSG_HILELAND_GETGIFT,
                R"({"buy": 0, "normal": [[1, 2], [2, 2]], "high": [[1, 0], [2, 0]], "clickAll": false})");
  EXPECT_FALSE(stage.find("Button_qkGet")->enabled());
  EXPECT_FALSE(stage.shows("milestone"));  // the track ends before it

  stage.tap("Image_gift_day");  // not yet
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_HOLELAND_BOX));
  stage.tap("Image_g1");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_HOLELAND_BOX), R"({"type":1})");
  stage.receive(MsgType::MSG_HOLELAND_BOX, R"({"boxState": [0, 0, 0]})");
  // A box that cannot be claimed shows its contents instead: the first had boxState 1, this one
  // has 0.
  stage.tap("Image_g2");
  stage.receive(MsgType::MSG_HOLELAND_BOXINFO, R"({"reward": [[303, 2]]})");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("giftDetailCell"));
}

TEST_F(holyLand, theFirstLevelsAreSeenTogether) {
  // With only four levels taken the track must still begin at its first cell.
  open(1, 4);
  EXPECT_TRUE(stage.shows("Image_cell[0]"));
}

TEST_F(holyLand, hasTasks) {
  open(2);
  stage.tap("Button_fight");
  stage.shot("holeLandLayer tasks");
  EXPECT_EQ(stage.text("task_cell[0]/Text_task_name"), "Study");
  EXPECT_EQ(stage.text("task_cell[1]/Text_task_item_num"), "+180");
  stage.tap("task_cell[0]/Button_get");
  // The number sent is the task's id 7, not its defId 1212. This task has progress 3 and stands
  // before the one with progress 2.
  EXPECT_EQ(stage.lastSent(MsgType::TASK_COMPLETE), R"({"taskDefId":7})");
  stage.receive(MsgType::TASK_COMPLETE, R"({"id": 7})");
  EXPECT_FALSE(stage.shows("task_cell[1]"));
  // Level 13 is above the 12 that is shown, and the message carries no rewards, so the window has
  // to fetch the pass again.
  stage.receive(MsgType::MSG_HOLELAND_SCORE, R"({"level": 13, "curScore": 50, "dailyScore": 200})");
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_HOLELAND_INFO)) << "what the new level brings";
  stage.receive(MsgType::MSG_HOLELAND_INFO, R"({"level": 13, "score": 50, "maxScore": 100})");
  EXPECT_EQ(stage.text("Text_exp"), "50/100");
  stage.tap("Image_day");
  // This task is not finished, so the same button leads to where it is done and the window closes.
  stage.tap("task_cell[0]/Button_get");
  EXPECT_FALSE(stage.shows("holeLandLayer"));
}

TEST_F(holyLand, sellsLevelsAndThePass) {
  open(1);
  // Exactly the price of two levels, 60 each: one tap on the plus goes from 13 to 14 and must
  // still be affordable.
  change(user()).paygem = 120;
  stage.tap("Button_buyLevel");
  stage.wait(0.5);
  stage.tap("Button_add");
  stage.shot("holeLandBuyLevel");
  EXPECT_EQ(stage.text("Text_nextLevel"), "14");
  EXPECT_EQ(stage.text("Text_price"), "120");
  stage.tap("buyBtn");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_HILELAND_BUYLEVEL), R"({"num":2})");
  stage.receive(MsgType::MSG_HILELAND_BUYLEVEL, R"({"level": 14})");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Text_level"), "14");

  stage.tap("Button_buyLevel");
  stage.receive(MsgType::MSG_HOLELAND_INFO, R"({"level": 1, "season": 2})");
  EXPECT_FALSE(stage.shows("holeLandBuyLevel")) << "the season whose levels it sells is over";

  // Opened again in the same test to get a pass that has not been bought, and to clear the
  // messages sent so far.
  open(0);
  stage.receive(MsgType::RECHARGE,
                R"({"list": [{"id": 3002, "type": 3, "rmb": "$5"}, {"id": 3003, "type": 3, "rmb": "$20"}]})");
  stage.tap("Button_unlock");
  stage.wait(0.5);
  stage.shot("holeLandBuyLayer");
  stage.tap("Button_buy30");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_cancel");
  EXPECT_TRUE(stage.shows("holeLandBuyLayer"));
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_HOLELAND_INFO));
  stage.receive(MsgType::RECHAGE_RESULT,
                R"({"rmb": "$5", "test": true})");  // what was paid for opens by itself
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_HOLELAND_INFO));
}
