// Rewards for coming, paying and spending.
#include "practice/Activity.h"

namespace {

constexpr int64_t day = 24 * 3'600'000;

/// When it has run and how long it will, for its head.
Value lasting(Value content, int64_t from = -3 * day, int64_t to = 4 * day) {
  content.set("openDate", serverNow() + from);
  content.set("endDate", serverNow() + to);
  return content;
}

/// A reward for each day of a month, of which the lord may claim today's. The advanced one takes a purchase.
class SignIn final : public Activity {
 public:
  SignIn(Lord& lord, int64_t id) : Activity(lord, id) {
    if (isAdvanced())
      lord.offers[offer] = {Value::table({{"rmb", "$4.99"}}), [this] {
                              active_ = true;
                              Value change = state();
                              change.set("id", today);
                              change.set("status", statusOf(today));
                              tell(std::move(change));
                            }};
  }
  Value view() override {
    Value days = Value::list();
    for (int64_t number = 1; number <= 28; ++number)
      days.push(Value::table({{"defId", number},
                              {"status", statusOf(number)},
                              {"items", listOf(rewardOf(number))},
                              {"dshow", number % 7 == 0}}));
    Value content = lasting(state(), -today * day, (28 - today) * day);
    content.set("list", days);
    content.set("currentDay", today);
    return content;
  }
  Value obey(const Value& c) override {
    if (c["defid"].toInt() != today || statusOf(today) != 1) return Activity::obey(c);
    claimed_ = true;
    lord.give(rewardOf(today));
    Value answer = state();
    answer.set("id", today);
    answer.set("status", 2);
    return answer;
  }

 private:
  static constexpr int64_t today = 11, offer = 401;
  bool isAdvanced() const { return id == 88; }
  Value state() const {
    return Value::table({{"active", active_},
                         {"rechargeId", isAdvanced() ? offer : 0},
                         {"clientShow", "401,60"},
                         {"isshow", 0}});
  }
  int64_t statusOf(int64_t number) const {
    if (number > today || (isAdvanced() && !active_)) return 0;
    return number < today || claimed_ ? 2 : 1;
  }
  Amounts rewardOf(int64_t number) const {
    static constexpr std::pair<int64_t, int64_t> goods[] = {
        {FOOD, 20'000}, {GEMS, 20}, {104, 2}, {WOOD, 20'000}, {80, 5}, {302, 1}, {GEMS, 100}};
    const auto& [item, count] = goods[(number - 1) % 7];
    return {{item, count * (isAdvanced() ? 5 : 1)}};
  }

  bool active_ = false, claimed_ = false;
};

/// Rewards for what has been paid, spent or searched.
class Counted final : public Activity {
 public:
  using Activity::Activity;
  Value view() override { return lasting(state()); }
  Value obey(const Value& c) override {
    return goals_.claim(lord, c["defid"].toInt()) ? lasting(state()) : Value();
  }

 private:
  Value state() const { return Value::table({{"value", goals_.reached}, {"list", goals_.list()}}); }

  Goals goals_{{{100, {{GEMS, 20}, {FOOD, 50'000}}},
                {500, {{GEMS, 60}, {104, 5}, {302, 1}}},
                {1000, {{GEMS, 120}, {104, 10}, {303, 1}}},
                {2000, {{GEMS, 250}, {105, 5}, {303, 3}, {80, 20}}},
                {5000, {{GEMS, 600}, {105, 20}, {304, 2}, {80, 60}}},
                {10'000, {{GEMS, 1500}, {106, 10}, {304, 5}, {80, 150}}}},
               id == 46 ? 120 : 680};
};

const Running<SignIn> signIn{{.id = 3}, {.id = 88, .discount = "60%"}};
const Running<Counted> counted{{.id = 34, .group = 99}, {.id = 46}, {.id = 39}};

}  // namespace
