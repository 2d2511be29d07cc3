// VIP levels: points, the gift of each day and the packs.
#include "practice/features/Vip.h"

#include <algorithm>
#include <cstdio>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

void tellVip(const Lord& lord, int64_t points = 0, int64_t milliseconds = 0) {
  lord.tell(MsgType::ROLE_VIP_UPDATE, {{"level", lord.vipLevel},
                                       {"vipExp", lord.vipExp},
                                       {"todayExp", lord.todayExp},
                                       {"vipTime", leftUntil(lord.vipUntil)},
                                       {"buy", listOf(lord.buy)},
                                       {"daily", lord.daily},
                                       {"addExp", points},
                                       {"addTime", milliseconds}});
}

class Vip final : public Feature {
 public:
  explicit Vip(Lord& owner) : Feature(owner) {
    if (lord.isOld()) lord.vipUntil = serverNow() + day;
    awaitEnd();
    on(MsgType::VIP_DAY_BUY,
       [this](const Value& c) { c["daily"].toInt() ? buyPack(c["vip"].toInt()) : giveToday(); });
    on(MsgType::VIP_LEVEL_UP, &Vip::levelUp);
  }
  /// The privileges of his level, while his time runs.
  void grant(Bonuses& grant) const override {
    if (lord.vipUntil > serverNow())
      for (const Value& privilege : rows("vip_info").items())
        if (privilege["viplevel"].toInt() == lord.vipLevel) grant.addAll(privilege["property"]);
  }
  void newDay() override {
    lord.buy.clear();
    lord.daily = false;
    lord.todayExp = 0;
    tellVip(lord);
  }
  /// Then he has no privileges.
  void awaitEnd() {
    constexpr MsgType end = MsgType::ROLE_VIP_UPDATE;
    lord.jobs.remove_if([](const Lord::Job& job) { return job.end == end; });
    if (const int64_t left = leftUntil(lord.vipUntil))
      lord.schedule({.end = end, .time = left, .done = [this](const Lord::Job&) {
                       if (leftUntil(lord.vipUntil)) return awaitEnd();  // `finish` may end it early
                       lord.recount();
                       tellVip(lord);
                     }});
  }

 private:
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
    if (lord.daily) return lord.refuse("ALREADY_RECIEVE_REWARD");
    lord.daily = true;
    lord.give({{giftsOf(lord.vipLevel).today, 1}});
    lord.tell(MsgType::VIP_DAY_BUY, {{"daily", 0}});
    tellVip(lord);
  }

  void buyPack(int64_t wanted) {
    const Gifts gifts = giftsOf(wanted);
    if (wanted > lord.vipLevel) return lord.refuse("VIP_LEVEL_NOT_ENOUGH");
    if (lord.buy.contains(wanted) || !gifts.pack) return lord.refuse("BUY_NUMBER_LIMITE");
    if (!lord.pay({{PAID_GEMS, gifts.price}})) return;
    lord.buy.insert(wanted);
    lord.give({{gifts.pack, 1}});
    lord.tell(MsgType::VIP_DAY_BUY, {{"daily", 1}});
    tellVip(lord);
  }

  void levelUp() {
    const int64_t missing = row("vip_df", lord.vipLevel + 1)["exp"].toInt() - lord.vipExp;
    if (lord.pay({{PAID_GEMS, missing}})) addVip(lord, missing);
  }
};

const Registered<Vip> vip;

}  // namespace

void addVip(Lord& lord, int64_t points, int64_t milliseconds) {
  lord.vipExp += points;
  lord.todayExp += points;
  lord.vipUntil = std::max(lord.vipUntil, serverNow()) + milliseconds;
  for (Value next; (next = row("vip_df", lord.vipLevel + 1)) && lord.vipExp >= next["exp"].toInt();)
    ++lord.vipLevel;
  tellVip(lord, points, milliseconds);
  lord.recount();
  lord.feature<Vip>().awaitEnd();
}
