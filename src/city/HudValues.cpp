/*
 * Writes the player's name on the HUD, again on either role message and when the city returns.
 */
#include "city/HudValues.h"

#include "model/UserDataModel.h"

void HudValues::init() {
  onCity({MsgType::ROLE_INFO, MsgType::ROLE_DATELINE_DATA}, [this] { refreshHud(); });
}
void HudValues::onShow() { refreshHud(); }
void HudValues::refreshHud() { setText("uname", user().name); }
