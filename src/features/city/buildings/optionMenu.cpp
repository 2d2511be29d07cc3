/*
 * Works out what the player can do with a building or resource spot and opens the menu with it. An
 * idle building offers what the `button` column of its row lists; a busy one gets a set made up
 * from its type and state. Each candidate must pass `makesSense` and is taken once, in the order
 * of adding, which is also the order on the arc. Choices go back to the building's `handleOpt` or
 * to the callback given for the spot.
 */
#include "city/buildings/optionMenu.h"

#include <fmt/format.h>

#include "city/buildings/buildingObj.h"
#include "city/buildings/buildingOptMenuLayer.h"
#include "city/resMoudle.h"
#include "model/Ask.h"
#include "model/Host.h"
#include "model/Journey.h"
#include "model/itemQueries.h"
#include "model/records/tasks.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

using Options = std::vector<std::string_view>;

/// What a building still does while it is upgraded.
Options whileUpgraded(std::string_view type) {
  if (type == BUILDING_TYPE_CENTER) return {BTN_TAX, BTN_FASTER, BTN_FASTER_ITEM, BTN_GUARD, BTN_SKIN};
  if (type == BUILDING_TYPE_MARKET) return {BTN_HORSE, BTN_ALLIANCESHOP};
  if (type == BUILDING_TYPE_TOWER) return {BTN_WAR};
  if (type == BUILDING_TYPE_ALTAR) return {BTN_ALTAR, BTN_TRAIT};
  if (type == BUILDING_TYPE_BOAT) return {BTN_SAILING};
  if (type == BUILDING_TYPE_ABBEY) return {BTN_FUHUO};
  return {};
}

/// While it trains, heals or does research.
Options whileWorking(std::string_view type, int64_t state) {
  const bool trains = state == BUILD_STATE_TRAIN;
  // The centre in training offers neither of the ways to speed up.
  if (type == BUILDING_TYPE_CENTER && trains) return {BTN_FARMER};
  Options options{BTN_FASTER, BTN_FASTER_ITEM};
  if (type == BUILDING_TYPE_CENTER) return options;
  if (type == BUILDING_TYPE_TOWER) options.insert(options.end(), {BTN_LOG, BTN_WAR});
  // The option that leads to the work comes from the table of states, except that siege engines
  // have "train2" in place of "train".
  options.push_back(trains && type == BUILDING_TYPE_SIEGE ? BTN_TRAIN2 : buildState(state).btn);
  if (type == BUILDING_TYPE_ABBEY) options.push_back(BTN_FUHUO);
  return options;
}

bool hasWorkers(const Value& row, int64_t state) {
  static constexpr std::string_view withBuilders[] = {
      BUILDING_TYPE_CENTER, BUILDING_TYPE_TOWER, BUILDING_TYPE_HOUSE, BUILDING_TYPE_ABBEY,
      BUILDING_TYPE_MARKET, BUILDING_TYPE_BOAT,  BUILDING_TYPE_ALTAR};
  const std::string_view type = row["type"].text();
  // Kinds with `infarmer` of at least 1 have workers in every state. Centre and house are left out
  // here and show them only during construction or an upgrade, like the others in the list above.
  if (type != BUILDING_TYPE_CENTER && type != BUILDING_TYPE_HOUSE && row["infarmer"].toInt() >= 1)
    return true;
  return (state == BUILD_STATE_STRUCT || state == BUILD_STATE_UPLEVEL) &&
         std::ranges::count(withBuilders, type);
}

/// In the order in which they stand.
Options optionsOf(const buildingObj& building) {
  const Value& row = building.getDef();
  const std::string_view type = row["type"].text();
  const int64_t state = building.getState();
  const Options listed = me::splitStr(row["button"].text(), ',');

  // Drops what would lead nowhere now; options not named here pass. Both ways to speed up go while
  // the job can be finished for free, and the one with items also needs a fitting item.
  const auto makesSense = [&](std::string_view option) {
    if (option == BTN_TAX) return taskState().newBtnIDs.contains(BTN_ID_TAX);
    if (option == BTN_UPGRADE) return row["nextlvid"].toInt() > 0;
    if (option == BTN_SKIN) return std::ranges::count(listed, BTN_SKIN) > 0;
    if (option == BTN_FASTER) return !building.freeBtnState();
    if (option == BTN_FASTER_ITEM) return !building.freeBtnState() && !getSpeedUpItems(state).empty();
    return true;
  };
  Options options;
  const auto add = [&](const Options& more) {
    for (std::string_view option : more)
      if (makesSense(option) && !std::ranges::count(options, option)) options.push_back(option);
  };

  // The comparisons rely on the order of the state keys: up to BUILD_STATE_CHANGE the building
  // itself is worked on, above it the building does the work. A tower being upgraded gets info,
  // war, faster, faster_item and inbuilding, if nothing is dropped.
  if (state == BUILD_STATE_NORMAL) {
    add(listed);
  } else {
    add({BTN_INFO});
    if (state > BUILD_STATE_CHANGE) add(whileWorking(type, state));
    if (state == BUILD_STATE_UPLEVEL) add(whileUpgraded(type));
    // The centre is left out because its upgrade options already place these two after the tax.
    if (state <= BUILD_STATE_CHANGE && type != BUILDING_TYPE_CENTER) add({BTN_FASTER, BTN_FASTER_ITEM});
  }
  if (hasWorkers(row, state)) add({BTN_INBUILDING});
  return options;
}

}  // namespace

void openBuildingMenu(buildingObj& building, std::string_view guideButton) {
  // While level 8 is being built, the title therefore says 7.
  const Value& row = building.getDef();
  // An upgrade has the row of the level to come.
  const int64_t level = row["level"].toInt() - (building.getState() == BUILD_STATE_UPLEVEL);
  const bool opened = buildingOptMenuLayer::open(
      {.target = building.node(),
       .icon = building.icon(),
       .title = fmt::format("{} {}{}", row["name"].toText(), getLvPrefix(), level),
       .options = optionsOf(building),
       .choose = building.own([&building](std::string_view option) { building.handleOpt(option); }),
       .busy = building.getState() != BUILD_STATE_NORMAL,
       .gems = building.getQuickGemPrice(),
       .guideButton = guideButton});
  // The menu was already open here, so the server need not be asked again.
  if (!opened) return;
  if (building.isResBuilding()) sendCommand(build::CITY_RESOURCE_INFO(building.getToftId()));
}

void openSpotMenu(resMoudle& spot, Owned<void(std::string_view)> onChoice) {
  const Value& row = spot.data().getDef();
  Options options{BTN_INFO};
  // A spot that is not idle offers only its info.
  if (spot.getSpotState() == RES_STATE_IDEL)
    options.push_back(row["type"].toInt() == 1 ? BTN_GAHTER : BTN_MINING);
  buildingOptMenuLayer::open({.target = spot.node(),
                              .icon = spot.icon,
                              .title = row["name"].toText(),
                              .options = std::move(options),
                              .choose = std::move(onChoice)});
}

bool hasOption(const Value& row, std::string_view option) {
  // Whole entries are compared, so "train2" does not count as "train".
  return std::ranges::count(me::splitStr(row["button"].text(), ','), option) > 0;
}

// The open menu answers this, whether it stands around a building or a spot.
void closeBuildingMenu() { host().ask(Ask::hideMenu); }
