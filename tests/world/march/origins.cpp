/*
 * Checks which places a march can set out from and which of them is proposed. The player's city
 * stands at (100, 100), and strongholds with given tiles and armies are put into the records
 * beside it. The helper origins() flattens the candidates into one string, so order, omissions and
 * choice are compared at once. The later tests feed server messages to the windows and read what
 * is sent in return.
 */
#include "rules/march/origins.h"

#include <fmt/format.h>

#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "model/records/forts.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "world/march/march.h"

class OriginTest : public testing::Test, public Stage {
 protected:
  OriginTest() {
    change(user()).x = change(user()).y = 100;
    change(user()).name = "Home";
  }
  void atHome(int64_t soldiers) {
    // The nine of 501 are there in each call, yet after atHome(0) the city is no longer proposed,
    // so they don't count as soldiers for a march.
    receive(
        MsgType::CITY_P_SOLDIER_INIT,
        fmt::format(R"({{"soldier": [{{"defId": 101, "num": {}}}, {{"defId": 501, "num": 9}}]}})", soldiers));
  }
  static void stronghold(int64_t id, Tile at, int64_t soldiers) {
    const Value army = soldiers ? Value::list({Value::list({101, soldiers})}) : Value::list();
    mapRecords().bastionData.put(id, std::make_shared<bastionData>(bastionData{
                                         Value::table({{"strongHoldId", id},
                                                       {"strongHoldName", fmt::format("Hold {}", id)},
                                                       {"x", at.x},
                                                       {"y", at.y},
                                                       {"army", army}})}));
  }
  /// By name, the one that is proposed in brackets.
  static std::string origins(Tile target, int64_t status = TROOP_STATE_ATTACK) {
    const auto all = originsOf({.status = status, .tag = target});
    std::string names;
    for (size_t i = 0; i < all.size(); i++)
      names += i == bestOrigin(all) ? "[" + all[i].name + "] " : all[i].name + " ";
    return names;
  }
};

TEST_F(OriginTest, theNearestWithSoldiersIsProposed) {
  atHome(50);
  EXPECT_EQ(origins({103, 104}), "[Home] ");
  stronghold(1, {120, 100}, 10);
  stronghold(2, {110, 100}, 10);
  stronghold(3, {101, 100}, 0);
  // Home is 3 tiles away, Hold 2 is 7 and Hold 1 is 17. Hold 3 is the nearest with 2, but its army
  // is empty, so it isn't even listed.
  EXPECT_EQ(origins({103, 100}), "[Home] Hold 2 Hold 1 ");
  EXPECT_EQ(origins({105, 100}), "Home [Hold 2] Hold 1 ");  // as far from both
  atHome(0);
  // Without soldiers the city loses the proposal but stays in the list, unlike an empty
  // stronghold.
  EXPECT_EQ(origins({103, 100}), "Home [Hold 2] Hold 1 ");
}

TEST_F(OriginTest, nobodyMovesIntoWhereHeIs) {
  atHome(50);
  stronghold(1, {110, 100}, 10);
  EXPECT_EQ(origins({110, 100}, TROOP_STATE_MOBILIZE), "[Home] ");
  EXPECT_EQ(origins({110, 100}, TROOP_STATE_STATION), "Home [Hold 1] ");
}

TEST_F(OriginTest, theServerFindsTheWayOnceTheOriginIsChosen) {
  atHome(50);
  stronghold(1, {110, 100}, 10);
  startMarch({.status = TROOP_STATE_ATTACK, .tag = {103, 100}});
  wait(0.5);
  shot("origins");
  tap("Right_stor_cell[1]");
  // A new list would have Hold 2, 3 tiles from the target, before Hold 1 with 7. The number must
  // stay 10 and not turn to 7: the choice belongs to the stronghold, not to its row.
  stronghold(2, {106, 100}, 7);  // somebody has come home there
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 50}]})");
  EXPECT_EQ(text("Army_num"), "10");
  tap("Button_mobilize");
  EXPECT_EQ(lastSent(MsgType::WORLD_MAP_PATH), R"({"ox":110,"oy":100,"x":103,"y":100,"status":42})");
  // The army window waits for the server's path, and an empty list is answer enough.
  EXPECT_FALSE(shows("expedLayer"));
  receive(MsgType::WORLD_MAP_PATH, R"({"ox": 110, "oy": 100, "x": 103, "y": 100, "status": 42, "list": []})");
  wait(0.5);
  EXPECT_EQ(text("Text_TroopsNum"), "10/");
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 60}]})");
  EXPECT_EQ(text("Text_TroopsNum"), "10/") << "those at home can't go from there";
}

TEST_F(OriginTest, anArmyIsSavedForLater) {
  atHome(50);
  receive(MsgType::CITY_ARMY_INFO, R"({"armys": [{"id": 1, "army": [{"id": 101, "num": 30}]}]})");
  openArmyFormation(2);
  wait(0.5);
  tap("btn_save");  // nobody has been chosen
  EXPECT_FALSE(hasSent(MsgType::MSG_SAVE_ARMY_TEAM));
  slide("expedItem[0]/Slider_Soldier", 100);  // those who are out count as well
  tap("btn_save");
  // 50 at home and the 30 of army 1 make 80.
  EXPECT_EQ(lastSent(MsgType::MSG_SAVE_ARMY_TEAM), R"({"id":2,"shipType":0,"army":[{"id":101,"num":80}]})");
}
