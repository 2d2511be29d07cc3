/*
 * Checks the guards of the city: who stands guard, how they are chosen, their records, patrols and
 * technologies, and an activity's reward window. The fixture puts soldiers at home; openWith opens
 * the guard window and answers it, and openChoice goes on from there to the choice. Tests then
 * play further server messages and compare the texts on screen and the requests sent. Requests are
 * often cleared first, so that a later check sees new ones.
 */
#include "model/PlayerData.h"
#include "model/text.h"
#include "tests/troops/TroopsTest.h"

namespace {

class GuardsTest : public TroopsTest {
 protected:
  GuardsTest() {
    // Soldiers 103, 102 and 101 make 1,200 together, more than the usual limit of 1,000, so
    // filling has to leave some out. The 90 of 501 do not count.
    receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 103, "num": 600}, {"defId": 102, "num": 500},
                                                       {"defId": 101, "num": 100}, {"defId": 501, "num": 90}]})");
  }
  // army goes into the message as raw JSON, a list of pairs of id and count. The two bonuses
  // differ in type: 0.05 with type 1 is shown as 5%, 2500 with type 0 as a plain number.
  void openWith(std::string_view army, int64_t most = 1000) {
    openGuards();
    receive(MsgType::MSG_GUARD_ARMY_INIT, fmt::format(R"({{"max": {}, "army": {}, "auto": true, "red": true,
                             "list": [{{"name": "DefBigType1Plus", "type": 1, "value": 0.05}},
                                      {{"name": "BingliAdd", "type": 0, "value": 2500}}]}})",
                                                      most, army));
    stage.wait(0.6);
  }
  void openChoice() {
    stage.tap("Button_Setting");
    // An empty answer keeps the limit and the guards that openWith has set.
    receive(MsgType::MSG_GUARD_ARMY_INIT);  // nothing has changed
    stage.wait(0.6);
  }
  void choose(int mode) {
    stage.tap("Image_Rec");
    stage.tap(fmt::format("item_{}", mode));
  }
};

TEST_F(GuardsTest, guardsAreShownWithWhatTheyGive) {
  // The second pair holds its numbers as strings, and they have to count as well: 20 and 5 make
  // 25.
  openWith("[[103, 20], [\"101\", \"5\"]]");
  EXPECT_EQ(stage.text("Text_Max"), "25/1,000");
  EXPECT_EQ(stage.text("soldierItem[1]/Text_name"), "Militia");
  EXPECT_EQ(stage.text("bonus[0]/Text_itemNum"), "5%");
  EXPECT_EQ(stage.text("bonus[1]/Text_itemNum"), "2,500");
  EXPECT_TRUE(stage.shows("Button_Tech/redpoint"));
  stage.shot("defSoldierLayer");

  // With status 1 the guards are away, so the button gives a tip and the choice stays closed.
  receive(MsgType::MSG_GUARD_STATUS_CHANGE, R"({"status": 1})");
  stage.tap("Button_Setting");
  EXPECT_EQ(stage.text("tip"), "The guards are on patrol.");
  EXPECT_FALSE(stage.shows("defSoldierChoose"));
}

TEST_F(GuardsTest, everyWayToFillThem) {
  openWith("[]");
  openChoice();
  stage.shot("defSoldierChoose");
  struct Case {
    int mode;
    const char *first, *second, *third;  // the best stand on top
  };
  // Mode 1 takes from the top until 1,000 is reached: 600, then 400. Mode 4 keeps the proportions:
  // 1,000 of 1,200 gives 500, 416 and 83 when rounded down, and the one still missing goes to the
  // third row, which makes 84. Mode 41 empties the rows.
  for (const Case& c :
       {Case{1, "600", "400", "0"}, {4, "500", "416", "84"}, {3, "600", "400", "0"}, {41, "0", "0", "0"}}) {
    choose(c.mode);
    EXPECT_EQ(stage.text("expedItem[0]/Text_Num"), c.first) << c.mode;
    EXPECT_EQ(stage.text("expedItem[1]/Text_Num"), c.second) << c.mode;
    EXPECT_EQ(stage.text("expedItem[2]/Text_Num"), c.third) << c.mode;
  }
  // Starts from the zeros of mode 41. The request lists the kinds in the order of the rows,
  // including those with a count of 0.
  stage.tap("expedItem[2]/Button_Add");
  stage.tap("Button_Battle");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_GUARD_ARMY_DP),
            R"({"auto":true,"army":[{"id":103,"num":0},{"id":102,"num":0},{"id":101,"num":1}]})");
}

