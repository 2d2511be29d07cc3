#include "activity/blocks/offers.h"

#include "common/me.h"
#include "engine/ui/Button.h"
#include "items/items.h"
#include "model/records/payments.h"
#include "model/state/payments.h"
#include "model/text.h"
#include "protocol/Message.h"

namespace {

/// Prices may come later than what they are for.
class offerButton final : public View {
 public:
  using View::View;
  void show(int64_t offerId, bool isForSale) {
    offerId_ = offerId;
    isForSale_ = isForSale;
    refresh();
  }

 private:
  void init() override {
    onMessage(MsgType::RECHARGE, [this] { refresh(); });
  }
  void refresh() {
    const auto offer = paymentState().recharge[offerId_];
    self<Button>().setTitle(offer ? offer->rmb : isForSale_ ? "$ ?" : std::string("soldOut"_text));
    me::setBtnEnabled(node(), offer && isForSale_);
  }

  int64_t offerId_ = 0;
  bool isForSale_ = false;
};

offerButton& offerOn(Button& button) {
  auto* known = viewAt<offerButton>(&button);
  return known ? *known : viewOn<offerButton>(button);
}

}  // namespace

void showOffer(View& view, std::string_view name, int64_t offerId, bool isForSale) {
  auto& button = view.widget<Button>(name);
  offerOn(button).show(offerId, isForSale);
  view.onClick(name, [&button, offerId] {
    button.lockClicks(1);
    buyOffer(offerId);
  });
}

std::string discountOf(const Value& clientShow, int64_t offerId) {
  for (const std::string_view entry : me::splitStr(clientShow.text(), ';')) {
    const auto parts = me::splitStr(entry, ',');
    if (parts.size() == 2 && Value(parts[0]).number() == double(offerId)) return std::string(parts[1]) + "%";
  }
  return "";
}
