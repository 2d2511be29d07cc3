// VIP levels: points, the gift of each day and the packs.
#include "practice/features/Vip.h"

#include <algorithm>
#include <cstdio>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

/// The server knows until when; the client is told how long.
int64_t timeLeft(const Value& info) { return leftUntil(info["vipUntil"].toInt()); }

void tellVip(Lord& lord, int64_t points, int64_t milliseconds) {
  const Value& info = lord.info();
  lord.tell(MsgType::ROLE_VIP_UPDATE, {{"level", info["vipLevel"]},
                                       {"vipExp", info["vipExp"]},
                                       {"todayExp", info["todayExp"]},
                                       {"vipTime", timeLeft(info)},
                                       {"buy", info["buy"]},
                                       {"daily", info["daily"].toBool()},
                                       {"addExp", points},
                                       {"addTime", milliseconds}});
}

class Vip final : public Feature {
 public:
  explicit Vip(Lord& owner) : Feature(owner) {
    Value& info = lord.info();
    if (!info.has("vipLevel")) info.set("vipLevel", 1);
    info.set("vipUntil", serverNow() + info["vipTime"].toInt());
    info.set("buy", Value::list());
    info.set("daily", false);
    on(MsgType::VIP_DAY_BUY,
       [this](const Value& c) { c["daily"].toInt() ? buyPack(c["vip"].toInt()) : giveToday(); });
    on(MsgType::VIP_LEVEL_UP, [this](const Value&) { levelUp(); });
  }
  void signIn() override { lord.info().set("vipTime", timeLeft(lord.info())); }
  /// The privileges of his level, while his time runs.
  void grant(Bonuses& grant) const override {
    if (timeLeft(lord.info()) > 0)
      for (const Value& privilege : rows("vip_info").items())
        if (privilege["viplevel"].toInt() == level()) grant.addAll(privilege["property"]);
  }
  void newDay() override {
    lord.info().set("buy", Value::list());
    lord.info().set("daily", false);
    lord.info().set("todayExp", 0);
    tellVip(lord, 0, 0);
  }

 private:
  int64_t level() const { return lord.info()["vipLevel"].toInt(); }
  /// "9017:60|5001|300&5101|0": the price of a level's pack, the pack and the gift of each day.
  struct Gifts {
    long price = 0, pack = 0, today = 0;
  };
  static Gifts giftsOf(int64_t level) {
    Gifts gifts;
    std::sscanf(row("vip_df", level)["pkgdata"].toText().c_str(), "%*d:%ld|%ld|%*d&%ld", &gifts.price,
                &gifts.pack, &gifts.today);
    return gifts;
  }

  void giveToday() {
    if (lord.info()["daily"].toBool()) return lord.refuse("ITEM_NOT_ENOUGH");
    lord.info().set("daily", true);
    lord.give({{giftsOf(level()).today, 1}});
    lord.tell(MsgType::VIP_DAY_BUY, {{"daily", 0}});
    tellVip(lord, 0, 0);
  }

  void buyPack(int64_t wanted) {
    Value bought = lord.info()["buy"].copy();
    const Gifts gifts = giftsOf(wanted);
    const bool isBought = std::ranges::count(bought.items(), Value(wanted)) > 0;
    if (wanted > level() || isBought || !gifts.pack) return lord.refuse("ITEM_NOT_ENOUGH");
    if (!lord.pay({{PAID_GEMS, gifts.price}})) return;
    bought.push(wanted);
    lord.info().set("buy", bought);
    lord.give({{gifts.pack, 1}});
    tellVip(lord, 0, 0);
  }

  void levelUp() {
    const int64_t missing = row("vip_df", level() + 1)["exp"].toInt() - lord.info()["vipExp"].toInt();
    if (lord.pay({{PAID_GEMS, missing}})) addVip(lord, missing);
  }
};

const Registered<Vip> vip;

}  // namespace

void addVip(Lord& lord, int64_t points, int64_t milliseconds) {
  Value& info = lord.info();
  const int64_t all = info["vipExp"].toInt() + points;
  int64_t level = info["vipLevel"].toInt();
  while (const Value& next = row("vip_df", level + 1)) {
    if (all < next["exp"].toInt()) break;
    ++level;
  }
  info.set("vipExp", all);
  info.set("todayExp", info["todayExp"].toInt() + points);
  info.set("vipLevel", level);
  info.set("vipUntil", serverNow() + timeLeft(info) + milliseconds);
  tellVip(lord, points, milliseconds);
  lord.recount();
  if (milliseconds)
    lord.begin({.time = timeLeft(info), .done = [&lord](const Lord::Job&) { lord.recount(); }});
}
