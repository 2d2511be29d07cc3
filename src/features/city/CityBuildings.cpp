#include "city/CityBuildings.h"

#include <fmt/format.h>

#include "city/CityCrowds.h"
#include "city/CityWorkers.h"
#include "city/buildings/buildingFactory.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "common/Client.h"
#include "common/notices/feedback.h"
#include "common/notices/guideView.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "engine/core/report.h"
#include "engine/ui/Image.h"
#include "hud/ActivityButtons.h"
#include "hud/accountBinding.h"
#include "model/Ask.h"
#include "model/Journey.h"
#include "model/constants.h"
#include "model/records/alliance.h"
#include "model/records/soldiers.h"
#include "model/techMgr.h"
#include "rules/icons.h"

void CityBuildings::init() {
  initPlots();
  onBuild(BuildStep::buildings, "initBuilding", [this] { initBuilding(); });
  onBuild(BuildStep::soldiers, "initTraining", [this] { initTraining(); });
  onBuild(BuildStep::jobs, "initStructDateLine", [this] { initStructDateLine(); });
  onBuild(BuildStep::research, "initBuildingForTech", [this] { initBuildingForTech(); });
  onBuild(BuildStep::treatment, "initRevertSoldierLineMsg", [this] { initRevertSoldierLineMsg(); });
  onBuild(BuildStep::buffs, "updateCityBuffAni", [this] { each([](buildingObj& b) { b.updateBuffAni(); }); });
  onBuild(BuildStep::buffs, "refreshFire", [this] { refreshFire(); });
  onBuild(BuildStep::hud, "centerOnNode", [this] { showTownCentre(); });
  listenToJobs();
  listenToWork();
  answerForBuildings();
}

/// What the build shop has come to offer.
static void markUnlockedBuildings() {
  constexpr int pages = 4;
  std::vector<BuildingOffer> offers;
  for (int page = 1; page <= pages; page++)
    for (const Value& goods : cfgStore().row(CfgType::BUILDING_SHOP_TYPE, user().countryId, page).items()) {
      const Value& row = goods["def"];
      const Value& needed = cfgStore().row(CfgType::BUILDING, row["openLevel"]);
      offers.push_back({.id = row["id"].toInt(),
                        .level = row["level"].toInt(),
                        .open = hasBuildingLevel(needed["type"].text(), needed["level"].toInt()),
                        .wonder = row["type"].text() == BUILDING_TYPE_WONDER,
                        .pages = {page}});
    }
  if (client().settings.markUnlockedBuildings(offers)) client().events.post("UI_RED_POINT");
}

/// What the player's state asks of single buildings.
void CityBuildings::answerForBuildings() {
  client().hear(
      Ask::markUnlockedBuildings, [](const Value&) { markUnlockedBuildings(); }, life());
  onBuild(BuildStep::hud, "markUnlockedBuildings", markUnlockedBuildings);
  const auto answer = [this](Ask what, void (*f)(buildingObj&), bool centre = false) {
    client().hear(
        what,
        [this, f, centre](const Value& plot) {
          if (buildingObj* building = centre ? ofType(BUILDING_TYPE_CENTER) : at(plot.toInt())) f(*building);
        },
        life());
  };
  answer(Ask::cancelState, [](buildingObj& b) { b.cancelState(); });
  answer(Ask::showGainBtn, [](buildingObj& b) { b.showGainBtn(); });
  answer(
      Ask::showCaptiveBtn, [](buildingObj& b) { b.showCaptiveBtn(); }, true);
  answer(
      Ask::showHelpAllBtn, [](buildingObj& b) { b.hideCaptiveBtn(), b.showHelpAllBtn(); }, true);
  answer(
      Ask::hideHelpBtn, [](buildingObj& b) { b.hideCaptiveBtn(), b.hideHelpBtn(); }, true);
  onBuild(BuildStep::hud, "refreshCenterHelpBubble", refreshCenterHelpBubble);
  onScene({MsgType::FAMILY_CAPTIVE, MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS}, refreshCenterHelpBubble);
}

void CityBuildings::onSecond() {
  each([](buildingObj& building) { building.tickSleep(); });
}

/// The server's refresh may come late; the player's state has heard everything.
void CityBuildings::onShow() {
  refreshBuildingData();
  showTownCentre();
  refreshCenterHelpBubble();
}

