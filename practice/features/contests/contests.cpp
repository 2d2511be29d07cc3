// Contests: points for what lords do, rewards for points, and prizes for the first places.
#include <optional>

#include "practice/Land.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

/// Rewards that grow with what they take.
std::vector<Goals::Goal> goalsUpTo(int64_t most, int64_t steps) {
  // Multiplying before dividing keeps the steps even and makes the last goal exactly most.
  // goalsUpTo(800, 4) gives goals at 200, 400, 600 and 800 with 4, 8, 12 and 16 gems. The second
  // item alternates, 103 at odd steps and 102 at even ones.
  std::vector<Goals::Goal> goals;
  for (int64_t step = 1; step <= steps; ++step)
    goals.push_back({most * step / steps, {{GEMS, 4 * step}, {102 + step % 2, 2 * step}, {80, 5 * step}}});
  return goals;
}

/// Who has bought or spent most gems.
class Payers final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    // Below least the rank is shown as 0 and place() is not asked. finish() uses the same limit,
    // so a lord without a rank here gets no prize either.
    return lasting(Value::table({{"min", least},
                                 {"value", score_.points()},
                                 {"rank", score_.points() < least ? 0 : score_.place()}}));
  }
  void hearOf(const Deed& deed) override { score_.hearOf(deed); }
  void finish() override {
    if (score_.points() >= least) score_.finish(buys() ? "tid94607" : "tid94608");
  }

 private:
  static constexpr int64_t least = Scores::leastGems;
  bool buys() const { return id == ACTIVITY_ID_PAY_RANK || id == ACTIVITY_ID_NET_PAY_RANK; }
  int64_t ranking() const {
    // Every id without a branch of its own falls through to NET_COST_RANK, so a new id registered
    // for Payers needs a branch here and perhaps one in buys().
    return id == ACTIVITY_ID_PAY_RANK       ? RankType::PAY_RANK
           : id == ACTIVITY_ID_NET_PAY_RANK ? RankType::NET_PAY_RANK
           : id == ACTIVITY_ID_COST_RANK    ? RankType::COST_RANK
                                            : RankType::NET_COST_RANK;
  }
  void keep(Memory& memory) override { memory("score", score_); }
  // ranking() and buys() may be called in this initializer because they read only id, which the
  // base class has set before the members are made.
  Score score_{lord, ranking(), begins, buys() ? "pay:" : "spend:"};
};

/// Each day is a stage, with points for other deeds.
class Stages final : public Activity {
 public:
  Stages(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    // The constructor calls newDay() itself, so that stage_ and goals_ are filled before view(),
    // obey() or keep() dereference them.
    scores_.open(ofAll(), begins);
    newDay();
  }
  Value view() override {
    return Value::table({{"open", 1},
                         {"countDown", inSeconds(leftUntil(tomorrow()))},
                         {"smallId", rowOf(0)["id"]},
                         {"nextTask", rowOf(1)["id"]},
                         {"stage", dayNumber()},
                         {"number", stage_->points()},
                         {"singleRanking", stage_->place()},
                         {"totalRanking", placeOf(lord, all())},
                         {"list", goals_->list("key")}});
  }
  Value obey(const Value& c) override {
    // The answer repeats the defid only when the claim succeeded. Otherwise it is empty and
    // nothing has changed.
    if (!goals_->claim(lord, c["defid"].toInt())) return {};
    return Value::table({{"stage", c["defid"]}, {"status", 2}});
  }
  bool hasGift() const override { return !goals_->unclaimed().empty(); }
  // This has to come before newDay(), which replaces goals_ and with it what could still be
  // claimed for the old day.
  void endDay() override { send(goals_->unclaimed()); }
  void hearOf(const Deed& deed) override {
    // The stage takes the deed first and says what it was worth. The same points then go to the
    // ranking of the whole contest, and a deed worth nothing leaves that ranking alone.
    if (const int64_t gained = stage_->hearOf(deed)) scores_.add(ofAll(), begins, lord, gained);
  }
  void newDay() override {
    // When the constructor calls, there is no stage yet and nothing to finish. On later days the
    // old stage must be finished before emplace destroys it.
    if (stage_) stage_->finish(isContest() ? "tid94609" : "tid94633");
    // The ranking of a day has the number just below that of the whole contest, and it begins with
    // the day and not with the contest, which keeps the days apart.
    stage_.emplace(lord, ofAll() - 1, today() * day, rowOf(0)["comConType"], rowOf(0)["points"].toInt());
    // The function reads stage_ only when it is called, so the goals follow the stage of the day.
    // They lie at 200, 400, 600 and 800 points.
    goals_.emplace(goalsUpTo(800, 4), [this] { return stage_->points(); });
  }
  void finish() override {
    // Only newDay() closes a stage otherwise, so the one of the last day is closed here, before
    // the prize for the total.
    stage_->finish(isContest() ? "tid94609" : "tid94633");
    sendPrize(lord, placeOf(lord, all()), isContest() ? "tid94610" : "tid94633");
  }

