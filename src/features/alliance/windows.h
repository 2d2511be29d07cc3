// The windows of the alliance that lead to each other.
#pragma once

#include <cstdint>

#include "protocol/Value.h"
#include "rules/alliance.h"

/// The hall, once the server has told what the alliance is like now.
void openAllianceHall();
void openAllianceJoin();
void openFounding();
void openInvitations();

void openMembers();
/// What an alliance may have at each level.
void openAllianceLevels();
/// Who may join.
void openJoinConditions();
/// Its names, notice, language and flag.
void openAllianceManagement();
void openAllianceLog();
void openAllianceForts();
void openAllianceActivities();
/// The prizes of a barbarian invasion.
void openInvasionRewards();
