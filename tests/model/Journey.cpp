/*
 * Plays a player's visits to a cross server and his return, by messages and reports of the link
 * alone. A grant from the own server leads to a connection, enter() plays the other server's two
 * answers, and an exit or a shutdown restores what belongs to the home. In between, receive()
 * speaks for the own server and fromCross() for the other, and both work on the same global state.
 * The results are read from that state, from the messages in sent and from what the host was asked
 * to show.
 */
#include "model/Journey.h"

#include <fmt/format.h>

#include "model/Ask.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/records/alliance.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "model/time.h"
#include "protocol/codes.h"
#include "tests/model/ModelTest.h"

// The home values set here differ from those that enter() brings: (700, 800) against (20, 30),
// land size 12 against 3 and 4 city moves against 2. A value of the wrong server therefore shows
// at once.
class JourneyTest : public ModelTest {
 protected:
  JourneyTest() {
    // The fort id tells which map is loaded: 500050 is at home, and the tests give the other maps
    // forts of their own.
    rows("fortdata", R"([{"id": 500050}])");
    rows("hero", "[]");
    user.x = 700;
    user.y = 800;
    user.lansize = 12;
    user.movecity = 4;
  }
  void fromCross(MsgType type, std::string_view content = "{}") { receive(type, content, SERVER_CROSS); }
  // Takes the messages out of sent as it names them, so each call tells only of what was sent
  // since the one before.
  Lines sentTypes() {
    Lines types;
    for (const Message& message : std::exchange(sent, {})) types.push_back(msgName(message.t));
    return types;
  }
  // Plays the way in: the answer to the sign-in, then the entry with the city and the castles of
  // the other map. The host only notes that it was asked for the map, so the scene is changed here
  // in its place. Notes stay until a test clears them, so a second call changes the scene again
  // unless host.asked was cleared before.
  void enter() {
    fromCross(MsgType::MSG_CROSS_PLAYER_INIT_RE);
    if (host.asked.contains(Ask::loadBattleNetWorldMap)) user.curSceneId = SCENE_CROSS_WORLD;  // it does so
    fromCross(MsgType::MSG_CROSS_PLAYER_ENTRY,
              R"({"x": 20, "y": 30, "lansize": 3, "lock": true, "moveCity": 2,
        "minOfsetTime": 5000, "ts": [{"x": 50, "y": 50, "my": 1}, {"x": 90, "y": 50}]})");
  }
};

TEST_F(JourneyTest, eachGrantSignsInOnce) {
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH, R"({"token": "old", "url": "127.0.0.1", "port": 1})");
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH,
          R"({"token": "new", "url": "127.0.0.1", "port": "1", "actId": 3})");
  // The second grant replaces the first, and its actId 3 selects the event.
  EXPECT_EQ(model.journey.event(), CROSS_ACT_FLAG);
  EXPECT_TRUE(sent.empty());
  crossConn().report(NET_EVT_ERROR);
  EXPECT_EQ(host.tips, Lines{"netErrorText"});
  // An error before the connection stands gives a tip but does not use up the grant: the token is
  // still sent, once, when the link is up.
  crossConn().report(NET_EVT_CONNECTED);
  ASSERT_EQ(sent.size(), 1u);
  EXPECT_EQ(sent[0].t, MsgType::MSG_CROSS_PLAYER_AUTH);
  EXPECT_EQ(sent[0].c["token"].text(), "new");
  int heard = 0;
  model.addMsgListener(ownerless([&](const Message&) { ++heard; }));
  // What the other server sends reaches the same listeners as the own server's messages.
  fromCross(MsgType::BOX_REMAKE);
  EXPECT_EQ(heard, 1);
}

TEST_F(JourneyTest, aPlayerWhoWasThereIsTakenBack) {
  // A status of 0 asks for nothing; only the 1 below makes the model ask for a new grant.
  receive(MsgType::CROSS_SEVER_STATUS, R"({"st": 2, "status": 0, "cid": 3})");
  EXPECT_TRUE(sent.empty());
  receive(MsgType::CROSS_SEVER_STATUS, R"({"st": 2, "status": 1, "cid": 3})");
  EXPECT_EQ(sentTypes(), Lines{"ACTIVITY_CROSS_APPLY_AUTH"});
  EXPECT_TRUE(model.journey.isAway());
  user.curSceneId = SCENE_CITY;
  enter();  // at once, as the city stays in view
  EXPECT_EQ(sentTypes(), (Lines{"PING", "MSG_CROSS_PLAYER_ENTRY", "CROSS_CHAT_RECORD"}));
  EXPECT_FALSE(host.asked.contains(Ask::showCrossWorldMap));
}