TEST_F(GuardsTest, othersAreProposedForThoseWhoLeave) {
  openWith("[]");
  openChoice();
  choose(1);
  // 50 of the chosen 600 are gone, and 50 more of soldier 102 take their place: 550 and 450 are
  // again 1,000.
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 103, "num": 550}]})");
  EXPECT_EQ(stage.text("defSoldierChoose/Text_TroopsNum"), "1,000/");
  // One change by hand ends the refilling. When 103 then falls to 500, its row is cut to that and
  // the 450 stay, which gives 950.
  stage.tap("expedItem[0]/Button_Reduce");
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 103, "num": 500}]})");
  EXPECT_EQ(stage.text("defSoldierChoose/Text_TroopsNum"), "950/") << "he has chosen himself";
}

TEST_F(GuardsTest, thoseWhoGuardStayChosen) {
  openWith("[[103, 20], [102, 3]]");
  openChoice();
  EXPECT_EQ(stage.text("defSoldierChoose/Text_TroopsNum"), "23/");
  // Those on guard are not part of the count at home, so both are added: 600 and 20. After the
  // update it is 700 and 20, while the choice stays at 23.
  EXPECT_EQ(stage.text("expedItem[0]/owned"), "of 620");
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 103, "num": 700}]})");  // some come home
  EXPECT_EQ(stage.text("expedItem[0]/owned"), "of 720");
  EXPECT_EQ(stage.text("defSoldierChoose/Text_TroopsNum"), "23/");
  stage.tap("Button_Cancel");
  stage.tap("msgBox/btn_ok");
  // Dismissing the guards sends no army at all, unlike a confirmed choice, which lists each kind.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_GUARD_ARMY_DP), R"({"auto":true})");
}

TEST_F(GuardsTest, whatAnAnswerLeavesOutHasNotChanged) {
  openWith("[[103, 20]]");
  receive(MsgType::MSG_GUARD_ARMY_INIT, R"({"list": []})");
  EXPECT_EQ(stage.text("Text_Max"), "20/1,000");
  openChoice();
  stage.tap("expedItem[1]/Button_Add");
  // This arrives while a choice is open and not yet sent. It must not reset the soldier just
  // added, who has to appear in the request below.
  receive(MsgType::MSG_GUARD_ARMY_INIT, R"({"red": false})");
  EXPECT_EQ(stage.text("defSoldierChoose/Text_Troopsdem"), "1,000");
  stage.tap("Button_Battle");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_GUARD_ARMY_DP),
            R"({"auto":true,"army":[{"id":103,"num":20},{"id":102,"num":1},{"id":101,"num":0}]})");
}

TEST_F(GuardsTest, aBuffRaisesTheirLimit) {
  openWith("[]", 10);
  // The player's own limit of 1,500 is above the 10 from the server and replaces it. Later the
  // server's 2,500 is the higher one and survives another buff update.
  change(user()).maxTroopsNum = 1500;
  receive(MsgType::ROLE_BUFF_UPDATE);
  EXPECT_EQ(stage.text("Text_Max"), "0/1,500");
  openChoice();
  EXPECT_EQ(stage.text("defSoldierChoose/Text_Troopsdem"), "1,500");
  // With no guards set, the choice opens with a proposal. The limit is above 1,200, so it takes
  // everyone.
  EXPECT_EQ(stage.text("defSoldierChoose/Text_TroopsNum"), "1,200/");

  receive(MsgType::MSG_GUARD_ARMY_INIT, R"({"max": 2500})");  // forts send some, too
  stage.sent.clear();
  receive(MsgType::ROLE_BUFF_UPDATE);
  EXPECT_EQ(stage.text("defSoldierChoose/Text_Troopsdem"), "2,500");
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_GUARD_ARMY_INIT));
}

TEST_F(GuardsTest, recordsOfTheServer) {
  openWith("[]");
  openChoice();
  stage.tap("recordBtn");
  receive(
      MsgType::MSG_GUARD_AUTOFILL_RECORD,
      R"({"list": [{"id": 11, "time": 1699990000}, {"id": 1, "time": 1699900000, "record": [[101, 1200], [102, 5]]}]})");
  stage.wait(0.6);
  EXPECT_EQ(stage.text("logcell/descTxt").substr(0, 7), "2 h ago");
  stage.shot("defSoldierAutoFillRecord");
}

// ---------------------------------------------------------------- patrols

constexpr auto patrol =
    R"({{"status": {}, "times": 1, "max": 3, "items": {}, "armyTotal": 1200, "armyMax": 5000,
  "countdown": {}, "defs": [{{"lv": 100, "per": "10%"}}, {{"lv": 500, "per": "20%"}}, {{"lv": 900, "per": "30%"}}],
  "base": 500, "history": [{{"id": 2, "time": 1699990000, "record": [[9001, 500], [9002, 20]]}},
                           {{"id": 1, "time": 1699980000, "record": []}}, {{"id": 7, "time": 1699970000}}]}})";

