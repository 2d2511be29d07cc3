// The ways that tasks, hints and buttons lead to a place in the city.
#include "city/CityBuildings.h"
#include "city/ResourceSpots.h"
#include "city/buildings/buildingObj.h"
#include "city/buildings/optionMenu.h"
#include "city/city.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "city/resMoudle.h"
#include "common/notices/feedback.h"
#include "model/text.h"
#include "troops/troops.h"

namespace {

int64_t levelOf(const buildingObj& building) { return building.getDef()["level"].toInt(); }
bool isIdle(const buildingObj& building) { return building.getState() == BUILD_STATE_NORMAL; }
bool canGrow(const buildingObj& building) {
  return building.record() && building.record()->getNextLevelDef();
}

/// The building of the highest level that fits; null if none does.
template <class Fits>
buildingObj* highest(Fits fits) {
  // The comparison below is strict, so of buildings with equal levels the first one visited wins.
  // Without a main city this stays null, which the callers treat like a missing building.
  buildingObj* best = nullptr;
  if (mainCity())
    mainCity()->part<CityBuildings>().each([&](buildingObj& building) {
      if (fits(building) && (!best || levelOf(building) > levelOf(*best))) best = &building;
    });
  return best;
}

buildingObj* highestOf(std::string_view type) {
  return highest([type](const buildingObj& building) { return building.type() == type; });
}

// Uses mainCity() unchecked. The callers are covered because they get their node from a search
// that finds nothing without a city.
void focus(Node& node, Owned<void()> then = {}) { mainCity()->maplayer().focusNode(node, std::move(then)); }

void focusThenMenu(buildingObj& building) {
  focus(building.node(), building.own([&building] { building.showOptMenu(); }));
}

void openUpgradeOf(buildingObj* building, std::string_view type) {
  if (!building) return openBuildShop(type);
  // A busy building, or one with no next level, gets its option menu instead of the level-up
  // window.
  if (!isIdle(*building) || !canGrow(*building)) return focusThenMenu(*building);
  focus(building->node(), building->own([building] { building->openLevelUp(); }));
}

Node* nodeOf(buildingObj* building) { return building ? &building->node() : nullptr; }

}  // namespace

Node* findBuildingModule(std::string_view type, int64_t state) {
  return nodeOf(highest([=](const buildingObj& building) {
    return building.type() == type && (state == 0 || building.getState() == state);
  }));
}

void scrollCityTo(Node& node, Owned<void()> then) {
  if (mainCity()) mainCity()->maplayer().moveToNode(node, std::move(then));
}

void openBuildingUpgrade(std::string_view type) { openUpgradeOf(highestOf(type), type); }

void openAnyUpgrade() {
  buildingObj* lowest = nullptr;
  if (mainCity())
    mainCity()->part<CityBuildings>().each([&](buildingObj& one) {
      if (isIdle(one) && canGrow(one) && (!lowest || levelOf(one) < levelOf(*lowest))) lowest = &one;
    });
  // Passes on the building itself, since a search by type would lead to the highest one: of two
  // idle farms at levels 3 and 7, this opens the one at 3.
  lowest ? openUpgradeOf(lowest, lowest->type()) : showTip("noBuildingCanGrowNow"_text);
}

Node* focusBuildingOfType(std::string_view type, Owned<void()> then) {
  buildingObj* building = highestOf(type);
  // The callback is used only if the building is idle. Otherwise the menu or the shop opens and
  // the callback is dropped.
  if (building && isIdle(*building))
    focus(building->node(), std::move(then));
  else
    openUpgradeOf(building, type);
  return nodeOf(building);
}

Node* focusBuildingOfTypes(const std::vector<std::string_view>& types, Owned<void()> then) {
  const auto fits = [&](const buildingObj& building) {
    return std::ranges::count(types, building.type()) > 0;
  };
  // A building in training counts as free here, but one with other work is passed over even for a
  // lower one: level 9 being upgraded and level 5 idle gives level 5.
  buildingObj* building = highest([&](const buildingObj& one) {
    return fits(one) && (isIdle(one) || one.getState() == BUILD_STATE_TRAIN);
  });
  if (building) {
    focus(building->node(), std::move(then));
  } else if ((building = highest(fits))) {
    focusThenMenu(*building);
  } else {
    showTip("noSuchBuildingYet"_text);
    // The first type decides what the shop shows, so the list must not be empty.
    openBuildShop(types.front());
  }
  return nodeOf(building);
}

void focusBuildingForLevel(std::string_view type, int64_t level) {
  // For level 10, with idle buildings at 6, 9 and 12, the one at 9 is taken. Only if there is none
  // does the second search accept one with a job, and there level 10 itself counts too.
  buildingObj* building = highest(
      [=](const buildingObj& one) { return one.type() == type && isIdle(one) && levelOf(one) < level; });
  if (!building)
    building = highest(
        [=](const buildingObj& one) { return one.type() == type && one.job() && levelOf(one) <= level; });
  openUpgradeOf(building, type);
}

Node* openBuildingMenuOfType(std::string_view type, std::string_view option) {
  buildingObj* building = highestOf(type);
  // The option is copied into a string because the callback can run after this call, when the text
  // behind the view may be gone.
  if (building)
    focus(building->node(),
          building->own([building, option = std::string(option)] { building->showOptMenu(option); }));
  else if (mainCity())
    openBuildShop(type);
  return nodeOf(building);
}

void openUpgradeForBuildingRow(int64_t rowId) {
  // The row supplies only the type; its level plays no part.
  openBuildingUpgrade(cfgStore().row(CfgType::BUILDING, rowId)["type"].text());
}

void focusStudyBuilding() {
  buildingObj* school =
      highest([](const buildingObj& building) { return hasOption(building.getDef(), BTN_STUDY); });
  if (!school) return openBuildShop(BUILDING_TYPE_COLLEGE);
  // The callback keeps the plot number, so it does not depend on the building object. If the
  // building is busy, its menu opens instead of the research.
  focusBuildingOfType(school->type(), ownerless([plot = school->getToftId()] { openResearch(plot); }));
}

// ---------------------------------------------------------------- what can be collected

void focusResourcePoint() {
  if (!mainCity()) return;
  resMoudle* ripe = nullptr;
  for (const auto& [place, spot] : mainCity()->part<ResourceSpots>().resMoudles()) {
    // A spot with a visible option button wins at once, even over a ripe one seen earlier; the
    // first ripe one is only the fallback.
    if (spot->optBtn.visible()) return focus(spot->node());
    if (!ripe && spot->gainBtn.visible()) ripe = spot;
  }
  ripe ? focus(ripe->node()) : showTip("nothingToCollectNow"_text);
}

void focusHarvestBuilding(std::string_view type) {
  if (!mainCity()) return;
  const auto fits = [type](const buildingObj& one) {
    return type.empty() ? one.isResBuilding() : one.type() == type;
  };
  // Buildings with something to collect come first, then, if no type is named, such spots, and
  // then the highest building that fits. The shop opens only for a named type.
  buildingObj* building =
      highest([&](buildingObj& one) { return fits(one) && one.widget("gainBtn").visible(); });
  if (building) return focus(building->node());
  if (type.empty())
    for (const auto& [place, spot] : mainCity()->part<ResourceSpots>().resMoudles())
      if (spot->gainBtn.visible()) return focus(spot->node());
  if ((building = highest(fits))) return focus(building->node());
  if (!type.empty()) openBuildShop(type);
}
