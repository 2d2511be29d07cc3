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
//   const Running<MealTime> running{{.id = 7}};
#pragma once

#include <set>

#include "practice/Feature.h"

class Activity {
 public:
  Activity(Lord& lord, int64_t id) : lord(lord), id(id) {}
  Activity(const Activity&) = delete;
  virtual ~Activity() = default;

  /// What its panel shows: the content of ACTIVITY_INIT_VIEW, to which the id is added.
  virtual Value view() = 0;
  /// An order of its panel, ACTIVITY_UPDATE_DETAIL. The answer, to which the id is added; nothing where the
  /// lord has been refused.
  virtual Value obey(const Value& order) {
    lord.refuse("NOT_GET_REWARD_CONDITION");
    return {};
  }
  using Order = std::function<void(const Value& content)>;
  /// What else it answers.
  std::vector<std::pair<MsgType, Order>> orders;

 protected:
  void on(MsgType type, Order order) { orders.emplace_back(type, std::move(order)); }
  /// Tells the client what has changed by itself.
  void tell(Value change) const;

  Lord& lord;
  const int64_t id;
};

struct RunningActivity {
  int64_t id, group = 1;  // 0: it has a button of its own in the city
  std::string discount = "";
  std::unique_ptr<Activity> (*make)(Lord& lord, int64_t id) = nullptr;
};
/// Of all files.
std::vector<RunningActivity>& runningActivities();

template <class T>
struct Running {
  Running(std::initializer_list<RunningActivity> all) {
    for (RunningActivity one : all) {
      one.make = [](Lord& lord, int64_t id) -> std::unique_ptr<Activity> {
        return std::make_unique<T>(lord, id);
      };
      runningActivities().push_back(one);
    }
  }
};

/// Rewards for reaching numbers, each given once.
class Goals {
 public:
  struct Goal {
    int64_t number;
    Amounts reward;
  };
  Goals(std::vector<Goal> goals, int64_t reached) : reached(reached), goals_(std::move(goals)) {}

  int64_t reached;
  /// The goals as most panels read them; others have names of their own.
  Value list(std::string_view number = "id", std::string_view reward = "items",
             std::string_view status = "status") const;
  /// Gives the reward, or refuses.
  bool claim(Lord& lord, int64_t number);

 private:
  std::vector<Goal> goals_;
  std::set<int64_t> claimed_;
};

/// When it has run and how long it will, for the head of its panel: by default the middle of a week.
Value lasting(Value content, int64_t from = -3 * day, int64_t to = 4 * day);