 private:
  /// The others are tasks. They open the contest's rankings, so each day asks for the same as there.
  bool isContest() const { return id == ACTIVITY_ID_TIME_LIMIT; }
  // The offset of 100 for each id keeps the rankings of tasks apart from those of the contest.
  int64_t ofAll() const { return RankType::PROMITION_TOTAL + (isContest() ? 0 : 100 * id); }
  Ranking all() const { return scores_.ranked(ofAll(), begins); }
  /// After the last day the first stage of the next contest follows.
  const Value& rowOf(int64_t later) const {
    const Value& stages = rows(isContest() ? "limit_activity" : "limit_task_activity");
    // Dividing by length starts over after the last day: with seven days, day 7 and later 1 give
    // (7 - 1 + 1) % 7 = 0, the first row. The second remainder repeats the rows when the table is
    // shorter than the contest. The contest must last at least one whole day, or length would be
    // 0.
    const int64_t length = (ends - begins) / day;
    return stages[size_t((dayNumber() - 1 + later) % length) % stages.size()];
  }

  void keep(Memory& memory) override { memory("stage", *stage_)("goals", *goals_); }
  Scores& scores_ = lord.world.part<Scores>();
  std::optional<Score> stage_;
  std::optional<Goals> goals_;
};

/// When the next contest begins, and what the first place wins.
class NextContest final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return Value::table({{"open", 0}, {"countDown", left() / 1000}, {"list", listOf(prizeBands()[0].prize)}});
  }
};

/// Points of the lord and of his alliance.
class Strength final : public Activity {
 public:
  Strength(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    // Unlike Stages, which takes one row a day, this listens to all rows at once. All their scores
    // share one ranking and one begin, so their points add up there.
    for (const Value& row : rows("limit_activity").items())
      scores_.emplace_back(lord, ranking, begins, row["comConType"], row["points"].toInt());
  }
  Value view() override {
    return Value::table({{"countdown", left()},
                         {"value", own_.reached()},
                         {"score", today_},
                         {"maxValue", mostToday},
                         {"familyValue", allied_.reached()},
                         {"rewards", own_.list("score", "reward", "state")},
                         {"familyRewards", allied_.list("score", "reward", "state")}});
  }
  Value obey(const Value& c) override {
    // Any typeid other than 0 means the goals of the alliance.
    Goals& goals = c["typeid"].toInt() ? allied_ : own_;
    return goals.claim(lord, c["defid"].toInt()) ? view() : Value();
  }
  Amounts unclaimed() const override {
    Amounts all = own_.unclaimed();
    addTo(all, allied_.unclaimed());
    return all;
  }
  void hearOf(const Deed& deed) override {
    int64_t gained = 0;
    for (Score& score : scores_) gained += score.hearOf(deed);
    // The scores have already entered all of gained in the ranking, so what exceeds the daily
    // limit is taken back with a negative amount. With today_ at 1900 and 300 gained, 100 count,
    // today_ becomes 2000 and -200 goes to the ranking.
    const int64_t counted = std::min(gained, mostToday - today_);
    today_ += counted;
    if (counted < gained) lord.world.part<Scores>().add(ranking, begins, lord, counted - gained);
  }
  // Only the daily limit starts again. The points in the ranking stay until the contest is over.
  void newDay() override { today_ = 0; }

