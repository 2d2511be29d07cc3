// Activities that are a list of rewards and nothing else.
#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/RewardLadder.h"
#include "model/formatText.h"

namespace {

/// Rewards for gems that were bought in a while.
class rechargeSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  // The steps stay in the order of the data. Each one also carries a way to the offers, for a
  // player who has not bought enough gems yet.
  void refresh() override {
    std::vector<RewardStep> steps;
    for (const Value& row : data<rechargeRewardData>().list.items())
      steps.push_back({.title = formatText("gemsToGo"_text, row["price"], row["money"]),
                       .state = claimState(row["status"]),
                       .items = row["items"],
                       .claim = claim(row["defId"]),
                       .go = [] { openOffers(); },
                       .goCaption = "buyGems"_text});
    ladder_.show(std::move(steps), RewardLadder::asGiven);
  }

  RewardLadder ladder_{*this};
};

/// A reward for each of the first seven days.
class seventhLoginSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override {
    std::vector<RewardStep> steps;
    // The rows carry no day number that is read here: the title counts the steps gathered so far.
    // For the first row steps.size() is 0, which gives day 1, so the list must come in day order.
    for (const Value& row : data<seventhLoginData>().list.items())
      steps.push_back({.title = formatText("dayNumber"_text, steps.size() + 1),
                       .state = claimState(row["status"]),
                       .items = row["items"],
                       .claim = claim(row["defId"])});
    ladder_.show(std::move(steps), RewardLadder::asGiven);
  }

  RewardLadder ladder_{*this};
};

/// Rewards for days on which the player has come, or paid.
class CumulativeLoginCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override {
    std::vector<RewardStep> steps;
    // Here the day is read from the row, so days may be missing: rows with num 3, 7 and 14 give
    // just those titles. The claim goes by `index`, not by the `num` that is shown, and the
    // rewards are in `item`, where the two lists above use `items`.
    for (const Value& row : sortedBy("num", content()["list"]))
      steps.push_back({.title = formatText("dayNumber"_text, row["num"]),
                       .state = claimState(row["status"]),
                       .items = row["item"],
                       .claim = claim(row["index"])});
    // This must come before show(), which is given the steps by move and leaves nothing reliable
    // to read.
    keepRedPoint(steps);
    ladder_.show(std::move(steps), RewardLadder::claimableFirst);
  }

  RewardLadder ladder_{*this};
};

const Activities<rechargeSubcell> recharge{ACTIVITY_ID_RECHARGE};
const Activities<seventhLoginSubcell> seventhLogin{ACTIVITY_ID_SEVENTH_LOGIN};
// One class serves four activities, as it reads just the `list` in content(); a further one needs
// the same row fields.
const Activities<CumulativeLoginCell> cumulativeLogin{
    ACTIVITY_ID_CUMULATIVE_LOGIN, ACTIVITY_ID_CUMULATIVE_LOGIN_2, ACTIVITY_ID_CUMULATIVE_LOGIN_3,
    ACTIVITY_ID_RECHARGE_DAYS};

}  // namespace
