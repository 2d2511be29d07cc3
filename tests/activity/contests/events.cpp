/*
 * Tests the activities built around a special event, such as a dragon, an invasion, an auction, a
 * quiz or a war to sign up for. Each test moves one activity through its states by sending views
 * and updates, and checks which buttons can be used and what they send. What the player's standing
 * decides, such as his id, alliance rank, position or buildings, is set in the shared state before
 * the view that depends on it. Timed steps rely on waiting through the stage.
 */
#include "common/Client.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/records/buildings.h"
#include "model/state/alliance.h"
#include "model/state/buildings.h"
#include "model/state/ranks.h"
#include "model/time.h"
#include "protocol/codes.h"
#include "tests/activity/ActivityTest.h"
#include "tests/journey.h"

class events : public ActivityTest {};

const std::string gifts = R"([[9008, 50], [104, 2]])";

TEST_F(events, aDragonIsCalledAndFought) {
  show(50, R"("open": 0, "countdown": 60, "view": [9008, 104])");
  EXPECT_FALSE(stage.shows("Button_call_dragon"));
  stage.shot("killDragonCell to come");
  // The two steps count different scores: type 1 goes by "score", type 2 by "score2", hence 2/5
  // for the second. The ready step is shown first although it is sent last.
  const std::string state =
      R"("open": 1, "countdown": 60, "score": 500, "score2": 2, "view": [9008], "familyBossNum": 1, "curNum": 0,
      "max": 2, "lv": 4, "list": [{"index": 2, "type": 2, "need": 5, "status": 0}, {"index": 1, "type": 1, "need": 300, "status": 1, "item": )" +
      gifts + "}]";
  show(50, state);
  stage.shot("killDragonCell");
  EXPECT_EQ(stage.text("step[1]/Text_progress"), "2/5");
  stage.tap("Button_call_dragon");
  stage.tap("joinBtn");
  EXPECT_EQ(claimed(), R"({"activityId":50,"defid":0,"typeid":0,"num":0})");
  // The call failed, "rst" being 0, but "callTime" still says when the dragon arrives. Until it is
  // there, nobody can be sent to fight it.
  update(50, state + R"(, "defid": 0, "rst": 0, "call": 0, "callTime": 5)");
  EXPECT_EQ(stage.text("tip"), "The dragon has not heard you. Try again.");
  EXPECT_EQ(stage.text("tipsTxt"), "It arrives in 0:00:05");
  EXPECT_FALSE(stage.shows("gotoFightBtn"));
  update(50, state + R"(, "defid": 0, "rst": 1, "call": 1, "x": 5, "y": 6)");
  EXPECT_EQ(stage.text("tipsTxt"), "A dragon of level 4");
  stage.shot("killDragonCell called");
  // The event closes while the window for calling is open, so that window must lose its button as
  // well.
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 50, "open": 0, "countdown": 60})");
  EXPECT_FALSE(stage.shows("joinBtn"));
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 50, "open": 1, "x": 5, "y": 6})");
  stage.tap("Button_call_dragon");
  // Already on the world map, the player is led to the dragon and the activities window closes
  // behind him.
  change(user()).curSceneId = SCENE_WORLD;
  stage.tap("gotoFightBtn");
  EXPECT_FALSE(stage.shows("promotionView"));
}

TEST_F(events, beastsAreSearched) {
  // The search starts from the player's own position, so these numbers come back in the request as
  // x and y.
  change(user()).x = change(user()).y = 50;
  show(74, R"("aliveNum": 0)");
  EXPECT_FALSE(stage.find("joinBtn")->enabled());
  // The rewards mix a number and a text as ids, and both forms must be accepted.
  show(74, R"("aliveNum": 3, "showRwds": [9008, "104"])");
  stage.shot("searchBossCell");
  stage.tap("joinBtn");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_RUNE_FIND_GUARD), R"({"level":0,"type":10,"x":50,"y":50})");
  stage.receive(MsgType::MSG_RUNE_FIND_GUARD,
                R"({"type": 1, "list": [{"x": 1, "y": 1}]})");  // of another search
  EXPECT_TRUE(stage.shows("promotionView"));
  // The type fits the search this time, but nothing was found: a tip appears instead of a journey.
  stage.receive(MsgType::MSG_RUNE_FIND_GUARD, R"({"type": 10, "list": []})");
  EXPECT_EQ(stage.text("tip"), "No beast is near. Try another place.");
  beAway();
  stage.sent.clear();
  // After beAway the same tap must not start a search, though it did before. The record was
  // cleared so that the earlier request does not count.
  stage.tap("joinBtn");
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_RUNE_FIND_GUARD));
}

