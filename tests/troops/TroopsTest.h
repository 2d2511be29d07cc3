/*
 * Sets up the player that the troop tests share and gives them short ways to play the server and
 * to open windows. The constructor loads the soldier table, then the buildings, then sets the
 * resources; constructors of derived fixtures run after it and can send soldier counts at once.
 */
#pragma once

#include <fmt/format.h>

#include "model/PlayerData.h"
#include "model/records/buildings.h"
#include "model/records/soldiers.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "troops/troops.h"

/// A player with a barrack, a gate and a hospital, and three kinds of soldiers with simple prices.
class TroopsTest : public testing::Test {
 protected:
  // These have to match the index values in the building list that the constructor sends.
  static constexpr int64_t barrack = 3001, gate = 5001, hospital = 3005;

  TroopsTest() {
    stage.rows("cfg_soldier", R"([
      {"id": 101, "name": "Militia", "bigType": 1, "smallType": 11, "food": 100, "wood": 10, "stone": 0, "gold": 0,
       "traintime": 10, "speed": 8, "carry": 10, "fight": 4, "attack": 10, "defense": 12, "hp": 100, "atkRange": 1,
       "fuhuocost": 0.5, "skill": "", "icon": "soldier_1_1"},
      {"id": 102, "name": "Spearman", "bigType": 1, "smallType": 12, "food": 200, "wood": 0, "stone": 0, "gold": 0,
       "traintime": 20, "speed": 8, "carry": 20, "fight": 6, "attack": 15, "defense": 18, "hp": 150, "atkRange": 1,
       "fuhuocost": 0.5, "skill": "1,999", "icon": "soldier_1_2"},
      {"id": 103, "name": "Swordsman", "bigType": 1, "smallType": 13, "food": 300, "wood": 0, "stone": 0, "gold": 0,
       "traintime": 30, "speed": 8, "carry": 30, "fight": 9, "attack": 22, "defense": 27, "hp": 225, "atkRange": 1,
       "fuhuocost": 1, "skill": "", "icon": "soldier_1_3"},
      {"id": 501, "name": "Spikes", "bigType": 99, "smallType": 9901, "food": 0, "wood": 10, "stone": 0, "gold": 0,
       "traintime": 5, "speed": 0, "carry": 0, "fight": 4, "attack": 18, "defense": 1, "hp": 20, "atkRange": 1,
       "fuhuocost": 1, "skill": "", "icon": "soldier_5_1"}])");
    receive(MsgType::CITY_BUILDING_INIT,
            R"({"list": [{"index": 4001, "defId": 10112}, {"index": 3001, "defId": 10812, "farmer": 4},
                         {"index": 5001, "defId": 10612}, {"index": 3005, "defId": 11412}]})");
    // Food is the tight resource: 4000 pays for 40 of soldier 101, 20 of 102 or 13 of 103. Stone
    // and gold can be zero because no row of the table costs them.
    change(user()).food = 4000;
    change(user()).wood = 100'000;
    change(user()).stone = change(user()).gold = 0;
    change(user()).diamond = 1000;
    change(user()).curSceneId = SCENE_CITY;
  }

  void receive(MsgType type, std::string_view content = "{}") { stage.receive(type, content); }
  /// The answer of the server; the city opens the window with it.
  template <class F>
  void open(F door) {
    // Nothing is received here, so a window that depends on an answer still needs it from the
    // test.
    door();
    stage.wait(0.6);
  }

  Stage stage;
};
