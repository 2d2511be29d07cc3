/*
 * Runs the shop window in which the player picks a new building or a gem pack. openBuildShop()
 * goes straight to the gem page or leaves it to pointAt() to find the page that sells a type; both
 * go through select(), which marks the tab and has fill() load the cards. The hint needs a target
 * and a window on screen, so pointAt() and onShown() both call point(), and the later of the two
 * gives it. findInBuildShop() hands other code the same order button while the window exists.
 */
#include "city/buildings/bShopItem.h"
#include "city/city.h"
#include "common/Client.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/notices/guideView.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "engine/ui/TableView.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/records/payments.h"
#include "protocol/Message.h"

namespace {

/// New buildings on four pages, and gem packs on a fifth.
class buildShopView final : public View {
 public:
  using View::View;

  /// As BUILDING_SHOP rows number them.
  enum Page { SHOPTYPE_RES = 1, SHOPTYPE_MTY, SHOPTYPE_ITA, SHOPTYPE_MAE, SHOPTYPE_IAP };
  void select(Page page);
  /// Selects the page that sells the type and points at its card, as soon as the window is shown.
  void pointAt(std::string_view type);
  /// The button that orders one, or what was pointed at; null if it is on another page.
  Node* offer(std::string_view type);

 private:
  // In the order of the tabs: the index of a tab in tabs_ is the index of its page here, so both
  // lists must change together.
  static constexpr Page pages[] = {SHOPTYPE_IAP, SHOPTYPE_RES, SHOPTYPE_ITA, SHOPTYPE_MTY, SHOPTYPE_MAE};

  static void fillBuilding(Row& card, const Value& goods);
  static void fillPack(Row& card, const std::shared_ptr<const rechargeData>& pack);

  void init() override;
  void onShown() override;
  void fill(Page page);
  void point();

  std::string target_;  // what the player has come for
  bool isShown_ = false;

  TabBar tabs_{
      *this, {"bs_IAP", "bs_RES", "bs_ITA", "bs_MTY", "bs_MAE"}, [this](int tab) { fill(pages[tab]); }};
  // BUILDING_SHOP rows
  GridList<Value> buildings_{*this, "list", "building", fillBuilding};
  GridList<std::shared_ptr<const rechargeData>> packs_{*this, "listRecharge", "pack", fillPack};
};

}  // namespace

void openBuildShop(std::string_view type) {
  auto& shop = winMgr::openOnce<buildShopView>();
  type == "gems" ? shop.select(buildShopView::SHOPTYPE_IAP) : shop.pointAt(type);
}

Node* findInBuildShop(std::string_view type) {
  auto* shop = winMgr::getWindow<buildShopView>();
  return shop ? shop->offer(type) : nullptr;
}

// A flag of 1 puts the badge on a tab; fill() stores 2 when the page is opened, which keeps the
// badge off the next time.
void buildShopView::init() {
  closeOn({"fixLayout", "close"});
  for (int tab = 0; tab < int(std::size(pages)); tab++)
    tabs_.setBadge(tab, client().settings.getNewBuildingPageFlag(pages[tab]) == 1);
}

void buildShopView::onShown() {
  isShown_ = true;
  point();
}

void buildShopView::select(Page page) {
  tabs_.select(int(std::ranges::find(pages, page) - pages));
  fill(page);
}

void buildShopView::fillBuilding(Row& card, const Value& goods) {
  viewOn<bShopItem>(card.node()).setData(goods);
}

void buildShopView::fillPack(Row& card, const std::shared_ptr<const rechargeData>& pack) {
  showGemPack(card, *pack);
}

void buildShopView::fill(Page page) {
  const bool sellsGems = page == SHOPTYPE_IAP;
  widget("list").setVisible(!sellsGems);
  widget("listRecharge").setVisible(sellsGems);
  if (sellsGems) return shows([this] { packs_.setRecords(gemPacks(), 0); });
  constexpr int64_t seen = 2;
  client().settings.setNewBuildingPageFlag(page, seen);
  // Goes by the selected tab and not by the page, which is why select() moves the tab bar before
  // it calls fill().
  tabs_.setBadge(tabs_.selected(), false);
  std::vector<Value> goods;
  for (const Value& row :
       cfgStore().row(CfgType::BUILDING_SHOP_TYPE, user().countryId, int64_t(page)).items())
    goods.push_back(row);
  // Stable, so that goods with the same sort number stay in the order of their rows.
  std::ranges::stable_sort(goods, {}, [](const Value& row) { return row["sort"].toInt(); });
  buildings_.setRecords(std::move(goods), 0);
}

// ---------------------------------------------------------------- what the player has come for

void buildShopView::pointAt(std::string_view type) {
  target_ = type;
  for (const Page page : pages)
    for (const Value& goods :
         cfgStore().row(CfgType::BUILDING_SHOP_TYPE, user().countryId, int64_t(page)).items())
      if (goods["def"]["type"].text() == type) {
        select(page);
        return point();
      }
  // No page sells the type: the window still gets a page to show, but offer() finds no card there
  // and no hint appears.
  select(SHOPTYPE_RES);
}

void buildShopView::point() {
  if (!isShown_ || target_ == BUILDING_TYPE_WONDER) return;
  if (Node* button = offer(target_)) hintAt(*button);
}

Node* buildShopView::offer(std::string_view type) {
  if (type.empty()) type = target_;
  const auto& goods = buildings_.records();
  const auto at = std::ranges::find(goods, type, [](const Value& row) { return row["def"]["type"].text(); });
  if (at == goods.end()) return nullptr;
  const int index = int(at - goods.begin());
  // A card out of sight may have no node, so the list scrolls to it first. The row is then asked
  // for again and can still be null.
  if (!buildings_.table().row(index)) buildings_.table().scrollToRow(index);
  Node* card = buildings_.table().row(index);
  return card ? &widgetBelow(*card, "needBtn") : nullptr;
}