 private:
  static constexpr int64_t ranking = 10'400, mostToday = 2000;
  // The sum is made anew from the ranking at each call, and allies are looked up then. Whoever
  // joins or leaves the alliance therefore changes the sum at once, along with the points he
  // brought.
  int64_t sum(bool ofAlliance) const {
    int64_t sum = 0;
    for (const auto& [other, points] : lord.world.part<Scores>().ranked(ranking, begins))
      if (other == &lord || (ofAlliance && areAllies(*other, lord))) sum += points;
    return sum;
  }
  void keep(Memory& memory) override {
    memory("scores", scores_)("today", today_)("own", own_)("allied", allied_);
  }
  std::vector<Score> scores_;
  int64_t today_ = 0;
  // His own goals lie 1000 points apart and those of the alliance 4000 apart.
  Goals own_{goalsUpTo(5'000, 5), [this] { return sum(false); }},
      allied_{goalsUpTo(20'000, 5), [this] { return sum(true); }};
};

/// Points for what lords do every day, and boxes that come by themselves.
class Carnival final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list(), filled = Value::list();
    for (const Task& task : tasks_)
      list.push(Value::table({{"smallId", task.row["id"]}, {"num", task.count.value()}}));
    for (const auto& [points, prize] : boxes) {
      Value items = Value::list();
      for (const auto& [item, count] : prize) items.push(Value::table({{"defId", item}, {"defNum", count}}));
      filled.push(Value::table({{"integeral", points}, {"Items", items}}));
    }
    return Value::table({{"open", 1},
                         {"countDown", left() / 1000},
                         {"numIntegral", points()},
                         {"list", list},
                         {"integralItems", filled}});
  }
  void hearOf(const Deed& deed) override {
    // A deed that no task counts cannot fill a box, so the points are not added up for it.
    // Otherwise filled_ moves on past each box that is given, which keeps a box from coming twice.
    // A jump from 10 to 70 points gives the boxes for 20 and 60 together.
    if (std::ranges::none_of(tasks_, [&](const Task& task) { return task.count.hears(deed); })) return;
    while (filled_ < std::size(boxes) && boxes[filled_].first <= points()) lord.give(boxes[filled_++].second);
  }

 private:
  // These must stay in rising order of points, because hearOf() stops at the first box that is not
  // reached.
  static inline const std::pair<int64_t, Amounts> boxes[] = {{20, {{GEMS, 5}, {102, 3}}},
                                                             {60, {{GEMS, 10}, {301, 1}, {103, 1}}},
                                                             {120, {{GEMS, 20}, {302, 1}, {80, 20}}}};
  /// "5|10" in a row: 10 points for doing it five times.
  int64_t points() const {
    // Each pair in a row counts by itself, so a task done often enough for two pairs brings the
    // points of both.
    int64_t sum = 0;
    for (const Task& task : tasks_)
      for (const auto& [times, points] : contentsOf(task.row["perAward"]))
        if (task.count.value() >= times) sum += points;
    return sum;
  }
  // Without filled_ the boxes already given would come again, since the points are worked out from
  // the tasks.
  void keep(Memory& memory) override { memory("tasks", tasks_)("filled", filled_); }
  std::vector<Task> tasks_ = tasksOf(lord, "daily_happy_activity");
  size_t filled_ = 0;
};

/// Whose power is greatest, or has grown most.
class Powers final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value lords = Value::list();
    const Ranking all = ranking();
    for (const auto& [one, power] : all)
      lords.push(Value::table({{"name", one->name}, {"level", one->level}, {"value", power}}));
    // The goals count growth, but the lord is shown the power he must reach, and obey() subtracts
    // the same amount again. If he began with 30'000, the goal at 5000 is shown as 35'000 and
    // claimed as 35'000 - 30'000. Outside the contest of growth before() is 0.
    Value goals = goals_.list("defid", "reward");  // by the power that he has then
    for (Value goal : goals.items()) goal.set("defid", before(lord) + goal["defid"].toInt());
    return Value::table({{"startDate", begins},
                         {"closeDate", ends},
                         {"items", goals},
                         {"list", lords},
                         {"curRank", placeOf(lord, all)},
                         {"minFight", least},
                         {"fightPower", std::max<int64_t>(powerOf(lord) - before(lord), 0)}});
  }
  Value obey(const Value& c) override {
    if (!goals_.claim(lord, c["defid"].toInt() - before(lord))) return {};
    return Value::table({{"defid", c["defid"]}, {"status", 2}});
  }
  Amounts unclaimed() const override { return goals_.unclaimed(); }
  /// Power that was won before anybody has looked at the contest counts as well.
  void hearOf(const Deed& deed) override {
    // Both are called for their side effect alone: before() notes a lord's power the first time it
    // is asked for, and ranking() asks for it for the lords it ranks.
    if (deed.kind == Deed::signedIn) before(lord), ranking();
  }
  void finish() override { sendPrize(lord, placeOf(lord, ranking()), grows() ? "tid94611" : "tid94612"); }

