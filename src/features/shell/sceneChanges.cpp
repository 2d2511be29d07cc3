/*
 * Carries out the changes of scene. Sign-in and sign-out replace the running scene, while the ways
 * between city and maps lay a loading layer over it with cover. answerSceneChanges ties the same
 * functions to requests from the model. endWayThere ends the wait for the cross server.
 */
#include "shell/sceneChanges.h"

#include "common/Client.h"
#include "common/me.h"
#include "common/winMgr.h"
#include "model/Ask.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "shell/loadBackMenu.h"
#include "shell/loadBattleNetWorldMap.h"
#include "shell/loadWorldMap.h"
#include "shell/shell.h"

/// Above the scenes; questions can still be answered. The windows belong to where the player was.
template <class Layer, class... Args>
static void cover(Args&&... args) {
  winMgr::removeAllWindows();
  engine().scene().add(makeView<Layer>("vaaa.csb", std::forward<Args>(args)...).release(), me::Z_POPUP - 1);
}

void openLoading() { engine().runScene(makeView<loadingLayer>().release()); }

/// The other server has let the player in, or is awaited no longer.
static void endWayThere() {
  for (auto& child : engine().scene().children())
    if (child->name() == className<loadBattleNetWorldMap>()) return child->remove();
}

void openCityLoading() {
  endWayThere();
  cover<loadingLayer>(false);
}

void openWorldLoading(WorldOpening how) {
  if (journey().isAway())
    cover<loadBattleNetWorldMap>(how.targetPos.value_or(Tile{}));
  else
    cover<loadWorldMap>(std::move(how));
}

void openBackMenu() { engine().runScene(makeView<loadBackMenu>("vaaa.csb").release()); }

static void showCrossWorldMap() {
  const Tile target = user().crossMapTargetPos;
  // A default Tile means that no target is set, and the map then opens without one.
  openWorldMap({.targetPos = target == Tile{} ? std::nullopt : std::optional(target)});
  // After the map has been opened, so the waiting layer covers the change.
  endWayThere();
}

void answerSceneChanges() {
  client().answer(Ask::loadBackMenu, openBackMenu);
  client().answer(Ask::openCityLoading, openCityLoading);
  client().answer(Ask::loadBattleNetWorldMap, [] { cover<loadBattleNetWorldMap>(Tile{}); });
  client().answer(Ask::showCrossWorldMap, showCrossWorldMap);
}
