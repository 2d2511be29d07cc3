/*
 * Binds the skill button of the HUD and, when a message reports `hss` as 1, closes three windows,
 * reveals the button and points to it.
 */
#include "common/notices/guideView.h"
#include "common/winMgr.h"
#include "hero/hero.h"
#include "hud/Hud.h"

static constexpr HudButton buttons[] = {{"Button_heroSkill", openHeroSkills}};

/// The first skill: what the player has open gives way to its button.
static void showSkills(Hud& hud) {
  Node& button = hud.widget("Button_heroSkill");
  // A repeated message does nothing once the button is visible, so it closes no windows.
  if (button.visible()) return;
  for (std::string_view window : {"fortIdentifyView", "fortGeneralView", "backpackView"})
    winMgr::removeWindowByName(window);
  button.setVisible(true);
  hintAt(button);
}

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.onScene(MsgType::WORLD_FORT_HERO_OPEN_SKILL, [&hud](const Value& c) {
    if (c["hss"].toInt() == 1) showSkills(hud);
  });
});
