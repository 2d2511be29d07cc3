/*
 * Puts a question in front of an action: confirmShipLeaves() either runs the action at once or
 * hands it to a popup, which runs it on "btn_ok" and lets it go unused on a cancel.
 */
#include "common/me.h"
#include "common/userSettings.h"
#include "engine/ui/CheckBox.h"
#include "ship/ship.h"

namespace {

class warship_hint final : public View {
 public:
  using View::View;
  void setCallback(Owned<void()> action) { action_ = std::move(action); }

 private:
  void init() override {
    CheckBox& silent = widget<CheckBox>("checkBox");
    onClick("Text_2", [&silent] { silent.setChecked(!silent.checked()); });
    for (const char* name : {"fixLayout", "btn_cancel"})
      onClick(name, [this] { me::closePopup(node(), "msgBox"); });
    onClick("btn_ok", [this, &silent] {
      // The choice is stored on OK alone, so ticking the box and then cancelling changes nothing.
      getUserSettings().setWarshipHint(silent.checked());
      me::closePopup(node(), "msgBox");
      action_();
    });
  }

  Callback<void()> action_;
};

}  // namespace

void confirmShipLeaves(Owned<void()> action) {
  if (getUserSettings().getWarshipHint() != 0) return action();
  auto box = makeView<warship_hint>();
  box->setCallback(std::move(action));
  me::showPopup(std::move(box), "msgBox");
}
