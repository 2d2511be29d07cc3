/*
 * Plays through the altar: its plans, its slots, the bag behind it and the windows that open from
 * them. Each test starts with the altar open, four runes in the bag and two worn in plan 1. The
 * tests tap, compare the request that goes out, then send the server's answer themselves and look
 * at what is shown. The view follows the answer and not the tap, so leaving out an answer leaves
 * the old state on the screen.
 */
#include "tests/rune/RuneTest.h"

#include "model/state/runes.h"

namespace {

struct AltarTest : RuneTest {
  void SetUp() override {
    // The tests lean on these: rune 1 is the best to wear, 2 is locked, 3 is the one of type 2,
    // and 4 is a spirit rune with as many stars as rune 1.
    own({entry(1, 104, 4, 4), entry(2, 103, 1, 2, R"(, "lock": true)"), entry(3, 201, 1, 3),
         entry(4, 9902, 1, 4)});
    // Slot 1 has three stars, which rune 1 beats with four. Slot 2 has five and cannot be beaten.
    // Slot 3 stays empty.
    wear({entry(11, 102, 5, 3, R"(, "index": 1)"), entry(12, 303, 2, 5, R"(, "index": 2)")});
    openRuneAltar();
    stage.wait(0.5);
  }
};

TEST_F(AltarTest, aPlanIsShownAndActivated) {
  stage.shot("runeAltarView");
  EXPECT_TRUE(stage.shows("higher_1")) << "there is a better one in the bag";
  EXPECT_FALSE(stage.shows("higher_2")) << "which has fewer stars than this one";
  // Plan 2 was sent empty, so the rune of slot 1 has to vanish. Looking at a plan does not
  // activate it yet.
  tap("equipCase2");
  EXPECT_FALSE(stage.shows("equip_1"));
  EXPECT_EQ(stage.find("activeBtn")->shownText(), "Activate");
  tap("activeBtn");
  tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_CASE_ACTIVE), R"({"plan":2})");
  // Only this answer makes plan 2 the active one; the request alone has changed nothing in the
  // state.
  receive(MsgType::RUNE_CASE_ACTIVE, R"({"plan": 2})");
  EXPECT_EQ(runeState().runeEquipIndex, 2);
  EXPECT_EQ(stage.find("activeBtn")->shownText(), "Active");
  tap("pageBtn");
  EXPECT_EQ(tip(), "An altar of level 25 gives you four more plans.");
}

TEST_F(AltarTest, aSpiritRuneIsNoBetterOne) {
  // Takes the place of rune 1 under the same id. With five stars against three it would win if
  // stars alone decided.
  own({entry(1, 9904, 1, 5)});
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("higher_1")) << "nobody can wear it";
}

TEST_F(AltarTest, aRuneIsPutIntoAnEmptySlot) {
  tap("clickArea3");
  stage.shot("runeSelectView");
  EXPECT_EQ(stage.text("runeSelectView/runeInfo/nameTxt"), "Noble Sword Rune");
  // Here the categories are types: the second one leaves rune 3, whose defId 201 is type 2.
  tap("runeSelectView/cate2Btn");
  EXPECT_EQ(stage.text("runeSelectView/runeInfo/nameTxt"), "Plain Shield Rune");
  tap("btn_select");
  stage.shot("runeGongfengDetail");
  // There is no rune to compare with, because the slot is empty.
  EXPECT_FALSE(stage.shows("srcRuneIcon"));
  tap("okBtn");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_EQUIP), R"({"index":3,"nid":3,"plan":1})");
  // The server moves a rune in two steps: it leaves the bag, then comes back among the worn ones
  // with its index.
  receive(MsgType::RUNE_REMOVE, R"({"ids": [3]})");
  wear({entry(3, 201, 1, 3, R"(, "index": 3)")});
  EXPECT_EQ(stage.text("equip_3/nameTxt"), "Plain Shield Rune");
}

TEST_F(AltarTest, aWornRuneIsReplacedOrTakenOff) {
  tap("clickArea2");
  stage.shot("runeDetailView");
  // In this window btn_takeoff leads to the choice of another rune, while btn_puton, tapped
  // further down, takes the rune off.
  tap("btn_takeoff");
  tap("btn_select");
  stage.shot("runeGongfengDetail 2");
  EXPECT_TRUE(stage.shows("srcRuneIcon"));
  tap("okBtn");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_EQUIP), R"({"index":2,"nid":1,"plan":1})");
  receive(MsgType::RUNE_REMOVE, R"({"ids": [1]})");
  wear({entry(1, 104, 4, 4, R"(, "index": 2)")});
  EXPECT_FALSE(stage.shows("runeDetailView"));
  tap("clickArea2");
  tap("btn_puton");
  // A nid of 0 empties the slot.
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_EQUIP), R"({"index":2,"nid":0,"plan":1})");
}

