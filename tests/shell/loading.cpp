/*
 * Plays the ways between loading screen, city, world map, cross map and login on a stage, and
 * checks what is shown, which messages go out and which scene the user is in. Messages are
 * received and asks made by hand, as no server answers here. bShowNetInterrupt stands for a lost
 * connection and holds up a loading screen until it is cleared. `sent` is the stage's own list,
 * and sentTypes() empties it, so each check sees only what was sent since the last one. The tests
 * at the end call the loading tasks' helpers without a stage.
 */
#include "common/MessageBox.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "model/records/cross.h"
#include "model/records/mail.h"
#include "model/state/login.h"
#include "model/state/mail.h"
#include "protocol/Connection.h"
#include "protocol/codes.h"
#include "shell/loadingLayer.h"
#include "shell/sceneChanges.h"
#include "shell/shell.h"
#include "tests/Stage.h"
#include "tests/journey.h"

namespace {

struct Loading : testing::Test {
  Stage stage;
  std::vector<Message>& sent = stage.sent;

  Loading() {
    change(loginState()).loadingObfuscateImg = false;
    answerSceneChanges();
  }
  std::vector<MsgType> sentTypes() {
    std::vector<MsgType> types;
    for (const Message& message : std::exchange(sent, {})) types.push_back(message.t);
    return types;
  }
  bool waitFor(std::string_view widget) {
    // At most 600 frames, which is 10 seconds. The state is asked for once more afterwards, so a
    // widget that comes with the last frame counts.
    for (int i = 0; i < 600 && !stage.shows(widget); i++) stage.wait(1.0 / 60);
    return stage.shows(widget);
  }
};

TEST_F(Loading, leadsIntoTheCity) {
  openLoading();
  EXPECT_EQ(user().curSceneId, SCENE_LOADING);
  stage.wait(0.3);
  const int percent = std::stoi(stage.text("info"));
  EXPECT_GT(percent, 0);
  EXPECT_LT(percent, 100);
  ASSERT_TRUE(waitFor("mainCity"));
  EXPECT_FALSE(stage.shows("loadingLayer"));
  EXPECT_EQ(user().curSceneId, SCENE_CITY);
  EXPECT_TRUE(worldMapData().lands.contains("maps/mapdata.txt"));
  ASSERT_EQ(sent.size(), 2);
  // The contents have to be checked before sentTypes() empties the list.
  EXPECT_EQ(sent[0].c["time"].toInt(), me::nowMs());
  EXPECT_EQ(sent[1].c["opt"], Value(0));
  EXPECT_EQ(sentTypes(), (std::vector{MsgType::PING, MsgType::ROLE_INFO}));

  gameConn().receive({MsgType::ROLE_INFO, Value::table({{"name", "Ada"}})});
  EXPECT_EQ(stage.text("mainCity/uname"), "Ada");
}

TEST_F(Loading, waitsForALostConnection) {
  gameConn().bShowNetInterrupt = true;
  openLoading();
  stage.wait(10);
  EXPECT_EQ(stage.text("info"), "100%");
  // Everything is loaded, yet ROLE_INFO, which follows the ping on the way into the city, is held
  // back while the connection is lost.
  EXPECT_EQ(sentTypes(), std::vector{MsgType::PING});
  gameConn().bShowNetInterrupt = false;
  EXPECT_TRUE(waitFor("mainCity"));
}

TEST_F(Loading, whoeverIsSentAwayMeanwhileLearnsWhy) {
  openLoading();
  stage.wait(0.1);
  gameConn().receive({MsgType::ERROR_ALERT, parseJson(R"({"alert": "OTHER_LOGIN", "alertType": 1})")});
  // The alert must not stop the loading: the city still comes, with the message over it, and OK
  // then starts the game again.
  ASSERT_TRUE(waitFor("mainCity"));
  stage.tap("MessageBox/btn_ok");
  stage.wait(2.5);
  EXPECT_TRUE(stage.client.left() && stage.client.again());
}

TEST_F(Loading, theWorldMapIsLoadedOnce) {
  openLoading();
  ASSERT_TRUE(waitFor("mainCity"));
  sent.clear();
  bool opened = false;
  openWorldLoading({.targetPos = Tile{12, 34}, .cloudsOpened = ownerless([&] { opened = true; })});
  // The first visit goes through the loading screen, so the map is not there at once.
  EXPECT_FALSE(stage.shows("pWorldMap"));
  ASSERT_TRUE(waitFor("pWorldMap"));
  stage.wait(1);
  EXPECT_TRUE(opened);
  EXPECT_EQ(stage.text("pWorldMap/coord"), "(12,34)");
  EXPECT_EQ(user().curSceneId, SCENE_WORLD);
  EXPECT_FALSE(stage.shows("mainCity") || stage.shows("loadWorldMap"));

  sent.clear();
  stage.tap("homeBtn");
  stage.wait(0.2);
  EXPECT_TRUE(stage.shows("mainCity"));
  EXPECT_EQ(user().curSceneId, SCENE_CITY);
  EXPECT_EQ(sentTypes(), std::vector{MsgType::ROLE_BUILD_DATA_RERESH});
  openWorldLoading({.targetPos = Tile{5, 6}});
  // Nothing has been waited for: the second visit shows the loaded map immediately, at the new
  // target.
  EXPECT_EQ(stage.text("pWorldMap/coord"), "(5,6)");
  EXPECT_FALSE(stage.shows("mainCity"));

  stage.tap("homeBtn");
  stage.wait(0.2);
  // Even a loaded map has to wait for the connection.
  gameConn().bShowNetInterrupt = true;
  openWorldLoading();
  stage.wait(1);
  EXPECT_FALSE(stage.shows("pWorldMap")) << "nobody would tell what stands there";
  gameConn().bShowNetInterrupt = false;
  EXPECT_TRUE(waitFor("pWorldMap"));
}

TEST_F(Loading, theCrossMapOpensWhenItsServerAgrees) {
  openLoading();
  ASSERT_TRUE(waitFor("mainCity"));
  sent.clear();
  beAway();
  // A mail from home, to see that the list is emptied on the way to the other server.
  change(mailState()).mailList.put(1, std::make_shared<mailData>());
  openWorldLoading({.targetPos = Tile{7, 8}});
  EXPECT_TRUE(mailState().mailList.empty());
  stage.wait(2);
  EXPECT_EQ(sentTypes(), std::vector{MsgType::MSG_CROSS_PLAYER_ENTRY});
  EXPECT_EQ(user().crossMapTargetPos, (Tile{7, 8}));
  EXPECT_EQ(worldMapData().fortDatas.size(), 8u);  // not those of the own map
  EXPECT_EQ(user().curSceneId, SCENE_CROSS_WORLD);
  EXPECT_TRUE(worldMapData().lands.contains("maps/netbattlemapdata.txt"));
  // Loading is over and the request is out, but the screen stays until the server agrees through
  // showCrossWorldMap.
  EXPECT_TRUE(stage.shows("loadBattleNetWorldMap"));

  // No answer: the player may try again, or return to the city.
  stage.wait(15);
  // OK sends the request a second time. The message comes back after at most 16 more seconds
  // without an answer.
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(sentTypes(), std::vector{MsgType::MSG_CROSS_PLAYER_ENTRY});
  stage.wait(16);
  EXPECT_TRUE(stage.shows("MessageBox"));
  // An answer that comes late, with the message already open, still counts: it closes the message
  // and opens the map.
  host().ask(Ask::showCrossWorldMap);
  EXPECT_FALSE(stage.shows("MessageBox")) << "it has answered after all";
  EXPECT_TRUE(stage.shows("pWorldMap"));
  EXPECT_FALSE(stage.shows("loadBattleNetWorldMap"));
  stage.wait(1);

  openWorldLoading();
  stage.wait(16);
  stage.tap("MessageBox/btn_cancel");
  EXPECT_TRUE(stage.shows("mainCity"));
  EXPECT_FALSE(stage.shows("loadBattleNetWorldMap"));
}

TEST_F(Loading, anEventThatEndsOnTheWayThereLeadsHome) {
  openLoading();
  ASSERT_TRUE(waitFor("mainCity"));
  // After 0.05 seconds the loading has hardly begun; after 2 it is done and the request is waiting
  // for its answer. beAtHome() undoes the journey of the round before.
  for (const double secondsUnderWay : {0.05, 2.0}) {
    beAtHome();
    beAway();
    openWorldLoading();
    stage.wait(secondsUnderWay);
    stage.receive(MsgType::CROSS_SEVER_SHUT_DOWN);
    stage.wait(0.5);
    stage.tap("MessageBox/btn_ok");
    stage.wait(2);
    EXPECT_FALSE(stage.shows("loadBattleNetWorldMap"));
    EXPECT_EQ(user().curSceneId, SCENE_CITY);
  }
}

TEST_F(Loading, theWayBackToTheLoginEndsTheRun) {
  beAway();
  host().ask(Ask::loadBackMenu);
  EXPECT_FALSE(journey().isAway());
  // He counts as back home at once, but the client leaves only between 0.9 and 2.2 seconds later.
  stage.wait(0.9);
  EXPECT_FALSE(stage.client.left());
  stage.wait(1.3);
  EXPECT_TRUE(stage.client.left() && stage.client.again());
}

TEST(loadingTasks, onlyNeededSheetsAreLoaded) {
  // With 3 and 2 as the arguments, build_c3 and its parts are needed but not build_c30, so the
  // number is compared as a whole and not as the start of a name. build_common is needed although
  // it begins with build_c, too.
  for (auto [sheet, needed] : {std::pair{"resources", true},
                               {"build_c3", true},
                               {"build_c3_walls", true},
                               {"build_c30", false},
                               {"build_c1", false},
                               {"build_common", true},
                               {"neicheng_2_1", true},
                               {"neicheng_4", false}})
    EXPECT_EQ(isSheetNeeded(sheet, 3, 2), needed) << sheet;
}

TEST(loadingTasks, decoysStandBetweenTheOthers) {
  std::deque<LoadTask> tasks;
  for (int i = 1; i <= 100; i++) tasks.push_back({LOAD_TASK_EFFECT, std::to_string(i)});
  addDecoyImages(tasks);
  // The 100 tasks are joined by 256 decoys.
  ASSERT_EQ(tasks.size(), 356);
  auto names = [&](size_t from, size_t to) {
    std::string all;
    // Keeps what follows the last underscore. Without one, rfind gives npos, and adding 1 wraps it
    // to 0, so the whole name stays.
    for (size_t i = from; i < to; i++) all += tasks[i].name.substr(tasks[i].name.rfind('_') + 1) + " ";
    return all;
  };
  // Three decoys stand before each of the first two tasks, counted downwards within their group:
  // 3, 2, 1, then 6, 5, 4.
  EXPECT_EQ(names(0, 8), "3.png 2.png 1.png 1 6.png 5.png 4.png 2 ");
  // The last place belongs to a real task, so no decoy is left over at the end.
  EXPECT_EQ(tasks.back().name, "100");
}

}  // namespace
