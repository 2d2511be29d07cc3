// A new player begins with a line battle.
#include "common/AtStart.h"
#include "common/winMgr.h"
#include "minigame/minigame.h"
#include "minigame/scene/GameLayer.h"
#include "model/guide.h"
#include "shell/shell.h"
#include "tests/city/CityStage.h"

// Obeys the guide step by step: each call of follow() answers whatever the guide shows at that
// moment, so a test reads as a row of such calls with checks between them.
class FirstBattle : public CityTest {
 protected:
  /// Taps what the hand points at, or the adviser.
  void follow() {
    // The guide is looked up only once per call, so a step has these 1.5 seconds to appear.
    stage.wait(1.5);
    if (stage.shows("guideView/dialog")) return stage.tap("guideView");
    // A fatal assertion in a helper leaves the helper only. The test goes on with its next line,
    // and the message names the guide step that was reached.
    ASSERT_TRUE(stage.shows("guideView/finger")) << guideHelper::getGuideIndex();
    const Node& hole = *stage.find("guideView/hole");
    // The middle is taken in the hole's own coordinates and then turned into screen ones: a hole
    // of 100 by 60 is tapped at its point (50, 30).
    stage.tap(hole.toScreen({hole.size().width / 2, hole.size().height / 2}));
  }
};

TEST_F(FirstBattle, leadsFromTheCampaignIntoTheCity) {
  AtStart::run();
  enterCity("[]", R"({"closeMiniGame": false, "guideIndex": 0, "country": 1})");
  // Entering the city alone starts no guide; it begins with the campaign message below.
  EXPECT_FALSE(stage.shows("guideView"));
  receive(MsgType::MINI_GAME_STAGE_INIT, R"({"mapId": 4, "points": [], "max": 5})");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("GameStage"));
  EXPECT_FALSE(stage.shows("btn_close"));
  EXPECT_FALSE(stage.shows("mainCity"));
  follow();  // the adviser
  follow();
  EXPECT_TRUE(stage.shows("GameStageInfo"));
  follow();
  stage.wait(1);
  EXPECT_TRUE(stage.shows("GameLayer"));
  EXPECT_FALSE(stage.shows("guideView"));
  EXPECT_EQ(stage.text("label"),
            "Draw a line from your town to the free barracks, and your soldiers will take them.");

  // No line is drawn here. The battle is ended by hand, and the server's answer to the victory
  // follows as a message of its own.
  winMgr::getWindow<GameLayer>()->finish(LineGame::GAME_EXIT_CODE::VICTORY);
  receive(MsgType::MINI_GAME_STAGE_UPDATE,
          R"({"points": [401, 402, 404, 405, 408], "mapRward": [[9008, 20]]})");
  stage.wait(1);
  stage.tap("rewardPopupLayer");
  follow();  // a word about the way
  follow();  // the box
  EXPECT_TRUE(stage.shows("GameStageAward"));
  follow();
  follow();  // what stops the player
  follow();
  stage.wait(2);
  EXPECT_FALSE(stage.shows("GameStage"));
  EXPECT_TRUE(stage.shows("mainCity"));
  EXPECT_EQ(guideHelper::getGuideIndex(), 0);
  EXPECT_TRUE(stage.shows("guideView/dialog"));
}

TEST_F(FirstBattle, leadsOnWhoComesBackToIt) {
  AtStart::run();
  for (const int64_t step : {3, 4, 7}) {
    // The steps count from the first one of the campaign, so the loop tries returns at three
    // places within it.
    const int64_t index = guideHelper::guideMiniGameFirst + step;
    enterCity("[]", R"({"closeMiniGame": false, "country": 1, "guideIndex": )" + std::to_string(index) + "}");
    receive(MsgType::MINI_GAME_STAGE_INIT, R"({"mapId": 4, "points": [401, 402, 404, 405, 408], "max": 5})");
    stage.wait(2);
    EXPECT_TRUE(stage.shows("GameStage"));
    EXPECT_FALSE(stage.shows("btn_close")) << step;
    closeCampaign();
  }
}

TEST_F(FirstBattle, whatIsBuiltMeanwhileIsTaughtAtHome) {
  AtStart::run();
  enterCity(R"([{"index": 4001, "defId": 10107}, {"index": 10001, "defId": 11601}])", R"({"country": 1})");
  receive(MsgType::MINI_GAME_STAGE_INIT, R"({"mapId": 4, "points": [], "max": 5})");
  stage.wait(0.5);
  receive(MsgType::CITY_BUILDING_STRUCT_FINISH, R"({"index": 10001, "defId": 11601})");
  // Ten times as long as follow() waits, so a guide that merely comes late would be noticed too.
  stage.wait(15);
  EXPECT_FALSE(stage.shows("guideView")) << "a battle goes on";
  stage.tap("btn_close");
  stage.wait(2);
  EXPECT_TRUE(stage.shows("guideView/dialog"));
  follow();
  follow();  // the hall
  stage.wait(1);
  EXPECT_TRUE(stage.shows("buildingOptMenuLayer"));
}
