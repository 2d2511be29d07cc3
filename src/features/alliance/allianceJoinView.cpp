/*
 * Offers alliances to a player who is in none: he can apply to one in the list, apply by name,
 * found his own or look at his invitations. The requests made on opening fill the alliance state,
 * and refresh() draws the list and the invitation hint from it. As soon as the player belongs to
 * an alliance, enter() replaces this window with the hall. The two functions at the top are shared
 * helpers for alliance rows and waiting times.
 */
#include <fmt/format.h>

#include <set>

#include "alliance/choices.h"
#include "alliance/joining.h"
#include "alliance/windows.h"
#include "common/blocks/countdown.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/TextField.h"
#include "model/UserDataModel.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "model/text.h"
#include "protocol/build.h"

void fillAlliance(Row& row, const familyData& alliance) {
  row.setText("cr_cell_alliance_name", alliance.name);
  row.setText("cr_cell_level", std::to_string(alliance.level));
  row.setText("cr_cell_people_num", fmt::format("{}/{}", alliance.memberNumber, alliance.maxMember));
  row.setText("cr_cell_alliance_fight", me::formatThousands(alliance.power));
  // Not each row template has a language field, so a missing one is passed over.
  if (auto* language = row.optional<Text>("cr_cell_language"))
    language->setText(getLanguageRow(alliance.language)["languageList"].toText("-"));
}

// `name` is a widget that holds a text called "left". The whole widget is shown only while time
// remains and hides itself at the end.
void showWait(View& window, std::string_view name, const Value& time) {
  const Deadline until = Deadline::seconds(time);
  Node& row = window.widget(name);
  row.setVisible(until.left() > 0);
  // The countdown holds the row weakly, because the window may be gone before the time is up.
  countDown(window.widgetBelow<Text>(row, "left"), until, {.onEnd = [row = Weak<Node>(row)] {
              if (row) row->setVisible(false);
            }});
}

namespace {

/// What an alliance is good for.
class AllianceTipView final : public View {
 public:
  using View::View;

 private:
  void init() override { closeOn({"btn_ok", "fixLayout"}); }
};

/// Alliances to choose from, for a player who is in none.
class allianceJoinView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void applyByName();
  void enter();

  // Kept only as long as the window lives, so invitations seen earlier raise the hint again when
  // it is next opened.
  std::set<int64_t> seen_;  // invitations
  TableList<std::shared_ptr<const familyData>> alliances_{
      *this,
      "Node_tab_list",
      "alliance_cr_cell",
      [](Row& row, const std::shared_ptr<const familyData>& alliance) {
        // An alliance that has been applied to shows a mark in place of the button.
        constexpr int64_t applied = 2;
        fillAlliance(row, *alliance);
        row.widget("cr_cell_Application").setVisible(alliance->appalyStatus == applied);
        Node& apply = row.onClick("Button_Application_add", [uid = alliance->uid, &row] {
          request(build::FAMILY_APPLY(uid), {}, {.button = row.widget("Button_Application_add")});
        });
        apply.setVisible(alliance->appalyStatus != applied);
      },
      {.empty = "noAllianceYet"_text}};
};

void allianceJoinView::init() {
  closeOn({"Button_cancel"});
  onClick("application_Button", [this] { applyByName(); });
  onClick("Button_alliance_create", openFounding);
  onClick("Button_alliance_anvite", [this] {
    // All present invitations are marked first, so that the refresh hides the hint; one that comes
    // later shows it again.
    for (const auto& [uid, alliance] : allianceState().familyRequestList) seen_.insert(uid);
    refresh();
    openInvitations();
  });
  onMessage(MsgType::FAMILY_CREATE, [this] { enter(); });
  after(0, [] { winMgr::openOnce<AllianceTipView>(); });

  shows(build::FAMILY_LIST(), [](const Value& c) { keepOnly(&AllianceState::familyList, c); });
  shows(build::ALLIANCE_CD(), [this](const Value& c) { showWait(*this, "joinCd", c["time"]); });
  shows(build::FAMILY_REQUEST_LIST());
  shows([this] { refresh(); });
}

void allianceJoinView::refresh() {
  // Checked before anything is drawn, as the player may have been accepted while the window was
  // open.
  if (allianceState().familyUid > 0) return enter();
  alliances_.setRecords(recordsOf(allianceState().familyList));
  // With invitations 1 and 2 known and only 1 in `seen_`, the hint shows.
  widget("alliance_anvite_hint")
      .setVisible(std::ranges::any_of(allianceState().familyRequestList,
                                      [this](const auto& one) { return !seen_.contains(one.first); }));
}

void allianceJoinView::applyByName() {
  const std::string name = me::cleanInputText(widget<TextField>("Image_9").text());
  if (name.empty()) return showTip("writeAllianceNameFirst"_text);
  // The answer is not handled here; the window reacts when the state shows an alliance.
  sendCommand(build::FAMILY_APPLY_NAME(name));
}

/// The player is in an alliance now.
void allianceJoinView::enter() {
  close();
  openAllianceHall();
}

}  // namespace

void openAllianceJoin() { winMgr::openOnce<allianceJoinView>(); }
