/*
 * Shows chests that open with the total land level, and below the same roof a ladder of tasks with
 * their progress. refresh() fills both from the content and adds descriptions and rewards of the
 * tasks from the LAND_EXPAND table.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/ChestBar.h"
#include "activity/blocks/RewardLadder.h"
#include "model/CfgStore.h"
#include "model/text.h"

namespace {

/// Chests for the level of all lands together, and tasks that raise it.
class LandExpandCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;
  void refreshBoxes();

  RewardLadder tasks_{*this};
};

void LandExpandCell::refresh() {
  showTimeLeft(until("leftTm"));
  refreshBoxes();
  std::vector<RewardStep> steps;
  std::vector<Value> tasks = content()["tasks"].toVector();
  // Sorts a copy by id as a number, so 10 comes after 9. The ladder then gets this order together
  // with the wish to have claimable tasks first.
  std::ranges::stable_sort(tasks, {}, [](const Value& task) { return task[0].toNumber(); });
  for (const Value& task : tasks) {  // id, progress, target
    // The progress doubles as a mark, so it is tested before the comparison with the target: with
    // target 5, -1 is claimed, 4 locked and 5 ready.
    constexpr int64_t claimed = -1;
    const Value& row = cfgStore().row(CfgType::LAND_EXPAND, task[0]);
    const int64_t have = task[1].toInt(), need = task[2].toInt();
    steps.push_back({.title = row["desc"].toText(),
                     .state = have == claimed ? ClaimState::claimed
                              : have >= need  ? ClaimState::ready
                                              : ClaimState::locked,
                     .items = parsePairs(row["reward"].toText()),
                     .claim = claim(task[0]),
                     .have = have,
                     .need = need});
  }
  tasks_.show(std::move(steps), RewardLadder::claimableFirst);
}

void LandExpandCell::refreshBoxes() {
  // chest is the second argument of the claim and tells it from that of a task, which sends just
  // its id.
  const int64_t level = content()["landLv"].toInt(), chest = 1;
  std::vector<Chest> chests;
  // Gets one entry for each chest that is shown, so that stepsReached() counts the same steps as
  // the bar.
  std::vector<double> goals;
  for (int64_t number = 1; number <= 5; ++number) {
    const Value& box = content()["landLvSts"][std::to_string(number)];
    const int64_t goal = box["totlaLandLv"].toInt();
    // A missing box is skipped, but the others keep their numbers: without box 2, the second chest
    // on the bar still claims number 3.
    if (!box) continue;
    goals.push_back(double(goal));
    chests.push_back({me::formatThousands(goal),
                      box["status"].toBool() ? ClaimState::claimed
                      : level >= goal        ? ClaimState::ready
                                             : ClaimState::locked,
                      box["rewards"], claim(0, chest, number)});
  }
  ChestBar(*this).show(chests, stepsReached(double(level), goals));
  setText("text_total", me::formatThousands(level));
}

const Activities<LandExpandCell> landExpand{ACTIVITY_ID_LAND_EXPAND};

}  // namespace
