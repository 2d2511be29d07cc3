/*
 * Ties the throne battle to the HUD: a button opens the battle, two messages open its result.
 */
#include "hud/Hud.h"
#include "kingdom/kingdom.h"

static constexpr HudButton buttons[] = {{"Cross_throne", openCrossBattle}};

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.onScene({MsgType::CROSS_THRONE_OCCUPY}, [] { openThroneResult(false); });
  hud.onScene({MsgType::CROSS_THRONE_END}, [] { openThroneResult(true); });
});
