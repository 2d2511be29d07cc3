// Armies on the map, and the queue that leads to them.
#include "world/march/MarchLines.h"

#include <fmt/format.h>

#include "model/PlayerData.h"
#include "model/records/map.h"
#include "tests/world/scene/MapStage.h"
#include "world/actions/tileMenu.h"
#include "world/march/troopMartix.h"

// Checks that armies told by the server are drawn where their remaining time puts them, and that
// the queue beside the map leads to them. The march helper tells of one army whose status and
// countdown can be chosen, and seen reads its tile back from the troops layer. Because both use
// the same id, telling it again changes the army already known. The remaining tests look at menus,
// overdue marches, sound and the limit on armies drawn.
class MarchLinesTest : public MapTest {
 protected:
  /// One army of the player's, from tile (300, 300) forty tiles to the lower right, in 400 seconds.
  void march(int64_t status = TROOP_STATE_STATION, int64_t countdown = 300'000) {
    stage.receive(MsgType::WORLD_ARMY_DP,
                  fmt::format(R"({{"list": [{{"id": 1, "uid": 7, "status": {}, "ox": 300, "oy": 300, "x": 340,
        "y": 300, "time": 400000, "countdown": {}, "type": 1, "index": 1}}]}})",
                              status, countdown));
    stage.wait(0.1);
  }
  /// The tile where one is seen; (0, 0) if none is.
  Tile seen() {
    // Finds the first army in the layer, so it suits tests with a single one. The touch panel's
    // parent carries the position.
    Node* army = map().ground().layer(MapLayer::troops).find("panel_touch");
    return army ? map().ground().land().tileAt(army->parent()->position()) : Tile();
  }
};

TEST_F(MarchLinesTest, armiesAreWhereTheClockSays) {
  enterMap({310, 300});
  march();
  // Of 400 seconds 300 are left, so a quarter of the forty tiles is done: 300 + 10. Each further
  // 100 seconds adds ten tiles, and the short waits in between add far less than one.
  EXPECT_EQ(seen(), (Tile{310, 300}));
  map().jumpTo({500, 500});
  stage.wait(0.1);
  EXPECT_EQ(seen(), Tile());  // nobody looks there
  // Time passes while the army is out of view. Its place must come from the clock and not from
  // steps drawn.
  stage.skip(100);
  map().jumpTo({320, 300});
  stage.wait(0.1);
  EXPECT_EQ(seen(), (Tile{320, 300}));

  // In the city nothing is drawn; back on the map it has gone on.
  map().hideScene();
  stage.skip(100);
  openWorldMap({.targetPos = Tile{330, 300}});
  stage.wait(1);
  EXPECT_EQ(seen(), (Tile{330, 300}));
}

TEST_F(MarchLinesTest, marchesThatAreOverdueAreAskedForOnce) {
  enterMap({340, 300});
  for (const int64_t status : {TROOP_STATE_STATION, TROOP_STATE_RALLY_WAIT}) {
    stage.sent.clear();
    march(status, 3'000);
    // The 3 seconds left are over long before these 10 end. The count must still be exactly one,
    // so the request may not be repeated while it is unanswered.
    stage.wait(10);
    EXPECT_EQ(std::ranges::count(stage.sent, MsgType::WORLD_MAP_ARMY_STATE, &Message::t), 1) << status;
    // The answer removes the army from the map and from the queue, which also clears the way for
    // the second round with the same id.
    stage.receive(MsgType::WORLD_MAP_ARMY_STATE, R"({"id": 1, "rm": 0})");
    stage.wait(0.1);
    EXPECT_EQ(seen(), Tile());
    EXPECT_FALSE(stage.shows("troopLineItem[0]"));
  }
}

TEST_F(MarchLinesTest, theQueueLeadsToAnArmyAndCallsItBack) {
  enterMap({500, 500});
  march();
  EXPECT_EQ(stage.text("troopLineItem[0]/place"), "X:340 Y:300");
  EXPECT_EQ(stage.text("troopLineItem[0]/troopline_time"), "0:05:00");
  // The map looks at (500, 500), so this tap has to move it to the army, which it does at its
  // present tile and not at its goal.
  stage.tap("troopLineItem[0]");
  stage.wait(0.5);
  EXPECT_EQ(seen(), (Tile{310, 300}));
  stage.tap("img_circle/btn_army");
  stage.receive(MsgType::WORLD_ARMY_DETAIL,
                R"({"armyId": 1, "flag": 1, "x": 340, "y": 300, "source": [[101, 50]]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("aid_time"), "(340,300)");
  stage.shot("convergeAidRecord");
  stage.tap("convergeAidRecord/close");
  stage.tap("troopLineItem[0]");
  stage.wait(0.5);
  stage.tap("img_circle/btn_back");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_MAP_ARMY_CALL_BACK), R"({"auid":1})");

  stage.wait(0.5);
  stage.tap(Vec2{640, 600});  // somewhere else
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("img_circle"));
  closeTileMenu();
  stage.tap("panel_touch");
  stage.wait(0.3);
  EXPECT_TRUE(stage.shows("img_circle"));

  march(TROOP_STATE_RETURN);
  EXPECT_FALSE(stage.shows("img_circle"));  // what could be done before makes no sense now
  stage.tap("troopLineItem[0]/Button_Farter");
  stage.wait(0.5);
  stage.tap("Panel_useItem[1]/Button_use");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_ARMY_CALL_BACK), R"({"auid":1,"useGem":true})");

  march(TROOP_STATE_DEFEND);  // helps an ally, in whose city it stands
  stage.tap("troopLineItem[0]");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("img_circle/text_point"), "To (340, 300)");
}

TEST_F(MarchLinesTest, onlyWhoSetsOutIsHeard) {
  enterMap({310, 300});
  // Playing the effect once more is the test: a negative result means that it has just been
  // played.
  const auto sounds = [] { return client().sounds.playEffect(soundFiles::MUSIC_EFFECT_GO_TO_BATTLE) < 0; };
  march(TROOP_STATE_STATIONED);
  EXPECT_FALSE(sounds());
  // The check above has itself tried to play the effect, so time must pass before the next one can
  // tell anything.
  stage.wait(5);
  march();
  EXPECT_TRUE(sounds());
}

TEST_F(MarchLinesTest, manyMarchesOfOthersAreLeftOut) {
  enterMap({310, 300});
  Value list = Value::list();
  // Halfway through their time, these armies stand at (310, 300), in the middle of the view, so
  // none is left out for being far away. The 200 are enough only while maxMarchLines is at most
  // 150.
  for (int id = 1; id <= 200; id++)
    list.push(Value::table({{"id", id},
                            {"uid", 99},
                            {"status", TROOP_STATE_ATTACK},
                            {"ox", 300},
                            {"oy", 300},
                            {"x", 320},
                            {"y", 300},
                            {"time", 20000},
                            {"countdown", 10000}}));
  stage.receive(MsgType::WORLD_ARMY_DP, toJson(Value::table({{"list", list}})));
  stage.wait(0.1);
  EXPECT_EQ(std::ranges::count_if(map().ground().layer(MapLayer::troops).children(),
                                  [](const auto& child) { return child->find("panel_touch"); }),
            user().maxMarchLines + 50);
}
