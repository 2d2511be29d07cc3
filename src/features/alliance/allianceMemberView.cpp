/*
 * Holds the pages about the members behind five tabs and lets the player leave the alliance.
 * choose() marks a tab and makes its page ask for its data, whether the player tapped the tab or
 * openMembers() opened the window. showRank() follows the player's rank: it hides the tabs he has
 * no right to and moves him off one that he has just lost.
 */
#include <fmt/format.h>

#include "alliance/memberPages.h"
#include "alliance/windows.h"
#include "common/Client.h"
#include "common/blocks/TabBar.h"
#include "common/gotoTile.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "model/UserDataModel.h"
#include "protocol/build.h"

// Makes the button show the coordinates, as "(12,34)", and jump to that place when tapped. The
// click keeps copies of x and y, so it doesn't depend on the record they came from.
void showPlace(View& row, std::string_view name, int64_t x, int64_t y) {
  row.widget<Button>(name).setTitle(fmt::format("({},{})", x, y));
  row.onClick(name, [x, y] { jumpToWorldPos({int(x), int(y)}); });
}

namespace {

/// The player's dealings with the other members. How many of the tabs he has depends on his rank.
class allianceMemberView final : public View {
 public:
  using View::View;
  enum Tab { members, captives, leaving, candidates, applicants };
  void choose(Tab tab) {
    tabs_.select(tab);
    // Leaving has no page object, its entry in pages_ is null, so it must be left out here.
    if (tab != leaving) pages_[tab]->ask();
  }

 private:
  void init() override;
  void showRank();
  void leave();

  // Indexed by Tab, so this order, that of the buttons and that of the nodes in tabs_ must stay
  // the same. Mind the names: Button_invite_application belongs to Node_apply, and Button_apply to
  // Node_invite_application.
  MemberPage* pages_[5] = {&showMembers(widget("Node_member_manage")), &showCaptives(widget("Node_captive")),
                           nullptr, &showCandidates(widget("Node_apply")),
                           &showApplicants(widget("Node_invite_application"))};
  TabBar tabs_{*this,
               {"Button_member_manage", "Button_captive", "Button_alliance_exit", "Button_invite_application",
                "Button_apply"},
               [this](int tab) { choose(Tab(tab)); },
               {.pages = {"Node_member_manage", "Node_captive", "Node_alliance_exit", "Node_apply",
                          "Node_invite_application"}}};
};

void allianceMemberView::init() {
  onClick("Button_cancel", [this] {
    close();
    openAllianceHall();
  });
  onClick("Button_N_E_exit", [this] { leave(); });
  onEvent(News::closeAlliance, [this] { close(); });
  shows([this] { showRank(); });
}

void allianceMemberView::showRank() {
  const bool invites = callsAlliance();
  widget("Button_invite_application").setVisible(invites);
  widget("Button_apply").setVisible(leadsAlliance());
  // Hiding a button doesn't leave its page, so a player who is on a tab he may no longer see is
  // sent to the members.
  if ((tabs_.selected() == candidates && !invites) || (tabs_.selected() == applicants && !leadsAlliance()))
    choose(members);
}

void allianceMemberView::leave() { confirmThenSend("askLeaveAlliance"_text, build::FAMILY_MEMBER_ESC()); }

}  // namespace

void openMembers() {
  winMgr::openOnce<allianceMemberView>(
      [](allianceMemberView& window) { window.choose(allianceMemberView::members); });
}
