#include "rules/alliance.h"

#include "model/PlayerData.h"

bool isRallyCalled() {
  const convergeHint& rallies = user().allianceConvergeHint;
  return user().familyUid > 0 && rallies.attack + rallies.defener > 0;
}