 private:
  static constexpr int64_t least = 1000;
  /// What each lord had when the contest of growth began.
  struct Before {
    explicit Before(World&) {}
    // This is a part of the world, so the activities of all lords share it. A contest with another
    // begin starts with an empty map.
    std::map<int64_t, std::map<Lord*, int64_t>> powers;  // by the begin
    void keep(Memory& memory) { memory("powers", powers); }
  };
  bool grows() const { return id == ACTIVITY_ID_POWER_CONTEST; }
  static int64_t powerOf(Lord& one) { return one.fightPower; }
  int64_t before(Lord& one) const {
    if (!grows()) return 0;
    // try_emplace() writes only when the lord has no entry yet. Later calls return the first power
    // noted, however much he has grown since.
    return lord.world.part<Before>().powers[begins].try_emplace(&one, powerOf(one)).first->second;
  }
  Ranking ranking() const {
    return rankedBy(lord.world, [this](Lord& one) {
      // In the contest of growth this is the gain, otherwise the whole power. Less than least
      // counts as 0.
      const int64_t power = powerOf(one) - before(one);
      return power < least ? 0 : power;
    });
  }
  void keep(Memory& memory) override { memory("goals", goals_); }
  // The eight goals lie 5000 apart for growth and 50'000 apart for power itself.
  Goals goals_{goalsUpTo(grows() ? 40'000 : 400'000, 8), [this] { return powerOf(lord) - before(lord); }};
};

/// How often something was done.
class RepeatedDeeds final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = goals_.list("index", "reward"), claimed = Value::table();
    for (Value row : list.items()) {
      row.set("num", row["index"]);
      // Status 2 marks a goal as claimed, and gls holds those by their index.
      if (row["status"].toInt() == 2) claimed.set(row["index"].toText(), 1);
    }
    return Value::table(
        {{"day", left() / 1000}, {"num", goals_.reached()}, {"gls", claimed}, {"list", list}});
  }
  Value obey(const Value& c) override { return goals_.claim(lord, c["defid"].toInt()) ? view() : Value(); }
  Amounts unclaimed() const override { return goals_.unclaimed(); }

 private:
  void keep(Memory& memory) override { memory("goals", goals_); }
  // The goals are 4, 8, 12, 16 and 20 times. The id decides which deeds are counted, and any id
  // but ACTIVITY_ID_NIANSHOU_BOX counts pillages.
  Goals goals_{goalsUpTo(20, 5), Count(lord, id == ACTIVITY_ID_NIANSHOU_BOX ? "itemUse:301" : "pillage:")};
};

constexpr auto alike = RunningActivity::alike;
const Running<Stages> stages{{.id = ACTIVITY_ID_TIME_LIMIT, .when = alike},
                             {.id = ACTIVITY_ID_TIME_LIMIT_TASK, .when = alike}};
const Running<NextContest> nextContest{{.id = ACTIVITY_ID_TIME_LIMIT_2, .when = alike}};
// All four share one class, which tells them apart by id in ranking() and buys().
const Running<Payers> payers{{.id = ACTIVITY_ID_PAY_RANK, .when = alike},
                             {.id = ACTIVITY_ID_NET_PAY_RANK, .when = alike},
                             {.id = ACTIVITY_ID_COST_RANK, .when = alike},
                             {.id = ACTIVITY_ID_NET_COST_RANK, .when = alike}};
const Running<Powers> powers{{.id = ACTIVITY_ID_STRONGEST_LORD, .when = alike},
                             {.id = ACTIVITY_ID_POWER_CONTEST, .when = alike}};
const Running<Strength> strength{{.id = ACTIVITY_ID_ALLIANCE_STRENGTH, .when = alike}};
const Running<Carnival> carnival{{.id = ACTIVITY_ID_DAILY_HAPPY, .days = 1}};
const Running<RepeatedDeeds> repeatedDeeds{{.id = ACTIVITY_ID_PLUNDER_WORLD},
                                           {.id = ACTIVITY_ID_NIANSHOU_BOX, .group = festivalGroup}};

}  // namespace
