/*
 * Sets up the shared HUD as a group of scene parts and lets features add to it. OnHud constants
 * put their functions into one list while the program starts, and addHud runs that list once the
 * parts exist. Those functions then bind buttons and marks on the new Hud, which shows or hides
 * its marks whenever it refreshes.
 */
#include "hud/Hud.h"

#include "common/notices/inforBar.h"
#include "common/winMgr.h"
#include "hud/ActivityButtons.h"
#include "hud/HudEffects.h"
#include "hud/HudIndicators.h"
#include "hud/HudValues.h"
#include "hud/HudWords.h"
#include "model/Ask.h"
#include "model/Host.h"

// The list is a local static, so it exists as soon as the first OnHud constant needs it, whatever
// order the source files are initialised in.
std::vector<void (*)(Hud&)>& OnHud::all() {
  static std::vector<void (*)(Hud&)> features;
  return features;
}

void Hud::init() {
  viewOn<inforBar>(node());
  // While a popup is open the time keeps moving forward, so closed_ ends up as the last moment one
  // was seen open.
  every(0, [this](double, bool) {
    if (winMgr::isAnyOpen(me::Z_POPUP)) closed_ = engine().now();
  });
  shows([this] {
    for (const auto& [sign, isShown] : marks_) sign->setVisible(isShown());
  });
}

void Hud::mark(std::string_view name, bool (*isShown)()) { marks_.emplace_back(&widget(name), isShown); }

void Hud::bind(std::span<const HudButton> buttons) {
  for (const HudButton& what : buttons)
    bind(what.widget, [this, &what](Node&) {
      constexpr double moment = 0.5;
      // With a window last seen open at 10.0, a tap at 10.3 is dropped and one at 10.5 goes
      // through.
      if (what.isUnderCross && engine().now() < closed_ + moment) return;
      what.open();
    });
}

/// Whatever a button does, the options over a building close, and the light that drew the player to it goes
/// out.
void Hud::bind(std::string_view name, Callback<void(Node&)> tap) {
  onClick(name, [this, tap, &button = widget(name)] {
    host().ask(Ask::hideMenu);
    if (Node* light = button.find("ArmatureNode_Panel")) light->setVisible(false);
    tap(button);
  });
}

void addHud(SceneView& scene) {
  Hud& hud = scene.add<Hud>();
  scene.add<HudValues>();
  scene.add<HudIndicators>();
  scene.add<ActivityButtons>();
  scene.add<HudWords>();
  scene.add<HudEffects>();
  // Runs last, so that a feature can already find the parts above through hud.scene().
  for (const auto add : OnHud::all()) add(hud);
}
