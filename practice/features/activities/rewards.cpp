// Rewards for coming, for what lords do, for paying and for spending.
#include <ctime>

#include "practice/Activity.h"
#include "practice/features/Items.h"
#include "practice/features/Warships.h"
#include "practice/tables.h"

namespace {

/// A reward for each day of a month, on that day. The advanced one takes a purchase.
class SignIn final : public Activity {
 public:
  // Only the advanced kind is sold. Its offer stays left until active_ is set; the sale sets it
  // and tells the change, so the present day can be claimed at once.
  SignIn(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    const auto isLeft = [this] { return !active_; };
    if (isAdvanced())
      lord.offers[offer] = {.price = "$4.99", .isLeft = isLeft, .sold = [this] {
                              active_ = true;
                              tell(change());
                            }};
  }
  Value view() override {
    Value days = Value::list();
    for (int64_t number = 1; number <= 28; ++number)
      days.push(Value::table({{"defId", number},
                              {"status", statusOf(number)},
                              {"items", listOf(rewardOf(number))},
                              {"dshow", number % 7 == 0}}));
    return with(lasting(state()), {{"list", days}, {"currentDay", dayNumber()}});
  }
  Value obey(const Value& c) override {
    const int64_t number = c["defid"].toInt();
    // Only the present day can have status 1, so a missed day can't be made up later and no other
    // number gets as far as being given.
    if (statusOf(number) != 1) return Activity::obey(c);
    claimed_.insert(number);
    lord.give(rewardOf(number));
    return change();
  }
  bool hasGift() const override { return statusOf(dayNumber()) == 1; }
  void endDay() override {
    // This relies on dayNumber() still naming the day that ends. Whoever hasn't played since
    // midnight gets nothing, and the day goes into claimed_ so that it isn't given twice.
    const int64_t number = dayNumber();
    if (hasGift() && lord.hasPlayedSince(today() * day) && claimed_.insert(number).second)
      send(rewardOf(number));
  }

 private:
  static constexpr int64_t offer = 401;
  bool isAdvanced() const { return id == ACTIVITY_ID_ADVANCED_SIGN_IN; }
  Value state() const {
    return Value::table({{"active", active_},
                         {"rechargeId", isAdvanced() ? offer : 0},
                         {"clientShow", "401,60"},
                         {"isshow", 0}});
  }
  Value change() const { return with(state(), {{"id", dayNumber()}, {"status", statusOf(dayNumber())}}); }
  // 2: claimed, 1: to claim, 0: neither. The advanced kind stays at 0 until it has been bought.
  int64_t statusOf(int64_t number) const {
    if (claimed_.contains(number)) return 2;
    return number == dayNumber() && (active_ || !isAdvanced());
  }
  Amounts rewardOf(int64_t number) const {
    static constexpr std::pair<int64_t, int64_t> goods[] = {
        {FOOD, 2'000}, {GEMS, 4}, {102, 2}, {WOOD, 2'000}, {80, 5}, {301, 1}, {GEMS, 20}};
    // The seven goods repeat each week: day 8 gives (8 - 1) % 7 = 0, so 2000 food again, or 10000
    // in the advanced kind. Days count from 1; a 0 would give the index -1.
    const auto& [item, count] = goods[(number - 1) % 7];
    return {{item, count * (isAdvanced() ? 5 : 1)}};
  }

