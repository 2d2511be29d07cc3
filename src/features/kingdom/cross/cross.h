// Events across servers, for the windows that lead there.
#pragma once

#include <cstdint>

#include "protocol/Value.h"

struct crossPolicyData;

/// The CROSS_ACTIVEITY_DEF row of a CrossActivity.
const Value& crossEventRow(int64_t event);

/// Kinds of CROSS_SEVER_REWARD.
enum CrossReward : int64_t { ofRanks = 7, ofTotals = 8, ofCountries = 13, ofPlayers = 14 };
/// Asks for them and shows them. `event`: a CrossActivity.
void openCrossRewards(CrossReward kind, int64_t event);

/// The player has already been let in there, and looks at his own city.
bool isAwayFromCrossMap(int64_t event);
/// Asks the own server for the way there, or goes at once if the player has it already.
void enterCrossEvent(const crossPolicyData& event);

void openFightRecords();
void openCrossScores();
/// How far the flag battle is: the event's status.
struct FlagPhase {
  enum : int64_t { waits, signUp, grouping, grouped, ready, fights, ended };
};
/// Its groups or, before and after it, its ranks.
void openFlagGroups(int64_t phase);
