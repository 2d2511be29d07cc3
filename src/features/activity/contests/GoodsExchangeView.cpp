/*
 * Lets the player pick a number of exchanges in a window and hands it to the caller's callback.
 * chooseExchanges opens the window and setData fills it; the exchange itself, and how many are
 * possible, are left to the caller.
 */
#include "activity/contests/GoodsExchangeView.h"

#include "common/blocks/AmountPicker.h"
#include "common/blocks/ItemCell.h"
#include "common/winMgr.h"
#include "engine/ui/Button.h"
#include "model/CfgStore.h"
#include "model/text.h"

namespace {

class GoodsExchangeView final : public View {
 public:
  using View::View;
  void setData(int64_t itemId, int64_t most, Callback<void(int64_t)> chosen);

 private:
  void init() override { closeOn({"fixLayout", "close"}); }

  AmountPicker amount_{*this,
                       {.slider = "Slider_worker",
                        .field = "work_num",
                        .all = "maxBtn",
                        .rounding = AmountPicker::Rounding::down}};
};

void GoodsExchangeView::setData(int64_t itemId, int64_t most, Callback<void(int64_t)> chosen) {
  const Value& row = cfgStore().row(CfgType::ETC, itemId);
  setText("Text_ItemName", row["name"].toText());
  setText("Text_desc", row["describe"].toText());
  viewOn<ItemCell>(widget("item")).setItem(itemId, 1);
  // The layout has a place for a price, which this window has no value for.
  widget("price").setVisible(false);
  widget<Button>("btn_ok").setTitle("exchange"_text);
  // Starts at 1, as closing the window is the way to choose nothing.
  amount_.setRange(1, most);
  setText("max_label", "/ " + me::formatThousands(most));
  // Reads the count before closing, because the picker belongs to the window. The callback comes
  // last, so whatever it opens does not meet this window still in front.
  onClick("btn_ok", [this, chosen] {
    const int64_t count = amount_.count();
    close();
    chosen(count);
  });
}

}  // namespace

void chooseExchanges(int64_t itemId, int64_t most, Owned<void(int64_t)> chosen) {
  // The lambda holds the arguments by reference and moves the callback out, so it is meant to run
  // once, before this function returns.
  winMgr::openOnce<GoodsExchangeView>(
      [&](GoodsExchangeView& window) { window.setData(itemId, most, std::move(chosen)); },
      {.layout = "BackpackBuy"});
}
