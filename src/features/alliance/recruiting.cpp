// How the alliance finds new members: it invites players, and takes those who apply.
#include "alliance/SortedList.h"
#include "alliance/joining.h"
#include "alliance/memberPages.h"
#include "alliance/windows.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/TextField.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

/// All players without an alliance get an invitation.
class allianceInvite final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    onClick("Button_add_alliance", [this] {
      constexpr int64_t price = 200;
      // Tested before anything is sent: with 199 gems the player gets a tip and the window stays
      // open, with 200 the command goes out.
      if (user().diamond < price) return showTip("notEnoughGems"_text);
      sendCommand(build::FAMILY_INVITE_ALL());
      close();
    });
  }
};

// Lists players who can be invited one by one from their row, by a typed name, or all at once
// through a window of its own. Invited players stay in the list but sink to its end.
class candidatesPage final : public MemberPage {
 public:
  using MemberPage::MemberPage;
  void ask() override {
    shows(build::FAMILY_REQUEST_INIT(),
          [](const Value& c) { keepOnly(&AllianceState::familyRequestMemberInit, c); });
  }

 private:
  using Candidate = std::shared_ptr<const familyMemberData>;
  void init() override;
  void refresh();
  static bool isInvited(const Candidate& player) { return player->inviteStatus == 1; }
  static void fill(Row& row, const Candidate& player);

  SortedList<Candidate> players_{*this,
                                 "m_a_Node_tab",
                                 "m_a_cell",
                                 {{"m_a_level", [](const Candidate& one) { return double(one->level); }},
                                  {"m_a_fight", [](const Candidate& one) { return double(one->power); }}},
                                 fill,
                                 {.empty = "nobodyWithoutAlliance"_text}};
};

void candidatesPage::init() {
  // The name is cleaned before the test, so input of which nothing remains gives a tip and no
  // command.
  onClick("Button_search", [this] {
    const std::string name = me::cleanInputText(widget<TextField>("apply_input_name_input").text());
    if (name.empty()) return showTip("writePlayerNameFirst"_text);
    sendCommand(build::FAMILY_INVITE_NAME(name));
  });
  // The field keeps its text until the server answers, since the tip takes the name from it, and
  // is emptied only after that.
  onMessage(MsgType::FAMILY_INVITE_NAME, [this] {
    auto& field = widget<TextField>("apply_input_name_input");
    showTip(formatText("invitationIsOnItsWay"_text, me::cleanInputText(field.text())));
    field.setText("");
  });
  onClick("Button_all_invite", [] { winMgr::openOnce<allianceInvite>(); });
  onClick("Button_refresh", [this] { ask(); });
  shows([this] { refresh(); });
}

void candidatesPage::refresh() {
  // Only the leader sees the button that invites everybody.
  widget("Button_all_invite").setVisible(allianceState().familyDegree == LEADER);
  std::vector<Candidate> players = recordsOf(allianceState().familyRequestMemberInit);
  // Players not yet invited come first, the stronger ones ahead. Status and power of (1, 900), (0,
  // 300) and (0, 800) become (0, 800), (0, 300), (1, 900).
  std::ranges::stable_sort(players, {},
                           [](const Candidate& one) { return std::pair(one->inviteStatus, -one->power); });
  // Must stand before the next line, which moves the players away. For an empty list all_of is
  // true, so the button is also disabled when there is nobody to invite.
  me::setBtnEnabled(widget("Button_all_invite"), !std::ranges::all_of(players, isInvited));
  players_.setRecords(std::move(players));
}

