/*
 * Shows a one-time pack with its items, time left, discount and price, and sells it for an item
 * the player already holds. refresh() draws everything from the activity's data and enables the
 * button only while the status is ready. A click goes to buy(), which reads the data again and
 * either sends the claim or leads to the offers.
 */
#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/offers.h"
#include "common/blocks/RewardRow.h"
#include "common/me.h"
#include "engine/ui/Button.h"
#include "model/itemQueries.h"
#include "model/text.h"

namespace {

/// One pack for new lords, paid with what they have.
class newComerSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    onClick("Button_buy", [this] { buy(); });
  }
  void refresh() override;
  void buy();
};

void newComerSubcell::refresh() {
  const auto& pack = data<newComerData>();
  const bool isForSale = claimState(pack.status) == ClaimState::ready;
  showTimeLeft(pack.time);
  RewardRow(*this, "Node_middle", {.scale = 0.9, .centred = true}).show(pack.items);
  const std::string discount = discountOf(pack.clientShow, pack.price.toInt());
  widget("discount").setVisible(!discount.empty());
  setText("text_discount", discount);

  auto& button = widget<Button>("Button_buy");
  me::setBtnEnabled(button, isForSale);
  // The title is empty while the pack is for sale, since the price widget then takes its place.
  button.setTitle(isForSale ? "" : "bought"_text);
  widget("price").setVisible(isForSale);
  widget<Image>("Image_diamond").setPicture(itemIcon(pack.itemid));
  setText("Text_Diamond", me::formatThousands(pack.price.toNumber()));
}

void newComerSubcell::buy() {
  const auto& pack = data<newComerData>();
  // With a price of 500, holding 499 opens the offers and sends nothing; holding exactly 500
  // claims.
  if (getItemCount(pack.itemid) < pack.price.toInt()) return openOffers();
  send(claim(), "Button_buy");
}

const Activities<newComerSubcell> newComer{ACTIVITY_ID_NEW_COMER};

}  // namespace