void CityBuildings::showTownCentre() {
  if (buildingObj* centre = ofType(BUILDING_TYPE_CENTER)) city().maplayer().centerOnNode(centre->node());
}

// ---------------------------------------------------------------- plots

void CityBuildings::initPlots() {
  for (const auto& child : city().buildLayer().children()) {
    std::string_view name = child->name();
    if (!name.starts_with("bPace")) continue;
    name.remove_prefix(5);
    const size_t cut = name.find('_');
    if (cut == name.npos || cut + 1 == name.size()) continue;
    const int64_t range = Value(name.substr(0, cut)).toInt(), index = Value(name.substr(cut + 1)).toInt();
    plots_[range * 1000 + index] = {range, index, child.get()};
  }
}

Node* CityBuildings::getCroundworkById(int64_t plot) const {
  auto found = plots_.find(plot);
  return found == plots_.end() ? nullptr : found->second.node.get();
}

int64_t CityBuildings::findFreeGwork(const Value& def) const {
  const int64_t place = def["posi"].toInt(-1);  // 0: any
  for (const auto& [id, plot] : plots_)
    if (!plot.used && plot.range == def["iconWeight"].toInt() && (place == 0 || place == plot.index))
      return id;
  return 0;
}

void CityBuildings::removeBuilding(int64_t plot) {
  city().part<CityWorkers>().releaseFarmers(plot);
  if (buildingObj* building = at(plot)) building->node().remove();
  buildingMoudles_.erase(plot);
  if (auto found = plots_.find(plot); found != plots_.end()) found->second.used = false;
}

// ---------------------------------------------------------------- buildings

buildingObj* CityBuildings::at(int64_t plot) const {
  auto found = buildingMoudles_.find(plot);
  return found == buildingMoudles_.end() ? nullptr : found->second.get();
}

buildingObj* CityBuildings::ofType(std::string_view type) const {
  for (auto& [plot, building] : buildingMoudles_)
    if (building && building->type() == type) return building.get();
  return nullptr;
}

void CityBuildings::initBuilding() {
  for (const auto& [plot, building] : user().building)
    if (building->state == BUILD_STATE_NORMAL) placeBuilding(plot);
  updateMiniGameButton();
}

void CityBuildings::initStructDateLine() {
  for (const auto& [plot, job] : user().buildingDateLine) placeBuilding(plot);
}

buildingObj* CityBuildings::placeBuilding(int64_t plot) {
  buildingObj* building = at(plot);
  if (building) {
    dismissBuilders(*building);
    building->initBuildForData();
  } else {
    auto ground = plots_.find(plot);
    if (ground == plots_.end() || !ground->second.node) {
      logLine(fmt::format("the ground has no plot {}", plot));
      return nullptr;
    }
    ground->second.used = true;
    auto made = createBuilding(city(), plot);
    building = &*made;
    building->node().setPosition(ground->second.node->position());
    building->initBuildForData();
    city().buildLayer().add(made.release());
    buildingMoudles_[plot] = building;
  }
  dress(*building);
  return building;
}

void CityBuildings::dress(buildingObj& building) {
  const std::string type = building.type();
  if (type == BUILDING_TYPE_MONK) building.showGainBtn();  // if there is something to tell
  if (type == BUILDING_TYPE_TOWER) showTowerShortcuts(building);
  if (type == BUILDING_TYPE_HALL)
    journey().isAway() ? building.showExpeditionBtn() : building.hideExpeditionBtn();
}

/// The watchtower stands at the edge; two towers of the wall lead to it.
void CityBuildings::showTowerShortcuts(buildingObj& tower) {
  for (std::string_view name : {"tower_1", "tower_2"}) {
    auto& shortcut = widget<Image>(name);
    shortcut.setPicture(getEraIcon(tower.getDef()));
    shortcut.setVisible(true);
    onClick(name, [this, tower = Weak<buildingObj>(tower)] {
      if (!tower) return;
      city().maplayer().moveToNode(tower->node(), own([tower] {
                                     if (tower) tower->showOptMenu();
                                   }));
    });
  }
}

void CityBuildings::refreshFire() {
  if (buildingObj* centre = ofType(BUILDING_TYPE_CENTER))
    user().showfire ? centre->showFire() : centre->hideFire();
}

