#include "city/buildings/buildingObj.h"

#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/CityWorkers.h"
#include "city/buildings/buildingLook.h"
#include "city/buildings/optionMenu.h"
#include "city/cityView.h"
#include "common/Client.h"
#include "model/economy.h"
#include "model/plotWork.h"
#include "model/records/alliance.h"
#include "model/techMgr.h"
#include "model/text.h"
#include "rules/icons.h"

buildingObj::buildingObj(Node& node, cityView& city, int64_t plot) : View(node), city_(city), plot_(plot) {}

void buildingObj::init() {
  node().setName("building");
  node().tag = plot_;
  onClick("icon", [this] { tapped(); });
  onClick("Button_help", [this] { helpTapped(); });
  onClick("btn_train", [this] { handleOpt(BTN_TRAIN); });
  onClick("btn_tax", [this] { handleOpt(BTN_TAX); });
}

const Value& buildingObj::getDef() const {
  static const Value none;
  if (auto running = job()) return running->getDef();
  if (auto standing = record()) return standing->getDef();
  return none;
}

void buildingObj::setState(int64_t state) {
  state_ = state;
  updateHelpBtn();
  updateTrainBtn();
  updateTaxBtn();
  updateWoundedAni();
  effects_.restartSleep();
}

void buildingObj::initBuildForData() {
  const auto standing = record();
  if (job()) {
    startJob();
  } else {
    const int64_t state = standing ? standing->state : BUILD_STATE_NORMAL;
    if (state == BUILD_STATE_NORMAL) {
      hideBars();
      hideHelpBtn();
      want(HelpRole::free, false);
    }
    setState(state);
  }
  icon_.setVisible(bool(getDef()));  // there may be no such row
  updateSkin();
  if (state_ != BUILD_STATE_STRUCT) showBuildingAnimation(icon_, getDef(), pictureScale());
  showLevel();
}

void buildingObj::refreshForData() {
  const auto running = job();
  const auto standing = record();
  const int64_t state = running ? running->state : standing ? standing->state : BUILD_STATE_NORMAL;
  if (state != state_) return initBuildForData();
  updateHelpBtn();  // he may have left his alliance meanwhile
}

// ---------------------------------------------------------------- time

void buildingObj::follow(Callback<void()> show) {
  engine().timers.stop(barTimer_);
  barTimer_ = every(1, [show](double, bool) { show(); });
  show();  // may end it at once
}

void buildingObj::hideBars() {
  engine().timers.stop(std::exchange(barTimer_, {}));
  levelupLayer_.setVisible(false);
  workBar_.hide();
}

void buildingObj::startJob() {
  const auto running = job();
  if (!running) return;
  const bool known = barTimer_ && state_ == running->state;
  setState(running->state);
  follow([this] { showJob(); });
  if (known) return;  // the builders are there
  const int64_t builders = getDef()["farmer"].toInt();
  running->needWorker ? placeBuilders(builders, ACTION_BUILD) : walkBuilders(builders, ACTION_BUILD);
}

void buildingObj::showJob() {
  if (!job()) return;
  showTimeBar();
  want(HelpRole::free, timeLeft() <= getFreeTime());
  if (state_ == BUILD_STATE_STRUCT) showPicture();
}

void buildingObj::showTimeBar() {
  const double left = timeLeft(), whole = getMaxTime();
  timeBar_.setFraction(whole - left, whole);
  timeText_.setText(me::formatTimeLeft(std::ceil(left)));
  levelupLayer_.setVisible(true);
}

void buildingObj::resyncTimer() {
  if (job()) showJob();
}

void buildingObj::startWork(int64_t state, Callback<void()> show) {
  if (auto standing = record()) standing->state = state;
  setState(state);
  follow(std::move(show));
}

void buildingObj::stopWork() {
  if (state_ < BUILD_STATE_STUDY) return;
  hideBars();
  if (auto standing = record()) standing->state = BUILD_STATE_NORMAL;
  setState(BUILD_STATE_NORMAL);
}

double buildingObj::timeLeft() const { return workOn(plot_).left(); }
double buildingObj::getMaxTime() const { return workOn(plot_).whole; }
double buildingObj::getFreeTime() const { return workOn(plot_).free; }

