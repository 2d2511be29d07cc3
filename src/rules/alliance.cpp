#include "rules/alliance.h"

#include "model/PlayerData.h"

bool leadsAlliance() { return leadsAlliance(user().familyDegree); }
bool callsAlliance() { return callsAlliance(user().familyDegree); }
bool commandsRank(int64_t rank) { return commands(user().familyDegree, rank); }

bool isRallyCalled() {
  const convergeHint& rallies = user().allianceConvergeHint;
  return user().familyUid > 0 && rallies.attack + rallies.defener > 0;
}
