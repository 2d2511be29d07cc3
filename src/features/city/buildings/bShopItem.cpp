/*
 * Shows one offer of the build shop and leads on to its construction. setData keeps the rows and
 * connects the buttons. refresh and build() both go by lacking(), built() and allowed(), so the
 * look of the offer and the effect of a tap follow the same rules. build() only finds a plot and
 * opens the construction window.
 */
#include "city/buildings/bShopItem.h"

#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/cityView.h"
#include "city/screens.h"
#include "common/Client.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/userSettings.h"
#include "engine/ui/Button.h"
#include "model/economy.h"
#include "model/formatText.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/text.h"
#include "rules/icons.h"

/// What has to stand first; nothing if it does.
static Value lacking(const Value& row) {
  // openLevel is the id of another BUILDING row, whose type and level are what is required.
  const Value& needed = cfgStore().row(CfgType::BUILDING, row["openLevel"]);
  return hasBuildingLevel(needed["type"].toText(), needed["level"].toInt()) ? Value() : needed;
}

int64_t bShopItem::allowed() const {
  const auto centre = buildingState().centerBuild;
  // The centre's extValue holds the limit by type. Without a centre, or without an entry for the
  // type, one is allowed.
  return centre ? centre->getDef()["extValue"][row_["type"].text()].toInt(1) : 1;
}

int64_t bShopItem::built() const {
  const std::string type = row_["type"].toText();
  // Those under construction count as well: two standing and one begun fill a limit of three.
  return buildingState().buildingTypeNum[type].toInt() + countBuildingDateLine(type, BUILD_STATE_STRUCT);
}

void bShopItem::setData(const Value& goods) {
  goods_ = goods;
  row_ = goods["def"];
  setText("name", row_["name"].toText());
  setText("peasant", fmt::format("x{}", row_["farmer"].toInt()));
  onClick("needBtn", [this] { build(); });
  onClick("descBtn", [this] { openBuildingInfo(row_); });
  shows([this] { refresh(); });
}

void bShopItem::refresh() {
  const Value needed = lacking(row_);
  const bool isLocked = bool(needed), isFull = built() >= allowed();
  // Rounded down after the factor: 101 seconds at 0.8 are shown as 80.
  setText("time", me::formatTimeLeft(std::floor(row_["time"].toNumber() * getPropertyFactor("BuildTime"))));
  // The first number never exceeds the limit: four built where three are allowed reads 3/3.
  setText("num", fmt::format("{}/{}", std::min(built(), allowed()), allowed()));
  widget<Image>("icon").setPicture(getEraIcon(row_));
  widget("bHall").setGrey(isLocked);
  widget("canBuild").setVisible(!isLocked);
  widget("openBuild").setVisible(isLocked);
  if (isLocked)
    setText("openBuild",
            formatText("needsBuildingOfLevel"_text, needed["name"].toText(), needed["level"].toInt()));
  // The mark needs both: none built yet, and a stored flag of 1. build() sets the flag to 2, which
  // ends it.
  widget("Image_new")
      .setVisible(built() == 0 && client().settings.getNewBuildingFlag(row_["id"].toInt()) == 1);
  widget<Button>("needBtn").setBright(!isLocked && !isFull);  // it says why not
}

void bShopItem::build() {
  const auto refuse = [](TextId reason) { showTip(reason); };
  // The first reason that applies is the one told, so the order of these tests matters to the
  // player.
  if (lacking(row_)) return refuse("otherBuildingHasToGrow"_text);
  if (built() >= allowed()) return refuse("asManyAsTownCentreAllows"_text);
  // Plot 0 stands for none, and it is also the result while there is no city.
  const int64_t plot = mainCity() ? mainCity()->part<CityBuildings>().findFreeGwork(row_) : 0;
  if (!plot) return refuse("noFreePlot"_text);
  constexpr int64_t seen = 2;
  client().settings.setNewBuildingFlag(row_["id"].toInt(), seen);
  widget("Image_new").setVisible(false);
  openConstruction(plot, goods_);
}
