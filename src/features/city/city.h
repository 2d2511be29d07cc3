// The player's city.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/core/lifetime.h"
#include "protocol/Value.h"

class Node;

/// Builds the city and makes it the running scene.
void openCity();
/// Shows the city again that waits behind the world map, or a campaign; false if there is none.
bool showCity(bool clouds = true);
void hideCity();
/// Behind clouds to the world map, or to that of the cross server while the player is there.
void leaveCity();

// ---- the ways to a place in the city. Each brings it into view first; of several buildings of a type the
// highest counts. They return the building's node, or null if there is none.

/// If `state` is given, only one in it, a BuildingStateKey. This one does not move the view.
Node* findBuildingModule(std::string_view type, int64_t state = 0);
void scrollCityTo(Node& node, Owned<void()> then = {});
/// To its next level, or to its options while it is busy; if there is none yet, to where it is built.
void openBuildingUpgrade(std::string_view type);
/// Of the one that grows soonest among those that have nothing to do.
void openAnyUpgrade();
void openUpgradeForBuildingRow(int64_t rowId);
/// The same for one that is still below the level.
void focusBuildingForLevel(std::string_view type, int64_t level);
/// `then` is called if it has nothing to do; else its options open, or the shop if there is none yet.
Node* focusBuildingOfType(std::string_view type, Owned<void()> then = {});
Node* focusBuildingOfTypes(const std::vector<std::string_view>& types, Owned<void()> then = {});
/// Its options, with a hint at one of them; if there is none yet, to where it is built.
Node* openBuildingMenuOfType(std::string_view type, std::string_view option = "");
/// To research.
void focusStudyBuilding();
/// To an orchard or a mine where nobody works, else to one with something to fetch.
void focusResourcePoint();
/// To something that can be collected. `type`: of its building, if not any will do.
void focusHarvestBuilding(std::string_view type = "");

// ---- windows

/// On the page that sells a type of building, with a hint at its card; "gems" is the page of gem packs.
void openBuildShop(std::string_view type = "");
/// The button of the open shop that orders such a building, or what the shop was opened for; null if there is
/// none.
Node* findInBuildShop(std::string_view type = "");
/// Who of the workers does what.
void openAllotment();
/// Sets the builders of what is built on the plot, else those who work there.
void openWorkers(int64_t plot);
/// What the player gets next.
void openUnlockPreview();
/// The server's advice to become stronger. `push`: the content of MSG_GIFT_PUSH.
void openPowerUpgrade(const Value& push);
/// Another lord has driven the city away.
void openExileNotice();
