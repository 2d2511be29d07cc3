/*
 * Builds the window that holds the flags, the rallies and the reinforcements as three tabs, and
 * opens it on one of them. A tap on a tab and the two open functions below all pass through
 * choose(), which selects the tab and, for two of the three, asks the server for what the page
 * lists. What the pages show comes from the functions in pages.h.
 */
#include "common/blocks/TabBar.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "model/records/buildings.h"
#include "protocol/build.h"
#include "rules/alliance.h"
#include "world/rally/pages.h"
#include "world/world.h"

namespace {

/// The hall of war: the alliance's rallies, and the allies who guard the player's city.
class convergeView final : public View {
 public:
  using View::View;
  enum Tab { flags, rallies, reinforcements };
  void choose(int tab) {
    tabs_.select(tab);
    if (tab == rallies) shows(build::WORLD_TEAM_INFO());
    if (tab == reinforcements) shows(build::WORLD_TEAM_CITY_ARMY());
  }
  // More than a query: without a tower it also tells the player so by a tip.
  static bool hasTower() {
    const bool stands = hasBuildingLevel(BUILDING_TYPE_TOWER, 1);
    if (!stands) showTip("noWatchtowerYet"_text);
    return stands;
  }

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    showRallyList(widget("convergealliance"));
    showReinforcements(widget("convergeRelief"));
    showFlags(widget("flagSubcell"));
    shows([this] { tabs_.setBadge(rallies, isRallyCalled()); });
  }

  TabBar tabs_{*this,
               {"Button_flag", "Button_battle", "Button_reinforce"},
               [this](int tab) { choose(tab); },
               {.pages = {"flagSubcell", "convergealliance", "convergeRelief"},
                .allow = [](int tab) { return tab != flags || hasTower(); }}};
};

}  // namespace

void openRallies(bool withFlags) {
  winMgr::openOnce<convergeView>([withFlags](convergeView& window) {
    Node& flags = window.widget("Button_flag");
    flags.setVisible(withFlags);
    if (!withFlags) flags.setSize({});  // the other tabs take its place
    window.choose(convergeView::rallies);
  });
}

void openFlags() {
  winMgr::openOnce<convergeView>([](convergeView& window) {
    // Without a tower the tip appears and the rallies open in place of the flags.
    window.choose(convergeView::hasTower() ? convergeView::flags : convergeView::rallies);
  });
}