TEST_F(GuardsTest, aPatrolGoesOutAndComesBackWithRewards) {
  openGuardPatrol();
  // The template takes status, items and countdown, in this order. One of three patrols is used
  // up, so 2/3 are left.
  receive(MsgType::MSG_GUARD_PATROL_INIT, fmt::format(patrol, 0, "[]", 0));
  stage.wait(0.6);
  EXPECT_EQ(stage.text("patrolTimes"), "2/3");
  EXPECT_EQ(stage.text("ntime"), "0:00:00");
  EXPECT_FALSE(stage.shows("awardIcon"));
  EXPECT_EQ(stage.text("logcell[1]/dateTxt"), "");
  stage.shot("defSoldierPatrol");
  stage.tap("patrolBtn");
  stage.tap("msgBox/btn_ok");
  stage.wait(0.5);
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_GUARD_PATROL_START));

  receive(MsgType::MSG_GUARD_PATROL_INIT, fmt::format(patrol, 1, "[[9001, 1]]", 9));
  EXPECT_EQ(stage.text("ntime"), "0:00:09");
  // Cleared so that the request found below was caused by the restored link.
  stage.sent.clear();
  stage.mendLink();  // it may be back
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_GUARD_PATROL_INIT));
  stage.tap("awardIcon");
  stage.wait(3);  // for the news that the link is back
  stage.tap("defSoldierPatrolAward/awardBtn");
  EXPECT_EQ(stage.text("tip"), "They can be claimed once the patrol is back.");
  stage.tap("defSoldierPatrolAward/close");

  receive(MsgType::MSG_GUARD_PATROL_INIT,
          fmt::format(patrol, 2, "[[9001, 1], [9004, 70], [2001, 5], [2002, 5], [2003, 5], [2004, 5]]", 0));
  stage.tap("defSoldierPatrol/awardBtn");
  stage.wait(0.6);
  EXPECT_EQ(stage.text("ItemCell[0]/label_num"), "70");
  EXPECT_FALSE(stage.shows("ItemCell[1]/num_bg"));
  stage.shot("defSoldierPatrolAward");
  stage.tap("defSoldierPatrolAward/awardBtn");
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_GUARD_PATROL_GET));
}

TEST_F(GuardsTest, anActivitysRewardWaitsForItsTime) {
  open([] {
    openActivityAward(parsePairs("9001:5"),
                      {.activity = 7, .item = 3, .count = 1, .most = 4, .wait = Deadline(2500.0)});
  });
  EXPECT_EQ(stage.text("text_king_2"), "Tasks done: 1/4");
  EXPECT_FALSE(stage.find("awardBtn")->enabled());
  // Together with the 0.6 seconds of open this makes 3.1, past the deadline of 2.5 seconds, so the
  // button can be used.
  stage.wait(2.5);
  EXPECT_EQ(stage.text("text_king_time"), "");
  stage.tap("awardBtn");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_UPDATE_DETAIL),
            R"({"activityId":7,"defid":3,"typeid":0,"num":0})");
}

// ---------------------------------------------------------------- technologies

TEST_F(GuardsTest, technologiesAreLearntLevelByLevel) {
  openWith("[]");
  stage.tap("Button_Tech");
  constexpr auto techs =
      R"({{"list": [{{"id": {}, "unlock": 1, "red": true}}, {{"id": 205, "unlock": 0}}]}})";
  // The last two digits of the id are the level: 103 shows as Lv.3, and 120 further down as Lv.20.
  receive(MsgType::MSG_GUARD_TECH_INIT, fmt::format(techs, 103));
  stage.wait(0.6);
  EXPECT_EQ(stage.text("guardTechItem[0]/Text_Tech_Name"), "Watch Drill Lv.3");
  EXPECT_EQ(stage.text("guardTechItem[0]/pro_bg/pro"), "Infantry: attack: +3%");
  EXPECT_FALSE(stage.shows("guardTechItem[0]/Image_bar"));
  stage.shot("defSoldierTechLayer");
  // This one came with unlock 0, so a tap on it must not bring up the button.
  stage.tap("guardTechItem[1]");
  EXPECT_FALSE(stage.shows("guardTechItem[1]/Button_QH"));
  stage.tap("guardTechItem[0]");
  stage.tap("guardTechItem[0]/Button_QH");
  stage.wait(0.6);
  stage.shot("defSoldierTechLevelUpLayer");
  stage.tap("defSoldierTechLevelUpLayer/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_GUARD_TECH_UP_LEVLE), R"({"id":103})");

  // The answer to an upgrade has the same form as the first list. Level 20 is the last one, so the
  // open window has to show that and disable its button.
  receive(MsgType::MSG_GUARD_TECH_UP_LEVLE, fmt::format(techs, 120));
  EXPECT_EQ(stage.text("defSoldierTechLevelUpLayer/Text_Title"), "Watch Drill Lv.20");
  EXPECT_TRUE(stage.shows("Text_MaxLevel"));
  EXPECT_FALSE(stage.find("defSoldierTechLevelUpLayer/btn_ok")->enabled());
  stage.sent.clear();
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_GUARD_ARMY_INIT)) << "for what the guards give now";
}

}  // namespace
