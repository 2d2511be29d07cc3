// Strongholds, land and taxes.
#include "world/lands/lands.h"

#include <set>

#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "model/records/cross.h"
#include "model/records/forts.h"
#include "tests/journey.h"
#include "tests/world/scene/MapStage.h"
#include "world/lands/ownLand.h"

namespace {

// Checks the windows for strongholds, owned land and taxes against messages played in by the test.
// The fixture makes the player rich, so an order is refused only where a test takes something
// away. For a stronghold, tellHold has to come first, since it fills the world data that hold
// reads and openStronghold shows. For taxes, tellTaxes opens the window and then answers it. The
// tests then tap and compare the orders sent, or send further messages to see whether open windows
// follow, close or ask again.
class Lands : public MapTest {
 protected:
  // The round million also serves as the base from which the tax tests work out what was gained.
  Lands() {
    enterMap();
    change(user()).food = change(user()).wood = change(user()).stone = change(user()).gold = 1'000'000;
    change(user()).diamond = 100'000;
  }
  // May be called twice in one test: the second answer then changes only what it names.
  void tellTaxes(std::string_view told) {
    openTaxes();
    stage.receive(MsgType::CITY_TAX_INFO, std::string(told));
    stage.wait(0.5);
  }
  // Index 1 is the strongHoldId that tellHold sends, so this is of use only after tellHold.
  auto hold() { return worldMapData().bastionData[1]; }
  // The extra members follow a comma, so they must be at least one valid JSON pair and never
  // empty. The place (303, 320) comes back in the orders that the tests expect.
  void tellHold(const std::string& more) {
    stage.receive(
        MsgType::WORLD_STRONG_HOLD_LIST,
        R"({"list": [{"strongHoldId": 1, "strongHoldName": "Nest", "strongHoldLv": 1, "x": 303, "y": 320, )" +
            more + "}]}");
  }
};

TEST_F(Lands, aStrongholdWithoutANameIsCalledAfterItsPlace) {
  openStrongholdCost({12, 34});
  stage.wait(0.5);
  stage.tap("optBtn_create");
  stage.wait(0.5);
  stage.tap("bastionDialog/okBtn");
  // The longer delimiter is needed because the name ends in a bracket followed by a quote, which
  // would close a plain raw string too early.
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_STRONG_HOLD_STRUCT),
            R"_({"x":12,"y":34,"name":"Stronghold (12,34)"})_");
  EXPECT_FALSE(stage.shows("buildTradeLayer"));
}

TEST_F(Lands, nobodyBuildsWithoutTheGoods) {
  change(user()).stone = 1;
  openStrongholdCost({12, 34});
  stage.wait(0.5);
  EXPECT_FALSE(stage.find("optBtn_create")->enabled());
  change(user()).stone = 1'000'000;
  // The update carries no amounts. The open window has to look at the user's goods again and free
  // the button without being opened anew.
  stage.receive(MsgType::CITY_UPDATE, "{}");
  EXPECT_TRUE(stage.find("optBtn_create")->enabled());
}

TEST_F(Lands, aStrongholdShowsWhatCanBeDone) {
  // What the server tells, and which of the four buttons must then be seen.
  struct Case {
    const char* told;
    bool upgrade, hurry, cancel, giveUp;
  };
  // At rest a stronghold can be upgraded or given up; during an upgrade it can only be hurried or
  // cancelled. The upgrading case must stay last, because the taps after the loop use the window
  // it leaves open.
  for (const Case& c : {Case{R"("state": 1)", true, false, false, true},
                        {R"("state": 3, "strongHoldtime": 90000)", false, true, true, false}}) {
    tellHold(c.told);
    openStronghold(hold());
    stage.wait(0.5);
    EXPECT_EQ(stage.shows("Button_update"), c.upgrade) << c.told;
    EXPECT_EQ(stage.shows("Button_imm"), c.hurry) << c.told;
    EXPECT_EQ(stage.shows("Button_cancel"), c.cancel) << c.told;
    EXPECT_EQ(stage.shows("Button_remove"), c.giveUp) << c.told;
  }
  stage.tap("Button_imm");
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_STRONG_HOLD_SPEEDUP)) << "he is asked first";
  stage.wait(0.5);
  // Saying no here keeps the upgrade running, so that it can still be cancelled below.
  stage.tap("onceADayBox/btn_cancel");
  stage.wait(0.5);
  stage.tap("Button_cancel");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_STRONG_HOLD_CANCELUP), R"({"x":303,"y":320})");
}

