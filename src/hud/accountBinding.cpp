#include "hud/accountBinding.h"

#include "common/Client.h"
#include "model/PlayerData.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/text.h"
#include "protocol/codes.h"
#include "tables/gameConstants.h"

/// Where it is kept that the player has seen the latest offer; empty before the first one.
static std::string bindingOfferKey() {
  const int64_t level =
      buildingState().centerBuild ? buildingState().centerBuild->getDef()["level"].toInt() : 0;
  int64_t reached = 0;
  for (std::string_view threshold : me::splitStr(cfgStore().constant(LEVELS_FOR_BINDING).text(), ','))
    if (const int64_t needed = Value(threshold).toInt(); needed <= level) reached = std::max(reached, needed);
  return reached ? "google_bind_mainui_btn_" + std::to_string(user().uid) + "_" + std::to_string(reached)
                 : "";
}

bool showGoogleBindBtn() {
  if (!client().phone.isAndroid()) return false;  // no other phone has a sign-in of its own
  const int64_t scene = user().curSceneId;
  if (user().bindingReward || (scene != SCENE_CITY && scene != SCENE_WORLD)) return false;
  const std::string key = bindingOfferKey();
  return !key.empty() && client().store.text(key).empty();
}

void hideGoogleBindBtn() {
  const std::string key = bindingOfferKey();
  if (key.empty()) return;
  client().store.set(key, "1");
  client().store.flush();
}
