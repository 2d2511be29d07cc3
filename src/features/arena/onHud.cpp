/*
 * Ties the HUD button "act_btn_65" to openArena() through a static object, without any call from
 * elsewhere.
 */
#include "arena/arena.h"
#include "hud/Hud.h"

static constexpr HudButton buttons[] = {{"act_btn_65", [] { openArena(); }}};
static const OnHud shown([](Hud& hud) { hud.bind(buttons); });
