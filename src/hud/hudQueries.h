// What the HUDs of the city and the map ask of the player's state.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "model/ById.h"
#include "model/records/looks.h"
#include "model/records/tasks.h"
#include "protocol/Value.h"

struct skinData;
struct taskData;

/// The task of the chapter to show: one to be claimed, else one that runs; nothing if there is none.
Value getCurChapterTask();
/// The task that the player is advised to do; null without a city or a task.
std::shared_ptr<taskData> pickCommendTask();

/// In the city, without traps.
int64_t countArmySoldiers();
/// Whether one of the technologies that each culture has for itself is in force.
bool hasStudiedTech22();

/// What the workers of the city do.
enum WorkerJob : int64_t {
  JOB_NONE = 0,
  JOB_FARMER = 1,
  JOB_TIMBERJACK = 2,
  JOB_HEWER = 3,
  JOB_COLLECTER = 4,
  JOB_MILITARY = 5,
  JOB_TECH = 6,
  JOB_BUILDER = 7,
};
/// Of those who work in a type of building.
WorkerJob getJobTypeOfBuilding(std::string_view type);

/// The sign at a city on the map, and what it says.
struct CityStatusIcon {
  std::string_view img;
  TextId text;
};
/// By kind of protection; the last is that of a captive lord.
inline constexpr CityStatusIcon cityStatusIcons[] = {{"waicheng_tubiao_xin_huang.png", "tid93711"_text},
                                                     {"waicheng_tubiao_mianzhan_huang.png", "tid93798"_text},
                                                     {"waicheng_tubiao_shou_zi.png", "tid93947"_text},
                                                     {"waicheng_tubiao_lx.png", "tid93799"_text}};

// ---- red points
/// The alliance gathers for an attack or a defence.
bool isRallyCalled();
bool isRuneFreeSearchReady();
/// A slot of the active plan is empty, and there is a rune for it.
bool hasFreeRuneSlot();
bool hasNewItemOfUseType130();
/// Taxes can be raised today.
bool isTaxLeft();
/// The player has got something that unlocks or strengthens one of them.
bool skinsHaveRedPoint(const ById<skinData>& skins);

/// Whether to offer binding the account, once for each of certain levels of the town centre.
bool showGoogleBindBtn();
/// The player has looked at the offer of this level.
void hideGoogleBindBtn();

/// The LANGUAGE row; 0 stands for all languages.
Value getLanguageRow(int64_t id);
