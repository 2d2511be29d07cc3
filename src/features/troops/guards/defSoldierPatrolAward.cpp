/*
 * Shows a list of rewards with one button, in a window that serves patrols, plain lists of awards
 * and activities. The three functions at the end build it, fill in the items and, where there is
 * something to claim, set what the button does. Without a claim the button just closes the window.
 */
#include <algorithm>

#include "common/blocks/RewardRow.h"
#include "common/blocks/countdown.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "model/formatText.h"
#include "protocol/build.h"
#include "troops/troops.h"

namespace {

/// Rewards, and the button that claims them.
class defSoldierPatrolAward final : public View {
 public:
  using View::View;
  void setItems(const Value& items);
  void setButtonTextAndTitle(const std::string& button, const std::string& title);
  // The claim must close the window itself, as the button does not do it when a claim is set.
  void setClaim(Callback<void()> claim) { claim_ = std::move(claim); }
  void setActivityAward(const ActivityAward& award);

  Button& button() { return button_; }

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    onClick("awardBtn", [this] { claim_ ? claim_() : close(); });
  }

  Button& button_ = widget<Button>("awardBtn");
  Callback<void()> claim_;
};

/// The rarest first, as their ids go.
void defSoldierPatrolAward::setItems(const Value& items) {
  std::vector<Value> sorted = items.toVector();
  // Sorts by id downwards and keeps the given order among equal ids: 102, 205, 102 become 205,
  // 102, 102.
  std::ranges::stable_sort(sorted, std::greater(), [](const Value& pair) { return pair[0].toInt(); });
  // Five to a row; a count of 1 is left unwritten.
  RewardRow(
      *this, "ListView",
      {.perRow = 5,
       .pitch = {138, 108},
       .each = [](ItemCell& cell, int64_t) { cell.showCount(cell.widget<Text>("label_num").text() != "1"); }})
      .show(Value::list(std::move(sorted)));
}

void defSoldierPatrolAward::setButtonTextAndTitle(const std::string& button, const std::string& title) {
  button_.setTitle(button);
  setText("Text_Title", title);
}

void defSoldierPatrolAward::setActivityAward(const ActivityAward& award) {
  setText("Text_Title", "claimRewards"_text);
  setText("text_king_1", "waitsAtEndOfRoad"_text);
  setText("text_king_2", formatPercent("tasksDone"_text, award.count, award.most));
  // Keeps a copy of the award, since the caller's reference need not last until the button is
  // pressed.
  setClaim([this, award] {
    sendCommand(build::ACTIVITY_UPDATE_DETAIL(award.activity, award.item, 0, 0));
    close();
  });
  // Once the waiting time is over, the button stays usable and no clock is started.
  if (award.wait.left() <= 0) return;
  // Locked until the countdown ends, whose last step clears the clock and unlocks the button.
  me::setBtnEnabled(button_, false);
  countDown(widget<Text>("text_king_time"), award.wait,
            {.text = me::formatActTimeLeft, .onEnd = own([this] {
                                              setText("text_king_time", "");
                                              me::setBtnEnabled(button_, true);
                                            })});
}

}  // namespace

void openPatrolAward(const Value& patrol) {
  // The same number as backHome in the patrol window's Status; the two must agree.
  constexpr int64_t backHome = 2;
  auto window = makeView<defSoldierPatrolAward>();
  const bool ready = patrol["status"].toInt() >= backHome;
  window->setItems(patrol["items"]);
  // Dims the button without disabling it, so that a press before the return can still explain
  // itself with a tip.
  window->button().setBright(ready);
  // The plain pointer is taken before the window is moved into the popup. The view owns this
  // claim, so the pointer serves as long as the claim does.
  window->setClaim([view = &*window, ready] {
    if (!ready) return showTip("claimOncePatrolIsBack"_text);
    sendCommand(build::MSG_GUARD_PATROL_GET());
    view->close();
  });
  me::showPopup(std::move(window));
}

void openAwards(const Value& items, const std::string& title) {
  // No claim is set, so "ok" simply closes.
  auto window = makeView<defSoldierPatrolAward>();
  window->setItems(items);
  window->setButtonTextAndTitle("ok"_text, title);
  me::showPopup(std::move(window));
}

void openActivityAward(const Value& items, const ActivityAward& award) {
  auto window = makeView<defSoldierPatrolAward>();
  window->setItems(items);
  window->setActivityAward(award);
  me::showPopup(std::move(window));
}
