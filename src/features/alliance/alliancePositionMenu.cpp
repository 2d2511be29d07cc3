/*
 * Offers what can be done with one member: give him a rank, hand the lead to him or dismiss him.
 * setMember() looks him up in the state and offerAll() wires each button through offer(), enabled
 * by the ranks of both. An order is remembered in hasOrdered_, and the next list of members closes
 * the menu. On its exit the menu calls closed, which openRankMenu() sets.
 */
#include <fmt/format.h>

#include "alliance/memberPages.h"
#include "alliance/windows.h"
#include "common/MessageBox.h"
#include "common/request.h"
#include "model/formatText.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "protocol/build.h"

namespace {

/// Appoints a member, hands the lead over to him or sends him away.
class alliancePositionMenu final : public View {
 public:
  using View::View;
  void setMember(int64_t uid) {
    // Holds the uid and looks the member up on each run, so the buttons follow his present rank.
    // If he is no longer in the list, the menu closes.
    shows([this, uid] {
      const auto member = allianceState().familyMemberList[uid];
      member ? offerAll(*member) : close();
    });
  }
  Callback<void()> closed;

 private:
  void init() override {
    closeOn({"fixLayout"});
    onEvent(News::closeAlliance, [this] { close(); });
    onMessage(MsgType::MSG_FAMILY_INIT_MEMBER_LIST, [this] {
      // Lists also arrive for other reasons; without this test such a one would close the menu
      // before the player had chosen.
      if (hasOrdered_) close();
    });
    onClick("Button_a_detail", [this] {
      close();
      openAllianceLevels();
    });
  }
  void onExit() override { closed(); }
  void offerAll(const familyMemberData& member);
  // With a question the order waits for the player's consent, and without one it goes out on the
  // tap. hasOrdered_ is set inside the order, so declining leaves the menu open.
  void offer(std::string_view button, bool allowed, const Message& command,
             const std::string& question = "") {
    const auto order = own([this, command] {
      hasOrdered_ = true;
      sendCommand(command);
    });
    me::setBtnEnabled(onClick(button, [=] { question.empty() ? order() : confirmThen(question, order); }),
                      allowed);
  }

  bool hasOrdered_ = false;  // the list of members answers
};

void alliancePositionMenu::offerAll(const familyMemberData& member) {
  const bool leads = allianceState().familyDegree == LEADER, commands = commandsRank(member.degree),
             handsOver = allianceState().familyabdicatetime.left() > 0;
  const auto appoint = [uid = member.uid](AllianceRank rank) { return build::FAMILY_SET_DEGREE(uid, rank); };
  // While a handover is still running, familyabdicatetime has time left and no second one can be
  // started.
  offer("Button_a_make", leads && !handsOver, appoint(LEADER),
        formatText("askHandOverLead"_text, member.name));
  // The rank that the member already has is disabled, here and for the two ranks below.
  offer("Button_a_Vice_Chief", leads && member.degree != VICE_CHIEF, appoint(VICE_CHIEF));
  offer("Button_a_officer", commands && member.degree != OFFICER, appoint(OFFICER));
  offer("Button_a_member", commands && member.degree != MEMBER, appoint(MEMBER));
  offer("Button_a_dismiss", commands, build::FAMILY_KICK(member.uid),
        formatText("askSendAway"_text, member.name));

  const auto alliance = allianceState().famliyInit;
  if (!alliance) return;
  setText("viceChiefs", fmt::format("({}/{})", alliance->depLeader, alliance->maxDepLeader));
  setText("officers", fmt::format("({}/{})", alliance->officials, alliance->maxOfficial));
}

}  // namespace

void openRankMenu(int64_t member, Owned<void()> closed) {
  winMgr::openOnce<alliancePositionMenu>([&](alliancePositionMenu& menu) {
    menu.setMember(member);
    menu.closed = closed;
  });
}
