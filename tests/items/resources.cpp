/*
 * Plays the server to two windows that spend backpack items: one fills up a resource, the other
 * shortens a running job. A test hands messages to the stage, opens a window, taps its buttons and
 * compares the last request with exact JSON. Stock, food and jobs move on with the messages
 * received, so their order tells the story.
 */
#include <fmt/format.h>

#include "items/items.h"
#include "model/PlayerData.h"
#include "protocol/Connection.h"
#include "tests/Stage.h"

namespace {

// Food is short and wood plentiful, so that a need for both leaves food as the gap. The uid names
// a stack and the defId its kind; the requests below carry the defId.
struct NeedTest : testing::Test {
  Stage stage;
  NeedTest() {
    change(user()).food = 1000;
    change(user()).wood = 50'000;
    stage.receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 1, "defId": 201, "count": 8},
        {"uid": 2, "defId": 202, "count": 2}, {"uid": 3, "defId": 111, "count": 30}, {"uid": 4, "defId": 104, "count": 1}]})");
  }
  void tap(const char* what) {
    stage.tap(what);
    stage.wait(0.5);
  }
};

TEST_F(NeedTest, foodForAnUpgradeIsFilledUpInTwoTaps) {
  const Value needs = parseJson(R"({"food": 13000, "wood": 5000})");
  openResources("food", needs, {1, 4001});
  stage.wait(0.5);
  stage.shot("recourceView");
  tap("fastBtn");
  stage.shot("useToolsQuick");
  tap("okBtn");
  // Missing are 13,000 - 1,000 = 12,000 food, covered by one 202 and two 201. The 5,000 wood is in
  // stock and adds no item.
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_BACKPACK_QUICK_ITEM_USE),
            R"({"items":[{"id":202,"num":1},{"id":201,"num":2}],"tgt_type":1,"tgt_id":4001})");
  stage.receive(MsgType::ROLE_BACKPACK_QUICK_ITEM_USE);
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("recourceView"));
}

TEST_F(NeedTest, whatWasUsedWithoutAnAnswerIsNotUsedAgain) {
  openResources("food", parseJson(R"({"food": 13000})"), {1, 4001});
  stage.wait(0.5);
  tap("fastBtn");
  tap("okBtn");
  // The link breaks with the request unanswered. The new stock and 11,000 food show what has taken
  // effect, so the window reckons again: 2,000 are missing, for which two 201 do.
  gameConn().report(NET_EVT_RECONNECTING);
  stage.receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 1, "defId": 201, "count": 8}]})");
  stage.receive(MsgType::ROLE_INFO, R"({"food": 11000, "opt": -1})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("useToolsQuick/cell[0]/fastTimeTxt"), "× 2") << "what is still missing";
  stage.receive(MsgType::ROLE_INFO, R"({"food": 13000, "opt": -1})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("useToolsQuick"));
}

TEST_F(NeedTest, allFoodIsUsedAtOnce) {
  // Without needs there is no gap to fill: the whole stock can go, and the request names no
  // target.
  openResources("food");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("fastBtn"));
  tap("btn_use_all");
  tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_BACKPACK_QUICK_ITEM_USE),
            R"({"items":[{"id":201,"num":8},{"id":202,"num":2}]})");
  stage.receive(MsgType::ROLE_BACKPACK_QUICK_ITEM_USE);
  stage.wait(0.5);
  tap("Button_wood");
  EXPECT_FALSE(stage.shows("btn_use_all"));
}

TEST_F(NeedTest, researchIsFinishedWithItsOwnSpeedUps) {
  stage.receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 1, "countdown": 1800000, "index": 4004})");
  openSpeedUp(4004);
  stage.wait(0.5);
  stage.shot("useToolsView");
  // 1,800,000 ms are 30 minutes, and one 111 takes off a minute.
  EXPECT_EQ(stage.text("useToolsView/Text_workNum"), "30");
  tap("fastTimeBtn");
  tap("okBtn");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_QUICK_ITEM),
            R"({"bid":4004,"itemUid":0,"itemNum":0,"items":[{"id":111,"num":30}]})");
  stage.receive(MsgType::CITY_QUICK_ITEM);
  stage.receive(MsgType::CITY_TECH_FINISH, R"({"defId": 1, "index": 4004})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("useToolsView"));
}

