#pragma once

#include <memory>
#include <vector>

#include "model/ById.h"

struct convergeAidData;
struct defensHistoryData;
struct rallyArmyData;
struct rallyQueueData;
struct rallyTeamData;
struct teamHistoryData;
struct warningData;

/// Rallies, defence history and attack warnings.
struct RallyState {
  ById<rallyTeamData> teamArmyData;                         // those that concern the alliance
  std::shared_ptr<const rallyQueueData> teamArmyQueueData;  // the one in view, and its armies
  ById<rallyArmyData> teamArmyInfoData;
  ById<rallyArmyData> teamCityArmyInfoData;  // armies that reinforce the city, a team of their own
  int64_t CityteamArmyteamId = 0, CityteamArmysoliderNum = 0, CityteamArmyMaxSoliderNum = 0;
  std::shared_ptr<const convergeAidData> ConvergeAid;
  std::vector<std::shared_ptr<const teamHistoryData>> teamHistoryList;
  std::vector<std::shared_ptr<const defensHistoryData>> defensHistoryList;

  std::vector<std::shared_ptr<const warningData>> warningList;
  int64_t warningListNum = 0;  // as many as the player has noticed
};
const RallyState& rallyState();

/// The player has seen how many there are.
void noticeWarnings();
/// Those whose time is over go.
void forgetOldWarnings();
