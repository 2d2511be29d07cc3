#pragma once

#include <memory>
#include <vector>

#include "model/ById.h"
#include "protocol/Value.h"

struct buildingData;
struct buildingDateLineData;

/// Buildings and the jobs on them, by plot.
struct BuildingState {
  ById<buildingData> building;
  ById<buildingDateLineData> buildingDateLine;
  std::shared_ptr<const buildingData> centerBuild;  // the town centre
  Value buildingTypeNum;                            // how many stand of each type

  std::vector<int64_t> familyHelpedBid;  // plots that already asked for help
  bool showfire = false;
};
const BuildingState& buildingState();
