// The world map without window, socket or waiting, filled by the messages of a test.
#pragma once

#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/mapGeometry.h"
#include "model/state/tasks.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "world/scene/WorldMapView.h"

class MapTest : public testing::Test {
 protected:
  MapTest() {
    change(taskState()).guideIndex = 99;  // the tutorial is over
    change(user()).uid = 7;
  }

  /// The map has opened there, and what it asked at first is forgotten.
  void enterMap(Tile tile = {300, 320}) {
    change(user()).curSceneId = SCENE_WORLD;
    openWorldMap({.targetPos = tile});
    stage.wait(1.5);
    stage.sent.clear();
  }
  WorldMapView& map() { return *worldMap(); }

  Stage stage;
};
