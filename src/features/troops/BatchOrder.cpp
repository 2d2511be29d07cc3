/*
 * Keeps the amount, its price and the order buttons of a batch in step. An offer sets the kind,
 * the price of one and the limits; after that each change of the amount and each update of the
 * window runs show, which works everything out anew. The buttons only pass the amount on to the
 * owner's callback.
 */
#include "troops/BatchOrder.h"

#include "common/me.h"
#include "common/notices/feedback.h"
#include "engine/ui/Text.h"
#include "model/constants.h"
#include "model/text.h"

BatchOrder::BatchOrder(View& window, Callback<void(int64_t, bool)> order)
    : window_(window),
      amount_(window, {.slider = "slider_bar", .rounding = AmountPicker::Rounding::down},
              window.own([this](int64_t) { show(); })) {
  amount_.onNothing([] { showTip("noRoomForSoldiers"_text); });
  for (auto [button, atOnce] : {std::pair{"btn_train", false}, {"btn_imme", true}})
    window.onClick(button, [this, order, atOnce = atOnce] { order(amount_.count(), atOnce); });
  window.shows([this] { show(); });
}

void BatchOrder::offer(int64_t kind, const PriceRequest& one, Limits limits) {
  // True if the kind is the same as before, since exchange stores the new one and returns the old.
  const bool isNews = std::exchange(kind_, kind) == kind;
  one_ = one;
  limits_ = limits;
  amount_.setRange(limits.least, limits.most);
  // Capped as a double and converted afterwards, because what a player can afford may be too large
  // for an integer. If 80.9 can be paid for and 100 are allowed, the result is 80.
  const auto most = int64_t(std::min(maxAffordable(one), double(limits.most)));
  isNews ? amount_.suggest(most) : amount_.set(most);
  show();
}

void BatchOrder::show() {
  // Room can be less than the amount chosen, and even negative, which counts as 0 and disables
  // both buttons.
  if (amount_.count() > limits_.room) amount_.set(std::max<int64_t>(limits_.room, 0));
  const int64_t count = amount_.count();
  const PriceRequest all = one_ * double(count);
  const Stock owned = ownedStock();
  for (size_t i = 0; i < owned.size(); i++) {
    const double price = all.stock[i];
    auto& text = window_.widget<Text>(std::string(resources[i].name) + "_num");
    text.setText(me::formatThousands(price));
    text.setColor(owned[i] < price ? COLOR_RED : COLOR_BEIGE);
  }
  gems_ = gemsFor(all);
  window_.setText("need_time", me::formatTimeLeft(all.time));
  window_.setText("diamond", me::formatThousands(gems_));
  window_.setText("Text_EditBox", me::formatThousands(count));
  for (const char* button : {"btn_train", "btn_imme"}) me::setBtnEnabled(window_.widget(button), count > 0);
}