  void keep(Memory& memory) override { memory("active", active_)("claimed", claimed_); }
  bool active_ = false;
  std::set<int64_t> claimed_;
};

/// Rewards for what was bought, spent or searched.
class Counted final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return lasting(Value::table({{"value", goals_.reached()}, {"list", goals_.list()}}));
  }
  Value obey(const Value& c) override { return goals_.claim(lord, c["defid"].toInt()) ? view() : Value(); }
  Amounts unclaimed() const override { return goals_.unclaimed(); }

 private:
  static constexpr int64_t runes = 46, spent = 39;
  // The unit stretches the whole ladder while the gifts stay the same. With 2 the steps are at 2,
  // 10, 20, 40, 100 and 200; with 100 they are at 100, 500, 1000, 2000, 5000 and 10000.
  static std::vector<Goals::Goal> steps(int64_t unit) {
    return {{unit, {{GEMS, 4}, {FOOD, 5'000}}},
            {5 * unit, {{GEMS, 12}, {103, 5}, {301, 1}}},
            {10 * unit, {{GEMS, 24}, {103, 10}, {302, 1}}},
            {20 * unit, {{GEMS, 50}, {104, 5}, {302, 3}, {80, 20}}},
            {50 * unit, {{GEMS, 120}, {104, 10}, {303, 2}, {80, 60}}},
            {100 * unit, {{GEMS, 300}, {105, 2}, {303, 5}, {80, 150}}}};
  }
  void keep(Memory& memory) override { memory("goals", goals_); }
  // The base class is set up before this member, so id can already choose both the ladder and what
  // is counted. An id that is neither runes nor spent counts what he pays.
  Goals goals_{steps(id == runes ? 2 : 100), Count(lord, id == runes   ? "relicSearch:"
                                                         : id == spent ? "spend:"
                                                                       : "pay:")};
};

/// The more days, the better the gift.
class Faithful final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = goals_.list("num", "item");
    for (Value row : list.items()) row.set("index", row["num"]);
    return lasting(Value::table({{"list", list}}));
  }
  Value obey(const Value& c) override { return goals_.claim(lord, c["defid"].toInt()) ? view() : Value(); }
  // The comparison adds 1 for signing in and 0 for another deed. A day on which he stays away adds
  // nothing but takes nothing away either.
  void hearOf(const Deed& deed) override { days_ += deed.kind == Deed::signedIn; }
  Amounts unclaimed() const override { return goals_.unclaimed(); }

 private:
  /// Those that can be reached before it ends.
  static std::vector<Goals::Goal> steps(int64_t length) {
    std::vector<Goals::Goal> steps{{1, {{GEMS, 4}}},
                                   {3, {{GEMS, 8}, {103, 3}}},
                                   {7, {{GEMS, 20}, {302, 1}}},
                                   {14, {{GEMS, 40}, {302, 2}, {80, 20}}},
                                   {28, {{GEMS, 80}, {303, 1}, {80, 40}}}};
    // A step at exactly the length stays: a run of 14 days keeps 1, 3, 7 and 14 and loses 28.
    std::erase_if(steps, [length](const Goals::Goal& step) { return step.number > length; });
    return steps;
  }
  void keep(Memory& memory) override { memory("days", days_)("goals", goals_); }
  int64_t days_ = 0;
  // The goals read days_ through this function, so hearOf only has to raise the number and needn't
  // tell them.
  Goals goals_{steps((ends - begins) / day), [this] { return days_; }};
};

/// A reward for each of seven days on which he comes; the last one is a warship.
class SevenDays final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    // Without a claim today the next day is open: after 3 claims it is 4, so 1 to 3 are shown as 2
    // and 4 as 1. After today's claim it equals claimed_, whose row is already shown as 2, and so
    // no row is 1.
    const int64_t next = claimed_ + (last_ != today());
    Value days = Value::list();
    for (int64_t number = 1; number <= 7; ++number)
      days.push(Value::table({{"id", number},
                              {"status", number <= claimed_ ? 2 : int(number == next)},
                              {"reward", listOf(rewardOf(number))}}));
    const int64_t wait = next > claimed_ ? 0 : leftUntil(tomorrow());
    return Value::table({{"items", days}, {"countdown", wait / 1000}});
  }
  Value obey(const Value& c) override {
    // One claim a day and seven in all. Only the number of claims moves on, so staying away delays
    // the next reward but doesn't start the row again.
    if (claimed_ == 7 || last_ == today()) return Activity::obey(c);
    last_ = today();
    // The seventh is handed over as a ship. What rewardOf has for it, item 631, is only shown in
    // the list.
    if (++claimed_ == 7)
      giveWarship(lord, sloop);
    else
      award(lord, rewardOf(claimed_));
    return view();
  }
  bool hasGift() const override { return claimed_ < 7 && last_ != today(); }

 private:
  static constexpr int64_t sloop = 1;
  static Amounts rewardOf(int64_t number) {
    if (number == 7) return {{630 + sloop, 1}};
    // Day 3 gives 12 gems and 3 of item 103, day 4 gives 16 gems and 4 of item 102.
    return {{GEMS, 4 * number}, {102 + number % 2, number}};
  }
  void keep(Memory& memory) override { memory("claimed", claimed_)("last", last_); }
  int64_t claimed_ = 0, last_ = 0;  // how many, and on which day
};