// Two times are in play: 7200000 ms for the upgrade and, in the second round, 30 for giving up the
// land. The price must follow the first alone.
TEST_F(Lands, anUpgradeCostsTheSameAtOnceThoughItsLandIsGivenUp) {
  tellHold(R"("state": 3, "strongHoldtime": 7200000)");
  std::set<std::string> prices;
  for (const char* more : {"", R"(, "pstatus": 1, "time": 30)"}) {
    stage.receive(MsgType::WORLD_POINT,
                  R"({"x": 303, "y": 320, "type": 110, "state": 2)" + std::string(more) + "}");
    openStronghold(hold());
    stage.wait(0.5);
    prices.insert(stage.text("Text_imm_diamond"));
  }
  // A set drops equal texts, so one entry left after two rounds means the same price both times.
  EXPECT_EQ(prices.size(), 1u);
}

TEST_F(Lands, aRenameWaitsForItsPrice) {
  tellHold(R"("state": 1)");
  openStronghold(hold());
  stage.wait(0.5);
  stage.tap("Button_ChangeName");
  // The tap only asks for the price; the window for the name comes with the answer.
  EXPECT_FALSE(stage.shows("bastionChangeName"));
  // Without any gems a rename that needs 0 must still go through.
  change(user()).diamond = 0;
  stage.receive(MsgType::BASTION_GET_PRICE, R"({"x": 303, "y": 320, "need": 0})");
  stage.wait(0.5);
  stage.type("img_edit_box", "Hawk");
  stage.tap("btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::BASTION_CHANGE_NAME), R"({"x":303,"y":320,"name":"Hawk"})");
}

// The offer depends on the count of moves and on the land. With movecity at 1 it is free and at 3
// it costs 1000 gems. Away it is refused, except under CROSS_ACT_FLAG, where the same 1000 are
// asked.
TEST_F(Lands, theMoveOfTheCityHasItsPrice) {
  change(user()).movecity = 1;
  EXPECT_TRUE(cityMoveOffer({300, 320}).may);
  EXPECT_EQ(cityMoveOffer({300, 320}).gems, 0);
  change(user()).movecity = 3;
  EXPECT_EQ(cityMoveOffer({300, 320}).gems, 1000);
  beAway();
  EXPECT_FALSE(cityMoveOffer({300, 320}).may);
  beAway(CROSS_ACT_FLAG);
  EXPECT_EQ(cityMoveOffer({300, 320}).gems, 1000);
}

TEST_F(Lands, areListedByLevelAndGivenUp) {
  openLands();
  stage.receive(MsgType::ROLE_MAP_LAND_INFO,
                R"({"list": [{"x": 301, "y": 321}, {"x": 303, "y": 320, "type": 1, "name": "Nest"}]})");
  stage.wait(0.5);
  // The stronghold was told second but is listed first, so the plain tile (301, 321) is row 1.
  EXPECT_EQ(stage.text("landCell[0]/landName"), "Nest");
  stage.tap("landCell[1]/Button_X");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MAP_DROP_POINT), R"({"x":301,"y":321})");
  stage.receive(MsgType::WORLD_MAP_DROP_POINT, R"({"x": 301, "y": 321, "pstatus": 1, "time": 60})");
  stage.wait(1);
  stage.receive(MsgType::ROLE_MAP_LAND_INFO, R"({"list": [{"x": 301, "y": 321, "pstatus": 1, "time": 60},
                                                          {"x": 303, "y": 320, "type": 1, "name": "Nest"}]})");
  // The new list says that the tile is being given up, so its button now offers to take that back.
  EXPECT_TRUE(stage.shows("landCell[1]/Button_Cancel"));
  // Unticking one level takes its row away. The tap on selectAllCheck then leaves nothing ticked,
  // and the hint takes the place of the rows.
  stage.tap("totalCell[0]/checkBox");
  EXPECT_EQ(stage.find("landCell[1]"), nullptr);
  stage.tap("selectAllCheck");
  EXPECT_EQ(stage.text("nothing"), "Tick a level to see your land there.");
}

