#pragma once

#include "engine/map/Tile.h"

/// What the scenes keep for the rules and for each other.
struct SceneState {
  int64_t curSceneId = -1;        // the running scene, a SceneId
  int64_t loadingStartTime = 0;   // when the loading screen opened
  int64_t cityLookIndex = 1;      // 1 to 4, chosen anew at each sign-in
  bool scenePopupsReady = false;  // the city or the world map has finished entering
  int64_t maxMarchLines = 50;     // how many marches of others the map draws
  int64_t worldMapViewOpt = 0;    // `opt` of the next WORLD_MAP_VIEW: 0 after a stay in the city, then 1
  Tile crossMapTargetPos;         // what the cross map opens on
};

/// A scene begins to load or to run; a SceneId.
void enterScene(int64_t id);
/// The map of an event opens on that tile.
void enterCrossMap(Tile target);
/// The running scene has finished entering, or is left.
void setScenePopupsReady(bool on);
void setCityLook(int64_t look);
/// For the next WORLD_MAP_VIEW.
int64_t takeMapViewOpt();
