#pragma once

#include <memory>

#include "model/ById.h"
#include "protocol/Value.h"

struct AllianceGivenData;
struct familyTechData;
struct techData;

/// Research of the city and the alliance.
struct TechState {
  TechState();

  ById<techData> techServerDatas;  // what the player has and researches, by row
  ById<techData> techTypeDatas;    // the open tree: every technology once, by row
  int64_t curToftid = 0;           // plot of the building whose tree is open

  ById<familyTechData> familyTechServerDatas;                  // of the alliance, by `techid`
  ById<familyTechData> familyTechDatas;                        // its tree, by `techid`
  std::shared_ptr<const AllianceGivenData> allianceGivenData;  // always there
  int64_t allTechTimesLeft = 0;  // how often the alliance may speed its research up
  int64_t recommendedTech = 0;  // TECH_FAMILY row that its leaders have marked, at whatever level it was then

  Value
      hornor_tech;  // {totalHonour, cu, silver, gold, rankList: [{rankNeed, techList: [{defId, lv, maxLv}]}]}
  Value arch_tech_book;  // list of {id, techId, exp}
  Value guard_tech;      // list of {id, unlock, red}
};
const TechState& techState();

/// The tree of that building opens.
void chooseResearch(int64_t plot);