TEST_F(Lands, ordersWhoseAnswerWasLostAreNotOfferedAgain) {
  tellHold(R"("state": 1)");
  openStronghold(hold());
  stage.wait(0.5);
  stage.tap("Button_update");
  stage.tap("optBtn_lvup");
  // The upgrade was ordered but never answered. The list alone shows that it runs, so the window
  // with the cost must close and the other must change its buttons.
  tellHold(R"("state": 3, "strongHoldtime": 60000)");  // as after a new sign-in
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("buildTradeLayer"));
  EXPECT_FALSE(stage.shows("Button_update"));
  EXPECT_TRUE(stage.shows("strongHoldDetailView/Button_imm"));
  winMgr::removeAllWindows();
  openLands();
  stage.receive(MsgType::ROLE_MAP_LAND_INFO, R"({"list": [{"x": 301, "y": 321}]})");
  // Only what is sent after the link is mended may count; opening the list has already asked once.
  stage.sent.clear();
  stage.mendLink();
  EXPECT_TRUE(stage.hasSent(MsgType::ROLE_MAP_LAND_INFO));
}

// The question outlives the window that asked it, so it must hold the place itself. Otherwise the
// tap on btn_ok would have nothing to send.
TEST_F(Lands, aStrongholdIsGivenUpThoughItsWindowHasClosedMeanwhile) {
  tellHold(R"("state": 1)");
  openStronghold(hold());
  stage.wait(0.5);
  stage.tap("Button_remove");
  stage.wait(0.5);
  stage.receive(MsgType::WORLD_STRONG_HOLD_UPDATE, R"({"strongHoldId": 2, "state": 1})");  // an army is back
  EXPECT_FALSE(stage.shows("strongHoldDetailView"));
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MAP_DROP_POINT), R"({"x":303,"y":320})");
}

TEST_F(Lands, whatIsLostLeavesTheWindows) {
  tellHold(R"("state": 1)");
  openStronghold(hold());
  stage.wait(0.5);
  // Another stronghold is lost, so the window for number 1 has to stay.
  stage.receive(MsgType::WORLD_STRONG_HOLD_REMOVE, R"({"strongHoldId": 2})");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("strongHoldDetailView"));
  stage.receive(MsgType::WORLD_STRONG_HOLD_REMOVE, R"({"strongHoldId": 1})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("strongHoldDetailView"));
  openLands();
  stage.receive(MsgType::ROLE_MAP_LAND_INFO, R"({"list": [{"x": 301, "y": 321}]})");
  stage.sent.clear();
  // The message does not say which tile went, so the open list has to be asked for again.
  stage.receive(MsgType::ROLE_LANDSIZE_UPDATE, R"({"v": 0})");
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::ROLE_MAP_LAND_INFO));
}

TEST_F(Lands, theWayToOneLeavesTheWindowBelow) {
  tellHold(R"("state": 1)");
  openStronghold(hold());
  stage.wait(0.5);
  stage.tap("Strong_Button");
  stage.receive(MsgType::ROLE_MAP_LAND_INFO, R"({"list": [{"x": 301, "y": 321}]})");
  stage.wait(0.5);
  stage.tap("landCell[0]/Button_Point");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  // The list was opened from the stronghold's window. Both must close, or the lower one would
  // still cover the map that the player wants to see.
  EXPECT_FALSE(stage.shows("landInfoView"));
  EXPECT_FALSE(stage.shows("strongHoldDetailView"));
}

