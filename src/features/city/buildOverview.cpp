/*
 * Slides a list of the buildings' work in and out, and leads from a row to its building.
 * toggleOpen flips isOpen_, and the refreshes, the timer and the touch handlers go by that flag.
 * Rows are filled only while the panel is open; while it is closed, a check every three seconds
 * sets the red point. A tap on a row closes the panel, moves the map and lets goOn choose what to
 * open.
 */
#include "city/buildOverview.h"

#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/buildings/optionMenu.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "common/blocks/countdown.h"
#include "engine/core/Action.h"
#include "hero/hero.h"
#include "model/state/buildings.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "rune/rune.h"
#include "ship/ship.h"
#include "troops/troops.h"

void buildOverview::init() {
  onClick("outerBtn", [this] { toggleOpen(); });
  widget("bg").onTouchOutside(own([this] {
    if (isOpen_) toggleOpen();
  }));
  shows([this] { refresh(); });
  every(3, [this](double, bool) {
    if (!isOpen_) widget("redpoint1").setVisible(std::ranges::any_of(overviewRows(), &OverviewRow::isWork));
  });
}

void buildOverview::onHide() {
  if (isOpen_) toggleOpen();
}

void buildOverview::toggleOpen() {
  isOpen_ = !isOpen_;
  Node& list = widget("bg");
  if (isOpen_) {
    closeBuildingMenu();
    // The rows are filled before the list is shown, so that it does not slide in with old content.
    rows_.setRecords(overviewRows(), 0);
    list.setVisible(true);
  }
  constexpr int sliding = 1;
  // Open, the panel stands at x 0; closed, it is moved left by its own width, so one 300 wide goes
  // to -300.
  const Vec2 place{isOpen_ ? 0 : -panel_.size().width, panel_.position().y};
  // The touch that closes it must not find the button that opens it.
  panel_.run(Action::sequence({Action::moveTo(0.2, place), Action::call(own([this, &list] {
                                 // This runs after the slide and reads isOpen_ only then. On
                                 // closing, the list therefore stays visible until the panel is
                                 // out.
                                 list.setVisible(isOpen_);
                                 widget("outerBtn").setVisible(!isOpen_);
                                 widget("innerBtn").setVisible(isOpen_);
                               }))}),
             sliding);
}

void buildOverview::refresh() {
  if (isOpen_) rows_.setRecords(overviewRows());
}

void buildOverview::fill(Row& cell, const OverviewRow& row) {
  // Headers use a cell of their own kind, of which only the name and the icon are filled.
  if (row.kind == OverviewRow::header) {
    cell.setText("nameTxt", row.name);
    cell.widget<Image>("icon").setPicture(row.icon);
    return;
  }
  // A plot may be without a building, and the name stays blank then.
  const auto building = buildingState().building[row.plot];
  cell.setText("nameTxt", building ? building->getDef()["name"].toText() : "");
  cell.setText("statusTxt", row.status.empty() ? "" : row.status);
  cell.widget("bg").setVisible(row.place % 2 == 1);
  // A row shows either a status or the button, never both.
  cell.widget("optBtn").setVisible(row.status.empty());
  cell.widget("redpoint").setVisible(row.isWork);
  auto& time = cell.widget<Text>("timeTxt");
  time.setText(row.count);
  // The text set above stands unless the row has time left. At the end of the countdown all rows
  // are read anew.
  if (row.until.left() > 0) countDown(time, row.until, {.onEnd = own([this] { refresh(); })});
}

// ---------------------------------------------------------------- to the building

namespace {

void showWork(buildingObj& building, std::string_view option) {
  // A building with a job shows its menu, where the job can be dealt with; an idle one goes
  // straight to the option.
  building.job() ? building.showOptMenu() : building.handleOpt(option);
}

void goOn(OverviewRow::Kind kind, buildingObj& building) {
  switch (kind) {
    case OverviewRow::training:
      return showWork(building, BTN_TRAIN);
    case OverviewRow::research:
      // The tower has its research under another option. Other buildings are asked whether they
      // offer study at all, as handleOpt may have nothing to open for them.
      if (building.type() == BUILDING_TYPE_TOWER) return showWork(building, BTN_WAR);
      return hasOption(building.getDef(), BTN_STUDY) ? showWork(building, BTN_STUDY) : building.showOptMenu();
    case OverviewRow::treatment:
      return showWork(building, BTN_TREAT);
    case OverviewRow::tax:
      return building.handleOpt(BTN_TAX);
    case OverviewRow::runeSearch:
      return openRuneSearch();
    case OverviewRow::heroLevels:
      return openHeroLevels();
    case OverviewRow::guardPatrol:
      return openGuardPatrol();
    case OverviewRow::header:
    // Sailing never gets here from jumpTo, which deals with it first.
    case OverviewRow::sailing:
      return;
  }
}

}  // namespace

void buildOverview::jumpTo(const OverviewRow& row) {
  if (!isOpen_) return;  // it slides away
  toggleOpen();
  buildingObj* building = city().part<CityBuildings>().at(row.plot);
  if (row.kind == OverviewRow::sailing) {
    // Warships may lie there before there is a harbour.
    if (!building) return openSailing();
    city().maplayer().focusNode(building->node(), openSailing);
  } else if (building) {
    // The kind is copied because `row` is only a reference and the callback runs later, when the
    // map has moved. For a plot without a building, closing the panel is all that happens.
    city().maplayer().focusNode(building->node(),
                                building->own([building, kind = row.kind] { goOn(kind, *building); }));
  }
}
