// Rewards for coming, paying and spending.
#include "practice/Activity.h"
#include "practice/tables.h"

namespace {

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

/// Rewards for what has been bought, spent or searched.
class Counted final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    if (id == 34) goals_.reached = lord.gemsBought;
    return lasting(Value::table({{"value", goals_.reached}, {"list", goals_.list()}}));
  }
  Value obey(const Value& c) override { return goals_.claim(lord, c["defid"].toInt()) ? view() : Value(); }

 private:
  Goals goals_{{{100, {{GEMS, 20}, {FOOD, 50'000}}},
                {500, {{GEMS, 60}, {104, 5}, {302, 1}}},
                {1000, {{GEMS, 120}, {104, 10}, {303, 1}}},
                {2000, {{GEMS, 250}, {105, 5}, {303, 3}, {80, 20}}},
                {5000, {{GEMS, 600}, {105, 20}, {304, 2}, {80, 60}}},
                {10'000, {{GEMS, 1500}, {106, 10}, {304, 5}, {80, 150}}}},
               id == 46 ? 120 : 680};
};

/// The more days, the better the gift.
class Faithful final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = goals_.list("num", "item");
    for (Value row : list.items()) row.set("index", row["num"]);
    const int begins = id == 85 ? 1 : id == 86 ? -9 : -3;  // in so many days; each runs for a week
    return lasting(Value::table({{"list", list}}), begins * day, (begins + 7) * day);
  }
  Value obey(const Value& c) override {
    return runs() && goals_.claim(lord, c["defid"].toInt()) ? view() : Value();
  }

 private:
  bool runs() const { return id == 63 || (lord.refuse("ACTIVITY_NO_OPEN"), false); }

  Goals goals_{{{1, {{GEMS, 20}}},
                {3, {{GEMS, 40}, {104, 3}}},
                {7, {{GEMS, 100}, {302, 2}}},
                {14, {{GEMS, 300}, {303, 2}, {80, 40}}}},
               id == 85 ? 0 : 3};
};

/// A reward for each of the first seven days; the last one is a warship.
class SevenDays final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value days = Value::list();
    for (int number = 1; number <= 7; ++number)
      days.push(Value::table({{"id", number},
                              {"status", number < today_                    ? 2
                                         : number == today_ && !hasClaimed_ ? 1
                                                                            : 0},
                              {"reward", listOf(rewardOf(number))}}));
    return Value::table({{"items", days}, {"countdown", 9 * 3600}});
  }
  Value obey(const Value& c) override {
    if (hasClaimed_) return Activity::obey(c);
    hasClaimed_ = true;
    lord.give(rewardOf(today_++));
    return view();
  }

 private:
  static Amounts rewardOf(int number) {
    constexpr int64_t warship = 631;
    if (number == 7) return {{warship, 1}};
    return {{GEMS, 20 * number}, {103 + number % 3, number}};
  }
  int today_ = 3;
  bool hasClaimed_ = false;
};

/// Tasks for seven days, of which three are open.
class BusyDays final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value days = Value::list();
    for (int number = 1; number <= 7; ++number) {
      Value tasks = Value::list();
      for (int i = 0; i < 6; ++i) {
        const int64_t task = (number * 3 + i * 2) % 14 + 1, target = targetOf(task);
        const bool isDone = i == 1 || number == 1;
        tasks.push(Value::table({{"id", task},
                                 {"status", claimed_.contains({number, task}) ? 2
                                            : isDone                          ? 1
                                                                              : 0},
                                 {"times", isDone ? target : target / 3},
                                 {"target", target},
                                 {"item", listOf(reward)}}));
      }
      days.push(Value::table({{"unlock", number <= today}, {"list", tasks}}));
    }
    return lasting(Value::table({{"day", today}, {"list", days}}));
  }
  Value obey(const Value& c) override {
    const int64_t task = c["defid"].toInt();
    const Value days = view()["list"];
    for (int number = 1; number <= today; ++number)
      for (const Value& row : days[number - 1]["list"].items())
        if (row["id"].toInt() == task && row["status"].toInt() == 1) {
          claimed_.insert({number, task});
          lord.give(reward);
          return Value::table({{"day", number}, {"defid", task}, {"status", 2}});
        }
    return Activity::obey(c);
  }

 private:
  static constexpr int today = 3;
  static inline const Amounts reward{{GEMS, 15}, {103, 2}};
  /// As the texts of "day_active" have it.
  static int64_t targetOf(int64_t task) {
    constexpr int64_t training = 3, healing = 9, comingBack = 12;
    return task == training ? 500 : task == healing ? 200 : task == comingBack ? 3 : 1;
  }
  std::set<std::pair<int64_t, int64_t>> claimed_;
};