void CityBuildings::updateMiniGameButton() {
  Node& button = widget("btn_mini_game");
  button.setVisible(!user().closeMiniGame || getCenterLevel() >= 4);
  const buildingObj* barrack = ofType(BUILDING_TYPE_BARRACK);
  if (!user().closeMiniGame && barrack && barrack->getDef()["level"].toInt() >= 4)
    hintOnce(button, "mini_game_guide_second");
}

// ---------------------------------------------------------------- back from the world map

/// Brings everything in line with what the player's state has heard meanwhile.
void CityBuildings::refreshBuildingData() {
  for (const auto& [plot, building] : user().building)
    if (!user().buildingDateLine[plot]) refreshBuilding(plot);
  for (const auto& [plot, job] : user().buildingDateLine) refreshBuilding(plot);
  each([](buildingObj& building) {
    if (building.type() == BUILDING_TYPE_CENTER) building.updateSkin();
  });
  initTraining();
  initBuildingForTech();
  initRevertSoldierLineMsg();
  refreshFire();
  city().part<CityCrowds>().showSoldierCrowds();
}

void CityBuildings::refreshBuilding(int64_t plot) {
  buildingObj* building = at(plot);
  if (!building) {
    placeBuilding(plot);
    return;
  }
  dismissBuilders(*building);
  if (!building->job() && !isWorking(plot)) building->stopWork();
  building->refreshForData();
  if (building->isResBuilding() || building->type() == BUILDING_TYPE_MARKET) building->showGainBtn();
  dress(*building);
  building->updateWoundedAni();
}

/// Nobody may have seen the end of a job.
void CityBuildings::dismissBuilders(const buildingObj& building) {
  if (!building.job() && building.getState() != BUILD_STATE_NORMAL)
    city().part<CityWorkers>().releaseFarmers(building.getToftId());
}

/// Whether the player's state knows of training, research or treatment there.
bool CityBuildings::isWorking(int64_t plot) const {
  const PlayerData& u = user();
  const auto training = u.produceSoldierData[plot];
  return (training && training->num > 0) || techMgr::getResearchingTech(plot) || u.revertingSoldiers[plot] ||
         u.revertingSoldiers_c[plot] || u.revertingSoldiers_f[plot];
}

// ---------------------------------------------------------------- building jobs

void CityBuildings::listenToJobs() {
  onScene(MsgType::ROLE_BUILD_DATA_RERESH, [this](const Value&) { refreshBuildingData(); });
  onScene(MsgType::CITY_BUILDING_STRUCT, [this](const Value& c) { onBuildingStruct(c["index"].toInt()); });
  onScene(MsgType::CITY_BUILDING_STRUCT_FINISH, [this](const Value& c) { onStructFinish(c); });
  onScene(MsgType::CITY_BUILDING_UPLEVEL,
          [this](const Value& c) { onBuildingUplevel(c["index"].toInt(), c["quick"].toBool()); });
  onScene(MsgType::CITY_BUILDING_UPLEVEL_FINISH, [this](const Value& c) { onUplevelFinish(c); });
  onScene(MsgType::CITY_BUILDING_FARMERCHANGE, [this](const Value& c) { onFarmerChange(c["list"]); });
  onScene(MsgType::WONDER_CHANGE,
          [this](const Value& c) { startChangeWonder(c["index"].toInt(), c["quick"].toBool()); });
  onScene(MsgType::WONDER_CHANGE_FINISH, [this](const Value& c) { onChangeFinish(c["index"].toInt()); });
  onScene(MsgType::ROLE_BUFF_UPDATE,
          [this](const Value&) { each([](buildingObj& b) { b.updateBuffAni(); }); });
  onScene({MsgType::CITY_BUILDING_INIT, MsgType::ROLE_PROPERTY_UPDATE, MsgType::CITY_TAX_INFO}, [this] {
    if (buildingObj* centre = ofType(BUILDING_TYPE_CENTER)) centre->updateTaxBtn();
  });
  onScene({MsgType::CROSS_SEVER_STATUS}, [this] {
    if (buildingObj* hall = ofType(BUILDING_TYPE_HALL)) dress(*hall);
  });
  onEvent("UI_RED_POINT", [this](const Value&) {
    if (buildingObj* centre = ofType(BUILDING_TYPE_CENTER)) centre->updateTaxBtn();
  });
  onScene({MsgType::MSG_CITY_FIRE}, [this] { refreshFire(); });
  onScene({MsgType::MSG_ADORNMENT_EQUIPT}, [this] {
    if (buildingObj* centre = ofType(BUILDING_TYPE_CENTER)) centre->updateSkin();
  });
}

