#pragma once

#include <memory>
#include <vector>

#include "model/ById.h"
#include "protocol/Value.h"

struct armyTeam;
struct CityArmyInfo;
struct crossQuickTreatData;
struct guardPatrolData;
struct soldierNumData;
struct soldierOutData;
struct trainData;
struct trainViewData;
struct treatJobData;
struct woundedSoldierData;

/// Soldiers, training, hospital and guards.
struct SoldierState {
  SoldierState();

  ById<soldierNumData> soldierData;                  // in the city
  ById<trainData> produceSoldierData;                // by plot
  ById<trainViewData> produceSoldierLockData;        // by plot
  std::shared_ptr<const CityArmyInfo> cityArmyInfo;  // always there
  std::vector<std::shared_ptr<const soldierOutData>> soldierOut;
  int64_t armyQueueNum = 0;

  // The wounded and, by plot, their healing: of the own server, of the cross server and of its flag battle.
  ById<woundedSoldierData> desableSoldiers, desableSoldiers_c, desableSoldiers_f;
  ById<treatJobData> revertingSoldiers, revertingSoldiers_c, revertingSoldiers_f;
  int64_t treatNumAdd = 0;  // more beds
  bool wounded_soldier_exist = false;
  Value wounded_soldier;  // {dis, abbey, ab, cab, capture}
  std::shared_ptr<const crossQuickTreatData> crossQuickTreat;

  ById<armyTeam> armyTeamData;
  bool haveArmyTeams = false;  // they have arrived

  ById<soldierNumData> guardSoldier;
  Value guards;  // as told, with {max, auto, red}: how many may guard, whether the server fills them up, new
                 // technologies
  std::shared_ptr<const guardPatrolData> guard_patrol_info;
  Value guard_patrol_army;          // list of [soldier, count], as they walk
  int64_t guard_patrol_status = 0;  // 1 on patrol, 2 back with a reward
  int64_t guard_resist_status = 0;  // 1 while invaders come
};
const SoldierState& soldierState();

/// What has ended while the link was broken: the server tells only of what goes on.
void forgetEndedHealing();
