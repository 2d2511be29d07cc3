/*
 * Checks the army window and what is reached from it: dismissal, armies outside, saved teams and
 * ways to improve, and also the window of the wall. The fixture sends the soldiers at home, opens
 * the window and then delivers its CITY_ARMY_INFO, so each test starts with a filled window.
 */
#include "tests/troops/TroopsTest.h"

namespace {

class ArmyTest : public TroopsTest {
 protected:
  ArmyTest() {
    receive(
        MsgType::CITY_SOLDIER_UPDATE,
        R"({"list": [{"defId": 101, "num": 900}, {"defId": 103, "num": 100}, {"defId": 501, "num": 50}]})");
    openArmy();
    receive(MsgType::CITY_ARMY_INFO,
            R"({"soliderNum": 1000, "toops": 1, "totalToops": 5, "desableSoliderNum": 30,
        "outDisableNum": 4, "totalDesableSoliderNum": 2000, "outArmyNum": 250, "guardArmy": [{"id": 102, "num": 40}],
        "armys": [{"id": 7, "index": 2, "x": 12, "y": 34, "army": [{"id": 101, "num": 250}],
                   "disable": [{"id": 101, "num": 4}, {"id": 103, "num": 0}]}],
        "shs": [{"name": "Crow's Nest", "army": [{"id": 103, "num": 60}]}]})");
    stage.wait(0.5);
  }
};

TEST_F(ArmyTest, totalsAreRightAfterADismissal) {
  // 1,000 at home and 250 outside make 1,250; the 40 guards and the 60 in the shs list are not
  // added. Below, 1 of 5 armies is out, which leaves 4, and 30 and 4 wounded make 34.
  EXPECT_EQ(stage.text("Text_soldierNum_total"), "1,250");
  EXPECT_EQ(stage.text("Text_armyNum"), "4/5");
  EXPECT_EQ(stage.text("Text_revertNum_total"), "34/2,000");
  EXPECT_FALSE(stage.shows("armyCell[0]/Text_soldier_tag"));  // the way to an army outside
  stage.shot("armyView");

  stage.tap("armyCell[0]/soldierItem[1]/qiansanBtn");
  stage.wait(0.5);
  stage.tap("maxBtn");
  EXPECT_EQ(stage.text("armyDissolveLayer/Text_EditBox"), "900");
  stage.shot("armyDissolveLayer");
  // The lowest position still means one soldier, not zero. Position 50 is half of 900, hence the
  // 450 in the request.
  stage.slide("Slider_worker", 0);
  EXPECT_EQ(stage.text("armyDissolveLayer/Text_EditBox"), "1");
  stage.slide("Slider_worker", 50);
  stage.tap("armyDissolveLayer/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_CITY_SOLIDER_DEL), R"({"sid":101,"num":450})");

  // The server sends the new count, not the difference. 450 and the untouched 100 of soldier 103
  // make 550, without the 50 of 501; the 250 outside bring it to 800.
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 450}]})");
  EXPECT_EQ(stage.text("Text_soldierNum"), "550");
  EXPECT_EQ(stage.text("Text_soldierNum_total"), "800");
  EXPECT_EQ(stage.text("armyCell[0]/Text_soldier_num"), "550");
}

TEST_F(ArmyTest, armiesOutsideShowTheirWounded) {
  stage.tap("cbox2");
  // The number comes from the army's index, 2, and not from its id, 7.
  EXPECT_EQ(stage.text("ScrollView_cell_2/armyCell[0]/Text_soldier"), "Army 2");
  EXPECT_EQ(stage.text("ScrollView_cell_2/armyCell[0]/Text_soldier_tag"), "(12,34)");
  EXPECT_EQ(stage.text("ScrollView_cell_2/armyCell[0]/Text_soldier_disable"), "4");
  EXPECT_TRUE(stage.shows("ScrollView_cell_2/armyCell[0]/soldierItem[1]/Image_disable"));
  // The 250 fit and the 4 wounded take one item each. The wounded entry with a count of 0 gets
  // none.
  EXPECT_FALSE(stage.find("ScrollView_cell_2/armyCell[0]/soldierItem[2]"));
  EXPECT_FALSE(stage.shows("ScrollView_cell_2/armyCell[0]/soldierItem[0]/qiansanBtn"));
  stage.shot("armyView_outside");
  // Emptied so that the check below finds a new request for the army info, not an earlier one.
  stage.sent.clear();
  receive(MsgType::ARMY_QUEUENUM_UPDATE, R"({"n": 0})");  // it comes home
  stage.wait(0.5);
  EXPECT_TRUE(stage.hasSent(MsgType::CITY_ARMY_INFO));
}

TEST_F(ArmyTest, savedTeamsOpenWithVip) {
  stage.tap("btn_select_team");
  EXPECT_EQ(stage.text("node_1/text_name"), "Team 1");
  EXPECT_EQ(stage.text("node_4/text_name"), "From VIP 5");
  stage.shot("armyView_teams");
  stage.tap("node_4");
  EXPECT_EQ(stage.text("tip"), "This team opens at VIP 5.");
}

TEST_F(ArmyTest, waysToStrongerSoldiers) {
  stage.tap("armyView/Button_add");
  stage.wait(0.5);
  stage.shot("improveWaysView");
  // This way answers with a tip alone, so the list is still there for the next tap.
  stage.tap("cell_bg[0]/btn_puton");
  EXPECT_EQ(stage.text("tip"), "You have no smithy yet.");
  stage.tap("cell_bg[1]/btn_puton");
  EXPECT_TRUE(stage.shows("vipView"));
}

TEST_F(ArmyTest, theWallExplainsItself) {
  open([] { openWallDefence(); });
  stage.shot("defenseView");
  for (const char* button : {"Button_ask", "Button_fire", "Button_imm", "Button_powerup"}) {
    stage.tap(button);
    EXPECT_NE(stage.text("tip"), "");
  }
  // The test delivers no numbers for this window, so it shows dashes.
  EXPECT_EQ(stage.text("Text_defNum"), "--/--");
}

}  // namespace
