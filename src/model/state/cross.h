#pragma once

#include <memory>
#include <vector>

#include "model/time.h"
#include "protocol/Value.h"

struct crossFightData;
struct crossPolicyData;
struct crossThroneEndData;
struct crossThroneOccupyData;
struct rankItemData;

/// The stay on the cross server; where the player is, the Journey says.
struct CrossState {
  bool officeDegree = false;  // holds an office, and may set marks
  int64_t degUseVoice = 0;    // rank from which one may speak
  Value throne_plot;          // thrones of the map: list of {x, y, name, my}
  bool movecity_canable = false;
  Deadline movecity_cd;  // the city may be moved for so long

  std::vector<std::shared_ptr<const crossFightData>> CrossSeverRank;
  std::vector<std::shared_ptr<const rankItemData>> CrossScoreRank;
  std::vector<std::shared_ptr<const crossPolicyData>> Cross_PolicyData_Military;
  std::shared_ptr<const crossThroneOccupyData> Cross_Throne_Occupy;
  std::vector<std::shared_ptr<const crossThroneEndData>> Cross_Throne_End;
  Value crossSaleList;  // lots of the auction
};