/// Each of seven days opens new tasks. The last ones take some more days.
class BusyDays final : public Activity {
 public:
  // The present day's tasks are opened right here, as there would otherwise be none until the next
  // day begins.
  BusyDays(Lord& owner, const RunningActivity& about) : Activity(owner, about) { newDay(); }
  Value view() override {
    Value list = Value::list();
    // All seven days are listed; one that isn't open yet has unlock false and no tasks.
    for (size_t number = 1; number <= days; ++number) {
      Value tasks = Value::list();
      if (number <= days_.size())
        for (const Task& task : days_[number - 1])
          tasks.push(Value::table({{"id", task.row["id"]},
                                   {"status", task.status()},
                                   {"times", task.done()},
                                   {"target", task.need()},
                                   {"item", listOf(reward)}}));
      list.push(Value::table({{"unlock", number <= days_.size()}, {"list", tasks}}));
    }
    return lasting(Value::table({{"day", std::min(dayNumber(), days)}, {"list", list}}));
  }
  void newDay() override {
    if (dayNumber() <= days) open(dayNumber());
  }
  /// Some days share a task, and the order names no day: he gets what he has earned on each.
  Value obey(const Value& c) override {
    Value answer;
    // The last day that pays becomes the answer and those before it are told first: if days 1 and
    // 3 both pay, day 1 is told and day 3 is returned.
    for (size_t day = 0; day < days_.size(); ++day)
      if (claim(days_[day], c["defid"])) {
        award(lord, reward);
        if (answer) tell(answer);
        answer = Value::table({{"day", day + 1}, {"defid", c["defid"]}, {"status", Task::claimed}});
      }
    return answer ? answer : Activity::obey(c);
  }
  Amounts unclaimed() const override {
    Amounts all;
    // A task that is ready on two days adds its reward twice, just as obey pays it twice.
    for (const auto& tasks : days_)
      for (const Task& task : tasks)
        if (task.status() == Task::ready) addTo(all, reward);
    return all;
  }

 private:
  static constexpr int64_t days = 7;
  static inline const Amounts reward{{GEMS, 3}, {102, 2}};
  void open(int64_t number) {
    const auto all = int64_t(rows("day_active").size());
    auto& tasks = days_.emplace_back();
    // Six tasks, every second row, starting 3 rows further each day; % all wraps round and + 1
    // makes ids from 1 on. With 30 rows day 1 gets 4, 6, 8, 10, 12 and 14, and day 3 gets the even
    // ones from 10 to 20, so the two share 10, 12 and 14.
    for (int64_t i = 0; i < 6; ++i)
      tasks.emplace_back(lord, row("day_active", (number * 3 + i * 2) % all + 1));
  }
  void keep(Memory& memory) override {
    // The constructor has opened just the present day, as the first entry. Before reading, that is
    // dropped and the days are opened again from 1 on, so that each stands at its own index when
    // the saved ones are read.
    if (memory.reads) days_.clear();
    while (std::ssize(days_) < std::min(dayNumber(), days)) open(std::ssize(days_) + 1);
    memory("days", days_);
  }
  std::vector<std::vector<Task>> days_;
};

/// Chests for the level of all lands together, and tasks that raise it.
class LandExpansion final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value told = Value::table();
    for (int64_t number = 1; number <= boxes; ++number)
      told.set(std::to_string(number), Value::table({{"totlaLandLv", levelOf(number)},
                                                     {"status", claimed_.contains(-number)},
                                                     {"rewards", listOf(rewardOf(number))}}));
    Value tasks = Value::list();
    // A claimed task is told with -1 in place of its progress.
    for (const Value& task : rows("land_expand").items())
      tasks.push(Value::list(
          {task["id"], claimed_.contains(task["id"].toInt()) ? -1 : progress(task), task["num"]}));
    return Value::table({{"landLv", levels_.value()}, {"landLvSts", told}, {"tasks", tasks}});
  }
  Value obey(const Value& c) override {
    const bool isBox = c["typeid"].toInt() == 1;
    const int64_t number = (isBox ? c["num"] : c["defid"]).toInt();
    if (!isToClaim(isBox, number)) return Activity::obey(c);
    claimed_.insert(isBox ? -number : number);
    award(lord, isBox ? rewardOf(number) : contentsOf(row("land_expand", number)["reward"]));
    return view();
  }
  bool hasGift() const override {
    for (int64_t box = 1; box <= boxes; ++box)
      if (isToClaim(true, box)) return true;
    return std::ranges::any_of(rows("land_expand").items(),
                               [this](const Value& task) { return isToClaim(false, task["id"].toInt()); });
  }

 private:
  static constexpr int64_t boxes = 5;
  static int64_t levelOf(int64_t box) { return 8 * box; }
  static Amounts rewardOf(int64_t box) { return {{GEMS, box * 6}, {103, box}}; }
  // Capped at what the task needs, so 12 of 10 becomes 10. That is why isToClaim can test for
  // equality.
  int64_t progress(const Value& task) const {
    return std::min(Count(lord, task["comConType"], Count::birth).value(), task["num"].toInt());
  }
  bool isToClaim(bool isBox, int64_t number) const {
    // Numbers below 1 are refused first: a task -3 would otherwise be mistaken for box 3 in
    // claimed_.
    if (number < 1 || claimed_.contains(isBox ? -number : number)) return false;
    if (isBox) return number <= boxes && levelOf(number) <= levels_.value();
    const Value& task = row("land_expand", number);
    // A row that isn't there is ruled out before progress would read from it.
    return task && progress(task) == task["num"].toInt();
  }
  void keep(Memory& memory) override { memory("claimed", claimed_); }
  Count levels_{lord, "landLevels:"};
  // Boxes go in as negative numbers and tasks as positive ones, so that one set holds both: box 3
  // is -3, task 3 is 3.
  std::set<int64_t> claimed_;
};

