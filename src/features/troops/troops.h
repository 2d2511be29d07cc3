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
/// Trains soldiers in that building, or makes traps at the gate; points at `soldier` if a task wants such.
void openTraining(int64_t plot, int64_t soldier = 0);
/// To a higher kind.
void openPromotion(int64_t plot, int64_t soldier);

void openHospital();
void openRevival();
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