TEST_F(AltarTest, aRuneOfAReportIsShownAsItWas) {
  own({entry(7, 104, 9)});
  // Made from its own JSON with level 2, while the bag holds the same id at level 9. The window
  // must keep to the data it was given and not look the rune up by id.
  showRune(std::make_shared<runeData>(runeData{parseJson(entry(7, 104, 2))}));
  stage.wait(0.5);
  EXPECT_EQ(stage.text("runeDetailView/lvTxt"), "2");
  own({entry(7, 104, 11)}, MsgType::RUNE_UPDATE);
  EXPECT_EQ(stage.text("runeDetailView/lvTxt"), "2");
}

TEST_F(AltarTest, aPlanTellsItsBonusesAndFeatures) {
  tap("allAttrBtn");
  stage.shot("runePlanAttrView");
  // entry() gives ten points of fight per quality: 20 for defId 102 and 30 for 303.
  EXPECT_EQ(stage.text("runePlanAttrView/fightTotal"), "50");
  tap("runePlanAttrView/close");
  // The request below goes out because plan 1 is in this list, so it has to be set before the tap.
  change(runeState()).runeEquipedRedpoint = {1};
  tap("texinBtn");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_TEXIN_REDPOINT_REMOVE), R"({"plan":1})");
  receive(MsgType::RUNE_CASE_FEATURE, R"({"ids": [102, 203]})");
  stage.wait(0.5);
  stage.shot("runePlanFeatureView");
  EXPECT_EQ(stage.find("ListView1/ListItem[1]/conTxt")->color(), Color(0, 204, 0));
  EXPECT_EQ(stage.find("ListView1/ListItem[0]/conTxt")->color(), Color());
  EXPECT_EQ(stage.find("ListView3/ListItem[0]/conTxt")->color(), Color(165, 165, 165));
}

TEST_F(AltarTest, theBagSaysWhatCanBeDoneWithARune) {
  tap("btn_sw_cangku");
  stage.shot("runeWarehousePage");
  EXPECT_EQ(stage.text("runeInfo/nameTxt"), "Noble Sword Rune");
  tap("RuneItem[1]");
  EXPECT_EQ(stage.text("lockBtn_txt"), "Unlock");
  tap("btn_fengjie");
  EXPECT_EQ(tip(), "This rune is locked.");
  tap("lockBtn");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_LOCK), R"({"id":2})");
  // The entry comes without "lock", and this update is what turns the caption back.
  own({entry(2, 103, 1, 2)}, MsgType::RUNE_UPDATE);
  EXPECT_EQ(stage.text("lockBtn_txt"), "Lock");
  tap("btn_awaken");
  EXPECT_EQ(tip(), "Only runes with four stars or more can be awakened.");

  // In the bag the categories are qualities, unlike in the selection: 9902 ends in 2.
  tap("cate2Btn");  // only a spirit rune has that quality
  EXPECT_EQ(stage.text("runeInfo/nameTxt"), "Fine Spirit Rune");
  tap("btn_qianghua");
  EXPECT_FALSE(stage.shows("runeStrengthView"));
  tap("clickArea3");
  // A tap that sends nothing leaves the earlier lock request as the last message.
  EXPECT_EQ(stage.sent.back().t, MsgType::RUNE_LOCK) << "it is not worn either";
  tap("cate6Btn");
  EXPECT_EQ(stage.text("infoGray"), "There are no runes here.");
  EXPECT_FALSE(stage.shows("btn_qianghua"));
}

TEST_F(AltarTest, theSelectionStaysWithItsRune) {
  tap("btn_sw_cangku");
  // The bag is sorted by quality, best first: 104, 103, 9902, 201. Index 2 is therefore rune 4.
  tap("RuneItem[2]");
  EXPECT_EQ(stage.text("runeInfo/nameTxt"), "Fine Spirit Rune");
  // Quality 6 goes to the front and moves rune 4 from index 2 to 3. A selection kept by index
  // would now show rune 2.
  own({entry(20, 506, 1, 1)}, MsgType::RUNE_UPDATE);
  EXPECT_EQ(stage.text("runeInfo/nameTxt"), "Fine Spirit Rune") << "which stands in another place now";
  receive(MsgType::RUNE_REMOVE, R"({"ids": [4]})");
  // The selected rune is gone, so the choice falls on the first in the list, the new 506.
  EXPECT_EQ(stage.text("runeInfo/nameTxt"), "Divine Heart Rune");
  tap("pingzhiBtn");
  stage.shot("runeOrder");
  tap("btn_quality_rorder");
  // The order is turned round, and quality 1 comes first.
  EXPECT_EQ(stage.text("runeInfo/nameTxt"), "Plain Shield Rune");
}

TEST_F(AltarTest, itOpensAtAnyPage) {
  openRuneAltar(3);
  stage.wait(0.5);
  stage.shot("materialWarehousePage");
  EXPECT_TRUE(stage.shows("btn_heceng_style"));
  stage.client.events.post(News::showRuneShop, 2);
  EXPECT_TRUE(stage.shows("btn_xl"));
  // There is no page 7, so the bag from the line before has to stay.
  stage.client.events.post(News::showRuneShop, 7);
  EXPECT_TRUE(stage.shows("btn_xl"));
}

}  // namespace
