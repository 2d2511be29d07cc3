/*
 * Readies the map of the cross server and then waits to be let in. With a world map at hand
 * onEnter goes straight to askToEnter, otherwise through the tasks and loadComplete. The layer
 * doesn't close itself: sceneChanges removes it when the map opens or the player turns back.
 */
#include "shell/loadBattleNetWorldMap.h"

#include "common/Client.h"
#include "common/MessageBox.h"
#include "model/Journey.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/state/mail.h"
#include "model/state/scene.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "shell/loadWorldMap.h"
#include "shell/shell.h"

static constexpr double patience = 15;  // seconds until the player hears that nobody answers

void loadBattleNetWorldMap::init() {
  resetView();
  enterScene(SCENE_MAP_LOADING);
}

void loadBattleNetWorldMap::onEnter() {
  forgetMails();
  forgetMarches();
  forgetStrongholds();
  if (hasWorldMap()) return askToEnter();
  queueTasks();
  startLoading();
}

void loadBattleNetWorldMap::onExit() {
  // The box would otherwise outlast the layer whose question it asks. The weak pointer is empty
  // when none is open.
  if (question_) question_->remove();
}

void loadBattleNetWorldMap::queueTasks() {
  addTask("netbattlemap.png", LOAD_TASK_IMAGE);
  addMapArmatures(*this);
  addTask(initFortDatas);
  addTask(loadMapData);
}

void loadBattleNetWorldMap::loadComplete() { askToEnter(); }

void loadBattleNetWorldMap::askToEnter() {
  // Checked in each round, since a yes to the question comes back here, sends the entry command
  // again and starts a new wait.
  if (!journey().isAway()) return openCityLoading();  // the event has ended meanwhile
  enterCrossMap(targetPos_);
  sendCommand(build::MSG_CROSS_PLAYER_ENTRY());
  after(patience, [this] {
    question_ = showOkCancelBox("askTryOtherServerAgain"_text,
                                own([this](bool again) { again ? askToEnter() : openCityLoading(); }))
                    .node();
  });
}
