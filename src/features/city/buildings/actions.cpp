// What the options of a building do, and the windows that show its work.
#include "city/buildings/buildingObj.h"
#include "city/buildings/optionMenu.h"
#include "city/city.h"
#include "city/screens.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "hero/hero.h"
#include "items/items.h"
#include "kingdom/kingdom.h"
#include "lord/lord.h"
#include "mail/mail.h"
#include "model/Journey.h"
#include "model/formatText.h"
#include "model/records/items.h"
#include "model/records/tasks.h"
#include "model/state/items.h"
#include "model/state/runes.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rune/rune.h"
#include "ship/ship.h"
#include "troops/troops.h"
#include "world/world.h"

namespace {

// ---- why not: the id of a text, or nothing

TextId whyNoWork(const buildingObj& building) {
  // Only an upgrade or a conversion stands in the way here; a building in another state passes,
  // even with a job running.
  if (building.getState() == BUILD_STATE_UPLEVEL) return "buildingIsBeingUpgraded"_text;
  if (building.getState() == BUILD_STATE_CHANGE) return "buildingIsBeingConverted"_text;
  return "";
}
TextId whyNoUpgrade(const buildingObj& building) {
  const bool busy = building.getState() != BUILD_STATE_NORMAL;
  const TextId why = whyNoWork(building);
  // States other than normal all refuse. The two that whyNoWork knows keep their own text, and the
  // rest get the general one.
  return busy && !why ? "buildingIsBusy"_text : why;
}
TextId whyNoTraps(const buildingObj& building) {
  constexpr int64_t least = 6;
  // Only the gate is tested: at level 5 it is refused, at level 6 it passes. Other buildings pass
  // at once.
  const bool isLow = building.type() == BUILDING_TYPE_DOOR && building.getDef()["level"].toInt() < least;
  return isLow ? "gateNeedsLevelSix"_text : "";
}
TextId whyNoCaravan(const buildingObj&) {
  const auto caravan = itemState().packageData;
  // A caravan under way passes too, because claimCaravan then tells when it will arrive.
  const bool isDue =
      caravan && (caravan->status == packageData::underWay || caravan->status == packageData::arrived);
  return isDue ? "" : "caravanHasNotArrivedYet"_text;
}
TextId whyNoRunes(const buildingObj&) {
  return taskState().newBtnIDs.contains(BTN_ID_RELIC) ? "" : "runesOpenLater"_text;
}
TextId whyNoHeroes(const buildingObj&) { return journey().isAway() ? "heroesWaitInOwnKingdom"_text : ""; }
TextId whyNoShip(const buildingObj&) { return runeState().warshipData.empty() ? "noWarshipYet"_text : ""; }
TextId whyNoExpedition(const buildingObj&) {
  constexpr int64_t least = 12;
  // The town centre's level counts, not that of the building tapped: 11 is refused, 12 passes.
  return getCenterLevel() < least ? "crossServerEventsOpenAtTownCentre"_text : "";
}

// ---- what several options do, or what takes more than a line

void finishForGems(buildingObj& building) {
  // The menu closes in the callback and not before, which is why BTN_FASTER leaves closesMenu
  // false. The plot is copied, so the callback need not ask the building for it.
  spendGems(building.getQuickGemPrice(), building.own([plot = building.getToftId()] {
    closeBuildingMenu();
    sendCommand(build::CITY_QUICK_GEM(plot));
  }));
}

void claimCaravan(buildingObj&) {
  // Used without a null test: handleOpt calls this only after whyNoCaravan has found a caravan.
  const auto caravan = itemState().packageData;
  // One still under way gets a tip and the menu stays open. The remaining time is divided by 1000
  // before it is formatted, so 90000 becomes 90.
  if (caravan->status != packageData::arrived)
    return showTip(
        formatText("caravanArrivesIn"_text, me::formatTimeLeft(double(caravan->times.left()) / 1000)));
  closeBuildingMenu();
  sendCommand(build::GET_PACKAGE(caravan->id));
}

// ---- all options

struct Option {
  std::string_view id;
  // A plain function pointer, so the lambdas in the table can capture nothing; what they need they
  // take from the building or the global state.
  void (*run)(buildingObj&);
  TextId (*whyNot)(const buildingObj&) = nullptr;  // is told, and the menu stays
  // False where the menu is meant to stay, or where `run` closes it itself once it is sure to go
  // on.
  bool closesMenu = true;
};

// Searched by id from the top, so the first match wins. An entry that gives closesMenu has to give
// whyNot as well, if only as nullptr, because the fields are filled by position.
constexpr Option options[] = {
    {BTN_INFO, openBuildingInfo},
    {BTN_UPGRADE, [](buildingObj& b) { b.openLevelUp(); }, whyNoUpgrade},
    {BTN_DEFENSE, [](buildingObj&) { showTip("defenceIsAtItsPosts"_text); }, nullptr, false},
    {BTN_FASTER, finishForGems, nullptr, false},
    {BTN_FASTER_ITEM, [](buildingObj& b) { openSpeedUp(b.getToftId()); }},
    {BTN_INBUILDING, [](buildingObj& b) { openWorkers(b.getToftId()); }},
    {BTN_CHANGE, [](buildingObj& b) { openWonderChange(b.getToftId()); }},

    {BTN_TRAIN, [](buildingObj& b) { openTraining(b.getToftId()); }, whyNoWork},
    {BTN_TRAIN2, [](buildingObj& b) { openTraining(b.getToftId()); }, whyNoWork},
    {BTN_BUILD2, [](buildingObj& b) { openTraining(b.getToftId()); }, whyNoTraps},
    {BTN_STUDY,
     [](buildingObj& b) { b.type() == BUILDING_TYPE_TOWER ? openFlags() : openResearch(b.getToftId()); }},
    {BTN_TREAT, [](buildingObj&) { openHospital(); }},
    {BTN_FUHUO, [](buildingObj&) { openRevival(); }},
    {BTN_SOLDIERSINFO, [](buildingObj&) { openArmy(); }, nullptr, false},
    {BTN_SOLDIERSGUARD, [](buildingObj&) { openGuards(); }},
    {BTN_HORNOR, [](buildingObj&) { openHonourTechs(); }},

    {BTN_TAX, [](buildingObj&) { openTaxes(); }},
    {BTN_GUARD,
     [](buildingObj&) {
       // The request goes out before the window opens, so that fresh protection data is already on
       // its way.
       sendCommand(build::ROLE_PROTECTED_INFO());
       openProtection();
     }},
    {BTN_SKIN, [](buildingObj&) { openCitySkins(); }, nullptr, false},
    {BTN_HORSE, claimCaravan, whyNoCaravan, false},
    {BTN_ALLIANCESHOP, [](buildingObj&) { openAllianceShop(); }},
    {BTN_LOG, [](buildingObj&) { openEvents(); }},
    {BTN_WAR, [](buildingObj&) { openFlags(); }},
    {BTN_EXPEDITION, [](buildingObj&) { openCrossBattle(); }, whyNoExpedition},

    {BTN_BOAT, [](buildingObj&) { openWarships(runeState().curSelectShipType); }},
    {BTN_BOATPVP, [](buildingObj&) { openWarshipBattle(); }, whyNoShip},
    {BTN_SAILING, [](buildingObj&) { openSailing(); }, whyNoShip},
    {BTN_ALTAR, [](buildingObj&) { openRuneAltar(); }, whyNoRunes},
    {BTN_TRAIT, [](buildingObj&) { openRuneSearch(); }, whyNoRunes},
    {BTN_HERO, [](buildingObj&) { openFortIdentify(); }, whyNoHeroes},
    {BTN_CHALLENGE, [](buildingObj&) { openHeroLevels(); }},
};

}  // namespace

void buildingObj::handleOpt(std::string_view id) {
  const Option* option = std::ranges::find(options, id, &Option::id);
  // An id that is not in the table is ignored without a word.
  if (option == std::end(options)) return;
  // The reason is asked for before anything else happens. If there is one, the menu is still open
  // and the player can pick another option.
  if (const TextId reason = option->whyNot ? option->whyNot(*this) : "") return showTip(reason);
  // Closed before `run`, so that the menu is out of the way when the option opens its window.
  if (option->closesMenu) closeBuildingMenu();
  option->run(*this);
}

// ---------------------------------------------------------------- windows

void buildingObj::openLevelUp() {
  const auto standing = record();
  // Without a record there is no level to go on from.
  if (!standing) return;
  // An empty next row means that the last level is reached. It is told here, as openBuildLevelUp
  // would just open nothing.
  if (standing->getNextLevelDef().isNothing()) return showTip("buildingHasHighestLevel"_text);
  openBuildLevelUp(plot_);
}
