// The king, his motto and his officers.
#include "common/MessageBox.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/memberPicker.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/TextField.h"
#include "kingdom/court/court.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/kingdom.h"
#include "model/state/kingdom.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/alliance.h"

namespace {

constexpr int64_t kingship = 1;  // the first office

/// "$1" becomes the time left.
Countdown countdownIn(TextId text) {
  return {.text = [text](double seconds) { return formatText(text, me::formatActTimeLeft(seconds)); }};
}

// Requires that the officer data has arrived. The hall sees to that for this page, which it builds
// only after the detail type_officer.
const kingdomOfficerData& court() { return *kingdomState().kingdom_OfficerData; }

class kingdomView_officer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void editMotto(bool on);
  void changeMotto();

  // In gems. It is 0 while the change is free, otherwise the price from the configuration; the
  // label and the check in changeMotto both ask here, so they can't differ.
  static int64_t mottoPrice() {
    return court().updateAble ? 0 : cfgStore().row(CfgType::THRONE_DEF, 1)["changeNeed"].toInt();
  }

  TableList<Value> offices_{*this,
                            "Panel_table",
                            "Panel_base",
                            [](Row& row, const Value& office) {
                              // Null for an office that nobody holds; the row then says that it is
                              // free and leaves power and level blank.
                              const auto holder = court().list[office["id"].toInt()];
                              row.widget("Image_night").setVisible(row.selected);
                              row.setText("Text_officer", officeName(office["id"]));
                              row.setText("Text_name", holder ? holder->name : "officeIsFree"_text);
                              row.setText("Text_fight",
                                          holder ? me::formatThousands(holder->fightPower) : "");
                              row.setText("Text_lv", holder ? holder->wigth.toText() : "");
                            },
                            {.tap = [this](Row& row, const Value& office) {
                              offices_.select(row.index);
                              openAppointment(office);
                            }}};
};

void kingdomView_officer::init() {
  // The king has no need of a row in the table here: his panel opens the same window with the
  // configuration of the first office.
  onClick("Panel_king", [] { openAppointment(cfgStore().row(CfgType::KINGDOM_OFFICER, kingship)); });
  onClick("Button_rename", [this] { editMotto(true); });
  onClick("Button_cancel", [this] { editMotto(false); });
  onClick("Button_comfirm", [this] { changeMotto(); });
  shows([this] { refresh(); });
}

void kingdomView_officer::refresh() {
  // Passes on whether the editor is open now, so a refresh doesn't close it while the king is
  // writing, yet price and button are brought up to date.
  editMotto(widget("Panel_rename").visible());
  setText("Text_notice", court().kingWorlds.empty() ? "kingHasDeclaredNothing"_text : court().kingWorlds);
  const auto king = court().list[kingship];
  for (const char* part : {"Text_alliance", "Text_kingName", "Text_time"})
    widget(part).setVisible(king != nullptr);
  widget("Text_noKingName").setVisible(!king);
  widget<Image>("portrait").setPicture(king ? "wangzuo_zhushou_datu.png" : "kingdom_noKing.png");
  if (king) {
    setText("Text_alliance", withAlliance(king->shortName, ""));
    setText("Text_kingName", king->name);
    // Comes after the loop above, which has just shown this text for any king; without time left
    // it is hidden again.
    widget("Text_time").setVisible(court().countDown.left() > 0);
    countDown(widget<Text>("Text_time"), court().countDown, countdownIn("reignsForAnother"_text));
  }
  offices_.setRecords(court().defs.toVector());
}

// The editor and the motto take each other's place. The button that opens the editor shows only
// outside it and only to the king himself, so with a free throne nobody sees it.
void kingdomView_officer::editMotto(bool on) {
  widget("Panel_rename").setVisible(on);
  widget("Text_notice").setVisible(!on);
  const auto king = court().list[kingship];
  widget("Button_rename").setVisible(!on && king && king->uid == user().uid);
  const int64_t price = mottoPrice();
  setText("Text_rename_diamond", price ? std::to_string(price) : "free"_text);
}

void kingdomView_officer::changeMotto() {
  constexpr int shortest = 4, longest = 100;
  const std::string motto = me::cleanInputText(widget<TextField>("Panel_input").text());
  // Measured by textWidth and not in bytes. Both limits are allowed: 4 and 100 pass, 3 is too
  // short and 101 too long.
  const int length = textWidth(motto);
  // The text is judged before the price, so a player with too few gems first hears what is wrong
  // with his motto. A free change has the price 0, which the last check lets pass.
  TextId problem = motto.empty()                   ? "writeMottoFirst"_text
                   : length < shortest             ? "mottoIsTooShort"_text
                   : length > longest              ? "mottoIsTooLong"_text
                   : mottoPrice() > user().diamond ? "notEnoughGems"_text
                                                   : "";
  if (problem) return showTip(problem, "ff0000");
  request(build::KINGDOM_CHANGE_MOTTO(motto), own([this](const Value& c) {
            // With any other result the editor stays open and keeps what was written.
            if (c["result"].toInt() == 1) editMotto(false);
          }),
          {.button = widget("Button_comfirm")});
}

// ---------------------------------------------------------------- an office

/// Who holds it, and who shall.
class kingdomView_officer_hire final : public View {
 public:
  using View::View;
  void setOffice(const Value& office);

