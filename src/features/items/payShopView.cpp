#include <fmt/format.h>

#include "common/winMgr.h"
#include "items/items.h"
#include "model/records/payments.h"
#include "model/state/payments.h"
#include "protocol/Message.h"

namespace {

/// The first four offers, for those who lack a few gems for what they are about to buy.
class payShopView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    shows([this] { refresh(); });
  }
  void refresh() {
    for (int64_t id = 1; id <= 4; ++id) {
      Node& card = widget(fmt::format("Button_{}", id));
      const auto offer = paymentState().recharge[id];
      card.setVisible(offer != nullptr);
      if (offer) showGemPack(viewOn<View>(card), *offer);
    }
  }
};

}  // namespace

void openPayShop() { winMgr::openOnce<payShopView>(); }
