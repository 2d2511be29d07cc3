// Gem packs and other offers for money that nobody has to pay: the orders and the payment server.
#include <fmt/format.h>

#include <map>

#include "practice/Feature.h"
#include "tables/process.h"

namespace {

struct GemPack {
  int64_t id;
  const char* price;
  int64_t gems, bonus, firstBonus = 0;  // the last one for the first purchase
};
constexpr GemPack gemOffers[] = {{1, "$0.99", 60, 0, 60},    {2, "$4.99", 300, 30, 300},
                                 {3, "$9.99", 680, 80, 680}, {4, "$19.99", 1280, 200, 1280},
                                 {5, "$49.99", 3280, 700},   {6, "$99.99", 6480, 1800}};

class Payments final : public Feature {
 public:
  explicit Payments(Lord& owner) : Feature(owner) {
    lord.takeFromAccount(MsgType::RECHARGE);  // these packs take their place
    on(MsgType::EXPCHAGE_GEM, [this](const Value& c) { exchange(c["num"].toInt()); });
    on(MsgType::RECHARGE_CHECK, &Payments::choose);
    onWeb("/pelko-pay/kxCommonorder", [this](const WebQuery& query) { return open(query("id")); });
    onWeb("/pelko-pay/apple/buyverify", [this](const WebQuery& query) { return verify(query); });
  }
  void signIn() override { tellPacks(); }

 private:
  void tellPacks() const {
    constexpr int64_t other = 3;  // than gems
    Value list = Value::list();
    for (const GemPack& pack : gemOffers) {
      const bool isFirst = pack.firstBonus > 0 && !bought_.contains(pack.id);
      list.push(Value::table({{"id", pack.id},
                              {"gid", fmt::format("gems.{}", pack.gems)},
                              {"type", 1},
                              {"rmb", pack.price},
                              {"icon", pack.id},
                              {"kxgold", pack.gems},
                              {"kxgive", pack.bonus},
                              {"limit", isFirst ? 1 : 0},
                              {"limitgivegold", pack.firstBonus}}));
    }
    for (const auto& [id, offer] : lord.offers)
      list.push(Value::table({{"id", id},
                              {"type", other},
                              {"rmb", offer.price},
                              {"kxgold", offer.gems},
                              {"items", listOf(offer.goods)}}));
    lord.tell(MsgType::RECHARGE, {{"list", list}});
  }

  /// Paid gems for as many others.
  void exchange(int64_t count) {
    if (!lord.pay({{PAID_GEMS, count}}, false)) return;
    lord.give({{GEMS, count}});
    lord.tell(MsgType::EXPCHAGE_GEM);
  }

  bool isForSale(int64_t id) const {
    if (std::ranges::count(gemOffers, id, &GemPack::id)) return true;
    const auto offer = lord.offers.find(id);
    return offer != lord.offers.end() && offer->second.isLeft();
  }

  /// He says in the game what he wants. The payment server knows him by his number alone, which others know.
  void choose(const Value& c) {
    if (!isForSale(c["rid"].toInt())) return lord.refuse("THAN_LIMIT_SHOP");
    chosen_ = c["rid"].toInt();
    lord.tell(MsgType::RECHARGE_CHECK, c);
  }
  /// One order for each time that he has said so.
  Value open(const std::string& packId) {
    const int64_t id = std::atoll(packId.c_str());
    if (id != chosen_ || !isForSale(id)) return Value::table({{"rs", 0}});
    chosen_ = 0;
    const std::string order = fmt::format("{}-{}", lord.uid, orders_.size() + 1);
    orders_[order] = id;
    return Value::table(
        {{"orderId", order}, {"payMode", 1}, {"itemId", fmt::format("pack.{}", id)}, {"id", id}});
  }

  /// An order brings its gems once, however often its receipt comes.
  Value verify(const WebQuery& query) {
    const auto order = orders_.find(query("orderId"));
    if (order == orders_.end() || query("receipt").empty()) return Value::table({{"rs", 0}});
    if (order->second && !isForSale(order->second)) return Value::table({{"rs", 0}});  // another was faster
    const int64_t id = std::exchange(order->second, 0);
    for (const GemPack& pack : gemOffers)
      if (pack.id == id) {
        const bool isFirst = ++bought_[id] == 1;
        lord.give({{PAID_GEMS, pack.gems + (isFirst && pack.firstBonus ? pack.firstBonus : pack.bonus)}},
                  PROCESS_RECHARGE);
        lord.tell(MsgType::RECHAGE_RESULT, {{"rmb", pack.price}, {"test", true}});
        tellPacks();
        lord.did({Deed::bought, id, pack.gems});
      }
    if (const auto offer = lord.offers.find(id); offer != lord.offers.end()) {
      lord.tell(MsgType::RECHAGE_RESULT, {{"rmb", offer->second.price}, {"test", true}});
      offer->second.sold();
      lord.did({Deed::bought, id, offer->second.gems});
    }
    return Value::table({{"rs", 1}});
  }

  void keep(Memory& memory) override { memory("orders", orders_)("bought", bought_); }
  int64_t chosen_ = 0;
  std::map<std::string, int64_t> orders_;  // the pack; 0 once it has been given
  std::map<int64_t, int64_t> bought_;      // how often
};

const Registered<Payments> payments;

}  // namespace
