// Soldiers: training, healing, research and guards.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "model/time.h"
#include "protocol/Value.h"

struct Requirement;

/// What the player has under arms.
void openArmy();
/// About a kind of soldiers. `title`: what the number says; empty: how many the player has. False if there is
/// no such kind.
bool openSoldierInfo(int64_t soldier, int64_t num, const std::string& title = {});
/// Trains soldiers in that building, or makes traps at the gate.
void openTraining(int64_t plot);
/// Asks the server for that window, which points at a kind of soldiers: a task wants some.
void openTrainingOf(int64_t plot, int64_t soldier);
/// `soldiers`: the content of CITY_UP_SOLDIER_INIT.
void openSoldierUpgrade(const Value& soldiers);

/// Pool 0: the wounded of the player's own server, 1: of the cross server, 2: of the flag battle.
void openTreatment(int64_t plot, int pool);
/// `soldiers`: the content of CITY_P_RELIVE_SOLDIER_VIEW.
void openRevival(const Value& soldiers);
/// `push`: the content of MSG_GIFT_PUSH.
void openWoundedHint(const Value& push);

/// What that building can find out; `techid` is pointed at.
void openResearch(int64_t plot, int64_t techid = 0);
/// What a TECH_UPDATE row takes besides resources: buildings, technologies and items.
std::vector<Requirement> neededForStudy(const Value& row);

void openGuards();
/// At once who of the soldiers guards.
void assignGuards();
/// In the open choice of guards: most soldiers stay free.
void chooseFewGuards();
void openGuardPatrol();
void openWallDefence();

// ---- rewards in a window of their own; `items` are pairs, [[9001, 500]]
/// What the guards have found. `patrol`: {items, status}; with status 2 it can be claimed.
void openPatrolAward(const Value& patrol);
/// Only to look at.
void openAwards(const Value& items, const std::string& title);
/// Claimed from an activity, once it is time.
struct ActivityAward {
  int64_t activity = 0, item = 0;
  int64_t count = 0, most = 0;  // how far the player is on the way to it
  Deadline wait;
};
void openActivityAward(const Value& items, const ActivityAward& award);
