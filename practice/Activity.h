// An activity that runs on the practice server: a class in a file of its own below practice/features, an
// object for each lord. The activities window lists it, opens it and sends its orders here.
//
//   class MealTime final : public Activity {
//    public:
//     using Activity::Activity;
//     Value view() override { return parseJson(R"({"open": 1, "power": 60})"); }
//     Value obey(const Value&) override {
//       lord.give({{GEMS, 1}});
//       return Value::table({});
//     }
//   };
//   const Running<MealTime> mealTime{{.id = ACTIVITY_ID_FRESH_MEAT, .days = 1}};
//
// When its days are over, the next one begins with an object of its own: nothing has to be set back.
#pragma once

#include <set>

#include "practice/Count.h"
#include "practice/Feature.h"
#include "tables/activities.h"

class Activity;

inline constexpr int64_t forEver = 36'500;  // days

struct RunningActivity {
  int64_t id, group = eventGroup;
  std::string discount = "";
  int64_t days = 7;
  enum When {
    alike,  // for all lords at once, from a Monday on
    own,    // from the day on which the lord first plays
    once    // the same, and never again
  } when = own;
  std::unique_ptr<Activity> (*make)(Lord& lord, const RunningActivity& about) = nullptr;
  int64_t begins = 0;  // in server time; 0: today, or on the Monday before
};

class Activity {
 public:
  Activity(Lord& lord, const RunningActivity& about);
  Activity(const Activity&) = delete;
  virtual ~Activity() = default;

  /// What its panel shows: the content of ACTIVITY_INIT_VIEW, to which the id is added. Those with a window
  /// of their own have none.
  virtual Value view() { return Value::table(); }
  /// An order of its panel, ACTIVITY_UPDATE_DETAIL. The answer, to which the id is added; nothing where the
  /// lord has been refused.
  virtual Value obey(const Value& order) {
    lord.refuse("NOT_GET_REWARD_CONDITION");
    return {};
  }
  virtual void signIn() {}
  virtual void hearOf(const Deed& deed) {}
  /// What the lord has reached and not claimed yet. Once its time is over he gets it by mail.
  virtual Amounts unclaimed() const { return {}; }
  /// He has come for a gift that only waits to be taken.
  virtual bool hasGift() const { return !unclaimed().empty(); }
  /// The last moment of each day: what could be claimed on that day alone has to be sent.
  virtual void endDay() {}
  /// Midnight, but for the first and the last.
  virtual void newDay() {}
  /// Its time is over: those who have won something get it.
  virtual void finish() {}
  /// What of it lasts when the server's release changes.
  virtual void keep(Memory& memory) {}
  using Order = std::function<void(const Value& content)>;
  /// What else it answers.
  std::map<MsgType, Order> orders;

  /// Fills its panel anew.
  void show();
  /// By mail, as the lord has not claimed it in time.
  void send(const Amounts& goods) const;

  const int64_t id;
  const int64_t begins, ends;  // server time

 protected:
  void on(MsgType type, Order order) { orders.emplace(type, std::move(order)); }
  /// Tells the client what has changed by itself.
  void tell(Value change) const;
  /// When it runs, for the head of its panel.
  Value lasting(Value content) const;
  int64_t left() const { return leftUntil(ends); }
  /// The first day is 1, and so are those before, should the clock have been set back.
  int64_t dayNumber() const { return std::max<int64_t>((serverNow() - begins) / day, 0) + 1; }

  Lord& lord;
};

/// Of all files.
std::vector<RunningActivity>& runningActivities();

template <class T>
struct Running {
  Running(std::initializer_list<RunningActivity> all,
          const std::source_location& from = std::source_location::current()) {
    for (RunningActivity one : all) {
      one.make = [](Lord& lord, const RunningActivity& about) -> std::unique_ptr<Activity> {
        return std::make_unique<T>(lord, about);
      };
      addInOrder(runningActivities(), one, from);
    }
  }
};

/// For what others may do with it; null once its time is over.
Activity* runningFor(Lord& lord, int64_t id);
template <class T>
T* runningFor(Lord& lord, int64_t id) {
  return dynamic_cast<T*>(runningFor(lord, id));
}

/// Others may have brought him a gift: he sees a red point.
void lookForGifts(Lord& lord);

/// Gives it, and shows him what it is.
void award(Lord& lord, const Amounts& goods);

/// What a row of a table asks for in "comConType", "num" times from now on.
struct Task {
  Task(const Lord& lord, const Value& row) : row(row), count(lord, row["comConType"]) {}
  Value row;
  Count count;
  bool isClaimed = false;
  void keep(Memory& memory) { memory("count", count)("claimed", isClaimed); }

  int64_t need() const { return row["num"].toInt(1); }
  int64_t done() const { return std::min(count.value(), need()); }
  enum Status : int64_t { runs, ready, claimed };
  Status status() const { return isClaimed ? claimed : done() == need() ? ready : runs; }
};
/// All rows of a kind.
std::vector<Task> tasksOf(const Lord& lord, std::string_view kind);
/// The one with that id is claimed from now on; null if it can't be.
const Task* claim(std::vector<Task>& tasks, const Value& id);

/// Rewards for reaching numbers, each given once.
class Goals {
 public:
  struct Goal {
    int64_t number;
    Amounts reward;
  };
  /// `reached`: how far the lord is.
  Goals(std::vector<Goal> goals, std::function<int64_t()> reached)
      : reached(std::move(reached)), goals_(std::move(goals)) {}
  Goals(std::vector<Goal> goals, const Count& count)
      : Goals(std::move(goals), std::make_shared<Count>(count)) {}

  const std::function<int64_t()> reached;
  /// The goals as most panels read them; others have names of their own.
  Value list(std::string_view number = "id", std::string_view reward = "items",
             std::string_view status = "status") const;
  /// Gives the reward, or refuses.
  bool claim(Lord& lord, int64_t number);
  /// What is reached, but not claimed yet.
  Amounts unclaimed() const;
  void keep(Memory& memory) {
    memory("claimed", claimed_);
    if (count_) memory("count", *count_);
  }

 private:
  Goals(std::vector<Goal> goals, const std::shared_ptr<Count>& count)
      : Goals(std::move(goals), [count] { return count->value(); }) {
    count_ = count;
  }
  std::vector<Goal> goals_;
  std::set<int64_t> claimed_;
  std::shared_ptr<Count> count_;
};
