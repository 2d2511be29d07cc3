/*
 * Fills the panel from everyDayBuyData on each refresh: the daily pack, the buy button, and a bar
 * of chests whose states follow from the days reached and the marks of earlier claims.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/ChestBar.h"
#include "activity/blocks/offers.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/giftDetailCell.h"
#include "engine/ui/Button.h"
#include "model/formatText.h"

namespace {

/// A plan that is bought once: a pack every day, and more for several days.
class EveryDayBuy final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;
};

void EveryDayBuy::refresh() {
  const auto& plan = data<everyDayBuyData>();
  const bool isBought = plan.buy.toBool();
  RewardRow(*this, "Panel_Table_Node").show(contentsOf(plan.rwd.toInt()));
  showOffer(*this, "Button_buy", plan.rid.toInt(), !isBought);
  // Comes after showOffer(), which fills the same button and could otherwise replace this title.
  if (isBought) widget<Button>("Button_buy").setTitle("bought"_text);

  const double days = plan.nm.toNumber();
  std::vector<Chest> chests;
  std::vector<double> goals;
  for (const Value& reward : plan.tr.items()) {
    // Counted from 1 in the order of tr. The number is both looked up in ls and sent with the
    // claim, so the rewards must not be reordered here.
    const int64_t number = int64_t(chests.size()) + 1;
    // Pushed before the state is chosen, which reads it back as goals.back(): with 5 days, goal 3
    // is ready and goal 7 locked.
    goals.push_back(reward[0].toNumber());
    const bool isClaimed = hasMark(plan.ls, number);
    chests.push_back({formatText("dayNumber"_text, reward[0]),
                      isClaimed              ? ClaimState::claimed
                      : days >= goals.back() ? ClaimState::ready
                                             : ClaimState::locked,
                      contentsOf(reward[1].toInt()), claim(number)});
  }
  ChestBar(*this).show(chests, stepsReached(days, goals));
  keepRedPoint(chests);
}

const Activities<EveryDayBuy> everyDayBuy{ACTIVITY_ID_EVERY_DAY_BUY};

}  // namespace