TEST_F(JourneyTest, aBrokenLinkIsMadeAgainByTheOwnServer) {
  receive(MsgType::CROSS_SEVER_STATUS, R"({"st": 1, "cid": 1})");  // the other event
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH, R"({"url": "127.0.0.1", "port": 1, "actId": 3})");
  enter();
  user.curSceneId = SCENE_CROSS_WORLD;
  sent.clear();
  crossConn().report(NET_EVT_ERROR);
  // Two errors in a row must give one request and one tip, not two of each.
  crossConn().report(NET_EVT_ERROR);  // the first try fails as well
  EXPECT_EQ(sent.at(0).c["id"].toInt(), CROSS_ACT_FLAG);
  EXPECT_EQ(sentTypes(), Lines{"ACTIVITY_CROSS_APPLY_AUTH"});
  EXPECT_EQ(host.tips, Lines{"crossLostText"});
  EXPECT_TRUE(host.isWaiting());
  fromCross(MsgType::MSG_CROSS_PLAYER_INIT_RE);
  EXPECT_FALSE(host.isWaiting());
  EXPECT_EQ(sentTypes(), (Lines{"PING", "MSG_CROSS_PLAYER_ENTRY"}));
  // A retry still pending after the return would send another request within these seconds.
  wait(20);
  EXPECT_TRUE(sent.empty());

  crossConn().report(NET_EVT_ERROR);
  wait(16);  // in vain
  // Three requests go out in 16 seconds before the player is asked. A yes sends the next one at
  // once, a no leads to the loading of the city.
  EXPECT_EQ(sentTypes().size(), 3u);
  EXPECT_EQ(host.boxes, Lines{"askTryOtherServerAgain or cancel"});
  host.answerBox(true);
  EXPECT_EQ(sentTypes().size(), 1u);
  wait(16);
  host.answerBox(false);
  EXPECT_TRUE(host.asked.contains(Ask::openCityLoading));
}

// Being let in must not start the count of tries anew. Otherwise a server that accepts and drops
// the player each second could be dialled through all 60 turns, instead of 3 times and then a
// question.
TEST_F(JourneyTest, aServerThatLetsInAndHangsUpIsNotDialledForEver) {
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH, R"({"url": "127.0.0.1", "port": 1})");
  enter();
  wait(20);
  sent.clear();
  int dialled = 0;
  for (int second = 0; second < 60; ++second) {
    crossConn().report(NET_EVT_ERROR);
    wait(1);
    // The call also empties the list, so each turn sees its own messages. A turn counts only if it
    // sent exactly one request for a grant.
    if (sentTypes() != Lines{"ACTIVITY_CROSS_APPLY_AUTH"}) continue;
    ++dialled;
    fromCross(MsgType::MSG_CROSS_PLAYER_INIT_RE);
    sent.clear();
  }
  EXPECT_EQ(dialled, 3);
  EXPECT_EQ(host.tips, Lines{"crossLostText"});
  EXPECT_EQ(host.boxes, Lines{"askTryOtherServerAgain or cancel"});
}

TEST_F(JourneyTest, theOwnServersClockHoldsUntilTheOtherHasSaidItsTime) {
  receive(MsgType::PONG, R"({"t": 1800000000000})");
  enter();
  // Entering does not change the clock yet, as the other server has not told its time.
  EXPECT_EQ(me::nowMs(), 1'800'000'000'000);
  fromCross(MsgType::PONG, R"({"t": 1900000000000})");
  EXPECT_EQ(me::nowMs(), 1'900'000'000'000);
}

TEST_F(JourneyTest, thereAndBackWithTheHomeIntact) {
  user.curSceneId = SCENE_WORLD;
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH, R"({"url": "127.0.0.1", "port": 1})");
  // This cell and the army below belong to the map at home and must be gone after the entry.
  putMapCell(std::make_shared<mapCellData>(Tile{1, 0}, POINT_CITY));
  receive(MsgType::WORLD_ARMY_DP, R"({"list": [{"id": 9, "uid": 7}]})");
  rows("netbattle_fortdata", R"([{"id": 250050}])");
  enter();
  EXPECT_TRUE(worldMapData().troopData.empty());
  EXPECT_TRUE(worldMapData().fortDatas[250050]);
  EXPECT_FALSE(worldMapData().fortDatas[500050]);
  EXPECT_TRUE(host.asked.contains(Ask::loadBattleNetWorldMap));
  EXPECT_TRUE(host.asked.contains(Ask::showCrossWorldMap));
  EXPECT_EQ(user.majorCityCrood, (Tile{20, 30}));
  EXPECT_EQ(user.movecity, 2);
  EXPECT_EQ(user.movecity_cd.left(), 5000);
  // Two castles of 7 by 7 tiles make 2 * 49 = 98, so the cell put at home is not among them. The
  // tile (47, 53) is a corner of the castle around (50, 50), which is allied because of its "my".
  EXPECT_EQ(mapRecords().mapCellDatas.size(), 98u);
  EXPECT_EQ(getCellData({47, 53})->getOccState(), OCC_STATE_ALLIED);
  EXPECT_EQ(getCellData({90, 50})->getOccState(), OCC_STATE_HOSTILE);
  // The home must be remembered at the first entry only. If this second answer stored the state
  // again, (20, 30) would be taken for the home and the checks below would fail.
  fromCross(MsgType::MSG_CROSS_PLAYER_INIT_RE);  // again, after a lost connection

  fromCross(MsgType::CROSS_SEVER_ONEXIT);
  EXPECT_EQ(user.majorCityCrood, (Tile{700, 800}));
  EXPECT_EQ(user.lansize, 12);
  EXPECT_EQ(user.movecity, 4);
  EXPECT_FALSE(model.journey.isAway());
  EXPECT_TRUE(mapRecords().mapCellDatas.empty());
  EXPECT_TRUE(mapRecords().fortDatas[500050]);
  // The own server may report the exit as well; the second report changes nothing.
  receive(MsgType::CROSS_SEVER_ONEXIT);
  EXPECT_EQ(user.x, 700);
  receive(MsgType::CROSS_SEVER_STATUS, R"({"st": 1, "status": 1, "cid": 1})");  // from before he left
  EXPECT_FALSE(model.journey.isAway());
}

