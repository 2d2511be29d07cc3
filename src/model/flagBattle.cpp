/*
 * Compares two fields of the player's record; both have to match.
 */
#include "model/flagBattle.h"

#include "model/PlayerData.h"
#include "model/records/cross.h"
#include "protocol/codes.h"

bool isAtFlagBattle() {
  return user().Cross_Sever_Status == SERVER_CROSS && user().crossId == CROSS_ACT_FLAG;
}