/// Rewards for healing, killing and buying.
class FightRoad final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list();
    // The three roads are told as one list. Both type and index count from 1, and index starts
    // again with each road.
    for (size_t type = 0; type < roads_.size(); ++type) {
      const Value steps = roads_[type].list("need", "item");
      for (int64_t index = 1; const Value& row : steps.items()) {
        list.push(with(row.copy(),
                       {{"type", int64_t(type) + 1}, {"index", index++}, {"score", roads_[type].reached()}}));
      }
    }
    return lasting(Value::table({{"list", list}, {"countDown", left() / 1000}}));
  }
  Value obey(const Value& c) override {
    // A typeid of 0 or less wraps round to a huge unsigned number, so the one comparison below
    // refuses it together with those that are too large.
    const auto type = size_t(c["typeid"].toInt() - 1);
    if (type >= roads_.size()) return Activity::obey(c);
    // He names a step by its index: 3 becomes 3000, the number that its goal has in steps().
    return roads_[type].claim(lord, c["defid"].toInt() * unit) ? view() : Value();
  }
  Amounts unclaimed() const override {
    Amounts all;
    for (const Goals& road : roads_) addTo(all, road.unclaimed());
    return all;
  }

 private:
  static constexpr int64_t unit = 1000;
  static std::vector<Goals::Goal> steps() {
    std::vector<Goals::Goal> steps;
    for (int64_t index = 1; index <= 5; ++index)
      steps.push_back({index * unit, {{GEMS, index * 5}, {301, index}}});
    return steps;
  }
  void keep(Memory& memory) override { memory("roads", roads_); }
  // The place in this array is the typeid less 1. Another order would change what claims and saved
  // roads refer to.
  std::array<Goals, 3> roads_{Goals(steps(), Count(lord, "help:")),
                              Goals(steps(), Count(lord, "pvpKillNum:")),
                              Goals(steps(), Count(lord, "pay:"))};
};

/// A chest on each day on which he buys enough gems.
class PayDays final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list();
    for (int64_t number = 1; number <= days; ++number)
      list.push(Value::table({{"status", statusOf(number)}, {"items", listOf(rewardOf(number))}}));
    return lasting(Value::table(
        {{"list", list}, {"day", dayNumber()}, {"num", goal()}, {"value", bought_[dayNumber()]}}));
  }
  Value obey(const Value& c) override {
    // The order's own content isn't looked at: only the present day's chest can be taken.
    if (statusOf(dayNumber()) != 1) return Activity::obey(c);
    claimed_.insert(dayNumber());
    lord.give(rewardOf(dayNumber()));
    return view();
  }
  void hearOf(const Deed& deed) override {
    // Each day has a sum of its own: 40 gems today and 20 tomorrow don't reach a goal of 60, but
    // both on one day do.
    if (deed.kind == Deed::bought) bought_[dayNumber()] += deed.count;
  }
  bool hasGift() const override { return statusOf(dayNumber()) == 1; }
  void endDay() override {
    const int64_t number = dayNumber();
    // What he has left unclaimed is sent as the day ends, because statusOf won't let him claim it
    // on the next.
    if (hasGift() && claimed_.insert(number).second) send(rewardOf(number));
  }

  // The runs at the end take their length from this, which keeps it equal to the number of chests
  // in view.
  static constexpr int64_t days = 5;

 private:
  int64_t goal() const { return id == ACTIVITY_ID_DAY_PAY ? 60 : 300; }
  int statusOf(int64_t number) const {
    // A search and not [], since looking at a day must not make an entry for it.
    const auto bought = bought_.find(number);
    const bool isReached = bought != bought_.end() && bought->second >= goal();
    // 0: claimed, 1: to claim, 2: neither; in SignIn it is 2 that means claimed. The claim is
    // asked for first, or a chest could be taken again while its goal is still reached.
    return claimed_.contains(number) ? 0 : number == dayNumber() && isReached ? 1 : 2;
  }
  static Amounts rewardOf(int64_t number) { return {{GEMS, 8 * number}, {103, number}, {80, 5 * number}}; }

  void keep(Memory& memory) override { memory("bought", bought_)("claimed", claimed_); }
  std::map<int64_t, int64_t> bought_;  // by day
  std::set<int64_t> claimed_;
};

