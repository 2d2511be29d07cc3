/*
 * Asks how many of a shop's goods to buy, shows the total price and sends the purchase order. The
 * window keeps the shop and goods ids and looks the goods up in itemState() whenever its data is
 * shown, closing if they are no longer sold. The picker's count drives both the price and the
 * order.
 */
#include "common/blocks/AmountPicker.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/rewards.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "items/use.h"
#include "model/text.h"
#include "rules/purchase.h"

namespace {

/// How many of a shop's goods, and what that costs.
class BackpackBuy final : public View {
 public:
  using View::View;
  void setData(const std::shared_ptr<const shopItemData>& goods);

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    onClick("btn_ok", [this] {
      const Message order = purchaseOrder(*goods_, amount_.count());
      const Value& row = goods_->getDef();
      // Packs that are used as soon as they are bought get a popup with their contents; for other
      // goods the order alone is sent.
      if (order.c["use"].toBool() && row["useType"].toInt() == USE_PACK)
        request(
            order,
            ownerless([gained = packContents(row, amount_.count() * std::max<int64_t>(goods_->amount, 1))](
                          const Value&) { showRewardPopup(gained); }));
      else
        sendCommand(order);
      close();
    });
  }
  void refresh();
  void showPrice() { setText("Text_diamondNum", me::formatThousands(priceOf(*goods_, amount_.count()))); }

  AmountPicker amount_{*this,
                       {.slider = "Slider_worker",
                        .field = "work_num",
                        .all = "maxBtn",
                        .rounding = AmountPicker::Rounding::down},
                       [this](int64_t) { showPrice(); }};
  ItemCell& cell_ = viewOn<ItemCell>(widget("item"));
  std::shared_ptr<const shopItemData> goods_;
};

void BackpackBuy::setData(const std::shared_ptr<const shopItemData>& goods) {
  shows([this, shop = goods->shopId, id = goods->id] {
    const auto sold = itemState().shopList[shop];
    // Either the shop or the goods in it can be missing; goods_ is then null, and refresh must not
    // run because it dereferences it.
    goods_ = sold ? (*sold)[id] : nullptr;
    goods_ ? refresh() : close();
  });
}

void BackpackBuy::refresh() {
  const Value& row = goods_->getDef();
  setText("Text_ItemName", row["name"].toText());
  setText("Text_desc", row["describe"].toText());
  cell_.setItem(goods_->defId, std::max<int64_t>(goods_->amount, 1));
  widget("price").setVisible(!usableOnShip(*goods_));
  widget<Image>("Image_8").setPicture(goods_->getCostIcon());
  widget<Button>("btn_ok").setTitle(purchaseCaption(*goods_));
  // The range comes before the two lines below: the label reads most() from the picker, and the
  // price reads its count.
  amount_.setRange(1, mostOf(*goods_));
  setText("max_label", "/ " + me::formatThousands(amount_.most()));
  showPrice();
}

}  // namespace

void openBuy(const std::shared_ptr<const shopItemData>& goods) {
  winMgr::openOnce<BackpackBuy>([&](BackpackBuy& window) { window.setData(goods); });
}
