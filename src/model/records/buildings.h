#pragma once

#include <string_view>

#include "model/records/Record.h"
#include "model/time.h"

enum BuildingStateKey : int64_t {
  BUILD_STATE_NORMAL = 1,
  BUILD_STATE_STRUCT = 2,
  BUILD_STATE_UPLEVEL = 3,
  BUILD_STATE_CHANGE = 4,  // one wonder into another
  // What a finished building does. The items that speed it up go by the same numbers.
  BUILD_STATE_COMMON = 112,  // for all of these
  BUILD_STATE_STUDY = 113,
  BUILD_STATE_TRAIN = 114,
  BUILD_STATE_TREAT = 115,
  BUILD_STATE_MAKE = 116,  // traps
};

/// Plots with a building of their own: a thousand for its size, and its place.
enum Plot : int64_t {
  PLOT_WATCHTOWER = 1001,
  PLOT_HEROES = 1088,
  PLOT_BARRACKS = 3001,
  PLOT_STABLES,
  PLOT_ARCHERS,
  PLOT_SMITHY,
  PLOT_HOSPITAL,
  PLOT_HARBOUR,
  PLOT_ALTAR,
  PLOT_GUARDS,
  PLOT_MARKET,
  PLOT_CENTRE = 4001,
  PLOT_CASTLE,
  PLOT_SIEGE_WORKSHOP,
  PLOT_ACADEMY,
  PLOT_GATE = 5001,
  PLOT_WONDER = 8001,
};

/// A standing building.
struct buildingData : defData<CfgType::BUILDING> {
  int64_t index = c["index"].toInt();  // plot
  int64_t worker = c["farmer"].toInt();
  Value data = c["data"];  // uncollected output
  int64_t shopId = 0;      // set by the build shop

  /// The row of the next level; nothing at the top.
  const Value& getNextLevelDef() const { return cfgStore().row(CfgType::BUILDING, getDef()["nextlvid"]); }
};

/// A building job. Its row is that of the level to be reached.
struct buildingDateLineData : defData<CfgType::BUILDING> {
  int64_t index = c["index"].toInt();  // plot
  int64_t builder = c["farmer"].toInt();
  Deadline countdown{c["countdown"]};
  bool converts = false;  // one wonder into another
};

/// Jobs on buildings of a type, in one state or in all.
int countBuildingDateLine(std::string_view type, int64_t state = 0);
void addBuildingTypeNum(std::string_view type);
void hasAskedForHelp(int64_t plot);
/// Something new begins there, for which the alliance has not helped yet.
void mayAskForHelp(int64_t plot);

// ---- what stands in the city
bool hasBuildingLevel(std::string_view type, int64_t level);  // or a higher one
inline bool hasBuildingAboveLevel(std::string_view type, int64_t level) {
  return hasBuildingLevel(type, level + 1);
}
/// Whether one of them does something else.
bool hasBuildingNotInState(std::string_view type, int64_t state);