/// What led to the order has done its work.
static void closeBuildWindows() {
  for (std::string_view window : {"buildLevelUpLayer", "wonderChangeView", "buildShopView"})
    winMgr::removeWindowByName(window);
}

void CityBuildings::onBuildingStruct(int64_t plot) {
  if (!user().buildingDateLine[plot]) {
    showTip("tid90129"_text, "ff0000");
  } else if (buildingObj* building = placeBuilding(plot)) {
    city().maplayer().focusNode(building->node());
    closeBuildWindows();
  } else {
    showTip("tid08002"_text);
  }
}

void CityBuildings::onStructFinish(const Value& c) {
  const int64_t plot = c["index"].toInt();
  if (buildingObj* building = at(plot)) {
    building->buildComplete();
    city().part<CityWorkers>().releaseFarmers(plot);
    const std::string type = building->type();
    if (type == BUILDING_TYPE_HOUSE) sendNewWorkers(*building, c["addFarmer"].toInt());
    if (type == BUILDING_TYPE_TOWER) showTowerShortcuts(*building);
  }
}

void CityBuildings::onBuildingUplevel(int64_t plot, bool atOnce) {
  buildingObj* building = at(plot);
  if (building && building->isResBuilding()) building->hideGainBtn();
  if (atOnce) return winMgr::removeWindowByName("buildLevelUpLayer");
  if (!building || !building->job()) return;
  building->startUpgradeTimer();
  closeBuildWindows();
}

void CityBuildings::onUplevelFinish(const Value& c) {
  const int64_t plot = c["index"].toInt();
  buildingObj* building = at(plot);
  if (!building || !building->record()) return;
  building->upgradeComplete();
  city().part<CityWorkers>().releaseFarmers(plot);
  const std::string type = building->type();
  if (type == BUILDING_TYPE_HOUSE) sendNewWorkers(*building, c["addFarmer"].toInt());
  if (type == BUILDING_TYPE_CENTER && showGoogleBindBtn()) city().part<ActivityButtons>().layoutActBtns();
  if (type == BUILDING_TYPE_CENTER || type == BUILDING_TYPE_BARRACK) updateMiniGameButton();
  if (building->isResBuilding()) building->showGainBtn();
}

void CityBuildings::onFarmerChange(const Value& list) {
  for (const Value& entry : list.items()) {
    buildingObj* building = at(entry["index"].toInt());
    if (!building) continue;
    const bool buildingWork = entry["build"].isNothing() || entry["build"].toInt() != 0;
    if (!buildingWork) {
      building->resyncTeching();
    } else if (building->job()) {
      building->resyncTimer();
      building->walkFarmers(entry["addFarmer"].toInt());
    }
  }
}

void CityBuildings::startChangeWonder(int64_t plot, bool atOnce) {
  if (atOnce) return winMgr::removeWindowByName("wonderChangeView");
  buildingObj* building = at(plot);
  if (!building || !building->job()) return;
  building->startChangeTimer();
  closeBuildWindows();
}

void CityBuildings::onChangeFinish(int64_t plot) {
  if (buildingObj* building = at(plot)) building->changeComplete();
  city().part<CityWorkers>().releaseFarmers(plot);
}

void CityBuildings::sendNewWorkers(buildingObj& house, int64_t count) {
  if (count <= 0) return;
  client().sounds.playEffect(soundFiles::MUSIC_EFFECT_CITY_WORKER);
  for (int64_t i = std::min<int64_t>(count, 8); i > 0; i--) house.sendFarmerHome();
}

// ---------------------------------------------------------------- research, training and treatment

