/*
 * Orders the steps of an activity by how far each is, then fills a row for each with progress,
 * rewards and a button.
 */
#include "activity/blocks/RewardLadder.h"

#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/RewardRow.h"

void RewardLadder::show(std::vector<RewardStep> steps, Order order) {
  // Sorts by rank 0, 1 or 2. Under claimableFirst, locked, claimed, ready get 1, 2, 0 and come out
  // as ready, locked, claimed. Under claimedLast whatever is unclaimed shares rank 0, and the
  // stable sort keeps its order.
  std::ranges::stable_sort(steps, {}, [order](const RewardStep& step) {
    const bool isFirst = order != claimableFirst || step.state == ClaimState::ready;
    return order == asGiven ? 0 : step.state == ClaimState::claimed ? 2 : isFirst ? 0 : 1;
  });
  steps_.setRecords(std::move(steps));
}

void RewardLadder::fill(Row& row, const RewardStep& step) {
  row.setText("Text_title", step.title);
  if (step.need > 0)
    HaveNeedBar(row, {.text = "Text_progress"}).show(step.have, step.need, step.state == ClaimState::claimed);
  row.widget("Image_ready").setVisible(step.state == ClaimState::ready);
  RewardRow(row, "Panel_itemIcon", {.scale = 0.55}).show(step.items);
  ClaimButton(row).show(step.state, step.claim);
  // Follows show, which sets up the same button for claiming; a locked step with somewhere to go
  // then uses it to lead there.
  if (step.state == ClaimState::locked && step.go) ClaimButton(row).leadTo(step.goCaption, step.go);
}
