#pragma once

#include <string>
#include <vector>

#include "rules/march/MarchPlan.h"

/// The city, or a stronghold with soldiers.
struct MarchOrigin {
  std::shared_ptr<const bastionData> stronghold;  // null: the city
  Tile tile;
  std::string name;
  ById<soldierNumData> soldiers;
  int64_t count = 0;    // without traps
  double distance = 0;  // to the target, in tenths of a tile
};

/// From where a march may set out: the city, then strongholds by their distance.
std::vector<MarchOrigin> originsOf(const MarchOrder& order);
/// The one that is near and has soldiers.
size_t bestOrigin(const std::vector<MarchOrigin>& origins);

/// Why no army can set out, from wherever; empty if one can.
TextId whyNobodyMarches();
