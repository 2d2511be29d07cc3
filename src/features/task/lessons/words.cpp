/*
 * Turns the names and building types that lessons are written with into checks of the live screen
 * and city. A Target's `find` looks afresh on every call and gives null while there is nothing to
 * point at; its flags tell the guide whether to close windows first or to scroll the city. Goals
 * are likewise asked again and again. Building types are captured as views, so their text must
 * outlive the lessons.
 */
#include "task/lessons/words.h"

#include <algorithm>

#include "city/city.h"
#include "common/Hand.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"

namespace guideHelper {

bool Event::isMet() const {
  // The other kinds are never met here: taps come through tapped(), messages and news through
  // hear().
  return (kind == shown && Hand().shows(name)) || (kind == gone && !Hand().shows(name));
}

Event opened(int64_t function) {
  return heard(MsgType::OPEN_FUNTION,
               [function](const Value& c) { return user().isGuide != 1 && c["id"].toInt() == function; });
}

Event built(std::string_view type) {
  return heard(MsgType::CITY_BUILDING_STRUCT_FINISH, [type](const Value& c) {
    return cfgStore().row(CfgType::BUILDING, c["defId"])["type"].text() == type;
  });
}

/// The map and the campaign are places, not windows that one opens on the way.
static bool leadsIntoWindow(std::string_view path) {
  // "buildLevelUpLayer/optBtn_lvup" leads into a window, "buildBtn" and "pWorldMap/cursor" don't.
  // Before steps of the latter kind prepare() closes all windows, unless GameStage is open.
  return path.find('/') != path.npos && !path.starts_with("pWorldMap/") && !path.starts_with("GameStage/");
}

Target::Target(const char* path)
    : find([path = std::string(path)] { return Hand().shows(path) ? Hand().find(path) : nullptr; }),
      isInWindow(leadsIntoWindow(path)) {}

Target either(std::vector<Target> all) {
  const auto find = [all] {
    Node* found = nullptr;
    for (size_t i = 0; !found && i < all.size(); i++) found = all[i].find();
    return found;
  };
  // The first target speaks for all, so don't mix kinds; the list must not be empty.
  return {find, all.front().isInWindow, false};
}

Target building(std::string_view type) {
  return {[type] {
            Node* found = findBuildingModule(type);
            return found ? found->find("icon") : nullptr;
          },
          false, true};
}

Target freeHelp(std::string_view type) {
  return {[type]() -> Node* {
            // New buildings come before upgrades; a site without a visible button is passed over.
            for (const int64_t state : {BUILD_STATE_STRUCT, BUILD_STATE_UPLEVEL})
              if (Node* site = findBuildingModule(type, state))
                if (Node* button = site->find("Button_help"); button && button->visible()) return button;
            return nullptr;
          },
          false, true};
}

Target offer(std::string_view type) {
  return {[type] { return findInBuildShop(type); }, true, false};
}

Callback<bool()> has(std::string_view type, int64_t count) {
  return [=] {
    // Two standing and one under construction reach 3.
    return buildingState().buildingTypeNum[type].toInt() + countBuildingDateLine(type, BUILD_STATE_STRUCT) >=
           count;
  };
}

Callback<bool()> hasLevel(std::string_view type, int64_t level) {
  return [=] {
    const auto isIt = [=](const auto& one) {
      const Value& def = one.second->getDef();
      return def["type"].text() == type && def["level"].toInt() >= level;
    };
    return std::ranges::any_of(buildingState().building, isIt) ||
           std::ranges::any_of(buildingState().buildingDateLine, isIt);
  };
}

}  // namespace guideHelper
