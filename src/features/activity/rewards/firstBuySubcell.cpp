/*
 * Shows the gift for a first purchase with its discount and items, and a button that claims it or,
 * before the purchase, leads to the gem offers.
 */
#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "common/blocks/RewardRow.h"
#include "engine/ui/Image.h"

namespace {

/// A gift for the first purchase.
class firstBuySubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override {
    const auto& gift = data<firstBuyData>();
    // The language is part of the file name, so each language needs a picture of its own.
    widget<Image>("Image_6").setPicture("huodong_shouchong_" + engine().texts.language() + ".png");
    setText("text_discount", gift.clientShow.toText() + "%");
    widget("discount").setVisible(bool(gift.clientShow));
    RewardRow(*this, "Panel_item", {.centred = true}).show(gift.items);
    constexpr int64_t toBuy = 3;
    // Status 3 waits for the purchase and 1 is ready to claim. All other values, 0 among them,
    // count as claimed.
    const ClaimState state = gift.status == toBuy ? ClaimState::locked
                             : gift.status == 1   ? ClaimState::ready
                                                  : ClaimState::claimed;
    ClaimButton button(*this, {.button = "Button_lingqu", .claimed = "Button_yilingqu"});
    button.show(state, claim());
    if (state == ClaimState::locked)
      button.leadTo("buyGems"_text, [] {
        closeActivities();
        openOffers(ACTIVITY_ID_RECHARGE_GEM);
      });
  }
};

const Activities<firstBuySubcell> firstBuy{ACTIVITY_ID_FIRST_BUY};

}  // namespace