/// Chests for what is spent in a day.
class SpentToday final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = goals_.list("num");
    for (Value row : list.items()) row.set("id", row["num"]);
    return Value::table({{"value", goals_.reached()}, {"countdown", left()}, {"list", list}});
  }
  Value obey(const Value& c) override { return goals_.claim(lord, c["defid"].toInt()) ? view() : Value(); }
  Amounts unclaimed() const override { return goals_.unclaimed(); }

 private:
  void keep(Memory& memory) override { memory("goals", goals_); }
  Goals goals_{{{100, {{GEMS, 4}, {103, 2}}}, {500, {{GEMS, 20}, {302, 1}}}}, Count(lord, "spend:")};
};

/// A meal at noon and one in the evening, by the clock on the wall.
class Meals final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value times = Value::list();
    // The two hours stand here and again in meal(), and both have to agree: 12:00 to 14:00 and
    // 18:00 to 20:00.
    for (const int hour : hours)
      times.push(Value::table(
          {{"beginDate", std::to_string(hour) + ":00"}, {"endDate", std::to_string(hour + 2) + ":00"}}));
    return Value::table({{"open", hasGift()}, {"power", 50}, {"dlist", times}});
  }
  Value obey(const Value& c) override {
    constexpr int64_t roastBoar = 313;
    // Outside a meal the exchange isn't reached, so eaten_ keeps the last one. During a meal it is
    // marked as eaten, and if the old value was the same, he has had it already.
    if (!meal() || std::exchange(eaten_, meal()) == meal()) return Activity::obey(c);
    applyItems(lord, roastBoar, 1);
    return Value::table();
  }
  bool hasGift() const override { return meal() && eaten_ != meal(); }

 private:
  static constexpr int hours[] = {12, 18};
  /// When the present one began, in hours of the year; 0: there is none. The server's midnight may fall into
  /// it.
  static int64_t meal() {
    const std::time_t seconds = serverNow() / 1000;
    // The buffer behind localtime is shared and later calls may overwrite it, so it is read at
    // once and not kept.
    const std::tm& now = *std::localtime(&seconds);
    // 13:59 still belongs to the noon meal, 14:00 doesn't. On the 1st of February tm_yday is 31,
    // so noon gives 24 * 31 + 12 = 756. No meal can be 0, as even the first of the year gives 12.
    for (const int begin : hours)
      if (now.tm_hour >= begin && now.tm_hour < begin + 2) return 24 * now.tm_yday + begin;
    return 0;
  }
  void keep(Memory& memory) override { memory("eaten", eaten_); }
  int64_t eaten_ = 0;  // the last one
};

