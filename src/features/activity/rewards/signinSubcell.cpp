/*
 * Draws a month of sign-in rewards as a grid of day tiles, for the plain and the advanced activity
 * alike. refresh() finds the day that can be claimed, sets the red point by it, fills the grid and
 * scrolls there; the offer is drawn for the advanced one only. fill() draws a tile from its claim
 * state and gives a click that claims to a ready day alone.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/offers.h"
#include "common/Shown.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/TableView.h"
#include "model/formatText.h"

namespace {

/// A reward for each day of a month; the advanced one takes a purchase and gives more.
class signinSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;
  void fill(Row& tile, const Value& day);

  GridList<Value> days_{*this,
                        "ScrollView_item",
                        "Button_item",
                        [this](Row& tile, const Value& day) { fill(tile, day); },
                        {.empty = "nothingHereYet"_text}};
};

void signinSubcell::refresh() {
  const auto& month = data<signInData>();
  const std::span<const Value> days = month.items.items();
  // The first ready day counts as today. With claimed, claimed, ready it is index 2, the tile
  // labelled as day 3.
  const auto today =
      std::ranges::find(days, ClaimState::ready, [](const Value& day) { return claimState(day["status"]); });
  keepRedPoint(today != days.end());
  days_.setRecords(month.items.toVector());
  // On a low screen it may be below the others.
  if (!Shown::isRefilling()) days_.table().scrollToRow(int(today - days.begin()));

  // The plain activity stops after hiding this part, so the offer widgets below are touched only
  // for the advanced one.
  const bool isAdvanced = activityId == ACTIVITY_ID_ADVANCED_SIGN_IN;
  widget("advanced").setVisible(isAdvanced);
  if (!isAdvanced) return;
  showOffer(*this, "Button_buy", month.rechargeId);
  widget("Button_buy").setVisible(!month.active);
  const std::string discount = discountOf(month.clientShow, month.rechargeId);
  widget("Image_gaoji").setVisible(!discount.empty());
  setText("text_discount", discount);
}

void signinSubcell::fill(Row& tile, const Value& day) {
  const ClaimState state = claimState(day["status"]);
  // Only the first item of a day is shown, as a pair of item id and amount.
  const Value& reward = day["items"][0];
  viewOn<ItemCell>(tile.node(), ItemCell::Widgets{.frame = "Image_quality", .tip = "Image_quality"})
      .setItem(reward[0].toInt(), reward[1].toInt());
  // The number comes from the tile's place, so the days must arrive in calendar order.
  tile.setText("daysTxt", formatText("dayNumber"_text, tile.index + 1));
  tile.widget("shuangbei").setVisible(day["dshow"].toBool() && state != ClaimState::claimed);
  tile.widget("Panel_today").setVisible(state == ClaimState::ready);
  tile.widget("Panel_gray").setVisible(state == ClaimState::claimed);
  if (state != ClaimState::ready) return;
  tile.onClick("Image_quality",
               [order = claim(day["defId"]), picture = Weak<Node>(tile.widget("Image_quality"))] {
                 request(order, {}, {.button = picture});
               });
}

const Activities<signinSubcell> signin{ACTIVITY_ID_SIGN_IN, ACTIVITY_ID_ADVANCED_SIGN_IN};

}  // namespace
