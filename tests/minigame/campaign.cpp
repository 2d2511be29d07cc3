// The campaign as a player sees it.
#include "rules/lineBattle/campaign.h"
#include "common/AtStart.h"
#include "common/winMgr.h"
#include "minigame/minigame.h"
#include "minigame/scene/GameLayer.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "shell/shell.h"
#include "tests/Stage.h"

namespace {

class Campaign : public testing::Test {
 protected:
  Campaign() {
    AtStart::run();
    change(user()).countryId = 1;  // who begins on the fourth map
  }
  // The points are inserted as JSON text, so a test can pass any list. The map is always 4, where
  // this player's culture begins.
  void open(const std::string& points, int64_t max = 15) {
    openCampaign(
        parseJson(R"({"mapId": 4, "points": )" + points + R"(, "max": )" + std::to_string(max) + "}"));
    stage.wait(0.5);
  }
  /// Begins a battle, which ends at once as far as the campaign knows.
  void fight(std::string_view stageName, std::optional<LineGame::GAME_EXIT_CODE> end = {}) {
    stage.tap(stageName);
    stage.wait(0.5);
    stage.tap("btn_start");
    stage.wait(1);
    // This leaves only fight() and not the calling test, but it keeps the next line from using a
    // window that is not there. With an outcome given, the battle is ended by hand; without one it
    // stays open.
    ASSERT_TRUE(stage.shows("GameLayer"));
    if (end) winMgr::getWindow<GameLayer>()->finish(*end);
  }
  void answer(std::string_view update) {
    stage.receive(MsgType::MINI_GAME_STAGE_UPDATE, update);
    stage.wait(0.5);
  }
  /// What the player is told when he taps there.
  std::string told(std::string_view where) {
    stage.wait(5);  // the one before has gone
    stage.tap(where);
    return stage.text("tip");
  }
  Stage stage{{}, 590};
};

TEST_F(Campaign, leadsFromHomeToTheNeighbours) {
  open("[]");
  EXPECT_EQ(stage.text("txt_progress"), "0/15");
  EXPECT_EQ(told("img_stage_2"), "First win the battles on the way there.");
  EXPECT_EQ(told("img_arrow_left"), "The next battle is fought without a skill.");
  stage.tap("born_point_img");
  EXPECT_TRUE(stage.shows("GameStageInfo"));
  stage.wait(0.5);
  stage.shot("campaignStage");
  stage.tap("GameStageInfo/close");
  // The finger points to stage 4 with one victory as well as with two, and never to stage 3.
  for (const char* points : {R"({"points": [401]})", R"({"points": [401, 402]})"}) {
    answer(points);
    EXPECT_TRUE(stage.shows("img_stage_4/finger"));
    EXPECT_FALSE(stage.shows("img_stage_3/finger"));
  }

  closeCampaign();
  // Two stages are won and two are allowed, so nothing is left to fight for: the finger
  // disappears, and a tap on the next stage names the town centre as the reason.
  open("[401, 402]", 2);  // the town is not large enough for more
  EXPECT_FALSE(stage.shows("img_stage_4/finger"));
  stage.shot("campaign");
  EXPECT_EQ(told("img_stage_1"), "This place is yours already.");
  EXPECT_EQ(told("img_stage_3"), "The road goes on once your town centre has reached level 1.");
  EXPECT_TRUE(stage.shows("txt_tips2"));
}

TEST_F(Campaign, aVictoryBringsItsRewardsOneAfterTheOther) {
  open("[]");
  fight("born_point_img", LineGame::GAME_EXIT_CODE::VICTORY);
  // The answer brings rewards for the stage and for the land together with the move to map 3. The
  // player sees them in order: the battle stays until he confirms the victory, then come the
  // rewards, and then the new land.
  answer(
      R"({"points": [401], "pointRward": [[9001, 500], [104, 1]], "mapRward": [[9008, 20]], "nextMapId": 3})");
  stage.shot("campaignVictory");
  EXPECT_TRUE(stage.shows("GameLayer"));
  stage.tap("GameStageVictory/Button_ok");
  EXPECT_FALSE(stage.shows("GameLayer"));
  stage.wait(1);
  stage.tap("rewardPopupLayer");
  stage.wait(2);
  // The limit of 15 is used up by the first land's 15 stages, so 15 - 15 = 0 are open in the
  // second.
  EXPECT_EQ(stage.text("txt_progress"), "0/0");  // the next land, for a larger town
  EXPECT_TRUE(stage.shows("born_point_img"));
}

TEST_F(Campaign, aVictoryOutlivesABrokenLink) {
  open("[]");
  // Taking the handler out makes the link dead without telling the game: what it sends reaches
  // nobody. The old handler is kept to be put back.
  const auto server = std::exchange(gameConn().onSend, {});
  fight("born_point_img", LineGame::GAME_EXIT_CODE::VICTORY);
  stage.wait(1);
  EXPECT_TRUE(stage.shows("GameLayer"));
  gameConn().onSend = server;
  stage.receive(MsgType::ROLE_INFO);
  EXPECT_FALSE(stage.hasSent(MsgType::MINI_GAME_STAGE_UPDATE)) << "the server may have heard of it";
  // The record lists no points, so the server has not heard of the victory, and only now is it
  // sent again. Sending it right after the login could count it twice.
  stage.receive(MsgType::MINI_GAME_STAGE_INIT, R"({"mapId": 4, "points": [], "max": 15})");
  EXPECT_EQ(stage.lastSent(MsgType::MINI_GAME_STAGE_UPDATE), R"({"id":401,"time":0,"win":1})");
  answer(R"({"points": [401], "pointRward": [[9001, 500]]})");
  stage.tap("GameStageVictory/Button_ok");
  EXPECT_FALSE(stage.shows("GameLayer"));
  EXPECT_EQ(stage.text("txt_progress"), "1/15");
}

/// It takes a while until a dead link is known to be one.
TEST_F(Campaign, aVictoryOutlivesASilentServer) {
  open("[]");
  fight("born_point_img", LineGame::GAME_EXIT_CODE::VICTORY);
  // After 16 seconds without an answer the game gives up waiting, reports one problem and lets the
  // player out of the battle. The victory itself must be remembered, for it is sent once the
  // server returns with a record that lacks it.
  stage.wait(16);
  EXPECT_EQ(stage.takeProblems().size(), 1u);
  EXPECT_FALSE(stage.shows("GameLayer"));
  stage.sent.clear();
  stage.receive(MsgType::ROLE_INFO);
  stage.receive(MsgType::MINI_GAME_STAGE_INIT, R"({"mapId": 4, "points": [], "max": 15})");
  EXPECT_TRUE(stage.hasSent(MsgType::MINI_GAME_STAGE_UPDATE));
}

TEST_F(Campaign, aRefusalAfterABrokenLinkLeadsOutOfTheBattle) {
  open("[]");
  stage.receive(MsgType::ROLE_INFO);
  stage.wait(1);
  EXPECT_FALSE(stage.hasSent(MsgType::MINI_GAME_STAGE_INIT))
      << "the answer would open a campaign that is left";
  const auto server = std::exchange(gameConn().onSend, {});
  fight("born_point_img", LineGame::GAME_EXIT_CODE::VICTORY);
  stage.wait(1);
  gameConn().onSend = server;
  stage.receive(MsgType::ROLE_INFO);
  stage.wait(0.5);
  // A victory is pending, but the server answers with an error instead of the campaign's record.
  // The battle must close all the same, or the player would be stuck in it.
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "SYSTEM_BUSY", "alertType": 2})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("GameLayer"));
}

