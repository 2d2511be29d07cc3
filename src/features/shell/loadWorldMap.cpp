/*
 * Leads from the city into the world map. onEnter skips the tasks when a map exists, but both ways
 * pass through loadComplete, which waits for the connection before showMap. The list of animations
 * is shared with the way to the cross server.
 */
#include "shell/loadWorldMap.h"

#include <fmt/format.h>

#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/state/scene.h"
#include "protocol/codes.h"

void loadWorldMap::init() {
  resetView();
  enterScene(SCENE_MAP_LOADING);
}

void loadWorldMap::onEnter() {
  forgetMarches();
  // Called directly, so no progress is counted and the bar stays at its start.
  if (hasWorldMap()) return loadComplete();
  queueTasks();
  startLoading();
}

void addMapArmatures(loadingLayer& layer) {
  for (const char* anim : {"bing_4101",   "battle_fight",
                           "qizi_1",      "flag",
                           "bing_maoyi",  "bing_daoju",
                           "bing_1201",   "circle_ani",
                           "keji_jiesuo", "nongminAni",
                           "yang_3634",   "ying_fx",
                           "ying_fxy",    "i_button_activit_1",
                           "task_ani_1",  "protect",
                           "ani_jingxi",  "fire",
                           "bing_qizi",   "shenjiang_texiao_jihuo"})
    layer.addTask(anim, LOAD_TASK_ARMATURE);
}

void loadWorldMap::queueTasks() {
  for (const char* ground : {"grass", "wood", "sand", "snow", "scree", "water"})
    addTask(fmt::format("ground_{}.png", ground), LOAD_TASK_IMAGE);
  addMapArmatures(*this);
  addTask("boss_bing_8", LOAD_TASK_ARMATURE);
  addTask(loadMapData);
}

void loadWorldMap::loadComplete() {
  whenConnected([this] { showMap(); });
}

void loadWorldMap::showMap() {
  enterScene(SCENE_WORLD);
  // how_ is moved away, so showMap can run only once for each layer. Closing comes last, which
  // keeps the change covered until the map has been opened.
  openWorldMap(std::move(how_));
  close();
}