TEST_F(NeedTest, healingThatEndsAfterTheAnswerEndsTheSpeedUp) {
  stage.receive(MsgType::CITY_P_REVERT_SOLDIER,
                R"({"bid": 3005, "time": 1800000, "ptime": 0, "type": 0, "army": [[101, 5]]})");
  openSpeedUp(3005);
  stage.wait(0.5);
  stage.receive(MsgType::CITY_QUICK_ITEM);
  stage.wait(0.5);
  // The answer to the items does not end the healing; the window waits for the finish message.
  EXPECT_TRUE(stage.shows("useToolsView"));
  stage.receive(MsgType::CITY_P_REVERT_SOLDIER_FINISH, R"({"bid": 3005, "type": 0})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("useToolsView"));
}

TEST_F(NeedTest, whatWouldBeWastedIsNotProposed) {
  stage.receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 1, "defId": 102, "count": 8},
                                                          {"uid": 2, "defId": 2001, "count": 1}]})");
  stage.receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 4003, "defId": 1, "countdown": 1200000})");
  openSpeedUp(4003);
  stage.wait(0.5);
  // The job lasts 20 minutes, which the first proposal saves exactly. The hour can still be picked
  // with the arrow, though 40 minutes of it would be lost.
  EXPECT_EQ(stage.text("useToolsView/Text_time_decr"), "0:20:00 faster");
  stage.tap("Button_leftGo");
  EXPECT_EQ(stage.text("useToolsView/Text_time_decr"), "1:00:00 faster");
}

TEST_F(NeedTest, whatIsAsGoodAsDoneIsNotSpedUp) {
  stage.receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 1, "countdown": 900, "index": 4004})");
  openSpeedUp(4004);
  EXPECT_FALSE(winMgr::getWindow("useToolsView"));
}

TEST_F(NeedTest, noItemIsSpentOnWhatCostsNothingAnyMore) {
  stage.receive(MsgType::ROLE_PROPERTY_UPDATE, R"({"list": [{"name": "FreeTime", "value": 300}]})");
  stage.receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 4003, "defId": 1, "countdown": 330000})");
  // Of 330 seconds the last 300 are free. After 20 seconds 310 are left and items still help;
  // after 31 there are 299, and the window closes by itself.
  openSpeedUp(4003);
  stage.wait(20);
  EXPECT_TRUE(stage.shows("useToolsView"));
  stage.wait(11);
  EXPECT_FALSE(stage.shows("useToolsView"));
}

TEST_F(NeedTest, whatIsLeftOfAJobDoesNotTakeMoreThanFits) {
  stage.receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 1, "countdown": 630000, "index": 4004})");
  openSpeedUp(4004);
  stage.wait(0.5);
  // 630 seconds are ten and a half minutes, rounded down to 10 pieces. Using 6 leaves 270 seconds,
  // which is 4 pieces, again rounded down.
  EXPECT_EQ(stage.text("useToolsView/Text_workNum"), "10");
  for (int i = 0; i < 4; i++) stage.tap("btn_reduce");
  tap("Button_use");
  stage.receive(MsgType::CITY_QUICK_ITEM);
  stage.receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 1, "countdown": 270000, "index": 4004})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("useToolsView/Text_workNum"), "4");
}

TEST_F(NeedTest, onlyWhatIsLeftOfASpeedUpCanBeChosen) {
  stage.receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 1, "countdown": 86400000, "index": 4004})");
  openSpeedUp(4004);
  stage.wait(0.5);
  // A day would take 1,440 pieces, so the stock of 30 is the limit; the number follows when the
  // stock falls to 4.
  EXPECT_EQ(stage.text("useToolsView/Text_workNum"), "30");
  tap("Button_use");
  stage.receive(MsgType::CITY_QUICK_ITEM);
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_CHANGE, R"({"iteminfo": {"uid": 3, "defId": 111, "count": 4}})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("useToolsView/Text_workNum"), "4");
  tap("btn_reduce");
  tap("Button_use");
  // itemUid carries the defId 111, not the uid 3 of the stack.
  EXPECT_EQ(stage.lastSent(MsgType::CITY_QUICK_ITEM), R"({"bid":4004,"itemUid":111,"itemNum":3})");

  // Nothing is left to use.
  stage.receive(MsgType::CITY_QUICK_ITEM);
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 3})");
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 4})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("useToolsView"));
}

}  // namespace
