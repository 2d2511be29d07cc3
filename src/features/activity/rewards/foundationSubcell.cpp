/*
 * Shows a fund with its price and gains, the button that buys it and a ladder with a step for each
 * town centre level. All of it is set from the activity's data at each refresh, and fund.active
 * decides whether the fund is still on offer.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/RewardLadder.h"
#include "activity/blocks/offers.h"
#include "engine/ui/Button.h"
#include "model/formatText.h"
#include "model/text.h"

namespace {

/// A fund that is bought once and pays back at every level.
class foundationSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;

  RewardLadder ladder_{*this};
};

void foundationSubcell::refresh() {
  const auto& fund = data<foundationData>();
  setText("TextAtlas_percent", fund.firstMultiplying.toText() + "%");
  setText("AtlasLabel_diamond", me::formatThousands(fund.secondMultiplying.toNumber()));
  setText("Text_recharge", formatText("forGemsOnce"_text, me::formatThousands(fund.changeLimit.toNumber())));
  showOffer(*this, "Button_recharge", fund.rechargeId, !fund.active);
  // Comes after showOffer, which works on the same button.
  if (fund.active) widget<Button>("Button_recharge").setTitle("bought"_text);

  std::vector<RewardStep> steps;
  // A mark has one reward, wrapped here as a list of items. Its level names both the step and the
  // claim.
  for (const Value& mark : fund.dlist.items())
    steps.push_back({.title = formatText("townCentreLevel"_text, mark["lv"]),
                     .state = reversedClaimState(mark["status"]),
                     .items = Value::list({mark["rewarder"]}),
                     .claim = claim(mark["lv"])});
  // Has to read the steps before the next line moves them away.
  keepRedPoint(steps);
  ladder_.show(std::move(steps));
}

const Activities<foundationSubcell> foundation{ACTIVITY_ID_FOUNDATION};

}  // namespace
