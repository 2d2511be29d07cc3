/*
 * Gives a scene the six parts that its HUD consists of, from the values first to the effects last.
 */
#include "hud/hud.h"

#include "hud/ActivityButtons.h"
#include "hud/HudButtons.h"
#include "hud/HudEffects.h"
#include "hud/HudIndicators.h"
#include "hud/HudValues.h"
#include "hud/HudWindows.h"

void addHud(SceneView& scene) {
  scene.add<HudValues>();
  scene.add<HudButtons>();
  scene.add<HudIndicators>();
  scene.add<ActivityButtons>();
  scene.add<HudWindows>();
  scene.add<HudEffects>();
}
