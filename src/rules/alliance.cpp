/*
 * Answers what the player may do in his alliance and what waits there, reading the shared state
 * afresh at each call; overloads that take a degree judge his rank.
 */
#include "rules/alliance.h"

#include <fmt/format.h>

#include "model/state/alliance.h"
#include "model/state/ranks.h"

bool leadsAlliance() { return leadsAlliance(allianceState().familyDegree); }
bool callsAlliance() { return callsAlliance(allianceState().familyDegree); }
bool commandsRank(int64_t rank) { return commands(allianceState().familyDegree, rank); }

std::string withAlliance(const std::string& alliance, const std::string& name) {
  return alliance.empty() ? name : fmt::format("[{}]{}", alliance, name);
}

bool isRallyCalled() {
  // Hints still in the state count for nothing while familyUid is 0.
  const convergeHint& rallies = allianceState().allianceConvergeHint;
  return allianceState().familyUid > 0 && rallies.attack + rallies.defener > 0;
}

bool hasBossNews() {
  return rankState().red_point.contains("barbarian_boss") ||
         rankState().red_point.contains("barbarian_boss_reward");
}
