/*
 * Opens, updates and closes the campaign window, and takes the city or the world map off the
 * screen while it is open. At start the first two are registered as answers to messages of the
 * server, so the window appears only once its data has come.
 */
#include "minigame/minigame.h"

#include "city/city.h"
#include "common/AtStart.h"
#include "common/Client.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "minigame/campaign/GameStage.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "protocol/codes.h"
#include "world/world.h"

/// Behind the campaign nothing needs to be drawn.
static void showMainScene(bool on) {
  if (user().curSceneId == SCENE_CITY)
    on ? (void)showCity(false) : hideCity();
  else
    on ? showWorldMap() : hideWorldMap();
}

void openCampaign(const Value& stage) {
  // A second answer leaves the open window and its state alone.
  if (winMgr::getWindow<GameStage>()) return;
  // Checked before anything is hidden: without stages the player stays where he is and gets a tip.
  if (stagesOf(StageProgress(stage).mapId).empty()) return showTip("cantFightBattleNow"_text);
  showMainScene(false);
  auto campaign = makeView<GameStage>();
  campaign->setStage(stage);
  winMgr::addWindow(std::move(campaign));
}

void updateCampaign(const Value& update) {
  if (auto* campaign = winMgr::getWindow<GameStage>()) campaign->onStageUpdate(update);
}

void closeCampaign() {
  // Without an open campaign the main scene was not hidden here, so it is not shown again either.
  if (!winMgr::getWindow(className<GameStage>())) return;
  winMgr::removeWindowByName(className<GameStage>());
  showMainScene(true);
}

static const AtStart answers([] {
  client().answer(Ask::GameStage, openCampaign);
  client().answer(Ask::updateStage, updateCampaign);
});
