/*
 * Puts a question before two steps with warships: paying for ammunition and letting a ship leave.
 * Refilling takes two messages, one that brings the price and one, after the player's yes, that
 * fills up.
 */
#include "world/march/warships.h"

#include "common/MessageBox.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/formatText.h"
#include "common/userSettings.h"
#include "engine/ui/CheckBox.h"
#include "model/UserDataModel.h"
#include "model/text.h"
#include "protocol/build.h"

void refillAmmunition(int64_t shipType) {
  request(build::MSG_SHIP_BL(shipType), [](const Value& c) {
    // Nothing to pay means nothing to fill, so a tip takes the place of the question.
    if (c["needNum"].toInt() <= 0) return showTip(formatText("tid91775"));
    const std::string price = me::formatThousands(c["needNum"].toNumber());
    const Value& item = cfgStore().row(CfgType::ETC, c["sourceId"])["name"];
    // Type and amount are taken from the answer into the closure, since the player decides after
    // this handler has returned.
    me::showConfirm(formatText("tid91774", price, item), [type = c["type"], num = c["addEndure"]](bool ok) {
      if (ok) gameConn.send(build::MSG_WARSHIP_FILL_FIRE(type, num, true));
    });
  });
}

namespace {

class warship_hint final : public View {
 public:
  using View::View;
  void setCallback(Callback<void()> action) { action_ = std::move(action); }

 private:
  void init() override {
    CheckBox& silent = widget<CheckBox>("checkBox");
    onClick("Text_2", [&silent] { silent.setChecked(!silent.checked()); });
    for (const char* name : {"fixLayout", "btn_cancel"})
      onClick(name, [this] { me::closePopup(node(), "msgBox"); });
    onClick("btn_ok", [this, &silent] {
      // The checkbox counts only with OK; cancelling neither saves it nor runs the action.
      getUserSettings().setWarshipHint(silent.checked());
      me::closePopup(node(), "msgBox");
      action_();
    });
  }

  Callback<void()> action_;
};

}  // namespace

void confirmShipLeaves(Callback<void()> action) {
  // Once the warning is silenced the action runs at once, without a popup.
  if (getUserSettings().getWarshipHint() != 0) return action();
  auto box = makeView<warship_hint>();
  box->setCallback(std::move(action));
  me::showPopup(std::move(box), "msgBox");
}
