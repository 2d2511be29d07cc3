/*
 * Binds the HUD button that asks the server for the campaign.
 */
#include "common/request.h"
#include "hud/Hud.h"
#include "protocol/build.h"

static constexpr HudButton buttons[] = {{"btn_mini_game", [] { request(build::MINI_GAME_STAGE_INIT()); }}};
static const OnHud shown([](Hud& hud) { hud.bind(buttons); });
