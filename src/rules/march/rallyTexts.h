// How rallies are written and shown in their list and alone.
#pragma once

#include <cstdint>
#include <string>

/// What a rally is against.
enum RallyTarget : int64_t { RALLY_ON_CITY = 0, RALLY_ON_THRONE = 1, RALLY_ON_BOSS = 2 };

/// "(TIDE)Isolde"
std::string rallyLeader(const std::string& camp, const std::string& family, const std::string& leader);
/// What stands before the time left: "Sets out in". Empty for a rally that waits for nothing.
std::string rallyPhase(int64_t status, bool isOurs);
std::string rallyTargetIcon(int64_t target, int64_t centerId, int64_t bossType);
