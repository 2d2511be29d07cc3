#include "city/buildings/buildShopView.h"

#include "city/buildings/bShopItem.h"
#include "city/city.h"
#include "common/Client.h"
#include "common/notices/feedback.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "engine/ui/TableView.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "protocol/Message.h"
#include "task/task.h"

void openBuildShop(std::string_view type) {
  auto& shop = winMgr::openOnce<buildShopView>();
  if (type == "gems")
    shop.select(buildShopView::SHOPTYPE_IAP);
  else if (!type.empty())
    shop.pointAt(type, false);
}

bool pointInBuildShop(std::string_view type) {
  auto* shop = winMgr::getWindow<buildShopView>();
  if (shop) shop->pointAt(type, true);
  return shop;
}

void buildShopView::init() {
  closeOn({"fixLayout", "close"});
  onMessage(MsgType::RECHARGE, [this](const Value&) {
    if (pages[tabs_.selected()] != SHOPTYPE_IAP) return;
    showTip(engine().texts.get("tid90930"));
    fill(SHOPTYPE_IAP);
  });
  for (int tab = 0; tab < int(std::size(pages)); tab++)
    tabs_.setBadge(tab, client().settings.getNewBuildingPageFlag(pages[tab]) == 1);
  select(SHOPTYPE_RES);
}

void buildShopView::onShown() {
  constexpr int64_t teachesBuilding = 8;
  isShown_ = true;
  if (guideHelper::getGuideIndex() < teachesBuilding) guideHelper::nextStepByOpt();
  point();
}

void buildShopView::select(Page page) {
  tabs_.select(int(std::ranges::find(pages, page) - pages));
  fill(page);
}

void buildShopView::fillBuilding(Row& card, const Value& goods) {
  viewOn<bShopItem>(card.node()).setData(goods);
}

void buildShopView::fillPack(Row& card, const std::shared_ptr<rechargeData>& pack) {
  showGemPack(card, *pack);
}

void buildShopView::fill(Page page) {
  const bool sellsGems = page == SHOPTYPE_IAP;
  widget("list").setVisible(!sellsGems);
  widget("listRecharge").setVisible(sellsGems);
  if (sellsGems) return packs_.setRecords(gemPacks(), 0);
  constexpr int64_t seen = 2;
  client().settings.setNewBuildingPageFlag(page, seen);
  tabs_.setBadge(tabs_.selected(), false);
  std::vector<Value> goods;
  for (const Value& row :
       cfgStore().row(CfgType::BUILDING_SHOP_TYPE, user().countryId, int64_t(page)).items())
    goods.push_back(row);
  std::ranges::stable_sort(goods, {}, [](const Value& row) { return row["sort"].toInt(); });
  buildings_.setRecords(std::move(goods), 0);
}

// ---------------------------------------------------------------- the tutorial's pointer

void buildShopView::pointAt(std::string_view type, bool forced) {
  target_ = type;
  forced_ = forced;
  for (const Page page : pages)
    for (const Value& goods :
         cfgStore().row(CfgType::BUILDING_SHOP_TYPE, user().countryId, int64_t(page)).items())
      if (goods["def"]["type"].text() == type) {
        select(page);
        return point();
      }
}

void buildShopView::point() {
  if (!isShown_ || target_.empty() || target_ == BUILDING_TYPE_WONDER) return;
  const auto& goods = buildings_.records();
  const auto at = std::ranges::find(goods, std::string_view(target_),
                                    [](const Value& row) { return row["def"]["type"].text(); });
  if (at == goods.end()) return;
  const int index = int(at - goods.begin());
  buildings_.table().scrollToRow(index);
  if (Node* card = buildings_.table().row(index))
    guideHelper::pointAt(widgetBelow(*card, "needBtn"), forced_);
  target_.clear();
}
