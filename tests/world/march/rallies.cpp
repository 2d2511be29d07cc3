// Help for an ally, and rallies.
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "tests/world/scene/MapStage.h"
#include "world/march/march.h"

class RallyMarchTest : public MapTest {
 protected:
  RallyMarchTest() {
    stage.receive(MsgType::CITY_P_SOLDIER_INIT, R"({"soldier": [{"defId": 101, "num": 800}]})");
    stage.receive(MsgType::ROLE_PROPERTY_UPDATE, R"({"list": [{"name": "BingliAdd", "value": 1000}]})");
  }
};

TEST_F(RallyMarchTest, anAllyGetsNoMoreThanFindRoom) {
  enterMap();
  // Of 5000 places 4900 are taken, so the window proposes 100, though 800 soldiers are at home.
  openReinforcement({310, 320}, 4900, 5000);
  stage.wait(0.5);
  stage.shot("convergeAid");
  stage.tap("Button_Jihuo");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Text_TroopsNum"), "100/");
  stage.tap("Button_Battle");
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_ARMY_DP))["status"].toInt(), TROOP_STATE_REINFORCE);

  openReinforcement({310, 320}, 4900, 5000);
  stage.wait(0.5);
  // This button asks for a path first, so the window needs the answer below. The limit of 100
  // holds here as well.
  stage.tap("Button_Zhujun");
  stage.receive(MsgType::WORLD_MAP_PATH, "{}");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Text_TroopsNum"), "100/");
  // Closed by hand, because the next case must find no army window.
  stage.tap("expedLayer/close");
  stage.wait(0.5);

  openReinforcement({310, 320}, 5000, 5000);
  stage.wait(0.5);
  // With 5000 of 5000 places taken the room is 0, and no army window opens.
  stage.tap("Button_Jihuo");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("expedLayer"));

  openReinforcement({310, 320}, 5000, 5000);  // who stations there needs no room
  stage.wait(0.5);
  stage.tap("Button_Zhujun");
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_MAP_PATH))["status"].toInt(), TROOP_STATE_STATION);
}

TEST_F(RallyMarchTest, aRallyWaitsAsLongAsChosen) {
  enterMap();
  openRallyTime({310, 320}, TROOP_STATE_RALLY_WAIT);
  stage.wait(0.5);
  stage.shot("convergeTime");
  // The chosen wait is carried through the army window into the message, as 10 for this button.
  stage.tap("Button_time_2");
  stage.wait(0.5);
  stage.tap("Button_Battle");
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::WORLD_ARMY_DP))["waitTime"].toInt(), 10);
}

TEST_F(RallyMarchTest, whoWouldComeTooLateMayStayAtHome) {
  enterMap();
  // The refusal has to come first: what was sent isn't cleared between the rounds, so after an
  // agreement hasSent would be true for the refusal, too.
  for (const bool goes : {false, true}) {
    openExpedition({.status = TROOP_STATE_RALLY_MARCH,
                    .ori = {300, 320},
                    .tag = {340, 320},
                    .soldiers = soldierState().soldierData,
                    .teamId = 5,
                    .countdown = Deadline(1'000.0)});
    stage.wait(0.5);
    // With so short a countdown a message box comes between the button and the message. Either
    // answer closes the army window.
    stage.tap("Button_Battle");
    stage.wait(0.5);
    stage.tap(goes ? "MessageBox/btn_ok" : "MessageBox/btn_cancel");
    stage.wait(0.5);
    EXPECT_FALSE(stage.shows("expedLayer"));
    EXPECT_EQ(stage.hasSent(MsgType::WORLD_ARMY_DP), goes);
  }
}
