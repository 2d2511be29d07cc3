/*
 * Keeps the building objects on the city's ground in step with the player's state. At the start
 * the plots are read from the ground's nodes, then handlers are hooked to build steps, server
 * messages and questions from elsewhere in the client. Many of them end in refresh(plot), which
 * reads buildingState() and puts up, updates or removes what stands there; the message mainly
 * tells which plot to look at, so the state must have taken it in before the handler runs. plots_
 * knows the ground and what is taken, buildingMoudles_ refers weakly to buildings in the build
 * layer, and putUp and removeBuilding change both together.
 */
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
#include "model/Ask.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/records/alliance.h"
#include "model/records/soldiers.h"
#include "model/state/alliance.h"
#include "model/state/buildings.h"
#include "model/state/techs.h"
#include "model/techMgr.h"
#include "rules/icons.h"

void CityBuildings::init() {
  // The plots come first: putUp finds no ground for a building while plots_ is empty, so no
  // refresh could show anything.
  initPlots();
  onBuild(BuildStep::buildings, "initBuilding", [this] { refreshAll(), updateMiniGameButton(); });
  onBuild(BuildStep::buffs, "updateCityBuffAni", [this] { each([](buildingObj& b) { b.updateBuffAni(); }); });
  onBuild(BuildStep::buffs, "refreshFire", [this] { refreshFire(); });
  onBuild(BuildStep::hud, "centerOnNode", [this] {
    if (!std::exchange(isCentred_, true)) showTownCentre();  // who signs in again stays where he looks
  });
  listenToJobs();
  listenToWork();
  answerForBuildings();
}

/// What the build shop has come to offer.
static void markUnlockedBuildings() {
  // Goes through the four shop pages for the player's country. An offer counts as open if the
  // player has a building of the type and level named by the row that "openLevel" points to, which
  // is a row of BUILDING and not a level itself.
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
  client().settings.markUnlockedBuildings(offers);
}

/// What the player's state asks of single buildings.
void CityBuildings::answerForBuildings() {
  client().answer(Ask::markUnlockedBuildings, own(markUnlockedBuildings));
  onBuild(BuildStep::hud, "markUnlockedBuildings", markUnlockedBuildings);
  // After a cancelled job the plot may have neither a building nor a job left; refresh then clears
  // it. The centre's bubble is asked again because it depends on more than this plot.
  client().answer(Ask::cancelState, own([this](int64_t plot) { refresh(plot), refreshCenterHelpBubble(); }));
  client().answer(Ask::showGainBtn, own([this](int64_t plot) {
                    if (buildingObj* building = at(plot)) building->showGainBtn();
                  }));
  // Questions without a plot go to the town centre and do nothing while none stands. The captive
  // button and the help button share a place in the order of things: showing help for all hides
  // the captive button first, and hiding help takes away both.
  const auto answer = [this](const Question<void()>& what, void (*f)(buildingObj&)) {
    client().answer(what, own([this, f] {
                      if (buildingObj* centre = ofType(BUILDING_TYPE_CENTER)) f(*centre);
                    }));
  };
  answer(Ask::showCaptiveBtn, [](buildingObj& b) { b.showCaptiveBtn(); });
  answer(Ask::showHelpAllBtn, [](buildingObj& b) { b.hideCaptiveBtn(), b.showHelpAllBtn(); });
  answer(Ask::hideHelpBtn, [](buildingObj& b) { b.hideCaptiveBtn(), b.hideHelpAllBtn(); });
  onBuild(BuildStep::hud, "refreshCenterHelpBubble", refreshCenterHelpBubble);
  onScene({MsgType::FAMILY_CAPTIVE, MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS, MsgType::CROSS_SEVER_ONEXIT,
           MsgType::CROSS_SEVER_SHUT_DOWN},
          refreshCenterHelpBubble);
}

void CityBuildings::onSecond() {
  each([](buildingObj& building) {
    building.showWork();
    building.tickSleep();
    building.updateBuffAni();  // one may have ended
  });
}

/// The server's refresh may come late; the player's state has heard everything.
void CityBuildings::onShow() {
  // The buildings are brought up to date before the centring, since showTownCentre does nothing as
  // long as no centre stands.
  refreshBuildingData();
  showTownCentre();
  refreshCenterHelpBubble();
}

void CityBuildings::showTownCentre() {
  if (buildingObj* centre = ofType(BUILDING_TYPE_CENTER)) city().maplayer().centerOnNode(centre->node());
}

// ---------------------------------------------------------------- plots

