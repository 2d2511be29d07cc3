#include "common/Client.h"
#include "common/blocks/RedPoint.h"
#include "hud/Hud.h"
#include "rules/runes.h"
#include "rune/rune.h"

static constexpr HudButton buttons[] = {{"Button_relic", [] { openRuneAltar(); }},
                                        {"Button_relic_search", openRuneSearch}};

namespace {

/// The wait for a free rune ends without a word from the server.
class FreeRune final : public ScenePart {
 public:
  using ScenePart::ScenePart;

 private:
  void onSecond() override {
    const bool before = std::exchange(isReady_, isRuneFreeSearchReady());
    if (isReady_ && !before) client().events.post(News::work);
  }
  bool isReady_ = false;
};

}  // namespace

/// Runes are made in one place and found in another.
static void openMenu(Hud& hud) {
  Node& menu = hud.widget("panel_relic_second_btn");
  menu.setVisible(true);
  hud.widget("search_redpoint").setVisible(isRuneFreeSearchReady());
  hud.widget("relic_redpoint").setVisible(hasFreeRuneSlot());
  menu.onTouchOutside([&menu] { menu.setVisible(false); });
}

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.scene().add<FreeRune>();
  hud.bind("relicBtn", [&hud](Node&) { openMenu(hud); });
  RedPoint(hud, "relicBtn", [] { return isRuneFreeSearchReady() || hasFreeRuneSlot(); });
});
