/*
 * Asks how many of an owned item to use and previews what that brings. askHowMany passes the item
 * and an optional callback; refresh sets the range from the count in the bag, and showGain follows
 * the picker. On confirmation the count goes to the callback, or to sendUse if there is none.
 */
#include "common/blocks/AmountPicker.h"
#include "common/blocks/ItemCell.h"
#include "common/winMgr.h"
#include "items/use.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "rules/storedResources.h"

namespace {

/// How many of an item to use, and what that brings.
class BackpackUse final : public View {
 public:
  using View::View;
  void setItem(const OwnItem& item, Callback<void(int64_t)> use);

 private:
  void init() override { closeOn({"fixLayout", "close"}); }
  void refresh(const OwnItem& item);
  void showGain();

  AmountPicker amount_{*this,
                       {.slider = "Slider_worker",
                        .field = "Node_EditBox",
                        .all = "maxBtn",
                        .rounding = AmountPicker::Rounding::down},
                       [this](int64_t) { showGain(); }};
  ItemCell& cell_ = viewOn<ItemCell>(widget("item"));
  OwnItem item_;
};

void BackpackUse::setItem(const OwnItem& item, Callback<void(int64_t)> use) {
  // The callback is kept in the button's handler, while item_ is read at the tap and so is the
  // record of the last refresh.
  onClick("btn_ok", [this, use = std::move(use)] {
    close();
    use ? use(amount_.count()) : sendUse(item_, amount_.count());
  });
  shows([this, uid = item->uid] { refresh(findItem(uid)); });
}

void BackpackUse::refresh(const OwnItem& item) {
  if (!item) return close();
  item_ = item;
  setText("Goods_num", formatText("useItem"_text, item->getDef()["name"].toText()));
  setText("max_label", "/ " + me::formatThousands(item->count));
  cell_.setItem(item->defId, item->count);
  // The count held bounds the picker. The range is set before showGain, which multiplies by the
  // picked count.
  amount_.setRange(1, item->count);
  showGain();
}

void BackpackUse::showGain() {
  const Value& row = item_->getDef();
  const int64_t useType = row["useType"].toInt();
  const StoredResource* resource = resourceOfUseType(useType);
  // A gain is shown for items that give a stored resource or stamina; for other use types it stays
  // hidden, though its texts are still filled.
  widget("gain").setVisible(resource || useType == USE_STAMINA);
  // useEffect is the yield of one piece: 1000 with 5 picked is shown as 5000 in short form.
  setText("text_num_out", me::formatShortNumber(row["useEffect"].toNumber() * double(amount_.count())));
  // Stamina is the one visible case without a StoredResource, so it can serve as the fallback.
  setText("text_name_out", resource ? resource->text : "stamina"_text);
}

}  // namespace

void askHowMany(const OwnItem& item, Owned<void(int64_t)> use) {
  winMgr::openOnce<BackpackUse>([&](BackpackUse& window) { window.setItem(item, use); });
}
