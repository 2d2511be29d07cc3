/*
 * Tests smaller activity windows, each opened on a stage whose server answers are written by hand:
 * a gift code, an exchange of goods, a road of daily steps with a chest, popups that follow one
 * another, and sharing through the phone. The pattern is the same throughout: put the player's
 * state in place, open the window, tap, then compare the last message sent or the text shown. The
 * growth road has its own fixture, which fills the table of steps before it opens the window and
 * sends the progress that belongs to it.
 */
#include "common/Client.h"
#include "common/phone/phoneCalls.h"
#include "model/PlayerData.h"
#include "model/records/tasks.h"
#include "model/state/ranks.h"
#include "model/state/tasks.h"
#include "protocol/codes.h"
#include "tests/activity/ActivityTest.h"

class drawPanels : public ActivityTest {};

TEST_F(drawPanels, aGiftCodeIsSentAsItIsTyped) {
  show(17);
  stage.shot("giftExchangeSubcell");
  // With nothing typed the tap must not reach the server.
  stage.tap("Button_exchange");
  EXPECT_FALSE(stage.hasSent(MsgType::EXCHANGE_ACTIVITY));
  // The spaces at the front and in the middle have to arrive unchanged; nothing may be trimmed.
  stage.type("code", " AB 1");
  stage.tap("Button_exchange");
  EXPECT_EQ(stage.lastSent(MsgType::EXCHANGE_ACTIVITY), R"({"giftCode":" AB 1"})");
  stage.receive(MsgType::EXCHANGE_ACTIVITY, R"({"value": 0})");
  EXPECT_EQ(stage.text("code"), "");
  stage.tap("MessageBox/btn_ok");
}

TEST_F(drawPanels, anExchangeTakesWhatIsThere) {
  // At 100 food for each exchange, 250 is enough for two, with 50 left over.
  change(user()).food = 250;  // for two
  show(93, R"("openDate": 0, "list": [
      {"defId": 4, "source": [[9001, 100], [322, 1]], "target": [[104, 1]], "limit": 5, "num": 1},
      {"defId": 5, "source": [[9001, 100]], "target": [[302, 1]], "limit": 5, "num": 1}])");
  stage.shot("activityLimiteExchagneLayer");
  // Enough food is not enough here: the first entry also asks for an item 322 that the player has
  // not been given.
  EXPECT_FALSE(stage.find("template_cell[0]/btn_get")->enabled());
  // What is left is shown, not what was used: limit 5 less num 1 is 4.
  EXPECT_EQ(stage.text("template_cell[1]/Text_last_num"), "4/5");
  stage.tap("template_cell[1]/btn_get");
  stage.wait(0.5);
  // Three more would make four, which the remaining 4 of 5 would allow, but the food stops the
  // number at two.
  for (int i = 0; i < 3; ++i) stage.tap("btn_add");
  stage.tap("GoodsExchangeView/btn_ok");
  EXPECT_EQ(claimed(), R"({"activityId":93,"defid":5,"typeid":0,"num":2})");
  // num has reached limit, 5 - 5 = 0, so the button is locked although there is still food.
  update(93,
         R"("list": [{"defId": 5, "source": [[9001, 100]], "target": [[302, 1]], "limit": 5, "num": 5}])");
  EXPECT_FALSE(stage.find("template_cell[0]/btn_get")->enabled());
  // An update without a list must leave the entries as they are and not empty the window.
  update(93);  // tells nothing of it
  EXPECT_TRUE(stage.shows("template_cell[0]"));
}

// ---------------------------------------------------------------- the growth road