int64_t buildingObj::getQuickGemPrice() const {
  const double left = timeLeft();
  if (job()) return gemsFor({.time = left - getFreeTime(), .index = PRICE_BUILD_TIME, .tech = 0}, true);
  return gemsFor({.time = left, .index = state_ == BUILD_STATE_STUDY ? PRICE_TECH_TIME : PRICE_JOB_TIME});
}

// ---------------------------------------------------------------- the end of a job

void buildingObj::endJob(std::string_view sound) {
  initBuildForData();
  refreshCenterHelpBubble();
  client().sounds.playEffect(sound);
  effects_.playLevelUpAni();
}

void buildingObj::buildComplete() { endJob(soundFiles::MUSIC_EFFECT_CITY_END_STUDY); }
void buildingObj::upgradeComplete() { endJob(soundFiles::MUSIC_EFFECT_CITY_END_UPGRADE); }
void buildingObj::changeComplete() { endJob(soundFiles::MUSIC_EFFECT_CITY_END_UPGRADE); }

void buildingObj::cancelState() {
  PlayerData& u = user();
  const auto standing = record();
  if (!standing) return city_.part<CityBuildings>().removeBuilding(plot_);
  switch (standing->state) {
    case BUILD_STATE_UPLEVEL:
    case BUILD_STATE_CHANGE:
      standing->state = BUILD_STATE_NORMAL;
      initBuildForData();
      refreshCenterHelpBubble();
      return city_.part<CityWorkers>().releaseFarmers(plot_);
    case BUILD_STATE_TRAIN:
    case BUILD_STATE_MAKE:
      u.produceSoldierData.remove(plot_);
      break;
    case BUILD_STATE_STUDY:
      techMgr::removeResearchAt(plot_);
      break;
    case BUILD_STATE_TREAT:
      for (auto* pool : {&u.revertingSoldiers, &u.revertingSoldiers_c, &u.revertingSoldiers_f})
        pool->remove(plot_);
  }
  stopWork();
}

// ---------------------------------------------------------------- look

void buildingObj::showPicture() {
  std::string picture = getEraIcon(getDef());
  const int64_t skin = user().adornment.toInt();
  if (state_ == BUILD_STATE_STRUCT) {
    const double whole = getMaxTime(), share = whole > 0 ? 1 - timeLeft() / whole : 0;
    picture = fmt::format("bBase{}_{}.png", plotSize(), share < 0.3 ? 1 : share < 0.7 ? 2 : 3);
  } else if (skin && type() == BUILDING_TYPE_CENTER) {
    picture =
        fmt::format("cityskin{}_1.png", cfgStore().row(CfgType::SKIN_STRENGTHEN, skin)["icon"].toText());
  }
  if (picture == icon_.picture()) return;
  icon_.setPicture(picture);
  // What covers what goes by the height of its box; a square has its plot in the lower half.
  const double width = plotUnit.width * plotSize();
  node().setSize({width, width});
  const Size drawn = engine().pictures.get(picture)->size;
  const double shown = drawn.height * width * (1 + 2 * plot::beside) / drawn.width - width * plot::below;
  const Size size{width, std::min(width, shown)};
  icon_.setSize(size);
  icon_.setOverhang({.left = width * plot::beside,
                     .top = shown - size.height,
                     .right = width * plot::beside,
                     .bottom = width * plot::below});
  // Above the roof, yet not too far from where the player looks.
  constexpr double roof = 0.82, lowest = 80, highest = 280;
  widget("over").setPosition({size.width / 2, std::clamp(shown * roof, lowest, highest)});
}

void buildingObj::updateSkin() {
  showPicture();
  auto& totem = widget<Image>("totem");
  const int64_t id = type() == BUILDING_TYPE_CENTER ? user().totem.toInt() : 0;
  totem.setVisible(id > 0);
  if (id > 0)
    totem.setPicture(
        fmt::format("skin{}.png", cfgStore().row(CfgType::SKIN_STRENGTHEN, id)["icon"].toText()));
}

void buildingObj::showLevel() {
  const Value& def = getDef();
  const std::string place = ofThisAge(def["levelshow"]);
  Node& badge = widget("Image_Level_bg");
  badge.setVisible(state_ != BUILD_STATE_STRUCT && !place.empty());
  badge.setPosition(pointOf(place) * pictureScale());
  // An upgrade has the row of the level to come.
  widget<Text>("level").setText(double(def["level"].toInt() - (state_ == BUILD_STATE_UPLEVEL)));
}
