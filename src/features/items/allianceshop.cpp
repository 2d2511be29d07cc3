/*
 * Shows three shops behind tabs in one window, with the player's balances and the market's
 * discount above the goods. The selected tab is the state that the rest depends on: shopId() turns
 * it into a shop, showGoods requests that shop, and refresh lists its goods. openShop and
 * openAllianceShop differ only in the tab they start on.
 */
#include "common/blocks/TabBar.h"
#include "common/blocks/descTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "items/goodsCard.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/records/techs.h"
#include "model/state/alliance.h"
#include "model/state/techs.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/purchase.h"

namespace {

/// The shops of the alliance, of VIP levels and of paid gems.
class allianceshop final : public View {
 public:
  using View::View;
  enum Tab { alliance, vip, normal };
  void showTab(Tab tab);

 private:
  void init() override;
  int64_t shopId() const {
    // The order of the ids must match enum Tab. So must the buttons and pages of tabs_ and the
    // texts in help(), which are all indexed by tab.
    return std::array{SHOP_ALLIANCE, SHOP_VIP, SHOP_PAYGEM}[size_t(tabs_.selected())];
  }
  void showGoods();
  void refresh();
  void help();

  WareList goods_{*this};
  TabBar tabs_{*this,
               {"Button_alliance_shop", "Button_VIPshop", "Button_normal_shop"},
               [this](int) {
                 showGoods();
                 goods_.toTop();
               },
               {.pages = {"Image_alliance", "Image_vip", "Image_normal"}, .allow = [](int tab) {
                  // A familyUid of 0 means no alliance. It blocks just the alliance tab and tells
                  // the player why.
                  const bool may = tab != alliance || allianceState().familyUid != 0;
                  if (!may) showTip("joinAllianceFirst"_text);
                  return may;
                }}};
};

void allianceshop::init() {
  closeOn({"Button_cancel", "fixLayout"});
  onClick("tipsBtn", [this] { help(); });
  onClick("Button_GetPoint", [] { openVipItems(1); });
  onClick("btn_gems", openPayShop);
}

void allianceshop::showTab(Tab tab) {
  // The tab is set first, because showGoods takes the shop id from it.
  tabs_.select(tab);
  showGoods();
}

void allianceshop::showGoods() {
  // The goods are asked for before they are drawn. refresh reads the tab again when it runs, so it
  // draws the shop selected at that time.
  shows(build::SHOP_INIT(shopId()));
  shows([this] { refresh(); });
}

void allianceshop::refresh() {
  setText("Text_1", me::formatThousands(techState().allianceGivenData->gongxian));
  // marketRate() is the percentage still to be paid: 92 shows a saving of 8, while 100 or more
  // leaves the text empty.
  const double saved = 100 - marketRate();
  setText("saleNum", saved > 0 ? formatText("cheaperByMarket"_text, saved) : "");
  setText("Text_vipLevel", "VIP" + std::to_string(user().vip));
  setText("paygem", me::formatThousands(user().paygem));
  // Goods with the same sort number are ordered by id, which keeps their places steady.
  goods_.showShop(shopId(), [](const shopItemData& goods) { return std::pair(goods.sort, goods.id); });
}

void allianceshop::help() {
  constexpr std::array texts{"allianceShopExplained"_text, "someGoodsNeedVip"_text, "goodsCostPaidGems"_text};
  showDescTips(widget("tipsBtn"), texts[size_t(tabs_.selected())]);
}

void open(allianceshop::Tab tab) {
  winMgr::openOnce<allianceshop>([tab](allianceshop& shop) { shop.showTab(tab); });
}

}  // namespace

void openShop() { open(allianceshop::normal); }
void openAllianceShop() { open(allianceshop::alliance); }