class growthRoad : public testing::Test {
 protected:
  growthRoad() {
    // The columns that matter below are day and type. Day 1 has the types 2 and 15, day 2 has 1, 3
    // and 11, and day 3 has only 9; the tabs tapped in the tests are counted in that order.
    stage.rows("king_road", R"([
        {"id": 1, "day": 1, "type": 2, "typeDesc": "Centre", "desc": "Raise it", "num": 5, "awards": "9008:5"},
        {"id": 2, "day": 1, "type": 2, "typeDesc": "Centre", "desc": "Raise it", "num": 7, "awards": "9008:5,104:1"},
        {"id": 3, "day": 1, "type": 15, "typeDesc": "Relics", "desc": "Dig", "num": 7, "awards": "9008:5"},
        {"id": 4, "day": 2, "type": 1, "typeDesc": "Logins", "desc": "Come", "num": 7, "awards": "9008:5"},
        {"id": 5, "day": 3, "type": 9, "typeDesc": "Monsters", "desc": "Hunt", "num": 7, "awards": "9008:5"},
        {"id": 6, "day": 2, "type": 3, "typeDesc": "Land", "desc": "Take land", "num": 7, "awards": "9008:5"},
        {"id": 7, "day": 2, "type": 11, "typeDesc": "Altar", "desc": "Search", "num": 7, "awards": "9008:5"}])");
    openKingRoad();
    // It is day 2, so day 3 is still closed. Only step 2 of those in the table can be claimed,
    // with status 1. Id 99 has no row in the table and must be passed over. canAwardTime is in
    // milliseconds.
    stage.receive(MsgType::ACTIVITY_INIT_VIEW,
                  R"({"activityId": 77, "day": 2, "count": 3, "max": 10, "status": 0,
        "openDate": 1699990000000, "endDate": 1700200000000, "canAwardTime": 2500, "items": [[304, 1]],
        "list": [{"id": 1, "status": 0, "cur": 3}, {"id": 2, "status": 1, "cur": 7}, {"id": 3, "status": 0},
                 {"id": 4, "status": 0}, {"id": 6, "status": 0}, {"id": 7, "status": 0},
                 {"id": 99, "status": 1}]})");
    stage.wait(0.5);
  }
  Stage stage;
};

TEST_F(growthRoad, claimsByDayAndKind) {
  change(rankState()).UI_REDPOINT["act_btn_king"]["77"] = 1;
  stage.shot("KingRoadActivityView");
  // A step that can be claimed comes first: step 2 with 7/7 stands before step 1, which has 3 of
  // 5.
  EXPECT_EQ(stage.text("step[0]/Text_progress"), "7/7");
  EXPECT_TRUE(stage.shows("layout_item_day[0]/img_redDot"));
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_UPDATE_DETAIL),
            R"({"activityId":77,"defid":2,"typeid":0,"num":0})");
  stage.receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 77, "defid": 2, "status": 2})");
  // Once claimed it moves behind the open step 1. Nothing else in the table can be claimed, so the
  // red point is taken back, although id 99 still has status 1.
  EXPECT_TRUE(stage.shows("step[1]/Image_got"));
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_RED_POINT_REMOVE));

  stage.tap("layout_item_day[2]");
  EXPECT_EQ(stage.text("tip"), "Opens on day 3");
  // Keeps the tip about day 3 apart from the one that is read at the end.
  stage.wait(4);
  stage.tap("layout_item_day[1]");
  EXPECT_FALSE(stage.find("step[0]/Button_get")->enabled());  // logins come by themselves
  stage.tap("layout_item_day[0]");
  // The second kind of day 1 is Relics. Its button leads elsewhere instead of claiming, so the
  // window closes even though the target is not open.
  stage.tap("layout_item_type[1]");
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(stage.text("tip"), "Archaeology is not open yet.");
  EXPECT_FALSE(stage.shows("KingRoadActivityView"));
}

TEST_F(growthRoad, leadsToTheMapBehindItsLoadingScreen) {
  change(user()).curSceneId = SCENE_CITY;
  change(taskState()).newBtnIDs.insert(BTN_ID_BATTLE);
  stage.tap("layout_item_day[1]");
  // The second kind of day 2, Land, which sends the player to the map.
  stage.tap("layout_item_type[1]");
  stage.tap("step[0]/Button_get");
  EXPECT_TRUE(stage.shows("loadWorldMap"));
}

TEST_F(growthRoad, whoHasNoAltarIsLedToWhereItIsBuilt) {
  change(user()).curSceneId = SCENE_CITY;
  stage.tap("layout_item_day[1]");
  // The third kind of day 2, Altar. No altar was given to this player, so the way leads to the
  // building list.
  stage.tap("layout_item_type[2]");
  stage.tap("step[0]/Button_get");
  EXPECT_TRUE(stage.shows("buildShopView"));
}