/// Chests for lands, and tasks that are done already or not.
class Lands final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value boxes = Value::table();
    for (const int64_t number : {1, 2, 3, 4, 5})
      boxes.set(std::to_string(number), Value::table({{"totlaLandLv", number * 8},
                                                      {"status", claimed_.contains(-number)},
                                                      {"rewards", listOf(rewardOf(number))}}));
    Value tasks = Value::list();
    for (const int64_t task : {1, 2, 3, 4, 5}) {
      const int64_t target = task == 1 ? 3 : task == 2 ? 8 : 1;  // as the texts of "land_expand" have it
      tasks.push(Value::list({task, claimed_.contains(task) ? -1 : task <= 2 ? target : 0, target}));
    }
    return Value::table({{"leftTm", 3 * 86'400}, {"landLv", level}, {"landLvSts", boxes}, {"tasks", tasks}});
  }
  Value obey(const Value& c) override {
    const bool isBox = c["typeid"].toInt() == 1;
    const int64_t number = (isBox ? c["num"] : c["defid"]).toInt();
    const bool isReached = isBox ? number * 8 <= level : number <= 2;
    if (number < 1 || !isReached || !claimed_.insert(isBox ? -number : number).second)
      return Activity::obey(c);
    lord.give(isBox ? rewardOf(number) : contentsOf(row("land_expand", number)["reward"]));
    return view();
  }

 private:
  static constexpr int64_t level = 18;
  static Amounts rewardOf(int64_t number) { return {{GEMS, number * 30}, {104, number}}; }
  std::set<int64_t> claimed_;
};

/// Rewards for healing, killing and buying.
class Road final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list();
    for (int64_t type = 1; type <= 3; ++type)
      for (int64_t index = 1; index <= 5; ++index)
        list.push(Value::table({{"type", type},
                                {"index", index},
                                {"status", claimed_.contains({type, index}) ? 2 : isReached(type, index)},
                                {"score", 1200 * type},
                                {"need", index * 1000},
                                {"item", listOf(rewardOf(index))}}));
    return lasting(Value::table({{"list", list}, {"countDown", 4 * 86'400}}));
  }
  Value obey(const Value& c) override {
    const int64_t type = c["typeid"].toInt(), index = c["defid"].toInt();
    if (!isReached(type, index) || !claimed_.insert({type, index}).second) return Activity::obey(c);
    lord.give(rewardOf(index));
    return view();
  }

 private:
  static bool isReached(int64_t type, int64_t index) { return index * 1000 <= 1200 * type; }
  static Amounts rewardOf(int64_t index) { return {{GEMS, index * 25}, {302, index}}; }
  std::set<std::pair<int64_t, int64_t>> claimed_;
};

/// A chest on each day with a purchase, or for what is spent in a day.
class Chests final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    if (id == 40) {
      Value list = goals_.list("num");
      for (Value row : list.items()) row.set("id", row["num"]);
      return Value::table({{"value", goals_.reached}, {"countdown", 5 * 3'600'000}, {"list", list}});
    }
    Value list = Value::list();
    for (int number = 1; number <= 5; ++number)
      list.push(Value::table({{"status", number == today ? todayStatus()
                                         : number == 1   ? 0
                                                         : 2},
                              {"items", listOf(rewardOf(number))}}));
    return lasting(Value::table({{"list", list}, {"day", today}, {"num", 300}, {"value", lord.gemsBought}}));
  }
  Value obey(const Value& c) override {
    if (id == 40) return goals_.claim(lord, c["defid"].toInt()) ? view() : Value();
    if (todayStatus() != 1) return Activity::obey(c);
    claimed_ = true;
    lord.give(rewardOf(today));
    return view();
  }

 private:
  static constexpr int today = 3;
  int todayStatus() const { return claimed_ ? 0 : lord.gemsBought >= 300 ? 1 : 2; }
  static Amounts rewardOf(int number) { return {{GEMS, 40 * number}, {104, number}, {80, 5 * number}}; }
  bool claimed_ = false;
  Goals goals_{{{200, {{GEMS, 20}, {104, 2}}}, {1000, {{GEMS, 100}, {302, 3}}}}, 340};
};

class Meals final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return Value::table(
        {{"open", !eaten_}, {"power", 60}, {"dlist", parseJson(R"([{"beginDate": "12:00", "endDate": "14:00"},
                                                 {"beginDate": "18:00", "endDate": "20:00"}])")}});
  }
  Value obey(const Value& c) override {
    constexpr int64_t stamina = 313;
    if (std::exchange(eaten_, true)) return Activity::obey(c);
    lord.give({{stamina, 1}});
    return Value::table();
  }

 private:
  bool eaten_ = false;
};

/// Those that only tell something.
class Told final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    constexpr int64_t training = 67, strongholds = 83;
    if (id == training)
      return parseJson(
          R"({"curSt": 2, "leftTm": 40000, "sc": 1500, "scLmt": 6000, "fRwd": [9008, 500], "doneMap": {"1": 1},
        "rwd": {"1": [[9008, 20], [104, 2]], "2": [[9008, 60], [302, 1], [80, 10]], "3": [[9008, 150], [303, 1]]}})");
    if (id == strongholds) {
      Value race = parseJson(R"({"countdown": 7200000, "list": [
        {"processNum": 0, "firstFamily": "Lions", "rewarder": [[104, 10], [303, 1], 500]},
        {"processNum": 3, "huan": 1, "occNum": 3, "rewarder": [[104, 5], [302, 1], 200]},
        {"processNum": 6, "huan": 2, "occNum": 1, "rewarder": [[104, 10], [302, 2], 400]}]})");
      race.set("startDate", serverNow() - day);
      race.set("closeDate", serverNow() + 6 * day);
      return race;
    }
    return lasting(Value::table({{"status", 0}}));
  }
};

const Running<SignIn> signIn{{.id = 3}, {.id = 88, .discount = "60%"}};
const Running<SevenDays> sevenDays{{.id = 66}};
const Running<BusyDays> busyDays{{.id = 69}};
const Running<Faithful> faithful{{.id = 63}, {.id = 85, .group = 3}, {.id = 86, .group = 3}};
const Running<Meals> meals{{.id = 7}};
const Running<Lands> lands{{.id = 68}};
const Running<Road> road{{.id = 107}};
const Running<Counted> counted{{.id = 46}, {.id = 39}, {.id = 34, .group = 99}};
const Running<Chests> chests{{.id = 40}, {.id = 35, .group = 99}, {.id = 36, .group = 99}};
const Running<Told> told{
    {.id = 67, .group = 3}, {.id = 83, .group = 3}, {.id = 72, .group = 3}, {.id = 75, .group = 3}};

}  // namespace
