// The player's alliance, and what he may do there.
#pragma once

#include "tables/alliance.h"

bool leadsAlliance();
/// Down to the officers.
bool callsAlliance();
/// Whether he gives orders to a member of that rank.
bool commandsRank(int64_t rank);

/// It gathers for an attack or a defence.
bool isRallyCalled();
/// Whether bosses can be called, or their rewards claimed.
bool hasBossNews();