TEST_F(Campaign, aVictoryWhoseAnswerWasLostIsToldOnce) {
  std::string won = "401";
  // Gives 401 to 414, which leaves the fifteenth stage as the last of the land.
  for (int id = 402; id < 415; ++id) won += ", " + std::to_string(id);
  for (const auto& [before, stageName, record, progress] :
       {std::tuple{std::string("[]"), "born_point_img", R"({"mapId": 4, "points": [401], "max": 30})",
                   "1/15"},
        {"[" + won + "]", "img_stage_15", R"({"mapId": 3, "points": [], "max": 30})", "0/15"}}) {
    open(before, 30);
    fight(stageName, LineGame::GAME_EXIT_CODE::VICTORY);
    const auto server = std::exchange(gameConn().onSend, {});
    gameConn().report(NET_EVT_RECONNECTING);
    gameConn().onSend = server;
    stage.client.reconnecting = nullptr;
    stage.sent.clear();
    stage.receive(MsgType::ROLE_INFO);
    stage.receive(MsgType::MINI_GAME_STAGE_INIT, record);
    stage.wait(0.5);
    // The record already contains the victory, so it must not be sent again, though the player
    // still gets to see it.
    EXPECT_FALSE(stage.hasSent(MsgType::MINI_GAME_STAGE_UPDATE));
    stage.tap("GameStageVictory/Button_ok");
    EXPECT_FALSE(stage.shows("GameLayer"));
    stage.wait(1);
    if (stage.shows("rewardPopupLayer")) stage.tap("rewardPopupLayer");
    stage.wait(3);
    EXPECT_EQ(stage.text("txt_progress"), progress);
    closeCampaign();
  }
}

TEST_F(Campaign, theAnswerToADefeatLeavesTheNextBattleAlone) {
  open("[]");
  fight("born_point_img", LineGame::GAME_EXIT_CODE::FAIL);
  EXPECT_FALSE(stage.shows("GameLayer"));
  fight("born_point_img");
  // A defeat closes the battle without waiting, so its answer can arrive when the next battle is
  // already running. It must not be taken for the answer to that one.
  answer(R"({"points": []})");
  EXPECT_TRUE(stage.shows("GameLayer"));
}

