// Goods for gems. What can be used is used at once.
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

// Buying and using from the backpack meet in use(). Both take the payment first, gems in one case
// and the item itself in the other, and do nothing further if that fails.
class Shop final : public Feature {
 public:
  explicit Shop(Lord& lord) : Feature(lord) {
    on(MsgType::SHOP_INIT, [this](const Value& c) { show(c["shopId"].toInt()); });
    on(MsgType::SHOP_BUY, [this](const Value& c) { buy(c); });
    on(MsgType::ROLE_BACKPACK_USE, [this](const Value& c) { open(c); });
  }

 private:
  struct Goods {
    int64_t id, shop, item, price;
  };
  // In the order of the fields above: id, shop, item, price.
  static constexpr Goods all[] = {{1, 3, 313, 60}, {2, 3, 316, 25}};

  void show(int64_t shop) {
    Value list = Value::list();
    for (const Goods& goods : all)
      if (goods.shop == shop)
        list.push(Value::table({{"id", goods.id},
                                {"itemDefId", goods.item},
                                {"itemtype", row("etc", goods.item)["useType"]},
                                {"sellType", 1},
                                {"price", goods.price},
                                {"amount", 1}}));
    lord.tell(MsgType::SHOP_INIT, Value::table({{"shopId", shop}, {"time", 86'400'000}, {"list", list}}));
  }

  void buy(const Value& c) {
    const int64_t count = c["buyAmount"].toInt();
    // What the message calls defId is the id of the goods; the item's own number is goods->item.
    const auto goods = std::ranges::find(all, c["defId"].toInt(), &Goods::id);
    // A count below 1 has to stop here, as it would make the price zero or negative.
    if (goods == std::end(all) || count <= 0) return lord.refuse("ITEM_NOT_FOUND");
    if (!lord.pay({{GEMS, goods->price * count}})) return;
    lord.tell(MsgType::SHOP_BUY,
              Value::table(
                  {{"shopId", goods->shop}, {"id", goods->id}, {"defId", goods->item}, {"amount", count}}));
    if (c["use"].toBool())
      use(row("etc", goods->item), count);
    else
      lord.give({{goods->item, count}});
  }

  void open(const Value& c) {
    // The message names a slot of the backpack, from which the kind of item is looked up.
    const int64_t item = lord.itemAt(c["itemUid"].toInt()), count = c["amount"].toInt();
    if (count <= 0 || !row("etc", item)["isUse"].toBool()) return lord.refuse("ITEM_NOT_FOUND");
    if (!lord.pay({{item, count}})) return;
    use(row("etc", item), count);
    lord.tell(MsgType::ROLE_BACKPACK_USE, c);
  }

  void use(const Value& item, int64_t count) {
    constexpr int64_t stamina = 120, fromItem = 11;
    // Items of another type have no effect here.
    if (item["useType"].toInt() != stamina) return;
    // Three items with an effect of 10 lift 50 to 80. No upper bound is applied.
    const int64_t value = lord.info()["power"].toInt() + item["useEffect"].toInt() * count;
    lord.info().set("power", value);
    lord.tell(MsgType::ROLE_POWER_UPDATE, Value::table({{"value", value}, {"process", fromItem}}));
  }
};

const Registered<Shop> registered;

}  // namespace
