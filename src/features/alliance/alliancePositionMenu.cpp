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
  void showForMember(const familyMemberData& member);
  Callback<void()> closed;

 private:
  void init() override {
    closeOn({"fixLayout"});
    onEvent(News::closeAlliance, [this] { close(); });
    onMessage({MsgType::MSG_FAMILY_INIT_MEMBER_LIST, MsgType::MSG_FAMILY_UPDATA_MEMBER_LIST,
               MsgType::FAMILY_BE_KICK},
              [this] { close(); });
    onClick("Button_a_detail", [this] {
      close();
      openAllianceLevels();
    });
  }
  void onExit() override { closed(); }
  void offer(std::string_view button, bool allowed, const Message& command) {
    me::setBtnEnabled(onClick(button, [command] { sendCommand(command); }), allowed);
  }
  void offerWithQuestion(std::string_view button, bool allowed, const Message& command,
                         const std::string& question) {
    offer(button, allowed, command);
    onClick(button, [=] { confirmThen(question, ownerless([command] { sendCommand(command); })); });
  }
};

void alliancePositionMenu::showForMember(const familyMemberData& member) {
  const bool leads = allianceState().familyDegree == LEADER, commands = commandsRank(member.degree),
             handsOver = allianceState().familyabdicatetime.left() > 0;
  const auto appoint = [uid = member.uid](AllianceRank rank) { return build::FAMILY_SET_DEGREE(uid, rank); };
  offerWithQuestion("Button_a_make", leads && !handsOver, appoint(LEADER),
                    formatText("askHandOverLead"_text, member.name));
  offer("Button_a_Vice_Chief", leads && member.degree != VICE_CHIEF, appoint(VICE_CHIEF));
  offer("Button_a_officer", commands && member.degree != OFFICER, appoint(OFFICER));
  offer("Button_a_member", commands && member.degree != MEMBER, appoint(MEMBER));
  offerWithQuestion("Button_a_dismiss", commands, build::FAMILY_KICK(member.uid),
                    formatText("askSendAway"_text, member.name));

  const auto alliance = allianceState().famliyInit;
  if (!alliance) return;
  setText("viceChiefs", fmt::format("({}/{})", alliance->depLeader, alliance->maxDepLeader));
  setText("officers", fmt::format("({}/{})", alliance->officials, alliance->maxOfficial));
}

}  // namespace

void openRankMenu(const std::shared_ptr<const familyMemberData>& member, Owned<void()> closed) {
  winMgr::openOnce<alliancePositionMenu>([&](alliancePositionMenu& menu) {
    menu.showForMember(*member);
    menu.closed = closed;
  });
}
