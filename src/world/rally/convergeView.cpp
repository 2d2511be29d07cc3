/*
 * Joins the alliance's rallies and the reinforcements in one window with two tabs. Both pages are
 * set up in init, but their content is asked for in choose, which runs on a tap and, for tab 0,
 * when openRallies opens the window.
 */
#include "common/blocks/TabBar.h"
#include "common/request.h"
#include "hud/hudQueries.h"
#include "protocol/build.h"
#include "world/rally/pages.h"
#include "world/rally/rally.h"
#include "world/world.h"

namespace {

/// The hall of war: the alliance's rallies, and the allies who guard the player's city.
class convergeView final : public View {
 public:
  using View::View;
  void choose(int tab) {
    tabs_.select(tab);
    sendCommand(tab == 0 ? build::WORLD_TEAM_INFO() : build::WORLD_TEAM_CITY_ARMY());
  }

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    showRallyList(widget("convergealliance"));
    showReinforcements(widget("convergeRelief"));
    onEvent(closeRallies, [this](const Value&) { close(); });
    onMessage(
        {MsgType::ALLIANCE_CONVERGE_HINT, MsgType::ALLIANCE_CONVERGE_RENIVE_HINT, MsgType::WORLD_TEAM_CREATE},
        [this] { showHint(); });
    // The messages above only tell of changes, so the badge is also set once for a rally called
    // before the window opened.
    showHint();
  }
  void showHint() { tabs_.setBadge(0, isRallyCalled()); }

  TabBar tabs_{*this,
               {"Button_battle", "Button_reinforce"},
               [this](int tab) { choose(tab); },
               {.pages = {"convergealliance", "convergeRelief"}}};
};

}  // namespace

void openRallies() {
  winMgr::openOnce<convergeView>([](convergeView& window) { window.choose(0); });
}
