// Alliances that would like to have the player.
#include "alliance/alliance.h"
#include "alliance/joining.h"
#include "alliance/windows.h"
#include "common/request.h"
#include "common/text/Markup.h"
#include "common/text/richTextLabel.h"
#include "engine/ui/Image.h"
#include "model/UserDataModel.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

// Lists the invitations held in the alliance state. init asks the server for them, and refresh
// redraws the rows or closes the window once the player belongs to an alliance.
class AllianceInviteNewView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"btn_close"});
    shows(build::FAMILY_REQUEST_LIST());
    shows([this] { refresh(); });
  }
  void refresh() {
    if (allianceState().familyUid > 0) return close();  // he has joined one
    const bool any = !allianceState().familyRequestList.empty();
    // Table title and empty picture exclude each other: one invitation is enough to show the title
    // and hide the picture.
    widget("title_table").setVisible(any);
    widget("img_empty").setVisible(!any);
    invitations_.setRecords(recordsOf(allianceState().familyRequestList));
  }

  TableList<std::shared_ptr<const familyData>> invitations_{
      *this, "node_table", "img_cell", [](Row& row, const std::shared_ptr<const familyData>& alliance) {
        fillAlliance(row, *alliance);
        // Makes the handler for either button. It copies the uid, because the handlers outlive
        // this call and must not depend on the reference to the record.
        const auto answer = [uid = alliance->uid](bool agree) {
          return [uid, agree] { sendCommand(build::FAMILY_AGREE(uid, agree)); };
        };
        row.onClick("Button_agree_alliance", answer(true));
        row.onClick("Button_refuse_alliance", answer(false));
      }};
};

/// One that comes while the player is in his city.
class allianceAllInvite final : public View {
 public:
  using View::View;
  // Shows one invitation: the sender's head, a rich line about him, and the name of the first
  // alliance in its "list".
  void setData(const Value& invitation) {
    const Value& head = cfgStore().row(CfgType::ROLE_HEAD, invitation["reqHead"]);
    widget<Image>("img_head").setPicture(head["icon"].toText("head_1") + ".png");
    constexpr colorPreset rank{"8fd0ff", 22}, name{"edd98d", 22}, title{"f55edd", 22};
    Markup who;
    // Rank and title are both optional. Rank "Chief", name "Ann" and title "Hero" give "Chief
    // Ann", a picture and "☆Hero☆"; without the other two only "Ann" remains.
    if (invitation.has("reqDegree")) who.text(me::degreeName(invitation["reqDegree"].toInt()) + " ", rank);
    who.text(invitation["reqName"].toText(), name);
    const std::string honour = cfgStore().row(CfgType::ROLE_TITLE, invitation["reqTitle"])["name"].toText();
    if (!honour.empty()) who.text(" ", title).picture("chat_2.png").text("☆" + honour + "☆", title);
    setText("alliance", invitation["list"][0]["name"].toText());
    Node& line = widget("node_rich");
    auto& label = line.make<richTextLabel>(who, line.size().width);
    // The label gets the width of its parent node. Anchored at its left middle and placed at half
    // the parent's height, it stays vertically centred however tall the text becomes.
    label.setAnchor({0, 0.5});
    label.setPosition({0, line.size().height / 2});
    // The uid is copied into the handler, since the invitation is only a reference that need not
    // live until the tap.
    onClick("btn_join", [this, uid = invitation["uid"]] {
      sendCommand(build::FAMILY_AGREE(uid, true));
      close();
    });
  }

 private:
  void init() override {
    closeOn({"btn_close"});
    shows([this] {
      if (allianceState().familyUid > 0) close();  // he has joined one meanwhile
    });
  }
};

}  // namespace

void openInvitations() { winMgr::openOnce<AllianceInviteNewView>(); }

void openAllianceInvitation(const Value& invitation) {
  winMgr::openOnce<allianceAllInvite>([&](allianceAllInvite& window) { window.setData(invitation); });
}
