/*
 * Keeps the look of one plot in step with the city's state: picture, level badge, time bar and the
 * signs above the roof. refresh() updates all of it from the row that getDef() picks and from the
 * work that workOn() reports for the plot. showWork() handles what changes with time and calls
 * showPicture() while a new building goes up, as its site has stages. The price for finishing at
 * once comes from the same times.
 */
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
#include "model/state/looks.h"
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

// Running work goes before the standing building, so during an upgrade this is the row of the
// level to come, and showLevel() has to take one off. With neither, an empty Value that lives as
// long as the program keeps the reference valid.
const Value& buildingObj::getDef() const {
  static const Value none;
  if (auto running = job()) return running->getDef();
  if (auto standing = record()) return standing->getDef();
  return none;
}

void buildingObj::refresh() {
  icon_.setVisible(bool(getDef()));  // there may be no such row
  updateSkin();
  if (getState() != BUILD_STATE_STRUCT) showBuildingAnimation(icon_, getDef(), pictureScale());
  showLevel();
  showWork();
  updateHelpBtn();
  updateTrainBtn();
  updateTaxBtn();
  updateWoundedAni();
  effects_.restartSleep();
}

// ---------------------------------------------------------------- time

void buildingObj::showWork() {
  const PlotWork work = workOn(plot_);
  // Building work and studies have the time bar; other work on the plot does not show it.
  const bool isBuilt = job() != nullptr, isTimed = isBuilt || work.state == BUILD_STATE_STUDY;
  levelupLayer_.setVisible(isTimed);
  if (isTimed) {
    timeBar_.setFraction(work.whole - work.left(), work.whole);
    timeText_.setText(me::formatTimeLeft(std::ceil(work.left())));
  }
  workBar_.hide();
  want(HelpRole::free, isBuilt && work.left() <= work.free);
  if (work.state == BUILD_STATE_STRUCT) showPicture();
}

double buildingObj::timeLeft() const { return workOn(plot_).left(); }
double buildingObj::getMaxTime() const { return workOn(plot_).whole; }
double buildingObj::getFreeTime() const { return workOn(plot_).free; }

// For building work only the time beyond the free part is paid: with 600 seconds left and 300
// free, the price is for 300. Other work is priced by all the time left, with studies at an index
// of their own.
int64_t buildingObj::getQuickGemPrice() const {
  const double left = timeLeft();
  if (job()) return gemsFor({.time = left - getFreeTime(), .index = PRICE_BUILD_TIME, .tech = 0}, true);
  return gemsFor({.time = left, .index = getState() == BUILD_STATE_STUDY ? PRICE_TECH_TIME : PRICE_JOB_TIME});
}

// ---------------------------------------------------------------- look

void buildingObj::showPicture() {
  std::string picture = getEraIcon(getDef());
  const int64_t skin = looksState().adornment.toInt();
  if (getState() == BUILD_STATE_STRUCT) {
    // Three stages by the share of time gone: with 1000 seconds in all and 600 left it is 0.4,
    // which gives stage 2. A whole of 0 counts as just begun, to avoid dividing by zero.
    const double whole = getMaxTime(), share = whole > 0 ? 1 - timeLeft() / whole : 0;
    picture = fmt::format("bBase{}_{}.png", plotSize(), share < 0.3 ? 1 : share < 0.7 ? 2 : 3);
  } else if (skin && type() == BUILDING_TYPE_CENTER) {
    picture =
        fmt::format("cityskin{}_1.png", cfgStore().row(CfgType::SKIN_STRENGTHEN, skin)["icon"].toText());
  }
  // showWork() may ask again and again; all the sizes below depend on the picture, so nothing is
  // left to do while it stays the same.
  if (picture == icon_.picture()) return;
  icon_.setPicture(picture);
  // What covers what goes by the height of its box; a square has its plot in the lower half.
  const double width = plotUnit.width * plotSize();
  node().setSize({width, width});
  const Size drawn = engine().pictures.get(picture)->size;
  // The picture is scaled to the plot's width plus a margin on both sides; `shown` is its height
  // less the part that hangs below the plot.
  const double shown = drawn.height * width * (1 + 2 * plot::beside) / drawn.width - width * plot::below;
  // The box is no higher than it is wide. What rises above it becomes overhang: with a width of
  // 300 and 340 shown, the top gets 40.
  const Size size{width, std::min(width, shown)};
  icon_.setSize(size);
  icon_.setOverhang({.left = width * plot::beside,
                     .top = shown - size.height,
                     .right = width * plot::beside,
                     .bottom = width * plot::below});
  // Above the roof, yet not too far from where the player looks.
  constexpr double roof = 0.82, lowest = 80, highest = 280;
  // A `shown` of 200 puts the signs at 164; one of 400 would give 328 and is held at 280.
  widget("over").setPosition({size.width / 2, std::clamp(shown * roof, lowest, highest)});
}

void buildingObj::updateSkin() {
  showPicture();
  auto& totem = widget<Image>("totem");
  // Types other than the centre get id 0, which hides the totem.
  const int64_t id = type() == BUILDING_TYPE_CENTER ? looksState().totem.toInt() : 0;
  totem.setVisible(id > 0);
  if (id > 0)
    totem.setPicture(
        fmt::format("skin{}.png", cfgStore().row(CfgType::SKIN_STRENGTHEN, id)["icon"].toText()));
}

void buildingObj::showLevel() {
  const Value& def = getDef();
  const std::string place = ofThisAge(def["levelshow"]);
  Node& badge = widget("Image_Level_bg");
  // A building site has no level yet, and a row without a place for this age has nowhere to put
  // the badge.
  badge.setVisible(getState() != BUILD_STATE_STRUCT && !place.empty());
  badge.setPosition(pointOf(place) * pictureScale());
  // An upgrade has the row of the level to come.
  widget<Text>("level").setText(double(def["level"].toInt() - (getState() == BUILD_STATE_UPLEVEL)));
}
