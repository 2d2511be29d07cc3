/*
 * Runs the chest activities for paying and spending: a bar of chests with the progress, and the
 * items and claim button of one chest. The base class does the drawing. Its subclasses turn the
 * activity's content into chests, choose the one whose turn it is and say where the button leads
 * while that chest is locked.
 */
#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/ChestBar.h"
#include "city/city.h"
#include "common/blocks/RewardRow.h"
#include "common/notices/feedback.h"
#include "hud/pushedOffer.h"
#include "items/items.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"

namespace {

/// Chests for what has been paid or spent: one of them at a time.
class payChests : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 protected:
  /// `now`: the chest whose turn it is. `go` leads to where the player pays or spends.
  void show(const std::vector<Chest>& chests, size_t now, double reached, const std::string& progress,
            TextId goCaption, Callback<void()> go) {
    ChestBar(*this).show(chests, reached);
    setText("rmb_val", progress);
    // With no chests, or an index past the last one, only the bar and the progress text are
    // updated.
    if (now >= chests.size()) return;
    RewardRow(*this, "Panel_Table", {.scale = 0.9, .centred = true}).show(chests[now].items);
    ClaimButton button(*this, {.button = "Button_lingqu", .claimed = "Button_yilingqu"});
    button.show(chests[now].state, chests[now].claim);
    // Only a locked chest sends the player elsewhere; a ready one is there to be claimed.
    if (chests[now].state == ClaimState::locked) button.leadTo(goCaption, std::move(go));
  }

 private:
  void init() override { isRead_ = true; }
};

/// One for each day.
class dayPayCell final : public payChests {
 public:
  using payChests::payChests;

 private:
  void refresh() override;
};

void dayPayCell::refresh() {
  const Value& days = content()["list"];
  const int64_t today = content()["day"].toInt();
  std::vector<Chest> chests;
  for (const Value& day : days.items()) {
    // The chests so far plus one, so the first day is 1, as in the content's "day".
    const int64_t number = int64_t(chests.size()) + 1;
    const ClaimState state = reversedClaimState(day["status"]);
    // With today at 4, a locked day 3 was missed, but a locked day 4 can still be opened.
    const bool isMissed = state == ClaimState::locked && number < today;
    chests.push_back(
        {isMissed ? "missed"_text : formatText("dayNumber"_text, number), state, day["items"], claim()});
  }
  const std::string goal = me::formatThousands(content()["num"].toNumber());
  // Day 1 is chest 0. A day of 0 wraps to a huge index, which show() turns away. The bar is filled
  // by days, so day 3 of 6 gives 0.5, and the check for no chests avoids dividing by zero.
  show(chests, size_t(today - 1), chests.empty() ? 0 : double(today) / double(chests.size()),
       activityId == ACTIVITY_ID_DAY_PAY
           ? formatText("buyGemsToOpenChest"_text, goal)
           : formatText("gemsBoughtOfToday"_text, me::formatThousands(content()["value"].toNumber()), goal),
       "buyGems"_text, [] {
         closeActivities();
         openOffers();
       });
}

/// One for each amount that was spent in a day.
class dayPayCell2 final : public payChests {
 public:
  using payChests::payChests;

 private:
  void refresh() override;
  static void goToMarket();
};

void dayPayCell2::refresh() {
  const double value = content()["value"].toNumber();
  std::vector<Chest> chests;
  std::vector<double> goals;
  for (const Value& row : content()["list"].items()) {
    goals.push_back(row["num"].toNumber());
    chests.push_back(
        {me::formatThousands(goals.back()), claimState(row["status"]), row["items"], claim(row["id"])});
  }
  // The first chest that isn't claimed yet, or the end if all are.
  const auto open =
      std::ranges::find_if(chests, [](const Chest& chest) { return chest.state != ClaimState::claimed; });
  // When all 5 chests are claimed, `open` is at 5 and this stays on the last one, 4. Without
  // chests it gives 0, as max(0, 1) - 1 can't wrap below zero.
  const size_t now = std::min(size_t(open - chests.begin()), std::max<size_t>(chests.size(), 1) - 1);
  keepRedPoint(chests);
  // The amount shown stops at the goal of the last row, not at that of the current chest: with
  // goals of 100 and 500, 900 spent reads as 500.
  const double goal = goals.empty() ? 0 : goals[now], most = goals.empty() ? 0 : goals.back();
  show(chests, now, stepsReached(value, goals),
       formatText("spentTodayGems"_text, me::formatThousands(std::min(value, most)),
                  me::formatThousands(goal)),
       "go"_text, goToMarket);
  showTimeLeft(until("countdown", 1));
}

void dayPayCell2::goToMarket() {
  closeActivities();
  // When pointHome() returns true, neither the shop nor the tip follows.
  if (pointHome()) return;
  findBuildingModule(BUILDING_TYPE_MARKET) ? openShop() : showTip("buildMarketFirst"_text);
}

// Both ids show the same chests. ACTIVITY_ID_DAY_PAY names just the goal, the other one also the
// amount bought so far.
const Activities<dayPayCell> days{ACTIVITY_ID_DAY_PAY, ACTIVITY_ID_DAY_RECHARGE};
const Activities<dayPayCell2> costs{ACTIVITY_ID_DAY_COST};

}  // namespace
