// The menu of what the player can do with a building, around it.
#pragma once

#include <string_view>

#include "engine/core/lifetime.h"
#include "model/records/buildings.h"

class buildingObj;
class resMoudle;

/// What is chosen goes to the building's `handleOpt`. `guideButton` is ringed.
void openBuildingMenu(buildingObj& building, std::string_view guideButton = "");
/// The same for a resource spot, whose `icon` it lights; `onChoice` hears "info", "gather" or "mining".
void openSpotMenu(resMoudle& spot, Owned<void(std::string_view option)> onChoice);
void closeBuildingMenu();
/// Whether a BUILDING row has that option, whatever the building does now.
bool hasOption(const Value& row, std::string_view option);

// The options, as the `button` of BUILDING rows lists them.
inline constexpr std::string_view BTN_INFO = "info";
inline constexpr std::string_view BTN_UPGRADE = "upgrade";
inline constexpr std::string_view BTN_DEFENSE = "defense";
inline constexpr std::string_view BTN_FASTER = "faster";  // for gems
inline constexpr std::string_view BTN_FASTER_ITEM = "faster_item";
inline constexpr std::string_view BTN_INBUILDING = "inbuilding";  // workers
inline constexpr std::string_view BTN_CHANGE = "change";          // one wonder into another
inline constexpr std::string_view BTN_TRAIN = "train";
inline constexpr std::string_view BTN_TRAIN2 = "train2";  // siege engines
inline constexpr std::string_view BTN_BUILD2 = "build2";  // traps
inline constexpr std::string_view BTN_STUDY = "study";
inline constexpr std::string_view BTN_TREAT = "treat";
inline constexpr std::string_view BTN_FUHUO = "fuhuo";  // brings fallen soldiers back
inline constexpr std::string_view BTN_SOLDIERSINFO = "soldiersinfo";
inline constexpr std::string_view BTN_SOLDIERSGUARD = "soldiersguard";
inline constexpr std::string_view BTN_HORNOR = "hornor";
inline constexpr std::string_view BTN_TAX = "tax";
inline constexpr std::string_view BTN_GUARD = "guard";  // protection
inline constexpr std::string_view BTN_SKIN = "cloth";
inline constexpr std::string_view BTN_HORSE = "horse";  // the caravan
inline constexpr std::string_view BTN_ALLIANCESHOP = "shop";
inline constexpr std::string_view BTN_LOG = "log";  // what has happened
inline constexpr std::string_view BTN_WAR = "war";
inline constexpr std::string_view BTN_EXPEDITION = "expedition";
inline constexpr std::string_view BTN_BOAT = "boat";
inline constexpr std::string_view BTN_BOATPVP = "boatpvp";
inline constexpr std::string_view BTN_SAILING = "sail";
inline constexpr std::string_view BTN_ALTAR = "altar";
inline constexpr std::string_view BTN_TRAIT = "trait";  // rune search
inline constexpr std::string_view BTN_HERO = "hero";
inline constexpr std::string_view BTN_CHALLENGE = "challenge";
inline constexpr std::string_view BTN_FARMER = "farmer";  // says that there are workers
// Of resource spots.
inline constexpr std::string_view BTN_GAHTER = "gather";
inline constexpr std::string_view BTN_MINING = "mining";

/// What a building may be doing, the text that says it, the question before it is called off, and the option
/// that leads there.
struct BuildState {
  BuildingStateKey key;
  TextId name, cancel;
  std::string_view btn = "";
};
inline constexpr BuildState BUILD_STATES[] = {
    {BUILD_STATE_NORMAL, "idle"_text},
    {BUILD_STATE_STRUCT, "underConstruction"_text, "askStopBuilding"_text},
    {BUILD_STATE_UPLEVEL, "upgrading"_text, "askStopUpgrading"_text},
    {BUILD_STATE_CHANGE, "converting"_text, "askStopConverting"_text},
    {BUILD_STATE_TRAIN, "training"_text, "askStopTraining"_text, BTN_TRAIN},
    {BUILD_STATE_STUDY, "researching"_text, "askStopResearch"_text, BTN_STUDY},
    {BUILD_STATE_MAKE, "makingTraps"_text, "askStopMakingTraps"_text, BTN_BUILD2},
    {BUILD_STATE_TREAT, "nowHealing"_text, "askStopHealing"_text, BTN_TREAT},
};
/// Of a state that no building has, the first one.
constexpr const BuildState& buildState(int64_t key) {
  for (const BuildState& state : BUILD_STATES)
    if (state.key == key) return state;
  return BUILD_STATES[0];
}