TEST_F(Lands, taxesAreRefusedWithoutTheirPrice) {
  tellTaxes(R"({"maxCount": 2, "newFreeCount": 1, "freeNeed": 10, "score": 50, "payNeed": 20, "quickTimes": 0,
                "influence": {"id": 1, "exp": 7, "maxExp": 0}})");
  // A partial answer: only the score drops, from 50 to 5, while the count and the influence stay.
  tellTaxes(R"({"score": 5})");
  EXPECT_EQ(stage.text("restTime"), "1") << "what an answer leaves out has not changed";
  EXPECT_EQ(stage.text("text_land_lv_info"), "7");
  stage.tap("freeTaxBtn");
  // A score of 5 is below the 10 needed, so nothing has been sent and lastSent is empty. The other
  // button does send its order, with useGem set.
  EXPECT_EQ(stage.lastSent(MsgType::CITY_TAX_GET), "");
  stage.tap("forceTaxBtn");
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::CITY_TAX_GET))["useGem"].toInt(), 1);
}

// The refusal must end the wait for the yield. Otherwise the 500 food that come next would be
// shown as taxes.
TEST_F(Lands, refusedTaxesBringNothing) {
  tellTaxes(R"({"maxCount": 2, "freeNeed": 10, "score": 50})");
  stage.tap("freeTaxBtn");
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "TAX_COUNT_LIMIT"})");
  stage.receive(MsgType::ROLE_RESOURCE_UPDATE, R"({"food": 1000500})");  // from the fields
  stage.wait(1);
  EXPECT_FALSE(stage.shows("rewardPopupLayer"));
}

TEST_F(Lands, theGiftOfTheLandIsShown) {
  tellTaxes(R"({"influence": {"rewardFixed": true, "rewardLevel": true, "times": 3600, "maxTimes": 28800}})");
  stage.tap("btn_land_lv_box");
  stage.receive(MsgType::ROLE_INFLUENCE_LEVEL_REWARD, "{}");
  // The gift for the level has its own answer, so a change of resources after it must not open the
  // popup.
  stage.receive(MsgType::ROLE_RESOURCE_UPDATE, R"({"gold": 50})");  // of something else
  EXPECT_FALSE(stage.shows("rewardPopupLayer"));
  stage.tap("btn_land_box");
  // After btn_land_box it is the next change of resources that brings the gift: gold goes from 50
  // to 250.
  stage.receive(MsgType::ROLE_RESOURCE_UPDATE, R"({"gold": 250})");
  EXPECT_TRUE(stage.shows("rewardPopupLayer"));
}

TEST_F(Lands, taxesFlyToTheHudAndThePopupCloses) {
  tellTaxes(R"({"maxCount": 2, "freeNeed": 10, "score": 50})");
  stage.tap("freeTaxBtn");
  // Against the million of each from the fixture this is 500 food and 300 gold more, with wood and
  // stone unchanged.
  stage.receive(MsgType::ROLE_RESOURCE_UPDATE,
                R"({"food": 1000500, "wood": 1000000, "stone": 1000000, "gold": 1000300})");
  stage.wait(1);
  EXPECT_TRUE(stage.shows("rewardPopupLayer"));
  // The popup is up after one second and must be gone by the third without a tap.
  stage.wait(2);
  EXPECT_FALSE(stage.shows("rewardPopupLayer"));
}

TEST_F(Lands, activityPointsAreShownByTheirDay) {
  tellTaxes("{}");
  stage.tap("Button_question");
  stage.receive(
      MsgType::CITY_TAX_DETAIL,
      R"({"sv": 1200, "pv": 5, "list": [{"key": 2, "value": 70}, {"key": 4, "value": 9}, {"key": 8}]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Text_half"), "1,200");
  // The entries are placed by their key, not by their order; the one with key 2 belongs here.
  EXPECT_EQ(stage.text("Node_yesterday/Text_activityNum"), "70");
  EXPECT_TRUE(stage.shows("Node_yesterday/Image_firstFlag"));
  EXPECT_FALSE(stage.shows("Node_overDate/Image_firstFlag"));
  stage.shot("turnplateDetailCell");
}

}  // namespace