 private:
  void init() override;
  void reset();
  void showRights();
  void choose(const std::string& name);
  void chooseAlly();
  void propose();
  // The numbers go to the server as they are: 1 to appoint, 2 to dismiss.
  enum Change { appoint = 1, dismiss };
  // Takes the name from the field at the moment of the call, so the orders to appoint and to
  // dismiss both concern whoever stands there then.
  Message order(Change change) { return build::KINGDOM_ADMIN_OFFICER(name(), office_, change); }

  std::string name() { return me::cleanInputText(name_.text()); }
  static bool isKing() { return court().kingId == user().uid; }
  // Only the first office can be an open throne, and only while no king is known.
  bool isOpenThrone() const { return office_ == kingship && !court().kingId; }
  /// The king fills the offices that are free; his own passes by itself unless the player may name the next
  /// king.
  bool mayAppoint() const { return isOpenThrone() ? court().identity : isKing() && !court().list[office_]; }

  int64_t office_ = 0;
  TextField& name_ = widget<TextField>("Image_input");
  TableList<int64_t> rights_{*this, "Panel_property", "Panel_cell_property", [](Row& row, int64_t buff) {
                               row.setText("Text_property",
                                           cfgStore().row(CfgType::KINGDOM_BUFF, buff)["desc"].toText());
                             }};
};

void kingdomView_officer_hire::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_alliance", [this] { chooseAlly(); });
  onClick("Button_left", [this] { propose(); });
  onClick("Button_left_comfire",
          [this] { request(order(appoint), {}, {.button = widget("Button_left_comfire")}); });
  onClick("Button_right", [this] {
    if (!name().empty()) request(order(dismiss), {}, {.button = widget("Button_right")});
  });
  onClick("Button_right_cancel", [this] { reset(); });
  // The answer to either order closes the window, which is why the requests themselves are sent
  // without a handler.
  onMessage(MsgType::KINGDOM_ADMIN_OFFICER, [this] { close(); });
  // Looks only at whether there is a name. Whether the player may appoint at all is settled by
  // showRights, which locks the field for those who may not.
  name_.onEvent(
      own([this](TextField::Event) { me::setBtnEnabled(widget("Button_left_comfire"), !name().empty()); }));
}

// The office goes first, because reset and showRights both judge by office_. The field is filled
// before the rights are shown, and later changes of the rights don't touch the name in it.
void kingdomView_officer_hire::setOffice(const Value& office) {
  office_ = office["id"].toInt();
  setText("Text_office", officeName(office_));
  rights_.setRecords(idsOf(office["buffId"]));
  reset();
  shows([this] { showRights(); });
}

/// The player's choice gives way to who holds the office.
void kingdomView_officer_hire::reset() {
  // For a free office the field is left as it is, so cancelling there doesn't clear a name already
  // entered.
  if (const auto holder = court().list[office_]) name_.setText(holder->name);
  me::setBtnEnabled(widget("Button_left_comfire"), mayAppoint() && !name().empty());
}

// Decides again who may do what from the current court, without writing to the name field.
void kingdomView_officer_hire::showRights() {
  name_.setEnabled(mayAppoint());
  me::setBtnEnabled(widget("Button_left"), mayAppoint());
  // The king can dismiss the holder of any office but his own, and an empty office has nobody to
  // dismiss.
  me::setBtnEnabled(widget("Button_right"), isKing() && office_ != kingship && court().list[office_]);
  auto& wait = widget<Text>("Text_aotuCD");
  // The time until the throne fills itself matters only while it is open, and goes away when none
  // is left.
  wait.setVisible(isOpenThrone() && court().autoCountDown.left() > 0);
  countDown(wait, court().autoCountDown, countdownIn("throneFillsItselfIn"_text));
}

void kingdomView_officer_hire::choose(const std::string& name) {
  name_.setText(name);
  me::setBtnEnabled(widget("Button_left_comfire"), true);
}

// Refuses before the list of members opens, with a reason for each case: a throne that has its
// king, an open throne for a player without the identity to fill it, and another office for anyone
// but the king.
void kingdomView_officer_hire::chooseAlly() {
  const bool isThrone = office_ == kingship;
  TextId problem = isThrone && court().kingId      ? "kingAlreadyThere"_text
                   : isThrone && !court().identity ? "kingCantBeAppointed"_text
                   : !isThrone && !isKing()        ? "onlyKingAppointsOfficers"_text
                                                   : "";
  if (problem) return showTip(problem);
  chooseMember(own([this](const std::string& name) { choose(name); }), isThrone);
}

/// The server knows whether this player can be chosen, and says nothing if he can.
void kingdomView_officer_hire::propose() {
  if (name().empty()) return showTip("sayWhoGetsOffice"_text);
  request(build::KINGDOM_NAME_CHECK(name(), office_), own([this](const Value& c) {
            // Any content in the answer is an objection, and then nothing is asked or sent. Only
            // an empty one leads on to the question, and only its confirmation sends the order.
            if (c.size() > 0) return;
            confirmThen(formatText("askAppoint"_text, name(), officeName(office_)),
                        own([this] { request(order(appoint)); }));
          }),
          {.button = widget("Button_left")});
}

}  // namespace

std::unique_ptr<Node> makeOfficers() { return makeView<kingdomView_officer>().release(); }

void openAppointment(const Value& office) {
  winMgr::openOnce<kingdomView_officer_hire>(
      [&](kingdomView_officer_hire& window) { window.setOffice(office); });
}