/// Three trials, two days each. Who passes one is rewarded at once.
class Training final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value done = Value::table(), rewards = Value::table();
    for (int64_t stage = 1; stage <= 3; ++stage) {
      done.set(std::to_string(stage), int64_t(passed_.contains(stage)));
      rewards.set(std::to_string(stage), listOf(stages[stage - 1].reward));
    }
    // The time left runs to the end of the trial's second day: stage 2 ends 2 * 2 = 4 days after
    // the beginning.
    return Value::table({{"curSt", stage()},
                         {"leftTm", (begins + 2 * stage() * day - serverNow()) / 1000},
                         {"sc", std::min(score(), goal)},
                         {"scLmt", goal},
                         {"fRwd", Value::list({last.first, last.second})},
                         {"doneMap", done},
                         {"rwd", rewards}});
  }
  void newDay() override { turn(); }
  void hearOf(const Deed& deed) override {
    turn();
    // The order matters: insert is reached only with enough points, and it fails for a trial
    // already passed, so each is rewarded once.
    if (!count_.hears(deed) || score() < goal || !passed_.insert(stage()).second) return;
    lord.give(stages[stage() - 1].reward);
    // Only a newly passed trial gets here, so this is given once, with the third. A trial missed
    // in its two days can't be made up, and then it isn't given at all.
    if (passed_.size() == 3) lord.give({last});
  }

 private:
  struct Stage {
    const char* condition;  // strength, wisdom, courage
    Amounts reward;
  };
  static inline const Stage stages[] = {{"soldierRanks:", {{GEMS, 4}, {103, 2}}},
                                        {"studyMinutes:", {{GEMS, 12}, {301, 1}, {80, 10}}},
                                        {"pvpKillNum:", {{GEMS, 30}, {302, 1}}}};
  static constexpr std::pair<int64_t, int64_t> last{GEMS, 100};
  static constexpr int64_t goal = 600;
  // Days 1 and 2 give 1, days 3 and 4 give 2, days 5 and 6 give 3. The cap keeps a later day from
  // reading past the end of stages.
  int64_t stage() const { return std::min<int64_t>((dayNumber() + 1) / 2, 3); }
  /// Before its first deed, which would not count otherwise.
  void turn() {
    // The old stage comes back from the exchange, and only a change starts a new Count; within a
    // trial the count runs on.
    if (std::exchange(counted_, stage()) != stage()) count_ = Count(lord, stages[stage() - 1].condition);
  }
  // Until turn() has run in a new trial, count_ still belongs to the one before, so the score is
  // 0.
  int64_t score() const { return counted_ == stage() ? count_.value() : 0; }

  void keep(Memory& memory) override {
    // This has to come first: it decides with which condition the Count is built that the saved
    // one is then read into. The clamp keeps a saved number outside 1 to 3 from reaching beyond
    // stages.
    memory("counted", counted_);
    if (memory.reads) count_ = Count(lord, stages[std::clamp<int64_t>(counted_, 1, 3) - 1].condition);
    memory("count", count_)("passed", passed_);
  }

  int64_t counted_ = 1;  // the stage of
  Count count_{lord, stages[0].condition};
  std::set<int64_t> passed_;
};

const Running<SignIn> signIn{{.id = ACTIVITY_ID_SIGN_IN, .days = 28},
                             {.id = ACTIVITY_ID_ADVANCED_SIGN_IN, .discount = "60%", .days = 28}};
const Running<SevenDays> sevenDays{{.id = ACTIVITY_ID_SEVEN_LOGIN, .days = forEver}};
const Running<BusyDays> busyDays{{.id = ACTIVITY_ID_DAY_ACTIVE, .days = 9}};
// The length decides which steps there are: the second loses the one at 28 days, the third keeps
// all five.
const Running<Faithful> faithful{{.id = ACTIVITY_ID_CUMULATIVE_LOGIN},
                                 {.id = ACTIVITY_ID_CUMULATIVE_LOGIN_2, .group = festivalGroup, .days = 14},
                                 {.id = ACTIVITY_ID_CUMULATIVE_LOGIN_3, .group = festivalGroup, .days = 28}};
const Running<Meals> meals{{.id = ACTIVITY_ID_FRESH_MEAT, .days = forEver}};
const Running<LandExpansion> landExpansion{{.id = ACTIVITY_ID_LAND_EXPAND, .days = forEver}};
const Running<FightRoad> fightRoad{{.id = ACTIVITY_ID_FIGHT_ROAD}};
const Running<Counted> counted{{.id = ACTIVITY_ID_SUM_RUNE_SEARCH, .group = offerGroup},
                               {.id = ACTIVITY_ID_SUM_COST, .group = offerGroup},
                               {.id = ACTIVITY_ID_SUM_PAY, .group = offerGroup, .days = 28}};
const Running<SpentToday> spentToday{{.id = ACTIVITY_ID_DAY_COST, .group = offerGroup, .days = 1}};
const Running<PayDays> payDays{{.id = ACTIVITY_ID_DAY_PAY, .group = offerGroup, .days = PayDays::days},
                               {.id = ACTIVITY_ID_DAY_RECHARGE, .group = offerGroup, .days = PayDays::days}};
// The length has to fit stage(): three trials of two days each.
const Running<Training> training{{.id = ACTIVITY_ID_HOLY_LAND_TRAIN, .group = festivalGroup, .days = 6}};

}  // namespace
