// What events bring, and what it can be traded for.
#include <algorithm>

#include "practice/Activity.h"
#include "practice/tables.h"

namespace {

/// Goods of "dragon_boat" for medals, or for moon coins.
class Wares final : public Activity {
 public:
  Wares(Lord& lord, int64_t id) : Activity(lord, id) {
    if (isForMedals())
      on(MsgType::ACTIVITY_MEDAL_EXCHANGE, [this](const Value& c) {
        if (sell(c["defId"].toInt(), 1)) tell(view());
      });
  }
  Value view() override {
    constexpr int64_t medal = 7406, moonCoin = 7407;
    Value list = Value::list();
    for (const Value& ware : rows("dragon_boat").items()) {
      const int64_t ware_id = ware["id"].toInt();
      Value price = Value::list({Value::list({isForMedals() ? medal : moonCoin, priceOf(ware_id)})});
      if (isForMedals() && ware_id % 3 == 0) price.push(Value::list({GEMS, gemsOf(ware_id)}));
      list.push(Value::table({{"defId", ware_id}, {"limit", leftOf(ware_id)}, {"price", price}}));
    }
    return lasting(Value::table({{"wuXunNm", points_}, {"moonScore", points_}, {"list", list}}));
  }
  Value obey(const Value& c) override {
    return sell(c["defid"].toInt(), c["num"].toInt()) ? view() : Value();
  }

 private:
  bool isForMedals() const { return id == 27; }
  static int64_t priceOf(int64_t ware) { return 20 * ware * ware; }
  static int64_t gemsOf(int64_t ware) { return 10 * ware; }
  int64_t leftOf(int64_t ware) { return ware == 1 ? -1 : std::max<int64_t>(6 - ware - sold_[ware], 0); }
  bool sell(int64_t ware, int64_t count) {
    const int64_t item = row("dragon_boat", ware)["itemId"].toInt(), left = leftOf(ware);
    if (!item || count <= 0 || (left >= 0 && count > left)) return Activity::obey({}), false;
    if (priceOf(ware) * count > points_) return lord.refuse("MOON_NOT_ENOUGH"), false;
    if (isForMedals() && ware % 3 == 0 && !lord.pay({{GEMS, gemsOf(ware) * count}})) return false;
    points_ -= priceOf(ware) * count;
    sold_[ware] += count;
    lord.give({{item, count}});
    return true;
  }

  int64_t points_ = 900;
  std::map<int64_t, int64_t> sold_;
};

/// Things that are collected and traded in sets.
class Festival final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list();
    for (const auto& [item, needs] : sets) {
      Value ids = Value::list();
      for (const int64_t need : needs) ids.push(need);
      list.push(Value::table({{"id", item}, {"need", ids}}));
    }
    Value content = needs();
    content.set("items", list);
    return lasting(content);
  }
  Value obey(const Value& c) override {
    const int64_t count = c["num"].toInt();
    const auto set = sets.find(c["defid"].toInt());
    const bool hasAll = set != sets.end() && count > 0 &&
                        std::ranges::all_of(set->second, [&](int64_t item) { return owned_[item] >= count; });
    if (!hasAll) return Activity::obey(c);
    for (const int64_t item : set->second) owned_[item] -= count;
    lord.give({{set->first, count}});
    return needs();
  }

 private:
  Value needs() const {
    Value counts = Value::table();
    for (const auto& [item, count] : owned_) counts.set(std::to_string(item), count);
    return Value::table({{"needs", counts}});
  }
  static inline const std::map<int64_t, std::vector<int64_t>> sets{{7101, {7401, 7402}},
                                                                   {7102, {7401, 7403, 7404}},
                                                                   {7103, {7402, 7405}},
                                                                   {7104, {7401, 7402, 7403, 7404, 7405}}};
  std::map<int64_t, int64_t> owned_{{7401, 8}, {7402, 3}, {7403, 5}, {7404, 2}, {7405, 0}};
};

/// Points open boxes, and good luck buys gifts.
class Luck final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value gifts = Value::list(), boxes = Value::list(), claimed = Value::table();
    for (const auto& [item, price] : prices)
      gifts.push(Value::table({{"id", item},
                               {"need", Value::list({7406, price})},
                               {"max", 3},
                               {"cur", bought_.contains(item) ? bought_.at(item) : 0},
                               {"status", 0}}));
    for (const auto& [item, points] : needed)
      boxes.push(Value::table({{"id", item}, {"need", Value::list({points})}}));
    for (const int64_t item : opened_) claimed.set(std::to_string(item), 1);
    return lasting(Value::table({{"gd", luck_},
                                 {"sc", points},
                                 {"er", gifts},
                                 {"tr", boxes},
                                 {"gls", claimed},
                                 {"open", 1},
                                 {"show", 1},
                                 {"exg", int64_t(bought_.size())},
                                 {"countdown", 4 * 86'400}}));
  }
  Value obey(const Value& c) override {
    constexpr int64_t box = 2;
    const int64_t item = c["defid"].toInt();
    if (c["typeid"].toInt() == box) {
      if (!needed.contains(item) || needed.at(item) > points || !opened_.insert(item).second)
        return Activity::obey(c);
    } else {
      if (!prices.contains(item) || prices.at(item) > luck_ || bought_[item] >= 3) return Activity::obey(c);
      luck_ -= prices.at(item);
      ++bought_[item];
    }
    lord.give({{item, 1}});
    Value answer = view();
    answer.set("typeid", c["typeid"]);
    return answer;
  }

 private:
  static constexpr int64_t points = 3400;
  static inline const std::map<int64_t, int64_t> prices{
      {104, 20}, {302, 50}, {303, 120}, {106, 200}, {7104, 400}},
      needed{{7101, 1000}, {7102, 2500}, {7103, 5000}, {7104, 10'000}};
  int64_t luck_ = 260;
  std::map<int64_t, int64_t> bought_;
  std::set<int64_t> opened_;
};

/// Tasks that bring points for a shop.
class Tasks final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list();
    for (const Value& task : rows("limit_exchange").items()) {
      constexpr int64_t targets[] = {5, 500, 300, 20, 10};
      const int64_t number = task["id"].toInt(), target = targets[(number - 1) % 5];
      const bool isDone = number % 3 == 1;
      list.push(Value::table({{"id", number},
                              {"desc", task["desc"].toText() + "@" + std::to_string(target)},
                              {"awardNum", number * 40},
                              {"times", isDone ? target : target / 3},
                              {"target", target},
                              {"status", claimed_.contains(number) ? 2 : int(isDone)}}));
    }
    return lasting(Value::table({{"open", 1}, {"countDown", 4 * 86'400}, {"list", list}}));
  }
  Value obey(const Value& c) override {
    const int64_t number = c["defid"].toInt();
    if (number % 3 != 1 || !claimed_.insert(number).second) return Activity::obey(c);
    lord.give({{EXCHANGE_POINTS, number * 40}});
    return Value::table({{"list", view()["list"]}});
  }

 private:
  std::set<int64_t> claimed_;
};

const Running<Wares> wares{{.id = 27}, {.id = 31, .group = 3}};
const Running<Festival> festival{{.id = 14, .group = 3}};
const Running<Luck> luck{{.id = 20, .group = 3}};
const Running<Tasks> tasks{{.id = 58}};

}  // namespace