TEST_F(JourneyTest, straightFromOneEventToAnother) {
  rows("netbattle_fortdata", R"([{"id": 250050}])");
  rows("netbattle_flag_fortdata", R"([{"id": 500025}])");
  for (const int64_t event : {CROSS_ACT_NETBATTLE, CROSS_ACT_FLAG}) {
    user.curSceneId = SCENE_CITY;
    // The link of the event before is cut without an exit, so the next grant finds the player
    // still away in the second turn.
    crossConn().report(NET_EVT_ERROR);
    // Cleared so that the check for the map speaks of this turn.
    host.asked.clear();
    receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH,
            fmt::format(R"({{"url": "127.0.0.1", "port": 1, "actId": {}}})", event));
    enter();
    EXPECT_TRUE(host.asked.contains(Ask::showCrossWorldMap));
    // Each event reads its forts from its own file, so exactly one of the two ids is there in each
    // turn.
    EXPECT_EQ(mapRecords().fortDatas[250050] != nullptr, event == CROSS_ACT_NETBATTLE);
    EXPECT_EQ(mapRecords().fortDatas[500025] != nullptr, event == CROSS_ACT_FLAG);
    EXPECT_TRUE(user.msgCampInfo.empty()) << "the camp is another one";
    EXPECT_TRUE(mapRecords().bastionData.empty());
    EXPECT_FALSE(isCityHeld()) << "nor does anybody hold his city here";
    // These three fill the camp, the strongholds and the captor, which the checks above expect to
    // be empty in the second turn.
    fromCross(MsgType::CAMOP_CHAT_INFO, R"({"name": "Ada", "content": ["Hello"]})");
    fromCross(MsgType::WORLD_STRONG_HOLD_LIST, R"({"list": [{"strongHoldId": 4}]})");
    fromCross(MsgType::FAMILY_CAPTIVE, R"({"name": "Maren"})");
  }
}

TEST_F(JourneyTest, aServerThatClosesSendsThePlayerHome) {
  // Nobody is away yet, so the message must not open a box.
  receive(MsgType::CROSS_SEVER_SHUT_DOWN);
  EXPECT_TRUE(host.boxes.empty());
  for (int64_t scene : {SCENE_CITY, SCENE_CROSS_WORLD}) {
    enter();
    user.curSceneId = scene;
    sent.clear();
    receive(MsgType::CROSS_SEVER_SHUT_DOWN);
    // The home is back before the box is answered. The answer only decides what is loaded: nothing
    // for a player in his city, the role and the city for one on the other map.
    EXPECT_EQ(user.x, 700);
    host.answerBox(true);
    EXPECT_EQ(sentTypes(), scene == SCENE_CITY ? Lines{} : Lines{"ROLE_INFO"});
  }
  EXPECT_EQ(host.boxes, (Lines{"crossServerEventOver", "crossServerEventOver"}));
  EXPECT_TRUE(host.asked.contains(Ask::openCityLoading));
}

TEST_F(JourneyTest, anEventThatEndsInTwoMessagesLeavesNothingBehind) {
  enter();
  receive(MsgType::CROSS_SEVER_STATUS, R"({"st": 2, "status": 0, "cid": 1})");
  // A status of 0 does not bring the player home while the link stands; the shutdown that follows
  // does.
  EXPECT_TRUE(model.journey.isAway());
  receive(MsgType::CROSS_SEVER_SHUT_DOWN);
  EXPECT_FALSE(model.journey.isAway());
  EXPECT_EQ(user.majorCityCrood, (Tile{700, 800}));
}

