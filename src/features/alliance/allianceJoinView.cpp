#include <fmt/format.h>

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
  if (auto* language = row.optional<Text>("cr_cell_language"))
    language->setText(getLanguageRow(alliance.language)["languageList"].toText("-"));
}

void showWait(View& window, std::string_view name, const Value& time) {
  const Deadline until = Deadline::seconds(time);
  Node& row = window.widget(name);
  row.setVisible(until.left() > 0);
  countDown(window.widgetBelow<Text>(row, "left"), until, {.onEnd = [row = Weak<Node>(row)] {
              if (row) row->setVisible(false);
            }});
}

namespace {

/// Alliances to choose from, for a player who is in none.
class allianceJoinView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void applyByName();
  void enter();

  TableList<std::shared_ptr<const familyData>> alliances_{
      *this,
      "Node_tab_list",
      "alliance_cr_cell",
      [](Row& row, const std::shared_ptr<const familyData>& alliance) {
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
    widget("alliance_anvite_hint").setVisible(false);
    openInvitations();
  });

  onMessage({MsgType::FAMILY_LIST, MsgType::FAMILY_APPLY},
            [this] { alliances_.setRecords(recordsOf(allianceState().familyList)); });
  onMessage(MsgType::FAMILY_REQUEST_LIST, [this] {
    widget("alliance_anvite_hint").setVisible(!allianceState().familyRequestList.empty());
  });
  onMessage(MsgType::ALLIANCE_CD, [this](const Value& c) { showWait(*this, "joinCd", c["time"]); });
  onMessage({MsgType::FAMILY_CREATE, MsgType::FAMILY_INIT}, [this] { enter(); });
  onMessage({MsgType::FAMILY_UPDATA_INFO, MsgType::ROLE_INFO}, [this] {
    if (allianceState().familyUid > 0) enter();
  });

  alliances_.setRecords(recordsOf(allianceState().familyList));
  clearAlliances();  // those that are gone are in no answer
  onOutdated(*this, ownerless([] { clearAlliances(); }));
  askFor(*this, build::FAMILY_LIST());
  askFor(*this, build::ALLIANCE_CD());
  askFor(*this, build::FAMILY_REQUEST_LIST());
}

void allianceJoinView::applyByName() {
  const std::string name = me::cleanInputText(widget<TextField>("Image_9").text());
  if (name.empty()) return showTip("writeAllianceNameFirst"_text);
  sendCommand(build::FAMILY_APPLY_NAME(name));
}

/// The player is in an alliance now.
void allianceJoinView::enter() {
  close();
  openAllianceHall();
}

/// What an alliance is good for.
class AllianceTipView final : public View {
 public:
  using View::View;

 private:
  void init() override { closeOn({"btn_ok", "fixLayout"}); }
};

}  // namespace

void openAllianceJoin() {
  winMgr::openOnce<allianceJoinView>();
  winMgr::openOnce<AllianceTipView>();
}
