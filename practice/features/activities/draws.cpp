// Lotteries, the wheel, exchanges and the road of a lord's first days.
#include <algorithm>

#include "practice/Activity.h"
#include "practice/tables.h"

namespace {

size_t chance(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(serverChance()); }

constexpr const char* winners[] = {"Aldric", "Brunhild", "Cedric", "Isolde", "Leofric", "Rowena"};

/// The prizes of the lotteries, from the best one on.
const Amounts prizes{{322, 1}, {303, 3},   {GEMS, 500}, {106, 2}, {1204, 1}, {331, 1},  {302, 5},  {105, 5},
                     {80, 20}, {GEMS, 50}, {104, 5},    {103, 5}, {1203, 1}, {1211, 5}, {1212, 2}, {124, 3}};

/// One draw or ten, on a strip or in a ring.
class Lottery final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value items = Value::list(), views = Value::list(), history = Value::list();
    for (size_t i = 0; i < (isRing() ? 14 : prizes.size()); ++i) {
      items.push(entry(i));
      views.push(prizes[i].first);
    }
    for (const char* name : winners) {
      const auto& [item, count] = prizes[chance(prizes.size())];
      history.push(Value::table({{"name", name}, {"itemId", item}, {"itemNum", count}}));
    }
    Value content = state();
    content.set("items", items);
    content.set("itemsView", views);
    content.set("history", history);
    content.set("countdown", 3 * day);
    content.set("discount", id != 49);
    if (id != 49) content.set("max", most);
    content.set("gotItems", listOf({gift}));
    return content;
  }
  Value obey(const Value& c) override {
    const int64_t times = c["num"].toInt();
    if (times == 0) return Value::table({{"type", 1}, {"score", score_}});
    if (times == -1) return takeGift();
    if (!lord.pay({{money(), times == 1 ? 80 : 720}})) return {};
    Value drawn = Value::list();
    for (int64_t i = 0; i < times; ++i) {
      const size_t prize = chance(isRing() ? 14 : prizes.size());
      drawn.push(entry(prize));
      lord.give({prizes[prize]});
    }
    score_ = std::min(score_ + 10 * times, most);
    Value answer = state();
    answer.set("type", 0);
    answer.set("items", drawn);
    return answer;
  }

 private:
  static constexpr int64_t most = 200;
  static constexpr std::pair<int64_t, int64_t> gift{303, 5};
  bool isRing() const { return id >= 95; }
  int64_t money() const { return id == 78 || id == 95 ? PAID_GEMS : GEMS; }
  static Value entry(size_t prize) {
    return Value::table({{"id", int64_t(prize) + 1},
                         {"item", Value::list({prizes[prize].first, prizes[prize].second})},
                         {"ext", prize % 5 == 0}});
  }
  Value state() const {
    const auto price = [this](int64_t amount) { return Value::list({money(), amount}); };
    return Value::table({{"score", score_},
                         {"gotStatus", hasGift_         ? 2
                                       : score_ >= most ? 1
                                                        : 0},
                         {"onceNeed", price(80)},
                         {"tenNeed", price(720)},
                         {"nomOnceNeed", price(100)},
                         {"nomTenNeed", price(900)}});
  }
  Value takeGift() {
    if (hasGift_ || score_ < most) return lord.refuse("NOT_GET_REWARD_CONDITION"), Value();
    hasGift_ = true;
    lord.give({gift});
    Value answer = state();
    answer.set("type", 3);
    return answer;
  }

  int64_t score_ = 60;
  bool hasGift_ = false;
};

/// Eight prizes on a wheel that takes vigour.
class Wheel final : public Activity {
 public:
  Wheel(Lord& lord, int64_t id) : Activity(lord, id) {
    on(MsgType::ACTIVITY_VIGOUR_INFO, [this](const Value&) {
      this->lord.tell(
          MsgType::ACTIVITY_VIGOUR_INFO,
          Value::table({{"sv", vigour_ / 2},
                        {"pv", vigour_ - vigour_ / 2},
                        {"list", Value::list({part(1, 260), part(2, vigour_ / 2 - 260), part(4, 40)})}}));
    });
    on(MsgType::CITY_TURNPLATE_DETAIL, [this](const Value&) {
      Value sources = Value::list();
      for (const Value& source : rows("vigour").items()) {
        const int64_t most = source["dailyLimit"].toInt();
        sources.push(
            Value::table({{"id", source["id"]}, {"value", source["id"].toInt() % 3 ? most / 3 : most}}));
      }
      this->lord.tell(MsgType::CITY_TURNPLATE_DETAIL, Value::table({{"detail", sources}}));
    });
  }
  Value view() override {
    Value draws = Value::list();
    for (const char* name : winners) draws.push(draw(name, chance(8)));
    return Value::table({{"list", listOf({prizes.begin(), prizes.begin() + 8})},
                         {"activityNum", vigour_},
                         {"rewarder", draws}});
  }
  Value obey(const Value&) override {
    constexpr int64_t price = 200;
    if (vigour_ < price) return Value::table({{"alertId", 568}});
    vigour_ -= price;
    const size_t prize = chance(8);
    lord.give({prizes[prize]});
    for (const char* name : winners)
      if (chance(3) == 0) lord.tell(MsgType::ACTIVITY_DARW_RECORD, draw(name, chance(8)));
    Value answer = draw("", prize);
    answer.set("vigour", vigour_);
    return answer;
  }