TEST_F(JourneyTest, whoGivesUpABrokenLinkIsHomeOnceTheEventIsOver) {
  enter();
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH, R"({"url": "127.0.0.1", "port": 1})");
  crossConn().report(NET_EVT_ERROR);
  wait(20);
  host.answerBox(false);
  // Giving up does not end the journey by itself. With the link gone, the status of 0 is enough to
  // end it, unlike in the test above.
  EXPECT_TRUE(model.journey.isAway());
  receive(MsgType::CROSS_SEVER_STATUS, R"({"st": 2, "status": 0, "cid": 1})");
  EXPECT_FALSE(model.journey.isAway());
  EXPECT_EQ(user.majorCityCrood, (Tile{700, 800}));
}

TEST_F(JourneyTest, whoIsInHisCityStaysThereWhenTheLinkIsFoundAgain) {
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH, R"({"url": "127.0.0.1", "port": 1})");
  user.curSceneId = SCENE_WORLD;
  enter();
  user.curSceneId = SCENE_CITY;
  // The first entry came from the world and asked for the map. Without clearing, the check below
  // would see that old request, and enter() would change the scene by itself.
  host.asked.clear();
  crossConn().report(NET_EVT_ERROR);
  // In the city a lost link is mended without making the player wait.
  EXPECT_FALSE(host.isWaiting());
  enter();
  EXPECT_FALSE(host.asked.contains(Ask::showCrossWorldMap));
  EXPECT_EQ(user.curSceneId, SCENE_CITY);
}

TEST_F(JourneyTest, whatTheOwnServerSaysOfTheCityHoldsAfterTheReturn) {
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH, R"({"url": "127.0.0.1", "port": 1})");
  enter();
  // While the player is away, the own server's values are kept for the return and the other
  // server's count at once. The land size in view goes 3, 3, 4, and after the return it is 14, the
  // last word of the own server, not the 12 from before.
  receive(MsgType::ROLE_INFO, R"({"opt": -1, "x": 710, "y": 810, "lansize": 13})");
  EXPECT_EQ(user.majorCityCrood, (Tile{20, 30}));
  EXPECT_EQ(user.lansize, 3);
  receive(MsgType::ROLE_LANDSIZE_UPDATE, R"({"v": 14})");
  EXPECT_EQ(user.lansize, 3);
  fromCross(MsgType::ROLE_LANDSIZE_UPDATE, R"({"v": 4})");
  EXPECT_EQ(user.lansize, 4);
  fromCross(MsgType::CROSS_SEVER_ONEXIT);
  EXPECT_EQ(user.majorCityCrood, (Tile{710, 810}));
  EXPECT_EQ(user.lansize, 14);
}

TEST_F(JourneyTest, aCityThatIsHeldAtHomeIsFreeThereAndHeldAfterTheReturn) {
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH, R"({"url": "127.0.0.1", "port": 1})");
  receive(MsgType::FAMILY_CAPTIVE, R"({"name": "Wolves", "maxResource": 1000})");
  EXPECT_TRUE(isCityHeld());
  enter();
  EXPECT_FALSE(isCityHeld());
  // A captor on the other server is forgotten with the exit, and the one at home comes back.
  fromCross(MsgType::FAMILY_CAPTIVE, R"({"name": "Bears"})");
  EXPECT_TRUE(isCityHeld());
  fromCross(MsgType::CROSS_SEVER_ONEXIT);
  EXPECT_TRUE(isCityHeld());
  EXPECT_EQ(user.captor->name, "Wolves");
  receive(MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS);
  EXPECT_FALSE(isCityHeld());
}

TEST_F(JourneyTest, strongholdsOfBothServersAreKeptApart) {
  const auto strongholds = [] {
    std::vector<int64_t> ids;
    for (const auto& [id, hold] : worldMapData().bastionData) ids.push_back(id);
    return ids;
  };
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH, R"({"url": "127.0.0.1", "port": 1})");
  receive(MsgType::WORLD_STRONG_HOLD_LIST, R"({"list": [{"strongHoldId": 1}, {"strongHoldId": 2}]})");
  enter();
  fromCross(MsgType::WORLD_STRONG_HOLD_UPDATE, R"({"strongHoldId": 7})");
  // The removal comes from the own server, so it works on the strongholds kept for the return. Of
  // 1 and 2 only 1 is left afterwards, while the 7 of the other server stays in view until the
  // exit.
  receive(MsgType::WORLD_STRONG_HOLD_REMOVE, R"({"strongHoldId": 2})");
  EXPECT_EQ(strongholds(), std::vector<int64_t>{7});
  fromCross(MsgType::CROSS_SEVER_ONEXIT);
  EXPECT_EQ(strongholds(), std::vector<int64_t>{1});
}