void CityBuildings::initPlots() {
  // A plot's number is range * 1000 + index, so an index must stay below 1000 or it would run into
  // the next range. "bPace4_12" loses its first five characters, splits at '_' into 4 and 12, and
  // becomes plot 4012. Names without '_' or with nothing behind it are passed over.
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

// The range must equal the row's "iconWeight", and "posi" names one index or, with 0, leaves the
// choice open. A missing "posi" reads as -1, which fits no plot numbered from 0 up. As the map is
// sorted, the lowest free number wins: with 4001 taken and 4002 free, the answer is 4002.
int64_t CityBuildings::findFreeGwork(const Value& def) const {
  const int64_t place = def["posi"].toInt(-1);  // 0: any
  for (const auto& [id, plot] : plots_)
    if (!plot.used && plot.range == def["iconWeight"].toInt() && (place == 0 || place == plot.index))
      return id;
  return 0;
}

// Also works on a plot where nothing stands, which refresh relies on. The node goes before the
// entry is erased, because at() finds the building through that entry. Clearing `used` lets
// findFreeGwork offer the plot again.
void CityBuildings::removeBuilding(int64_t plot) {
  city().part<CityWorkers>().releaseFarmers(plot);
  if (buildingObj* building = at(plot)) building->node().remove();
  buildingMoudles_.erase(plot);
  if (auto found = plots_.find(plot); found != plots_.end()) found->second.used = false;
}

// ---------------------------------------------------------------- buildings

buildingObj* CityBuildings::at(int64_t plot) const {
  // Uses find and not [], which would leave an empty entry behind for each plot asked about. The
  // reference is weak, so the result is also null once the building itself is gone.
  auto found = buildingMoudles_.find(plot);
  return found == buildingMoudles_.end() ? nullptr : found->second.get();
}

// With several of one type this gives the one on the lowest plot number, since the map is sorted
// by plot.
buildingObj* CityBuildings::ofType(std::string_view type) const {
  for (auto& [plot, building] : buildingMoudles_)
    if (building && building->type() == type) return building.get();
  return nullptr;
}

// Works in three passes: plots with a finished building, then plots that have just a job because
// their first construction is still running, and last the buildings on screen that the state no
// longer knows. each() walks over a copy of the map, so removeBuilding may erase entries
// meanwhile.
void CityBuildings::refreshAll() {
  const BuildingState& known = buildingState();
  for (const auto& [plot, building] : known.building) refresh(plot);
  for (const auto& [plot, job] : known.buildingDateLine)
    if (!known.building[plot]) refresh(plot);
  each([this](buildingObj& building) {
    if (!building.record() && !building.job()) removeBuilding(building.getToftId());
  });
}

// The one place where state becomes a picture, and it may be called as often as needed. With
// neither record nor job the plot is cleared; otherwise a missing building is put up first. Null
// therefore means that nothing is left there or that the ground lacks the plot.
buildingObj* CityBuildings::refresh(int64_t plot, bool begins) {
  if (!buildingState().building[plot] && !buildingState().buildingDateLine[plot])
    return removeBuilding(plot), nullptr;
  buildingObj* building = at(plot);
  if (!building) building = putUp(plot);
  if (!building) return nullptr;
  auto& workers = city().part<CityWorkers>();
  const int64_t builders = building->getDef()["farmer"].toInt();
  // Builders leave as soon as there is no job. If some are already at the plot they are left
  // alone, so a second refresh during a job doesn't bring a second crew. `begins` matters just for
  // a new crew: it walks there, while a job found already running gets its builders put in place.
  if (!building->job())
    workers.releaseFarmers(plot);
  else if (!workers.areAt(plot))
    begins ? building->walkBuilders(builders, ACTION_BUILD) : building->placeBuilders(builders, ACTION_BUILD);
  building->refresh();
  const std::string type = building->type();
  if (type == BUILDING_TYPE_MONK) building->showGainBtn();  // if there is something to tell
  if (type == BUILDING_TYPE_TOWER) showTowerShortcuts(*building);
  if (type == BUILDING_TYPE_HALL)
    journey().isAway() ? building->showExpeditionBtn() : building->hideExpeditionBtn();
  return building;
}

buildingObj* CityBuildings::putUp(int64_t plot) {
  auto ground = plots_.find(plot);
  if (ground == plots_.end() || !ground->second.node) {
    logLine(fmt::format("the ground has no plot {}", plot));
    return nullptr;
  }
  // The plot is marked as taken before the building exists, so that findFreeGwork no longer offers
  // it.
  ground->second.used = true;
  auto made = createBuilding(city(), plot);
  // The plain pointer is taken before release() gives the building away to the build layer. From
  // then on the layer keeps it, and buildingMoudles_ just refers to it.
  buildingObj* building = &*made;
  building->node().setPosition(ground->second.node->position());
  city().buildLayer().add(made.release());
  buildingMoudles_[plot] = building;
  return building;
}

/// The watchtower stands at the edge; two towers of the wall lead to it.
void CityBuildings::showTowerShortcuts(buildingObj& tower) {
  for (std::string_view name : {"tower_1", "tower_2"}) {
    auto& shortcut = widget<Image>(name);
    shortcut.setPicture(getEraIcon(tower.getDef()));
    shortcut.setVisible(true);
    // The tower is held weakly and asked twice, on the tap and again when the map has arrived,
    // because it may be removed at either moment.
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
    buildingState().showfire ? centre->showFire() : centre->hideFire();
}

void CityBuildings::updateMiniGameButton() {
  // With closeMiniGame set, the button still shows from centre level 4 on: level 3 hides it, level
  // 4 shows it. The hint is stricter, as it needs closeMiniGame unset and a barrack of level 4 or
  // more.
  Node& button = widget("btn_mini_game");
  button.setVisible(!user().closeMiniGame || getCenterLevel() >= 4);
  const buildingObj* barrack = ofType(BUILDING_TYPE_BARRACK);
  if (!user().closeMiniGame && barrack && barrack->getDef()["level"].toInt() >= 4)
    hintOnce(button, "mini_game_guide_second");
}

// ---------------------------------------------------------------- back from the world map

/// What the player's state has heard meanwhile.
void CityBuildings::refreshBuildingData() {
  refreshAll();
  refreshFire();
  city().part<CityCrowds>().showSoldierCrowds();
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
  onScene(MsgType::WONDER_CHANGE_FINISH,
          [this](const Value& c) { finish(c, soundFiles::MUSIC_EFFECT_CITY_END_UPGRADE); });
  onScene(MsgType::ROLE_BUFF_UPDATE,
          [this](const Value&) { each([](buildingObj& b) { b.updateBuffAni(); }); });
  // The hall is refreshed because its expedition button depends on journey().isAway(), which
  // refresh looks up.
  onScene({MsgType::CROSS_SEVER_STATUS, MsgType::CROSS_SEVER_ONEXIT, MsgType::CROSS_SEVER_SHUT_DOWN}, [this] {
    if (buildingObj* hall = ofType(BUILDING_TYPE_HALL)) refresh(hall->getToftId());
  });
  shows([this] {
    if (buildingObj* centre = ofType(BUILDING_TYPE_CENTER)) centre->updateTaxBtn();
  });
  onScene({MsgType::FAMILY_UPDATA_INFO}, [this] { each([](buildingObj& b) { b.updateHelpBtn(); }); });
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

// The job must already be in the state when this message is handled. Without it the player is told
// that nothing was started. With it, a null from refresh can just mean that the ground has no such
// plot, and the windows stay open in that case.
void CityBuildings::onBuildingStruct(int64_t plot) {
  if (!buildingState().buildingDateLine[plot]) {
    showTip("buildingNotStarted"_text, "ff0000");
  } else if (buildingObj* building = refresh(plot, true)) {
    city().maplayer().focusNode(building->node());
    closeBuildWindows();
  } else {
    showTip("noFreePlot"_text);
  }
}

/// What was built stands; null if nobody knows it.
buildingObj* CityBuildings::finish(const Value& c, std::string_view sound) {
  // Refreshing comes first: it drops the finished job, lets the builders go and gives the building
  // its new look before sound and effect play on it. Houses also send out the workers that the
  // message counts in "addFarmer".
  buildingObj* building = refresh(c["index"].toInt());
  if (!building) return nullptr;
  refreshCenterHelpBubble();
  client().sounds.playEffect(sound);
  building->playLevelUp();
  if (building->type() == BUILDING_TYPE_HOUSE) sendNewWorkers(*building, c["addFarmer"].toInt());
  return building;
}

void CityBuildings::onStructFinish(const Value& c) { finish(c, soundFiles::MUSIC_EFFECT_CITY_END_STUDY); }

void CityBuildings::onBuildingUplevel(int64_t plot, bool atOnce) {
  // An order carried out at once has no job to show, so no builders are sent and just its own
  // window closes. Otherwise the windows close only after the plot could be shown.
  if (atOnce) return winMgr::removeWindowByName("buildLevelUpLayer");
  if (!refresh(plot, true)) return;
  closeBuildWindows();
}

void CityBuildings::onUplevelFinish(const Value& c) {
  buildingObj* building = finish(c, soundFiles::MUSIC_EFFECT_CITY_END_UPGRADE);
  if (!building) return;
  const std::string type = building->type();
  // updateMiniGameButton reads the levels of these two types, so other buildings can't change its
  // outcome.
  if (type == BUILDING_TYPE_CENTER || type == BUILDING_TYPE_BARRACK) updateMiniGameButton();
  buildingObj* tower = type == BUILDING_TYPE_CENTER ? ofType(BUILDING_TYPE_TOWER) : nullptr;
  if (tower) showTowerShortcuts(*tower);  // it may be another age
}

void CityBuildings::onFarmerChange(const Value& list) {
  for (const Value& entry : list.items()) {
    buildingObj* building = at(entry["index"].toInt());
    if (!building) continue;
    building->showWork();
    // A missing "build" counts as yes, and just an explicit 0 says no. The work display is updated
    // in both cases, but farmers walk only if the building also has a job.
    const bool builds = entry["build"].isNothing() || entry["build"].toInt() != 0;
    if (builds && building->job()) building->walkFarmers(entry["addFarmer"].toInt());
  }
}

void CityBuildings::startChangeWonder(int64_t plot, bool atOnce) {
  if (atOnce) return winMgr::removeWindowByName("wonderChangeView");
  if (refresh(plot, true)) closeBuildWindows();
}

void CityBuildings::sendNewWorkers(buildingObj& house, int64_t count) {
  if (count <= 0) return;
  client().sounds.playEffect(soundFiles::MUSIC_EFFECT_CITY_WORKER);
  // At most eight figures walk, whatever the number: 3 new workers give 3, 20 give 8. Zero or less
  // has returned above, without a sound.
  for (int64_t i = std::min<int64_t>(count, 8); i > 0; i--) house.sendFarmerHome();
}

// ---------------------------------------------------------------- research, training and treatment

static void playTrained(const Value& soldier) {
  constexpr std::string_view sounds[] = {
      soundFiles::MUSIC_EFFECT_CITY_INFANTRY, soundFiles::MUSIC_EFFECT_CITY_SOWAR,
      soundFiles::MUSIC_EFFECT_CITY_SAPPER, soundFiles::MUSIC_EFFECT_CITY_V_SOLDIER};
  // "bigType" 1 to 4 becomes index 0 to 3. For 0 the subtraction gives -1, which turns into a huge
  // number as size_t, so the single comparison below rejects values on both sides of the range.
  const auto sound = size_t(cfgStore().row(CfgType::CFG_SOLDIER, soldier)["bigType"].toInt() - 1);
  if (sound < std::size(sounds)) client().sounds.playEffect(sounds[sound]);
}

// The plot comes under a different key by kind of work: "index" for research, "buildIndex" for
// training and "bid" for treatment.
void CityBuildings::listenToWork() {
  onScene(MsgType::CITY_TECH_UPLEVEL, [this](const Value& c) { refresh(c["index"].toInt()); });
  onScene(MsgType::CITY_TECH_FINISH, [this](const Value& c) {
    // The finished research names the tech and not the plot, so the building is found through the
    // tech's own record.
    if (auto tech = techState().techServerDatas[c["defId"].toInt()]) refresh(tech->buildIndex);
  });
  onScene(MsgType::CITY_P_SOLDIER, [this](const Value& c) {
    winMgr::removeWindowByName("trainLayer");  // which has led to it
    refresh(c["buildIndex"].toInt());
  });
  onScene(MsgType::CITY_P_SOLDIER_FINISH, [this](const Value& c) {
    buildingObj* building = refresh(c["buildIndex"].toInt());
    if (!building || building->type() == BUILDING_TYPE_DOOR) return;  // which makes traps
    playTrained(c["defId"]);
    city().part<CityCrowds>().addTrainedSoldier(building->getToftId(), c["defId"].toInt());
  });

  onScene(MsgType::CITY_P_REVERT_SOLDIER, [this](const Value& c) { refresh(c["bid"].toInt()); });
  onScene(MsgType::CITY_P_REVERT_SOLDIER_FINISH, [this](const Value& c) {
    if (refresh(c["bid"].toInt())) client().sounds.playEffect(soundFiles::MUSIC_EFFECT_CITY_END_STUDY);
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
    // FAMILY_UPDATA_INFO also arrives while the player is still a member, so the state is asked
    // before the buttons go.
    if (allianceState().familyUid == 0) hideAllHelpBtns();
  });
  onScene(MsgType::FAMILY_NOT_INFOR_HINT, [this](const Value& c) {
    constexpr int64_t allianceGone = 562;
    if (c["alertId"].toInt() == allianceGone) hideAllHelpBtns();
  });
}

void CityBuildings::playAbbeyEffect() {
  // Goes through the whole city so that each abbey plays it; ofType would give just the first.
  each([](buildingObj& building) {
    if (building.type() == BUILDING_TYPE_ABBEY) building.playWorkEffect();
  });
}

void CityBuildings::hideAllHelpBtns() {
  each([](buildingObj& building) { building.hideHelpBtn(); });
}