TEST_F(Campaign, theLastLandEndsIt) {
  open("[401]");
  // A next land of -1 means that there is none: a message says so, and the map stays open.
  stage.receive(MsgType::MINI_GAME_STAGE_UPDATE, R"({"points": [401, 402], "nextMapId": -1})");
  EXPECT_TRUE(stage.shows("msgBox"));
  EXPECT_TRUE(stage.shows("txt_tips2"));
}

TEST_F(Campaign, aLostAnswerDoesNotHoldThePlayer) {
  open("[]");
  stage.tap("born_point_img");
  stage.wait(0.5);
  stage.tap("btn_start");
  stage.wait(1);
  exitGame();
  // Each field has the wrong type and must be read as if it held nothing, so the progress stays at
  // 0/15. The empty update after closing must not bring the campaign back either.
  stage.receive(MsgType::MINI_GAME_STAGE_UPDATE,
                R"({"points": "nonsense", "pointRward": 7, "mapRward": {}, "nextMapId": null})");
  EXPECT_EQ(stage.text("txt_progress"), "0/15");
  closeCampaign();
  EXPECT_FALSE(stage.shows("GameStage"));
  stage.receive(MsgType::MINI_GAME_STAGE_UPDATE, "{}");
}

TEST_F(Campaign, progressFollowsTheOrderOfLands) {
  const auto at = [](int64_t map, int64_t max) {
    return StageProgress(Value::table({{"mapId", map}, {"points", Value::list({1, 2, 3})}, {"max", max}}));
  };
  // Lands are counted by their place in the order and not by their map id: map 3 comes second.
  // With a limit of 20 the first land uses 15, which leaves 5 open; with 40 the first land still
  // has no more than its 15. Three victories in the second land lead to gate 15 + 3 + 1 = 19.
  EXPECT_EQ(at(3, 20).position(), 2);
  EXPECT_EQ(at(3, 20).open(), 5);
  EXPECT_EQ(at(3, 15).open(), 0);
  EXPECT_EQ(at(3, 10).open(), 1);
  EXPECT_EQ(at(4, 40).open(), 15);
  EXPECT_EQ(at(3, 20).gate()["id"].toInt(), 19);

  const auto boxes = boxesOf(1);
  EXPECT_NEAR(barFraction(0, boxes), 0, 1e-9);
  EXPECT_NEAR(barFraction(5, boxes), 170. / 473, 1e-9);
  // Even after the last stage the bar is not quite full: 440 of its 473.
  EXPECT_NEAR(barFraction(15, boxes), 440. / 473, 1e-9);
  std::vector<int64_t> skills;
  for (const Value& skill : openSkills(30)) skills.push_back(skill["id"].toInt());
  EXPECT_EQ(skills, (std::vector<int64_t>{102, 202, 302}));
}

TEST_F(Campaign, anUnknownLandStaysClosed) {
  // A land that is not in the tables keeps the window closed, and the player is told. Broken
  // points and a limit far beyond a 64-bit number are no reason to refuse a known land.
  openCampaign(parseJson(R"({"mapId": 99, "points": [7, "x", {}], "max": -3})"));
  EXPECT_FALSE(stage.shows("GameStage"));
  EXPECT_TRUE(stage.shows("tip"));
  openCampaign(parseJson(R"({"mapId": 4, "points": {"a": 1}, "max": 1e30})"));
  EXPECT_TRUE(stage.shows("GameStage"));
}

/// Every stage can be reached from each culture's home.
TEST_F(Campaign, noStageIsCutOff) {
  for (int64_t map = 1; map <= 6; ++map) {
    const auto stages = stagesOf(map);
    ASSERT_EQ(stages.size(), size_t(stagesPerMap));
    for (int64_t country = 1; country <= 5; ++country) {
      std::vector<int64_t> reached;
      for (const Value& stage : stages)
        if (stageOwner(stage, country) == country) reached.push_back(stage["id"].toInt());
      // Each culture must own exactly one stage of a land, its home; the search below starts from
      // there.
      EXPECT_EQ(reached.size(), 1u) << map << " " << country;
      // The list grows while it is walked, so it is walked by index, as an iterator would not
      // survive push_back. A stage is added only if it is not in the list yet, which ends the
      // search even where roads run in circles.
      for (size_t i = 0; i < reached.size(); ++i)
        for (const int64_t next : neighbours(cfgStore().row(CfgType::MINI_GAME_MAP, reached[i])))
          if (!std::ranges::count(reached, next)) reached.push_back(next);
      EXPECT_EQ(reached.size(), size_t(stagesPerMap)) << map << " " << country;
    }
  }
}

}  // namespace
