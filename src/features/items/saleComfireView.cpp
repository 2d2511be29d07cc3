/*
 * Asks for a bid on one auction lot and sends it if it beats the highest one known. openBid hands
 * over the name, price and lot; setData shows them, takes newer prices from the player's
 * crossSaleList into `highest_`, and lets the OK button compare the typed number with that.
 */
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/TextField.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// A bid for a lot of the cross-server auction, which must be higher than the last one.
class saleComfireView final : public View {
 public:
  using View::View;
  void setData(const std::string& itemName, int64_t price, const Value& lot);

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    price_.setNumeric(true);
  }

  TextField& price_ = widget<TextField>("Node_EditBox");
  int64_t highest_ = 0;  // bid so far
};

void saleComfireView::setData(const std::string& itemName, int64_t price, const Value& lot) {
  setText("name", itemName);
  // The caller's price stands for as long as the list has no entry whose index is this lot.
  highest_ = price;
  shows([this, lot] {  // others bid meanwhile
    for (const Value& one : user().crossSaleList.items())
      if (one["index"] == lot) highest_ = one["price"].toInt();
    setText("text_des2", me::formatThousands(highest_));
  });
  onClick("btn_ok", [this, lot] {
    const int64_t bid = Value(price_.text()).toInt();
    // An equal bid is refused too: with 500 as the highest, 500 brings the tip and leaves the
    // dialog open, while 501 is sent.
    if (bid <= highest_) return showTip("bidMoreThanOthers"_text);
    sendCommand(build::MSG_TRANS_CROSS_AUCTION_PRICE(lot, bid, widget<CheckBox>("selectCheck").checked()));
    close();
  });
}

}  // namespace

void openBid(const std::string& itemName, int64_t price, const Value& lot) {
  winMgr::openOnce<saleComfireView>([&](saleComfireView& window) { window.setData(itemName, price, lot); });
}
