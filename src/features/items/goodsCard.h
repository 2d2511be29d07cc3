#pragma once

#include "common/blocks/TableList.h"
#include "engine/ui/TableView.h"
#include "items/use.h"
#include "model/itemQueries.h"

/// An item of the player's, or what a shop sells.
struct Ware {
  OwnItem item;
  std::shared_ptr<const shopItemData> goods;
};

/// What it is, what it costs, how many are left, and the button that uses or buys it: on a card of the layout
/// "goodsCard".
void showWare(Row& card, const Ware& ware);

/// Wares two side by side, in a table of the layout, which includes "goodsCard".
class WareList : public GridList<Ware> {
 public:
  explicit WareList(View& window, std::string_view table = "Node_tab")
      : GridList(window, table, "a_shop_cell_bg", showWare, {.empty = "nothingHereNow"_text}) {}

  /// For wares that have nothing to do with those before.
  void toTop() { table().scrollToRow(0); }
  /// All that a shop sells, in the order of a few numbers of each.
  template <class Order>
  void showShop(int64_t shopId, Order order) {
    std::vector<Ware> wares;
    for (auto& goods : getShopGoods(shopId)) wares.push_back({.goods = goods});
    std::ranges::stable_sort(wares, {}, [&](const Ware& ware) { return order(*ware.goods); });
    setRecords(std::move(wares));
  }
  /// Owned ones first.
  void show(const std::vector<OwnItem>& owned,
            const std::vector<std::shared_ptr<const shopItemData>>& goods) {
    std::vector<Ware> wares;
    for (const auto& item : owned) wares.push_back({.item = item});
    for (const auto& one : goods) wares.push_back({.goods = one});
    setRecords(std::move(wares));
  }
};