TEST_F(events, invadersComeInWaves) {
  // With degree 4 the button for joining is disabled; with 3 it works. The view is shown again
  // after the change, so that the button is judged by the new degree.
  change(allianceState()).familyDegree = 4;
  const std::string state =
      R"("countdown": 60, "level": 5, "expectWave": 10, "maxWave": 25, "award": )" + gifts;
  show(55, state);
  EXPECT_FALSE(stage.find("joinBtn")->enabled());
  change(allianceState()).familyDegree = 3;
  show(55, state);
  stage.shot("resistInvasionCell");
  stage.tap("joinBtn");
  EXPECT_EQ(claimed(), R"({"activityId":55,"defid":0,"typeid":0,"num":0})");
  update(55, state + R"(, "status": 2)");
  EXPECT_EQ(stage.find("joinBtn")->shownText(), "You are in");

  stage.tap("Button_oset");
  stage.wait(0.5);
  stage.shot("allotTimesSet");
  // One step up from the expected 10 waves, so 11 is sent.
  stage.tap("btn_add");
  stage.tap("btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SET_WAVE), R"({"maxW":11})");
  stage.receive(MsgType::MSG_SET_WAVE, R"({"maxW": 11})");
  EXPECT_EQ(stage.text("Text_waves"), "Waves: 11");
  // The server's number replaces the 11 chosen before, which must not outlive its day.
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 55, "expectWave": 10})");  // of the next day
  EXPECT_EQ(stage.text("Text_waves"), "Waves: 10");

  update(
      55,
      state + R"(, "status": 1, "wave": 3, "fail": [2], "rank": [{"name": "Ada", "value": 9}], "myRank": 0)");
  stage.shot("resistInvasionCell running");
  EXPECT_EQ(stage.text("Text_18"), "Wave 3 of 25");
  // Three lost waves end the invasion, whatever number of waves was chosen. Before this the text
  // told the current wave, 3 of 25.
  stage.receive(MsgType::ACTIVITY_RESIST_UPDATE, R"({"wave": 6, "fail": [2, 4, 6]})");
  EXPECT_EQ(stage.text("Text_process_3"), "Lost against wave 6");
  EXPECT_EQ(stage.text("Text_18"), "You have lost three times. The invasion is over for you.");
  // Wave 12 lies beyond the 10 expected waves and none was lost, so the player has held out to the
  // end of his choice.
  stage.receive(MsgType::ACTIVITY_RESIST_UPDATE, R"({"wave": 12, "fail": []})");
  EXPECT_EQ(stage.text("Text_18"), "You have withstood all the waves that you chose.");
}

TEST_F(events, whoInvades) {
  show(55, R"("level": 5)");
  stage.tap("enemyDetailBtn");
  // The total is the sum over the army, 1200 + 300 = 1,500. A ship id of 0 means there is no ship
  // to show.
  stage.receive(MsgType::ACTIVITY_RESIST_ENEMY_DETAIL,
                R"({"name": "Horde", "army": [[101, 1200], [102, 300]], "shipId": 0})");
  stage.wait(0.5);
  stage.shot("resistEnemyDetail");
  EXPECT_EQ(stage.text("Text_soldier_num"), "1,500");
  EXPECT_FALSE(stage.shows("shipItem"));
}