void candidatesPage::fill(Row& row, const Candidate& player) {
  row.setText("m_m_cell_name", player->name);
  row.setText("m_m_cell_level", std::to_string(player->level));
  row.setText("m_m_cell_fight", me::formatThousands(player->power));
  // The straight distance between the two cities, with the fraction cut off: from (10, 10) to (13,
  // 14) it is 5, and to (11, 11) it is 1.41 and shows as 1.
  const double away = std::hypot(double(player->x - user().x), double(player->y - user().y));
  row.setText("m_m_cell_coordinate", std::to_string(int64_t(away)));
  row.widget("m_m_cell_apply").setVisible(isInvited(player));
  Node& invite = row.widget("m_m_cell_appoint_button");
  // The handler holds the button weakly, so it doesn't keep the node alive, and copies the uid
  // instead of the record. The invite button and the mark for an invited player are never visible
  // together.
  row.onClick("m_m_cell_appoint_button",
              [uid = player->uid, button = Weak<Node>(invite)] {
                request(build::FAMILY_REQUEST(uid), {}, {.fits = where("uid", uid), .button = button});
              })
      .setVisible(!isInvited(player));
}

// ---------------------------------------------------------------- applications

class applicantsPage final : public MemberPage {
 public:
  using MemberPage::MemberPage;
  // The answer goes into the alliance state and not to the page; refresh reads the applicants from
  // there.
  void ask() override {
    shows(build::FAMILY_INVITE_LIST(),
          [](const Value& c) { keepOnly(&AllianceState::familyInviteMemberInit, c); });
  }

 private:
  using Applicant = std::shared_ptr<const familyInviteData>;
  void init() override;
  void refresh();
  static void fill(Row& row, const Applicant& player);

  SortedList<Applicant> players_{*this,
                                 "Node_i_a_tab",
                                 "i_a_cell",
                                 {{"Text_8", [](const Applicant& one) { return double(one->level); }},
                                  {"Text_9", [](const Applicant& one) { return double(one->power); }}},
                                 fill,
                                 {.empty = "nobodyHasApplied"_text}};
};

void applicantsPage::init() {
  // One button both opens and closes recruiting: it asks for the opposite of the state known at
  // the time of the tap. As long as the alliance's data is missing, recruiting counts as closed,
  // so the tap asks to open it.
  onClick("Button_open", [] {
    constexpr int open = 1, closed = 2;
    const bool isOpen = allianceState().famliyInit && allianceState().famliyInit->recruit == open;
    request(build::FAMILY_RECRUIT_OPEN(isOpen ? closed : open));
  });
  onClick("i_a_setup_Button_bg", openJoinConditions);
  shows([this] { refresh(); });
}

// Redraws the applicants and the recruiting switch. The conditions show only while recruiting is
// open.
void applicantsPage::refresh() {
  players_.setRecords(recordsOf(allianceState().familyInviteMemberInit));
  const auto alliance = allianceState().famliyInit;
  const bool isOpen = alliance && alliance->recruit == 1;
  widget<Image>("button_open_icon").setPicture(isOpen ? "lianmeng_76.png" : "lianmeng_77.png");
  widget("conditions").setVisible(isOpen);
  // Without the alliance's data there are no limits to write, but the icon and the conditions have
  // already been set as for closed recruiting.
  if (!alliance) return;
  setText("i_a_left_level", getLvPrefix() + std::to_string(alliance->minLevel));
  setText("i_a_left_fight", me::formatThousands(alliance->minPower));
}

void applicantsPage::fill(Row& row, const Applicant& player) {
  row.setText("i_a_name", player->name);
  row.setText("i_a_level", std::to_string(player->level));
  row.setText("i_a_fight", me::formatThousands(player->power));
  showPlace(row, "i_a_coordiate", player->x, player->y);
  // Makes the handler for either answer; it copies the uid because the tap comes long after this
  // call has ended.
  const auto answer = [uid = player->uid](int how) {
    return [uid, how] { request(build::FAMILY_APPLY_INVITE(uid, how)); };
  };
  // The numbers that the request carries for the two answers.
  constexpr int accept = 1, refuse = 2;
  row.onClick("i_a_Button_invite", answer(accept));
  row.onClick("i_a_Button_refuse", answer(refuse));
}

}  // namespace

MemberPage& showCandidates(Node& page) { return viewOn<candidatesPage>(page); }
MemberPage& showApplicants(Node& page) { return viewOn<applicantsPage>(page); }
