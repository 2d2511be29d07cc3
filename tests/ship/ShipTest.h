/*
 * Gives the ship tests a stage on which the server's messages have already set up buildings,
 * goods, ships and resources. Derived fixtures open their window in their own constructor, which
 * runs after this one and so finds all of it in place. They speak to the stage through receive and
 * tap.
 */
#pragma once

#include "model/PlayerData.h"
#include "model/records/runes.h"
#include "protocol/codes.h"
#include "ship/ship.h"
#include "tests/newestTip.h"

/// A player with a harbour of level 12, a sloop at its first cap and a galley that lies idle.
class ShipTest : public testing::Test {
 protected:
  ShipTest() {
    receive(MsgType::CITY_BUILDING_INIT, R"({"list": [{"index": 3006, "defId": 12112}]})");
    receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [
        {"uid": 1, "defId": 3111, "count": 90}, {"uid": 2, "defId": 3113, "count": 23}, {"uid": 3, "defId": 3121, "count": 12},
        {"uid": 4, "defId": 3122, "count": 3}, {"uid": 5, "defId": 3131, "count": 4}, {"uid": 6, "defId": 3101, "count": 5}]})");
    receive(MsgType::MSG_WARSHIP_INIT, R"({"resource": 9001, "list": [
        {"type": 1, "defId": 105, "staus": 3, "exp": 400, "endure": 100, "skills": [{"defId": 1105}, {"defId": 1201}]},
        {"type": 2, "defId": 208, "staus": 2, "exp": 20, "endure": 90, "overfull": 5}]})");
    // The assignments run from right to left, so all four resources end at 100,000.
    change(user()).food = change(user()).wood = change(user()).stone = change(user()).gold = 100'000;
    change(user()).curSceneId = SCENE_CITY;
  }

  void receive(MsgType type, std::string_view content = "{}") { stage.receive(type, content); }
  /// Windows move while they open.
  void tap(std::string_view what) {
    stage.tap(what);
    stage.wait(0.5);
  }
  std::string tip() { return newestTip(stage); }

  Stage stage;
};
