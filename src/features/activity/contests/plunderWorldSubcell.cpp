/*
 * Offers rewards for how often something was done, a raid or an opened chest depending on the
 * activity's id. refresh() builds the ladder from plunderWorldData and works out the state of each
 * row itself, from the count and the marks.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/RewardLadder.h"

namespace {

/// Rewards for how often something was done: raids, or chests of the beast.
class plunderWorldSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;

  RewardLadder ladder_{*this};
};

void plunderWorldSubcell::refresh() {
  const auto& counted = data<plunderWorldData>();
  const int64_t have = counted.num.toInt();
  std::vector<RewardStep> steps;
  for (const Value& row : counted.list.items()) {
    const int64_t index = row["index"].toInt(), need = row["num"].toInt();
    // The count is tested before this mark: with 7 done, a need of 10 is locked whatever the mark
    // says, while a need of 5 is claimed or ready by its mark.
    const bool isClaimed = hasMark(counted.gls, index);
    steps.push_back(
        {.title = activityId == ACTIVITY_ID_NIANSHOU_BOX ? "chestsOpened"_text : "raidsOfEvent"_text,
         .state = have < need ? ClaimState::locked
                  : isClaimed ? ClaimState::claimed
                              : ClaimState::ready,
         .items = row["reward"],
         .claim = claim(index),
         .have = have,
         .need = need});
  }
  showTimeLeft(counted.day, "endsIn"_text);
  // Has to come before the ladder is shown, as the steps are moved away there.
  keepRedPoint(steps);
  ladder_.show(std::move(steps));
}

const Activities<plunderWorldSubcell> plunderWorld{ACTIVITY_ID_NIANSHOU_BOX, ACTIVITY_ID_PLUNDER_WORLD,
                                                   ACTIVITY_ID_PLUNDER_WORLD_2};

}  // namespace
