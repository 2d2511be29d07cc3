/*
 * Shows the contents of a pack in a window and works out what a pack brings. Both functions use
 * the same form, a list of [item, count] pairs, so what contentsOf() returns can go straight to
 * showContents().
 */
#include "common/blocks/giftDetailCell.h"

#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/winMgr.h"
#include "model/CfgStore.h"
#include "model/itemQueries.h"
#include "tables/goods.h"

namespace {

class giftDetailCell final : public View {
 public:
  using View::View;

  void setItems(const Value& items) { items_.setRecords(items.toVector()); }

 private:
  void init() override { closeOn({"Button_close", "fixLayout"}); }

  // Each record is one such pair: item[0] is the item and item[1] its count.
  TableList<Value> items_{*this, "Panel_table", "prom_reward_cell", [](Row& row, const Value& item) {
                            viewOn<ItemCell>(row.node(), ItemCell::Widgets{.icon = "p_reward_icon",
                                                                           .frame = "p_reward_quilty",
                                                                           .count = "p_reward_num",
                                                                           .name = "p_reward_name"})
                                .setItem(item[0].toInt(), item[1].toInt());
                          }};
};

}  // namespace

void showContents(const Value& items) {
  winMgr::openOnce<giftDetailCell>([&](giftDetailCell& window) { window.setItems(items); });
}

Value contentsOf(int64_t itemId) {
  constexpr int64_t itself[] = {121, USE_CHOICE};  // kinds that hold nothing else
  const Value& item = cfgStore().row(CfgType::ETC, itemId);
  const Value contents = boxContents(item);
  // The listed kinds stand for themselves even if boxContents() finds something in them, and so
  // does an item without contents: 2001 would give [[2001, 1]]. The result is thus never an empty
  // list.
  const bool isItself = std::ranges::count(itself, item["useType"].toInt()) || contents.size() == 0;
  return isItself ? Value::list({Value::list({itemId, 1})}) : contents;
}
