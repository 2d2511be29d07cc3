/*
 * Puts together the leader's name, the phase label and the target's picture for a rally, from
 * plain values and without any state of its own.
 */
#include "rules/march/rallyTexts.h"

#include "model/CfgStore.h"
#include "model/formatText.h"
#include "protocol/codes.h"
#include "rules/placePictures.h"

std::string rallyLeader(const std::string& camp, const std::string& family, const std::string& leader) {
  return camp + (family.empty() ? "" : "(" + family + ")") + leader;
}

std::string rallyPhase(int64_t status, bool isOurs) {
  switch (status) {
    case TROOP_STATE_RALLY_JOINED:
    case TROOP_STATE_RALLY_JOINED_2:
      return formatText(isOurs ? "arrivesInLabel"_text : "theyArriveIn"_text);
    case TROOP_STATE_RALLY_WAIT:
    case TROOP_STATE_RALLY_WAIT_3:
      return formatText(isOurs ? "setsOutIn"_text : "theySetOutIn"_text);
  }
  return "";
}

std::string rallyTargetIcon(int64_t target, int64_t centerId, int64_t bossType) {
  if (target == RALLY_ON_THRONE) return "wz.png";
  if (target == RALLY_ON_BOSS) return bossType == BOSS_FOR_GREAT_RALLIES ? "boss_86.png" : "dragon.png";
  // Any target other than throne and boss ends here, and only here does centerId matter; bossType
  // counts for bosses alone.
  return centrePicture(cfgStore().row(CfgType::BUILDING, centerId));
}
