/*
 * Ties two buttons of the HUD to the lands and the warnings.
 */
#include "hud/Hud.h"
#include "world/world.h"

static constexpr HudButton buttons[] = {{"allotBtn_land", [] { openLands(); }},
                                        {"Button_warning", openWarnings}};
static const OnHud shown([](Hud& hud) { hud.bind(buttons); });
