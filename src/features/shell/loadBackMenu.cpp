/*
 * Uses the loading screen as a way out: a single task fills the bar, and a second later
 * restartGame signs the player out.
 */
#include "shell/loadBackMenu.h"

#include "common/Client.h"
#include "engine/core/report.h"
#include "model/UserDataModel.h"
#include "model/state/scene.h"
#include "protocol/codes.h"
#include "shell/shell.h"

void loadBackMenu::init() {
  resetView();
  enterScene(SCENE_BACK_MENU);
}

void loadBackMenu::onEnter() {
  journey().forget();
  queueTasks();
  startLoading();
}

void loadBackMenu::queueTasks() {
  // loadComplete is reached only from a finished task, so an empty queue would stay here for good.
  addTask([] {});
}

void loadBackMenu::loadComplete() {
  logLine("loadBackMenu:loadComplete");
  after(1, restartGame);
}

void restartGame() {
  client().sdk.restartApp();  // Android begins the whole app anew
  userDataModel().logoutAndRestart();
}
