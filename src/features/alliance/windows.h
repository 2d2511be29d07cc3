// The windows of the alliance that lead to each other, and what members may do.
#pragma once

#include <cstdint>

#include "engine/core/lifetime.h"
#include "protocol/Value.h"

/// All of them close on it: the player leaves the alliance, or looks at a place of the map.
inline constexpr std::string_view closeAlliance = "allianceview";

enum AllianceRank : int64_t { LEADER = 1, VICE_CHIEF = 2, OFFICER = 3, MEMBER = 4 };
/// The leader and the vice chiefs.
bool leadsAlliance();
/// Whether the player gives orders to a member of that rank.
bool commandsRank(int64_t rank);

/// The hall, once the server has told what the alliance is like now.
void openAllianceHall();
void openAllianceJoin();
void openFounding();
void openInvitations();

void openMembers();
/// What an alliance may have at each level.
void openAllianceLevels();
/// Who may join; `changed` follows once that is settled.
void openJoinConditions(Callback<void()> changed);
/// Its names, notice, language and flag.
void openAllianceManagement();
void openAllianceLog();
void openAllianceForts();
void openAllianceActivities();
/// The prizes of a barbarian invasion.
void openInvasionRewards();
