/*
 * Finds an event's definition row and takes the player towards its map. Someone already let in
 * only leaves the city; anyone else is either refused with a tip or has the own server asked.
 */
#include "kingdom/cross/cross.h"

#include "city/city.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "kingdom/kingdom.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/records/cross.h"
#include "protocol/build.h"
#include "protocol/codes.h"

const Value& crossEventRow(int64_t event) {
  static const Value none;
  for (const Value& row : cfgStore()[CfgType::CROSS_ACTIVEITY_DEF].items())
    if (row["type"].toInt() == event) return row;
  // Being static, the empty row can be returned by reference, so callers index the result without
  // a null check.
  return none;
}

bool isAwayFromCrossMap(int64_t event) { return journey().isAt(event) && user().curSceneId == SCENE_CITY; }

void enterCrossEvent(const crossPolicyData& event) {
  if (isAwayFromCrossMap(event.id)) return leaveCity();
  const int64_t refusal = event.ext.toInt();
  if (refusal == 1 || refusal == 2)
    return showTip(refusal == 1 ? "onlyThoseSignedUpTakePart"_text : "onlyOneTakesPart"_text);
  request(build::ACTIVITY_CROSS_APPLY_AUTH(event.id));
  closeKingdom();
}