 private:
  static Value part(int key, int64_t value) { return Value::table({{"key", key}, {"value", value}}); }
  static Value draw(const char* name, size_t prize) {
    return Value::table(
        {{"name", name}, {"itemId", prizes[prize].first}, {"itemNumber", prizes[prize].second}});
  }
  int64_t vigour_ = 1080;
};

/// WELCOME is good once; whatever else is typed is no code.
class Codes final : public Activity {
 public:
  Codes(Lord& lord, int64_t id) : Activity(lord, id) {
    on(MsgType::EXCHANGE_ACTIVITY, [this](const Value& c) {
      const bool isCode = c["giftCode"].text() == "WELCOME", isNew = isCode && !std::exchange(isUsed_, true);
      if (isNew) this->lord.give({{GEMS, 100}});
      this->lord.tell(MsgType::EXCHANGE_ACTIVITY, Value::table({{"value", isNew ? 1 : isCode ? -1 : 0}}));
    });
  }
  Value view() override { return Value::table(); }

 private:
  bool isUsed_ = false;
};

/// Goods for other goods.
class Exchange final : public Activity {
 public:
  using Activity::Activity;
  Value view() override { return lasting(state()); }
  Value obey(const Value& c) override {
    const int64_t number = c["defid"].toInt() - 1, count = c["num"].toInt();
    if (number < 0 || number >= std::ssize(offers_) || count < 1) return Activity::obey(c);
    Offer& offer = offers_[size_t(number)];
    if (offer.done + count > offer.limit) return Activity::obey(c);
    Amounts price = offer.price, goods = offer.goods;
    for (Amounts* list : {&price, &goods})
      for (auto& [item, amount] : *list) amount *= count;
    if (!lord.pay(price)) return {};
    lord.give(goods);
    offer.done += count;
    return state();
  }

 private:
  struct Offer {
    Amounts price, goods;
    int64_t limit, done = 0;
  };
  Value state() const {
    Value list = Value::list();
    for (size_t i = 0; i < offers_.size(); ++i)
      list.push(Value::table({{"defId", int64_t(i) + 1},
                              {"source", listOf(offers_[i].price)},
                              {"target", listOf(offers_[i].goods)},
                              {"limit", offers_[i].limit},
                              {"num", offers_[i].done}}));
    return Value::table({{"list", list}});
  }
  std::vector<Offer> offers_{{{{FOOD, 20'000}, {WOOD, 20'000}}, {{104, 1}}, 10},
                             {{{GEMS, 30}}, {{302, 1}}, 5},
                             {{{STONE, 30'000}, {GOLD, 5000}, {GEMS, 10}}, {{1212, 1}}, 3},
                             {{{322, 30}}, {{303, 5}}, 1}};
};

/// Tasks by day, of which some are done, and a chest at the end.
class Road final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list();
    for (const Value& task : rows("king_road").items()) {
      const int64_t number = task["id"].toInt();
      list.push(Value::table({{"id", number},
                              {"status", claimed_.contains(number) ? 2 : isDone(task)},
                              {"cur", progress(task)}}));
    }
    return lasting(Value::table({{"day", today},
                                 {"count", 12 + std::ssize(claimed_)},
                                 {"max", 80},
                                 {"status", 0},
                                 {"canAwardTime", 4 * day},
                                 {"items", listOf({{303, 10}, {GEMS, 1000}, {322, 1}, {106, 5}})},
                                 {"list", list}}));
  }
  Value obey(const Value& c) override {
    const int64_t number = c["defid"].toInt();
    const Value& task = row("king_road", number);
    if (!isDone(task) || !claimed_.insert(number).second) return Activity::obey(c);
    lord.give(contentsOf(task["awards"].text()));
    return Value::table({{"defid", number}, {"status", 2}});
  }

 private:
  static constexpr int64_t today = 3;
  static int64_t progress(const Value& task) {
    constexpr int64_t logins = 1;
    const int64_t need = task["num"].toInt();
    if (task["type"].toInt() == logins) return std::min(need, today);
    return task["id"].toInt() % 4 == 1 ? need : need / 3;
  }
  static bool isDone(const Value& task) {
    return task["day"].toInt() <= today && progress(task) == task["num"].toInt();
  }
  std::set<int64_t> claimed_;
};

const Running<Lottery> lotteries{{.id = 49, .group = 3},
                                 {.id = 78, .group = 3},
                                 {.id = 79, .group = 3},
                                 {.id = 95, .group = 3},
                                 {.id = 96, .group = 3}};
const Running<Wheel> wheel{{.id = 6, .group = 3}};
const Running<Codes> codes{{.id = 17, .group = 3}};
const Running<Exchange> exchange{{.id = 93, .group = 3}};
const Running<Road> road{{.id = 77, .group = 0}};

}  // namespace
