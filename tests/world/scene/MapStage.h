// The world map without window, socket or waiting, filled by the messages of a test.
#pragma once

#include "model/PlayerData.h"
#include "model/mapGeometry.h"
#include "protocol/Connection.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "world/scene/WorldMapView.h"

class MapTest : public testing::Test {
 protected:
  MapTest() {
    gameConn.onSend = crossConn.onSend = [this](const Message& message) { sent.push_back(message); };
    user().guideIndex = 99;  // the tutorial is over
    user().uid = 7;
  }
  ~MapTest() override { gameConn.onSend = crossConn.onSend = {}; }

  void receive(MsgType type, std::string_view content = "{}") {
    std::string error;
    Value c = parseJson(content, &error);
    EXPECT_EQ(error, "");
    gameConn.receive({type, c});
  }
  /// The map has opened there, and what it asked at first is forgotten.
  void enterMap(Tile tile = {300, 320}) {
    user().curSceneId = SCENE_WORLD;
    openWorldMap({.targetPos = tile});
    stage.wait(1.5);
    sent.clear();
  }
  WorldMapView& map() { return *worldMap(); }
  /// The last one of that type; nothing if there was none.
  Message lastSent(MsgType type) const {
    const auto found = std::ranges::find(sent.rbegin(), sent.rend(), type, &Message::t);
    return found == sent.rend() ? Message() : *found;
  }
  int64_t countSent(MsgType type) const { return std::ranges::count(sent, type, &Message::t); }

  std::vector<Message> sent;  // since it was last cleared
  Stage stage;
};
