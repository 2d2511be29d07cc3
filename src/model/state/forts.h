#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "model/ById.h"
#include "protocol/Value.h"

struct bastionData;
struct fortData;
struct fortWorldItem;
struct lineSegmentData;

/// Forts, strongholds and roads.
struct FortState {
  int64_t drillCount = 0;
  ById<fortWorldItem> fortWorldData;  // by fort id
  Value fort_data;                    // the alliance's forts as they were sent: maxValue, list
  Value plotData, allianceplot;       // lists of [x, y]: land of the player and of the alliance
  Value battleList;                   // list of {x, y, num}
  bool show_throne_flag = false;
};
const FortState& fortState();

/// Forts, strongholds and roads.
struct FortData {
  ById<fortData> fortDatas;                                    // by fort id
  std::vector<std::shared_ptr<const fortData>> sortFortDatas;  // the nearest first
  struct Bonus {
    std::string text;
    double value = 0;
  };
  std::map<std::string, Bonus> fortDesc;   // what forts can grant, by key
  ById<lineSegmentData> lineSegmentDatas;  // by segment key
  Value postFortData;                      // two tiles whose road is lit in any case
  ById<::bastionData> bastionData;
};

void forgetStrongholds();
void renameStronghold(int64_t id, const std::string& name);
