#pragma once

#include <functional>
#include <set>
#include <string>

#include "model/ById.h"
#include "protocol/Value.h"

struct randResourceData;

/// Stocks, stores, workers, land and the lord's properties.
struct ResourceState {
  int64_t food = 1000, wood = 220, stone = 5530, gold = 440;
  int64_t maxFood = 1000, maxWood = 220, maxStone = 5530, maxGold = 440;
  int64_t protectFood = 0, protectWood = 0, protectStone = 0, protectGold = 0;  // safe from plunder
  int64_t diamond = 110, paygem = 0;                                            // gems; paid gems
  int64_t curfarmer = 0, maxfarmer = 0, workfarmer = 0, idlefarmer = 0;
  int64_t lansize = 0, Maxlansize = 0;
  int64_t maxTroopsNum = 1000;  // soldiers in one march

  static constexpr int64_t usualFreeTime = 300;
  Value propertyValue =
      Value::table({{"FreeTime", usualFreeTime}});  // in all, by key; percentages are fractions
  Value propertyValue_temp;                         // of these, for a time
  Value propertyValue_Server;                       // granted by the server besides

  /// Types of production buildings whose store is full.
  std::set<std::string, std::less<>> resource_full_building;
  ById<randResourceData> cityRandResource;  // by place
  Value taxInfo;
};

/// The player collects from buildings of that type.
void emptyStores(std::string_view type);
