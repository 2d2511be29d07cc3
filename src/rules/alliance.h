// The player's alliance, and what he may do there.
#pragma once

#include <string>

#include "tables/alliance.h"

bool leadsAlliance();
/// Down to the officers.
bool callsAlliance();
/// Whether he gives orders to a member of that rank.
bool commandsRank(int64_t rank);
/// "[OAK]Sigrun", and somebody's name alone if he has no alliance.
std::string withAlliance(const std::string& alliance, const std::string& name);

/// It gathers for an attack or a defence.
bool isRallyCalled();
/// Whether bosses can be called, or their rewards claimed.
bool hasBossNews();
