/*
 * Shows two ladders of point rewards, one per tab, out of a single answer from the server. refresh
 * sets the texts and badges for both sides, then has showSteps build the ladder of the selected
 * one; a change of tab calls showSteps again without asking the server.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/RewardLadder.h"
#include "common/blocks/TabBar.h"
#include "model/text.h"

namespace {

/// Points of the player and of his alliance, each with rewards.
class AllianceStrengthCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  struct Side {
    std::string_view rewards, points;
  };
  // The index is at once the tab's number and the type sent with a claim, so this order must match
  // the buttons of tabs_ and what the server expects: 0 for the player, 1 for the alliance.
  static constexpr Side sides[] = {{"rewards", "value"}, {"familyRewards", "familyValue"}};

  void init() override { tabs_.select(0); }
  void refresh() override;
  void showSteps(int side);

  // Declared before tabs_, whose callback uses it, so it is constructed first and destroyed last.
  RewardLadder ladder_{*this};
  TabBar tabs_{*this, {"Button_PRank", "Button_FRank"}, [this](int side) { showSteps(side); }};
};

void AllianceStrengthCell::refresh() {
  showTimeLeft(until("countdown", 1));
  setText("text_myScore", "pointsLabel"_text + me::formatThousands(content()["value"].toNumber()));
  setText("text_daily_score", "todaySoFar"_text + me::formatThousands(content()["score"].toNumber()) + "/" +
                                  me::formatThousands(content()["maxValue"].toNumber()));
  // Looks at both sides, not just the visible one: the panel's red point may go only when neither
  // has a reward waiting.
  bool isAnyReady = false;
  for (int side = 0; side < 2; ++side) {
    const bool isReady = std::ranges::any_of(content()[sides[side].rewards].items(), [](const Value& row) {
      return claimState(row["state"]) == ClaimState::ready;
    });
    tabs_.setBadge(side, isReady);
    isAnyReady |= isReady;
  }
  keepRedPoint(isAnyReady);
  showSteps(tabs_.selected());
}

void AllianceStrengthCell::showSteps(int side) {
  std::vector<RewardStep> steps;
  // A step is claimed by its score: the alliance's step of 500 points sends claim(500, 1). The
  // same score is the goal its progress is measured against.
  for (const Value& row : sortedBy("score", content()[sides[side].rewards]))
    steps.push_back({.title = "points"_text,
                     .state = claimState(row["state"]),
                     .items = row["reward"],
                     .claim = claim(row["score"], side),
                     .have = content()[sides[side].points].toInt(),
                     .need = row["score"].toInt()});
  ladder_.show(std::move(steps), RewardLadder::claimableFirst);
}

const Activities<AllianceStrengthCell> allianceStrength{ACTIVITY_ID_ALLIANCE_STRENGTH};

}  // namespace