TEST_F(events, lotsGoToTheHighestBid) {
  change(user()).uid = 7;
  const int64_t now = me::nowMs();
  // Start and end are offsets in milliseconds from one fixed moment, so all lots share the same
  // clock. Extra members are pasted in and must begin with a comma.
  const auto lot = [now](int64_t index, int64_t from, int64_t to, const std::string& more) {
    return R"({"index": )" + std::to_string(index) + R"(, "id": 104, "price": 100, "startTime": )" +
           std::to_string(now + from) + R"(, "endTime": )" + std::to_string(now + to) + more + "}";
  };
  // The lots are a coming one, a running one, one that ended without a bidder and one closed by
  // its state. They are not shown in the order sent: the third lands in row 1 and the second in
  // row 2, so the rows checked below are not the indexes given here.
  show(94, R"("list": [)" + lot(1, 9000, 20'000, "") + "," +
               lot(2, -9000, 60'000, R"(, "uid": 8, "name": "Ada")") + "," + lot(3, -9000, -10, "") + "," +
               lot(4, -9000, 9000, R"(, "state": 1)") + "]");
  stage.shot("saleCell");
  EXPECT_EQ(stage.text("Panel_item[0]/Text_time"), "Closed");
  EXPECT_EQ(stage.text("Panel_item[1]/Text_pname"), "Not sold");
  EXPECT_EQ(stage.text("Panel_item[2]/Text_pname"), "Ada");
  EXPECT_FALSE(stage.shows("Panel_item[3]/Button_get"));
  // The player's id is 7, so this bid is his own. He cannot outbid himself, and the button is
  // disabled.
  stage.receive(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE_SYNC,
                lot(2, -9000, 60'000, R"(, "uid": 7, "name": "Me")"));
  stage.wait(0.1);
  EXPECT_EQ(stage.text("Panel_item[2]/Text_pname"), "Yours so far");
  EXPECT_FALSE(stage.find("Panel_item[2]/Button_get")->enabled());
  // A bidder's id without a name stands for one who wants to stay unknown.
  stage.receive(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE_SYNC, lot(3, -9000, -10, R"(, "uid": 8)"));
  stage.wait(0.1);
  EXPECT_EQ(stage.text("Panel_item[1]/Text_pname"), "A secret bidder");
  stage.wait(9);  // the last one opens
  // The first lot has opened and now holds row 2. It ends before the second one, which had that
  // row until now; the bid sent below carries its id 1.
  stage.tap("Panel_item[2]/Button_get");
  stage.wait(0.5);
  stage.receive(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE_SYNC,  // somebody is faster
                R"({"index": 1, "id": 104, "price": 110, "endTime": 9e15})");
  // The price rose from 100 to 110 while the window was open, so 110 is no longer enough. The
  // window has to stay open for 111 to be typed, which is then sent.
  stage.type("saleComfireView/Node_EditBox", "110");
  EXPECT_EQ(stage.text("saleComfireView/text_des2"), "110");
  stage.tap("saleComfireView/btn_ok");
  stage.type("saleComfireView/Node_EditBox", "111");
  stage.tap("saleComfireView/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE),
            R"({"id":1,"price":111,"isAnonymity":false})");
  // Once the link is mended the client must ask for this activity again.
  stage.mendLink();
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":1,"id":94})");
}

TEST_F(events, questionsAreAskedInTurn) {
  // "uAnswer" counts from 1 and 0 means not answered yet. The quiz therefore starts at its second
  // question, the first without an answer.
  const std::string questions = R"("qustion": [{"title": "One?", "answer": ["a", "b"], "uAnswer": 2},
      {"title": "Two?", "answer": ["c", "d", "e"], "uAnswer": 0}, {"title": "Three?", "answer": ["f"], "uAnswer": 0}])";
  show(47, R"("finish": 0, )" + questions);
  stage.shot("questCell");
  EXPECT_EQ(stage.text("Text_Quest"), "2/3. Two?");
  EXPECT_FALSE(stage.find("Button_next")->enabled());
  stage.tap("Button_pre");
  EXPECT_TRUE(stage.find("Button_next")->enabled());  // answered before
  EXPECT_FALSE(stage.find("Button_pre")->enabled());
  stage.tap("Button_next");
  // Answers on the screen count from 0 and in the message from 1, so item 2 is sent as "aid" 3.
  stage.tap("Image_Item[2]");
  stage.tap("Button_next");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_QUESTION), R"({"qid":2,"aid":3})");
  stage.tap("Image_Item[0]");
  stage.tap("Button_next");
  EXPECT_TRUE(stage.shows("Text_Finish"));
  stage.receive(MsgType::ACTIVITY_INIT_VIEW,
                R"({"activityId": 47, "endDate": 1700900000000, "finish": 0, )" + questions + "}");
  EXPECT_EQ(stage.text("Text_Quest"), "2/3. Two?");  // the same ones in a new quiz
  // With "finish" set no question is shown, even though two of them have no answer.
  show(47, R"("finish": 1, )" + questions);
  EXPECT_FALSE(stage.shows("Text_Quest"));
}