void CityBuildings::listenToWork() {
  onScene(MsgType::CITY_TECH_UPLEVEL, [this](const Value& c) {
    buildingObj* building = at(c["index"].toInt());
    auto tech = user().techServerDatas[c["techDefId"].toInt()];
    if (building && tech) building->startTeching(double(tech->countdown.left()) / 1000);
  });
  onScene(MsgType::CITY_TECH_FINISH, [this](const Value& c) {
    auto tech = user().techServerDatas[c["defId"].toInt()];
    if (buildingObj* building = tech ? at(tech->buildIndex) : nullptr) building->finishTeching();
  });
  onScene(MsgType::CITY_P_SOLDIER_VIEW, [this](const Value& c) {
    if (buildingObj* building = at(c["bindex"].toInt())) building->openTrainView();
  });
  onScene(MsgType::CITY_P_SOLDIER, [this](const Value& c) {
    if (buildingObj* building = at(c["buildIndex"].toInt())) building->startTrain(c["defId"].toInt());
  });
  onScene(MsgType::CITY_P_SOLDIER_FINISH, [this](const Value& c) {
    const int64_t plot = c["buildIndex"].toInt();
    buildingObj* building = at(plot);
    if (!building) return;
    building->onUnitTrained();
    if (building->type() != BUILDING_TYPE_DOOR)  // which makes traps
      city().part<CityCrowds>().addTrainedSoldier(plot, c["defId"].toInt());
  });

  onScene(MsgType::CITY_P_REVERT_SOLDIER, [this](const Value& c) {
    buildingObj* abbey = at(c["bid"].toInt());
    if (!abbey) return;
    abbey->startTreat(c["type"].toInt());
    abbey->updateWoundedAni();
  });
  onScene(MsgType::CITY_P_REVERT_SOLDIER_FINISH, [this](const Value& c) {
    buildingObj* abbey = at(c["bid"].toInt());
    if (!abbey) return;
    abbey->finishTreat();
    abbey->updateWoundedAni();
  });
  onScene(MsgType::CITY_P_REVERT_SOLDIER_VIEW, [this](const Value& c) {
    if (buildingObj* abbey = at(c["bid"].toInt())) abbey->openTreatView();
  });
  onScene(MsgType::CITY_P_RELIVE_SOLDIER_VIEW, [this](const Value& c) {
    if (buildingObj* abbey = at(c["bid"].toInt())) abbey->openReliveView(c);
  });
  onScene(MsgType::CITY_SOLDIER_UPDATE, [this](const Value& c) {
    constexpr int64_t healed = 51;
    if (c["process"].toInt() == healed) playAbbeyEffect();
  });
  onScene({MsgType::CITY_P_RELIVE_SOLDIER}, [this] { playAbbeyEffect(); });
  onScene({MsgType::MSG_WOUNDED_SOLDIER_EXIST}, [this] {
    if (buildingObj* abbey = ofType(BUILDING_TYPE_ABBEY)) abbey->updateWoundedAni();
  });

  onScene({MsgType::FAMILY_MEMBER_ESC, MsgType::FAMILY_BE_KICK, MsgType::FAMILY_UPDATA_INFO}, [this] {
    if (user().familyUid == 0) hideAllHelpBtns();
  });
  onScene(MsgType::FAMILY_NOT_INFOR_HINT, [this](const Value& c) {
    constexpr int64_t allianceGone = 562;
    if (c["alertId"].toInt() == allianceGone) hideAllHelpBtns();
  });
}

void CityBuildings::initTraining() {
  for (const auto& [plot, training] : user().produceSoldierData)
    if (buildingObj* building = training->num > 0 ? at(plot) : nullptr) building->startTrain(training->defId);
}

void CityBuildings::initBuildingForTech() {
  for (const auto& [id, tech] : user().techServerDatas)
    if (buildingObj* building = tech->lockStatus == TECH_TECHING ? at(tech->buildIndex) : nullptr)
      building->startTeching(double(tech->countdown.left()) / 1000);
}

void CityBuildings::initRevertSoldierLineMsg() {
  const PlayerData& u = user();
  const std::pair<int, const ById<treatJobData>*> pools[] = {
      {0, &u.revertingSoldiers}, {1, &u.revertingSoldiers_c}, {2, &u.revertingSoldiers_f}};
  for (auto& [pool, jobs] : pools)
    for (const auto& [plot, job] : *jobs)
      if (buildingObj* abbey = at(plot)) abbey->startTreat(pool);
}

void CityBuildings::playAbbeyEffect() {
  each([](buildingObj& building) {
    if (building.type() == BUILDING_TYPE_ABBEY) building.playWorkEffect();
  });
}

void CityBuildings::hideAllHelpBtns() {
  each([](buildingObj& building) { building.hideHelpBtn(); });
}
