/*
 * Shows three tabs of reward steps that come from one common list, in which the type of a row
 * tells its tab. A refresh sets the badge of each tab and the red point for all of them, then
 * fills the ladder for the selected tab. Choosing a tab only fills the ladder again.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/RewardLadder.h"
#include "common/blocks/TabBar.h"

namespace {

/// Rewards for what was healed, killed and bought.
class fightRoadCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override { tabs_.select(0); }
  void refresh() override;
  void refreshRows();

  RewardLadder ladder_{*this};
  TabBar tabs_{*this, {"Button_treat", "Button_kill", "Button_buy"}, [this](int) { refreshRows(); }};
};

void fightRoadCell::refresh() {
  showTimeLeft(until("countDown"));
  bool isAnyReady = false;
  for (int tab = 0; tab < 3; ++tab) {
    // Types count from 1 and tabs from 0, so a ready row of type 2 puts the badge on tab 1.
    const bool isReady = std::ranges::any_of(content()["list"].items(), [tab](const Value& row) {
      return row["type"].toInt() == tab + 1 && claimState(row["status"]) == ClaimState::ready;
    });
    tabs_.setBadge(tab, isReady);
    isAnyReady |= isReady;
  }
  keepRedPoint(isAnyReady);
  refreshRows();
}

void fightRoadCell::refreshRows() {
  constexpr TextId titles[] = {"soldiersHealed"_text, "enemiesKilled"_text, "gemsBoughtToday"_text};
  const int64_t type = tabs_.selected() + 1;
  std::vector<RewardStep> steps;
  for (const Value& row : sortedBy("index", content()["list"])) {
    if (row["type"].toInt() != type) continue;
    // Index and type together name the row to claim.
    steps.push_back({.title = titles[type - 1],
                     .state = claimState(row["status"]),
                     .items = row["item"],
                     .claim = claim(row["index"], type),
                     .have = row["score"].toInt(),
                     .need = row["need"].toInt()});
  }
  ladder_.show(std::move(steps));
}

const Activities<fightRoadCell> fightRoad{ACTIVITY_ID_FIGHT_ROAD};

}  // namespace
