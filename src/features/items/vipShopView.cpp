/*
 * Lists items that the player can use together with goods that he can buy, as told by a Page. The
 * functions at the end pick a constant page and hand it to setPage, which asks for the shop's
 * goods if the page names a shop, and refresh builds the list from the page's use and shop. The
 * two VIP pages share the window through tabs, which swap the page in place.
 */
#include "common/ScriptScreens.h"
#include "common/blocks/TabBar.h"
#include "common/request.h"
#include "items/goodsCard.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/state/items.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/goods.h"

namespace {

/// Items of a use, owned and for sale, or all that a shop sells.
struct Page {
  TextId title;
  // 0 means that the page has none. With both, as for SHOP_SHIP, the items of the use stand beside
  // the goods of that shop.
  int64_t useType = 0, shopId = 0;
};
constexpr Page vipTime{"getMoreVip"_text, USE_VIP_TIME}, vipPoints{"getMoreVip"_text, USE_VIP_POINTS},
    stamina{"stamina"_text, USE_STAMINA}, buffs{"buffsForYourArmies"_text, USE_BUFF};
// openQuickShop searches by `shopId` and takes the first match, so a second entry for the same
// shop would not be reached.
constexpr Page shops[] = {
    {"warHorns"_text, 0, SHOP_HORN},          {"strengtheningStones"_text, 0, SHOP_STONE},
    {"goodsForWarships"_text, 0, SHOP_BOAT},  {"goodsForWarships"_text, USE_SHIP_EXP, SHOP_SHIP},
    {"treasureShop"_text, 0, SHOP_TURNPLATE}, {"mapsOfMaze"_text, 0, SHOP_MAZE}};

/// What other windows need more of: the player uses what he has, and buys the rest.
class vipShopView final : public View {
 public:
  using View::View;
  void setPage(const Page& page);
  void setVipPage(int tab);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void refresh();

  Page page_;
  WareList wares_{*this};
  TabBar tabs_{*this, {"page_button_1", "page_button_2"}, [this](int tab) { setVipPage(tab); }};
};

void vipShopView::setPage(const Page& page) {
  page_ = page;
  setText("title", page.title);
  // A page without a shop requests nothing here, which is why openArmyBuffs asks for its shop
  // itself.
  if (page.shopId) shows(build::SHOP_INIT(page.shopId));
  shows([this] { refresh(); });
}

void vipShopView::setVipPage(int tab) {
  widget("tabs").setVisible(true);
  tabs_.select(tab);
  setPage(tab == 0 ? vipTime : vipPoints);
  // Both tabs fill the same list, so it has to go back to the top when the page is swapped.
  wares_.toTop();
}

void vipShopView::refresh() {
  UseTypeItems items;
  if (page_.useType) items = getUseTypeItems(page_.useType);
  // The shop's goods replace those that came with the use type; the items in `etc` stay.
  if (page_.shopId) items.shop = getShopGoods(page_.shopId);
  wares_.show(items.etc, items.shop);
  fitToRows(widget("bg"), wares_.table(), {1240, 660}, 760);

  const auto limit = itemState().shopLimit[SHOP_SHIP];
  // Stays empty for other pages, and for the ship shop until its limits are there. With a limit of
  // 20 and 6 bought, the ship shop's note gets 14 and 20.
  std::string note;
  if (page_.shopId == SHOP_SHIP && limit)
    note = formatText("leftToday"_text, limit->limit - limit->buyed, limit->limit);
  if (page_.shopId == SHOP_HORN)
    note = formatText("labelled"_text, cfgStore().row(CfgType::ETC, ITEM_HORN)["name"].toText(),
                      me::formatThousands(getItemCount(ITEM_HORN)));
  setText("text_shop_limit", note);
}

void open(const Page& page) {
  winMgr::openOnce<vipShopView>([&](vipShopView& window) { window.setPage(page); });
}

}  // namespace

// Pages count from 1 here and tabs from 0: 1 opens the items for VIP time, 2 those for VIP points.
void openVipItems(int page) {
  winMgr::openOnce<vipShopView>([page](vipShopView& window) { window.setVipPage(page - 1); });
}
void openStaminaItems() { open(stamina); }
void openArmyBuffs() {
  winMgr::openOnce<vipShopView>([](vipShopView& window) {
    window.shows(build::SHOP_INIT(SHOP_ARMY));  // one of the shops that sell them
    window.setPage(buffs);
  });
}
void openQuickShop(int64_t shopId) {
  const auto* page = std::ranges::find(shops, shopId, &Page::shopId);
  // A shop without an entry in `shops` opens nothing.
  if (page != std::end(shops)) open(*page);
}
void openMazeMaps() { openQuickShop(SHOP_MAZE); }

static const ScriptScreens vipShopScreens{{"boats", [] { openQuickShop(SHOP_BOAT); }},
                                          {"ships", [] { openQuickShop(SHOP_SHIP); }},
                                          {"horns", [] { openQuickShop(SHOP_HORN); }},
                                          {"stamina", openStaminaItems},
                                          {"armyBuffs", openArmyBuffs},
                                          {"mazeMaps", openMazeMaps}};
