/*
 * Shows ladders of rewards for a running total, with one class for three activities that differ
 * only in a row of `counts`. That row gives the title, the order and, where there is one, the way
 * to raise the total. refresh() picks it by activityId and builds a step from each row of the
 * content.
 */
#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/RewardLadder.h"
#include "common/notices/feedback.h"
#include "model/formatText.h"
#include "model/records/tasks.h"
#include "model/state/tasks.h"
#include "rune/rune.h"

namespace {

void goToOffers() {
  closeActivities();
  openOffers();
}

void goToRuneSearch() {
  closeActivities();
  taskState().newBtnIDs.contains(BTN_ID_RELIC) ? openRuneSearch() : showTip("runeAltarNotOpenYet"_text);
}

struct Count {
  int64_t activityId;
  TextId title, goCaption;
  void (*go)();  // to where it grows
  RewardLadder::Order order;
};
// Each activity registered for sumPayCell needs a row here, because refresh() uses the result of
// the search without a check.
constexpr Count counts[] = {
    {ACTIVITY_ID_SUM_PAY, "gemsBought"_text, "buyGems"_text, goToOffers, RewardLadder::claimedLast},
    {ACTIVITY_ID_SUM_RUNE_SEARCH, "runeSearches"_text, "goSearching"_text, goToRuneSearch,
     RewardLadder::claimedLast},
    {ACTIVITY_ID_SUM_COST, "gemsSpent"_text, "", nullptr, RewardLadder::claimableFirst}};

/// Rewards for what has been paid, spent or searched so far.
class sumPayCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override { isRead_ = true; }
  void refresh() override;

  RewardLadder ladder_{*this};
};

void sumPayCell::refresh() {
  const Count& count = *std::ranges::find(counts, activityId, &Count::activityId);
  std::vector<RewardStep> steps;
  for (const Value& row : sortedBy("id", content()["list"])) {
    // A row's `id` is its sort key, its claim id and the total it needs. With a value of 300 and
    // an id of 500 the step has 300 of 500.
    RewardStep step{.title = count.title,
                    .state = claimState(row["status"]),
                    .items = row["items"],
                    .claim = claim(row["id"]),
                    .have = content()["value"].toInt(),
                    .need = row["id"].toInt()};
    // Spending gems has no place to go to, so its step keeps the defaults for both fields.
    if (count.go) {
      step.go = count.go;
      step.goCaption = count.goCaption;
    }
    steps.push_back(std::move(step));
  }
  ladder_.show(std::move(steps), count.order);
}

const Activities<sumPayCell> sumPay{ACTIVITY_ID_SUM_PAY, ACTIVITY_ID_SUM_RUNE_SEARCH, ACTIVITY_ID_SUM_COST};

}  // namespace
