#pragma once

#include <functional>
#include <set>
#include <string>

#include "model/ById.h"
#include "model/records/Record.h"
#include "model/time.h"

/// An orchard, a quarry: a place in the city where workers gather for a while.
struct randResourceData : defData<CfgType::CITY_RAND_RESOURCE> {
  int64_t place = c["place"].toInt();
  int64_t value = c["value"].toInt();        // of the row's `out`, so much is gathered
  int64_t work = c["work"].toInt();          // 1 idle, 2 being worked, 3 exhausted
  int64_t outValue = c["outValue"].toInt();  // waits to be collected
  Deadline leftTime{left()};                 // until all is gathered, if they work

 private:
  double left() const {
    const double out = getDef()["out"].toNumber(), seconds = getDef()["time"].toNumber();
    return out > 0 ? 1000 * (out - double(value)) / out * seconds : 0;
  }
};

/// Stocks, stores, workers, land and the lord's properties.
struct ResourceState {
  int64_t food = 1000, wood = 220, stone = 5530, gold = 440;
  int64_t maxFood = 1000, maxWood = 220, maxStone = 5530, maxGold = 440;
  int64_t protectFood = 0, protectWood = 0, protectStone = 0, protectGold = 0;  // safe from plunder
  int64_t diamond = 110, paygem = 0;                                            // gems; paid gems
  int64_t curfarmer = 0, maxfarmer = 0, workfarmer = 0, idlefarmer = 0;
  int64_t lansize = 0, Maxlansize = 0;
  int64_t maxTroopsNum = 1000;  // soldiers in one march

  Value propertyValue;         // in all, by key; percentages are fractions
  Value propertyValue_temp;    // of these, for a time
  Value propertyValue_Server;  // granted by the server besides

  /// Types of production buildings whose store is full. Whoever collects from one takes its type out.
  std::set<std::string, std::less<>> resource_full_building;
  ById<randResourceData> cityRandResource;  // by place
  Value taxInfo;
};