TEST_F(growthRoad, aDayMayBeginWhileThePlayerLooks) {
  // openDate 1 is long past, so by the clock day 3 may have begun even while the server's answer
  // still says 2. That is why the tap below asks again, where the earlier test with a later
  // openDate got a tip.
  const auto tell = [this](const std::string& day) {
    stage.receive(
        MsgType::ACTIVITY_INIT_VIEW,
        R"({"activityId": 77, "openDate": 1, "list": [{"id": 5, "status": 0}], "day": )" + day + "}");
  };
  tell("2");
  stage.sent.clear();
  stage.tap("layout_item_day[2]");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_INIT_VIEW), R"({"id":77})");
  tell("3");
  // The day that was tapped opens with the answer, without a second tap.
  EXPECT_EQ(stage.text("step[0]/Text_title"), "Hunt");
}

TEST_F(growthRoad, theChestOpensInTime) {
  EXPECT_EQ(stage.text("text_time2"), "Opens in");
  // Of the 2500 milliseconds the fixture has used up half a second, so three more seconds pass the
  // end.
  stage.wait(3);
  EXPECT_EQ(stage.text("text_time2"), "Claim it!");
  stage.tap("btn_box");
  stage.wait(0.5);
  stage.tap("defSoldierPatrolAward/awardBtn");
  // defid 0 stands for the chest, while steps are claimed by their own id; the answer with defid 0
  // and status 2 removes it.
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_UPDATE_DETAIL),
            R"({"activityId":77,"defid":0,"typeid":0,"num":0})");
  stage.receive(MsgType::ACTIVITY_UPDATE_DETAIL, R"({"activityId": 77, "defid": 0, "status": 2})");
  EXPECT_FALSE(stage.shows("btn_box"));
}

// ---------------------------------------------------------------- what comes by itself

TEST(activityPopups, oneAfterTheOther) {
  Stage stage;
  stage.receive(
      MsgType::MSG_LIMITTIME_ACTIVITY_POPUPWIN,
      R"({"list": [{"id": 7, "defId": 2, "countdown": 2000}, {"id": 8, "defId": 3}, {"defId": 1}]})");
  openActivityPopups();
  stage.wait(0.5);
  stage.shot("activityPopupWindow");
  EXPECT_EQ(stage.text("Text_off"), "75%");
  stage.tap("CheckBox");
  // The check box sends the defId 2, while the button of the next popup sends the id 8: the two
  // messages do not use the same number.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_CHECK_POPWIN), R"({"id":2,"notice":1})");
  // Together with the earlier half second this exceeds the countdown of 2000 milliseconds, so the
  // first popup makes room for the second by itself.
  stage.wait(2.5);
  EXPECT_EQ(stage.text("activityPopupWindow/title"), "Captains wanted");
  stage.tap("btnGoto");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_TIME_GIFT_LIST_UPDATE), R"({"id":8})");
  stage.receive(MsgType::MSG_TIME_GIFT_LIST_UPDATE);  // there is none any more
  stage.wait(0.5);
  stage.shot("activityPopupWindow first");
  stage.tap("btnGoto");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":99,"id":1})");
  // All three have been shown, so opening again must not bring up an empty window.
  openActivityPopups();
  EXPECT_FALSE(stage.shows("activityPopupWindow"));
}

TEST(sharing, tellsTheServerOnceThePlayerIsBack) {
  Stage stage;
  stage.client.phone.targetPlatform = Platform::android;
  // The phone's answer is laid down beforehand; poll() below is what hands it to the game.
  stage.client.phone.answers["shareTo"] = "200";
  openSharing();
  stage.receive(MsgType::POPULARIZE_ONFO_DATA,
                R"({"list": [{"id": 3, "text": "Title|More", "image": "i.png", "link": "http://l"}]})");
  stage.wait(0.5);
  stage.shot("Node_share");
  stage.tap("Button_Wechat");
  // The text is split at the bar into a title and a body, which the phone takes as separate
  // arguments.
  EXPECT_EQ(toJson(Value::list(stage.client.phone.calls.back().arguments)),
            R"(["1","Title","More","i.png","http://l"])");
  stage.client.poll();
  EXPECT_EQ(stage.text("tip"), "Shared. Thank you!");
  onShareReturn();
  EXPECT_EQ(stage.lastSent(MsgType::POPULARIZE_SKIP_TIME), R"({"promotionId":3,"aspect":1})");
}
