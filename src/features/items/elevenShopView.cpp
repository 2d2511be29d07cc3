/*
 * Shows the goods of one timed shop, with the time left and the current discount above them.
 * Opening the window requests the shop, and refresh draws from itemState(). The window can also be
 * opened by scripts, under the name registered at the end.
 */
#include "common/ScriptScreens.h"
#include "common/blocks/countdown.h"
#include "common/blocks/descTips.h"
#include "common/request.h"
#include "items/goodsCard.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/state/items.h"
#include "protocol/build.h"

namespace {

/// A shop that opens for some hours. Its prices follow what has been bought.
class elevenShopView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"Button_cancel", "fixLayout"});
    explain(*this, "tipBtn", "moreBoughtAllCheaper"_text);
    shows(build::SHOP_INIT(SHOP_ELEVEN));
    shows([this] { refresh(); });
  }
  void refresh();

  WareList goods_{*this};
};

void elevenShopView::refresh() {
  // The goods are listed even without this information; the time and the discount are then left as
  // they are.
  if (const auto shop = itemState().elevenShopInfos) {
    countDown(widget<Text>("Text_leftTime"), shop->time, {.text = [](double seconds) {
                return formatText("timeRemainingIs"_text, me::formatActTimeLeft(seconds));
              }});
    // comsumeAgio is the share still to be paid: 0.75 reads as 25 percent off, and 1 as none.
    const double off = (1 - shop->comsumeAgio) * 100;
    setText("agioTxt", off == 0 ? "none"_text : me::formatNumber(off) + "percentOff"_text);
  }
  goods_.showShop(SHOP_ELEVEN, [](const shopItemData& goods) { return std::pair(goods.sort, goods.id); });
}

}  // namespace

void openDiscountShop() { winMgr::openOnce<elevenShopView>(); }

static const ScriptScreens shopScreens{{"discounts", openDiscountShop}};
