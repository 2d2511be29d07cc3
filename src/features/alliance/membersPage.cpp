/*
 * Shows the alliance's members as a sortable list with a menu for each. Asking requests the
 * members and passes the answer to the alliance state, from which refresh builds the rows in order
 * of rank and power. A row also reflects the player's own rank and a handover of the leadership in
 * progress. Selection goes by uid, which lets the menu mark a member without knowing his row.
 */
#include "alliance/SortedList.h"
#include "alliance/joining.h"
#include "alliance/memberPages.h"
#include "alliance/windows.h"
#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/Shown.h"
#include "common/blocks/countdown.h"
#include "common/notices/noticeTexts.h"
#include "common/request.h"
#include "engine/ui/TableView.h"
#include "mail/mail.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

using Member = std::shared_ptr<const familyMemberData>;

class membersPage final : public MemberPage {
 public:
  using MemberPage::MemberPage;
  void ask() override {
    shows(build::MSG_FAMILY_INIT_MEMBER_LIST(),
          [](const Value& c) { keepOnly(&AllianceState::familyMemberList, c); });
  }

 private:
  void init() override;
  void refresh();
  void fill(Row& row, const familyMemberData& member);
  void showMine();
  void openMenu(int64_t member);

  SortedList<Member> members_{
      *this,
      "m_m_Node_tab",
      "m_m_cell",
      {{"m_m_level", [](const Member& one) { return double(one->level); }},
       {"m_m_fight", [](const Member& one) { return double(one->power); }},
       {"m_m_contribution", [](const Member& one) { return double(one->contribution); }}},
      [this](Row& row, const Member& member) { fill(row, *member); },
      {.tap = [](Row&, const Member& member) { openPlayerInfo(member->uid); },
       .key = [](const Member& member) { return Value(member->uid); }}};
};

void membersPage::init() {
  onClick("Button_mine", [this] { showMine(); });
  shows([this] { refresh(); });
}

void membersPage::refresh() {
  std::vector<Member> members = recordsOf(allianceState().familyMemberList);
  // Lower degree numbers come first and, within a degree, the stronger player, as the power is
  // negated. Degree and power of (2, 300), (1, 500) and (2, 900) become (1, 500), (2, 900), (2,
  // 300).
  std::ranges::stable_sort(members, {},
                           [](const Member& one) { return std::pair(one->degree, -one->power); });
  members_.setRecords(std::move(members));
}

void membersPage::fill(Row& row, const familyMemberData& member) {
  // A handover concerns the leader's row alone, and only while the abdication time is still
  // running.
  const bool isMine = member.uid == user().uid, leads = allianceState().familyDegree == LEADER,
             handsOver = member.degree == LEADER && allianceState().familyabdicatetime.left() > 0;
  row.widget("Image_mine").setVisible(isMine);
  row.widget("chosen").setVisible(row.selected);
  row.setText("m_m_cell_name", member.name);
  row.setText("m_m_cell_level", std::to_string(member.level));
  row.setText("m_m_cell_fight", me::formatThousands(member.power));
  row.setText("m_m_cell_contribution", me::formatThousands(member.contribution));
  row.setText("m_m_cell_postion", me::degreeName(member.degree));
  // The player's own row reads as online whatever its logout time is; for others a logout time of
  // 0 means online.
  row.setText("m_m_cell_time",
              isMine || member.lastlogout == 0 ? "online"_text : timeAgoText(double(member.lastlogout)));

  auto& handover = row.widget<Text>("m_m_cell_hand_lord");
  handover.setVisible(handsOver);
  constexpr double roomBelow = 9;
  // The name sits in the middle of the row and moves by 9 when the handover text needs room.
  row.widget("m_m_cell_name").setY(row.node().size().height / 2 + (handsOver ? roomBelow : 0));
  if (handsOver)
    countDown(
        handover, allianceState().familyabdicatetime,
        {.text =
             [](double seconds) { return formatText("leadPassesOnIn"_text, me::formatTimeLeft(seconds)); },
         .onEnd = [] { client().shown->outdate(); }});

  showPlace(row, "Button_Point", member.x, member.y);
  // Players of the plain MEMBER degree don't get the button that leads to another's city.
  row.widget("Button_Point").setVisible(allianceState().familyDegree != MEMBER);

  // While the leader hands over, his own row offers the cancel button below in place of this one;
  // the two conditions are exact opposites, so one of them is visible.
  Node& manage = row.onClick("m_m_cell_appoint_button", [this, uid = member.uid] { openMenu(uid); });
  manage.setVisible(!(handsOver && leads));
  me::setBtnEnabled(manage, commandsRank(member.degree));
  row.onClick("m_m_cell_cancel_button",
              [] {
                confirmThen("askStayLeader"_text, [] {
                  sendCommand(build::FAMILY_SET_CANCELL());  // the list of members answers
                });
              })
      .setVisible(handsOver && leads);
}

/// Scrolls to the player's own row.
void membersPage::showMine() {
  // Searches the list's own records rather than the alliance state, because the index found is
  // used as the table row. If the player isn't among them, nothing scrolls.
  const std::vector<Member>& members = members_.list.records();
  const auto mine = std::ranges::find(members, user().uid, [](const Member& one) { return one->uid; });
  if (mine != members.end()) members_.list.table().scrollToRow(int(mine - members.begin()), 0.3);
}

// Keeps the member's row marked as long as the menu is open; the callback clears the selection
// when the menu closes.
void membersPage::openMenu(int64_t member) {
  members_.list.select(member);
  openRankMenu(member, own([this] { members_.list.select({}); }));
}

}  // namespace

MemberPage& showMembers(Node& page) { return viewOn<membersPage>(page); }
