// Contests: rankings, and rewards for points.
#include "practice/Activity.h"
#include "practice/features/Rankings.h"

namespace {

/// Rewards that grow with what they take.
std::vector<Goals::Goal> goalsUpTo(int64_t most, int64_t steps) {
  std::vector<Goals::Goal> goals;
  for (int64_t step = 1; step <= steps; ++step)
    goals.push_back({most * step / steps, {{GEMS, 20 * step}, {103 + step % 4, 2 * step}, {80, 5 * step}}});
  return goals;
}

/// Who has paid or spent most.
class Payers final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return lasting(Value::table({{"min", 1000}, {"value", 188'461}, {"rank", placeOfLord}}));
  }
};

/// A stage of a contest, or of timed tasks; 56 is still to come.
class Stages final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    constexpr int64_t toCome = 56;
    if (id == toCome)
      return parseJson(
          R"({"open": 0, "countDown": 90000, "list": [[9008, 500], [303, 2], [106, 5], [80, 40], [9017, 100]]})");
    return Value::table({{"open", 1},
                         {"countDown", 40'000},
                         {"smallId", 2},
                         {"nextTask", 3},
                         {"stage", 2},
                         {"number", goals_.reached},
                         {"singleRanking", placeOfLord},
                         {"totalRanking", 0},
                         {"list", goals_.list("key")}});
  }
  Value obey(const Value& c) override {
    if (!goals_.claim(lord, c["defid"].toInt())) return {};
    return Value::table({{"stage", c["defid"]}, {"status", 2}});
  }

 private:
  Goals goals_{goalsUpTo(8000, 4), 5200};
};

/// Points of the lord and of his alliance.
class Strength final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return Value::table({{"countdown", 200'000'000},
                         {"value", own_.reached},
                         {"score", 320},
                         {"maxValue", 2000},
                         {"familyValue", allied_.reached},
                         {"rewards", own_.list("score", "reward", "state")},
                         {"familyRewards", allied_.list("score", "reward", "state")}});
  }
  Value obey(const Value& c) override {
    Goals& goals = c["typeid"].toInt() ? allied_ : own_;
    return goals.claim(lord, c["defid"].toInt()) ? view() : Value();
  }

 private:
  Goals own_{goalsUpTo(10'000, 5), 4200}, allied_{goalsUpTo(500'000, 5), 230'000};
};

/// Points for what lords do every day.
class Carnival final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return parseJson(R"({"open": 1, "countDown": 30000, "numIntegral": 140, "list": [{"smallId": 1, "num": 7},
      {"smallId": 2, "num": 900}, {"smallId": 3, "num": 0}, {"smallId": 4, "num": 12}, {"smallId": 5, "num": 3}],
      "integralItems": [
        {"integeral": 300, "Items": [{"defId": 9008, "defNum": 150}, {"defId": 303, "defNum": 2}, {"defId": 106, "defNum": 1}]},
        {"integeral": 100, "Items": [{"defId": 9008, "defNum": 50}, {"defId": 104, "defNum": 3}]},
        {"integeral": 600, "Items": [{"defId": 9008, "defNum": 400}, {"defId": 304, "defNum": 1}, {"defId": 106, "defNum": 5},
                                     {"defId": 80, "defNum": 60}]}]})");
  }
};

/// Whose power is greatest.
class Powers final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value lords = Value::list();
    for (int64_t place = 1; place <= 20; ++place)
      lords.push(
          Value::table({{"name", place == placeOfLord ? lord.info()["name"].toText() : playerAt(place)},
                        {"level", 32 - place},
                        {"value", 9'000'000 / place}}));
    return Value::table({{"startDate", serverNow() - 2 * day},
                         {"closeDate", serverNow() + 5 * day},
                         {"items", goals_.list("defid", "reward")},
                         {"list", lords},
                         {"curRank", placeOfLord},
                         {"minFight", 100'000},
                         {"fightPower", goals_.reached}});
  }
  Value obey(const Value& c) override {
    if (!goals_.claim(lord, c["defid"].toInt())) return {};
    return Value::table({{"defid", c["defid"]}, {"status", 2}});
  }

 private:
  Goals goals_{goalsUpTo(4'000'000, 8), 1'904'500};
};

/// Alliances fight a monster for points.
class Hunt final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return Value::table({{"open", 2},
                         {"countDown", 50'000},
                         {"refreshCountDown", 900},
                         {"items", Value::list({9008, 303, 106, 80})},
                         {"value", goals_.reached},
                         {"single", goals_.list("need", "reward")}});
  }
  Value obey(const Value& c) override { return goals_.claim(lord, c["defid"].toInt()) ? view() : Value(); }

 private:
  Goals goals_{goalsUpTo(60'000, 6), 23'400};
};

/// How often something was done.
class Deeds final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = goals_.list("index", "reward"), claimed = Value::table();
    for (Value row : list.items()) {
      row.set("num", row["index"]);
      if (row["status"].toInt() == 2) claimed.set(row["index"].toText(), 1);
    }
    return Value::table({{"day", 200'000}, {"num", goals_.reached}, {"gls", claimed}, {"list", list}});
  }
  Value obey(const Value& c) override { return goals_.claim(lord, c["defid"].toInt()) ? view() : Value(); }

 private:
  Goals goals_{goalsUpTo(50, 5), 23};
};

const Running<Stages> stages{{.id = 12}, {.id = 56}, {.id = 105}};
const Running<Payers> payers{{.id = 37}, {.id = 38}, {.id = 41}, {.id = 42}};
const Running<Powers> powers{{.id = 71}, {.id = 59}};
const Running<Strength> strength{{.id = 104}};
const Running<Hunt> hunt{{.id = 54}};
const Running<Carnival> carnival{{.id = 16}};
const Running<Deeds> deeds{{.id = 102}, {.id = 89, .group = 3}};

}  // namespace
