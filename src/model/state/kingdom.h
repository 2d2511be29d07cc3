#pragma once

#include <deque>
#include <memory>

#include "model/ById.h"
#include "protocol/Value.h"

struct kingdomFoundationData;
struct kingdomOfficerData;
struct kingdomPolicyData;
struct kingMark;
struct throneData;
struct throneMoraleData;
struct throneStrategyData;

/// The throne, the court and the king's marks.
struct KingdomState {
  std::shared_ptr<const throneData> throne_create;
  std::shared_ptr<const throneMoraleData> throne_morleRank;
  std::shared_ptr<const throneStrategyData> throne_Strategy;
  std::deque<int64_t> throneStrategyQueue;  // strategies whose effect the throne has still to show
  Value throne_InitData;                    // list of {str, time}
  std::shared_ptr<const kingdomOfficerData> kingdom_OfficerData;
  std::shared_ptr<const kingdomFoundationData> kingdon_foundationData;
  std::shared_ptr<const kingdomPolicyData> kingdom_policyData_national;
  int64_t kingdom_Officer_MyDegree = 0;  // 0: none
  ById<kingMark> markKingPos;            // by tile key
};
const KingdomState& kingdomState();

/// The next of the queue; 0 if none is left.
int64_t takeThroneStrategy();
