/*
 * Ties a button to an offer of the payment state, with its price and the purchase, and reads
 * discounts out of a text list.
 */
#include "activity/blocks/offers.h"

#include "common/me.h"
#include "engine/ui/Button.h"
#include "items/items.h"
#include "model/records/payments.h"
#include "model/state/payments.h"
#include "model/text.h"
#include "protocol/Message.h"

void showOffer(View& view, std::string_view name, int64_t offerId, bool isForSale) {
  const auto offer = paymentState().recharge[offerId];
  auto& button = view.widget<Button>(name);
  // A known offer shows its price even when it is not for sale. Without one, "$ ?" stands for a
  // price yet to come, and "sold out" for an offer that has ended.
  button.setTitle(offer ? offer->rmb : isForSale ? "$ ?" : std::string("soldOut"_text));
  me::setBtnEnabled(button, offer && isForSale);
  view.onClick(name, [&button, offerId] {
    // Locks the button before buying, so that a quick second tap does not order twice.
    button.lockClicks(1);
    buyOffer(offerId);
  });
}

// For "7,30;301,50" and offer 301, the first entry does not match and the second gives "50%".
// Entries without exactly two parts are passed over, and the first match wins.
std::string discountOf(const Value& clientShow, int64_t offerId) {
  for (const std::string_view entry : me::splitStr(clientShow.text(), ';')) {
    const auto parts = me::splitStr(entry, ',');
    if (parts.size() == 2 && Value(parts[0]).number() == double(offerId)) return std::string(parts[1]) + "%";
  }
  return "";
}