TEST_F(events, countedDeeds) {
  // The red point is set by hand, as the server would have done, to see it vanish once nothing is
  // left to claim.
  change(rankState()).UI_REDPOINT["promotionBtn"]["102"] = 1;
  // With 5 deeds done, the steps for 3 and 5 are reached and the one for 9 is not. "gls" names the
  // claimed steps: step 1 goes to the end of the list, and step 2 is ready and comes first.
  const std::string state = R"("day": 60, "num": 5, "list": [{"index": 1, "num": 3, "reward": )" + gifts +
                            R"(}, {"index": 2, "num": 5}, {"index": 3, "num": 9}], "gls": )";
  show(102, state + R"({"1": 1})");
  stage.shot("plunderWorldSubcell");
  EXPECT_TRUE(stage.shows("step[2]/Image_got"));
  stage.tap("step[0]/Button_get");
  EXPECT_EQ(claimed(), R"({"activityId":102,"defid":2,"typeid":0,"num":0})");
  update(102, R"("gls": {"1": 1, "2": 1})");
  EXPECT_EQ(rankState().UI_REDPOINT.at("promotionBtn").count("102"), 0u);
}

TEST_F(events, signingUpForWars) {
  show(51, R"("list": [{"name": "Kingsbridge"}])");
  stage.shot("netBattleCell");
  // There is no town centre yet, so the tap brings a tip instead of signing up.
  stage.tap("Button_sign");
  EXPECT_EQ(stage.text("tip"), "Your town centre must reach level 15.");
  // The table must hold the row before it is loaded, and the building refers to that row by its
  // "defId" 1. Only then does the town centre count as level 15.
  stage.rows("building", R"([{"id": 1, "level": 15}])");
  cfgStore().load(CfgType::BUILDING);
  change(buildingState()).centerBuild =
      std::make_shared<buildingData>(buildingData{Value::table({{"defId", 1}})});
  stage.tap("Button_sign");
  update(51, R"("list": [])");
  EXPECT_EQ(stage.find("Button_sign")->shownText(), "Signed up");
  // A view with a new end date and no list must undo the sign-up, or nobody could enter the next
  // war.
  stage.receive(MsgType::ACTIVITY_INIT_VIEW,
                R"({"activityId": 51, "endDate": 1700900000000})");  // the next one
  EXPECT_EQ(stage.find("Button_sign")->shownText(), "Sign up");
  EXPECT_TRUE(stage.find("Button_sign")->enabled());
  // This war tells by "join" whether the player is in, where the other one used an emptied list.
  show(92, R"("join": false)");
  stage.shot("netBattleDuoqiCell");
  update(92, R"("join": true)");
  EXPECT_EQ(stage.find("Button_sign")->shownText(), "Signed up");
}

TEST_F(events, packetsAndTheMerchant) {
  show(22, R"("openDate": 1700000000000, "endDate": 1700900000000)");
  stage.shot("hongBao");
  // "open" comes as text here and must work like the number. The price factor 0.8 is shown as what
  // is saved, 20% off.
  show(18, R"("open": "1", "countdown": 60, "notice": "Only today", "comsume": 12000, "agio": 0.8)");
  stage.shot("mysticalShipCell");
  EXPECT_EQ(stage.text("txt2"), "20% off");
  stage.tap("btn");
  EXPECT_EQ(stage.lastSent(MsgType::SHOP_INIT), R"({"shopId":9})");
}
