// The list of activities that run, their panels and their orders.
#include "practice/Activity.h"

std::vector<RunningActivity>& runningActivities() {
  static std::vector<RunningActivity> all;
  return all;
}

static Value withId(Value content, int64_t id) {
  content.set("activityId", id);
  return content;
}

void Activity::tell(Value change) const {
  lord.tell(MsgType::ACTIVITY_UPDATE_DETAIL, withId(std::move(change), id));
}

Value lasting(Value content, int64_t from, int64_t to) {
  content.set("openDate", serverNow() + from);
  content.set("endDate", serverNow() + to);
  return content;
}

Value Goals::list(std::string_view number, std::string_view reward, std::string_view status) const {
  Value list = Value::list();
  for (const Goal& goal : goals_) {
    const int state = claimed_.contains(goal.number) ? 2 : reached >= goal.number ? 1 : 0;
    list.push(Value::table({{std::string(number), goal.number},
                            {std::string(status), state},
                            {std::string(reward), listOf(goal.reward)}}));
  }
  return list;
}

bool Goals::claim(Lord& lord, int64_t number) {
  const auto goal = std::ranges::find(goals_, number, &Goal::number);
  if (goal == goals_.end() || reached < number || !claimed_.insert(number).second)
    return lord.refuse("NOT_GET_REWARD_CONDITION"), false;
  lord.give(goal->reward);
  return true;
}

namespace {

class Activities final : public Feature {
 public:
  explicit Activities(Lord& lord) : Feature(lord) {
    using enum MsgType;
    for (const RunningActivity& one : runningActivities()) {
      auto& activity = activities_[one.id] = one.make(lord, one.id);
      for (auto& [type, order] : activity->orders) on(type, order);
    }
    on(ACTIVITY_LIST, [this](const Value& c) { list(c["gp"].toInt(), c["id"].toInt()); });
    on(ACTIVITY_INIT_VIEW, [this](const Value& c) { open(c["id"].toInt()); });
    on(ACTIVITY_UPDATE_DETAIL, [this](const Value& c) {
      const int64_t id = c["activityId"].toInt();
      const auto activity = activities_.find(id);
      if (activity == activities_.end()) return this->lord.refuse("ACTIVITY_NO_OPEN");
      if (Value answer = activity->second->obey(c))
        this->lord.tell(ACTIVITY_UPDATE_DETAIL, withId(std::move(answer), id));
    });
  }
  void signIn() override {
    if (!lord.isOld()) return;  // a newcomer has enough to look at
    Value buttons = Value::list();
    for (const RunningActivity& one : runningActivities())
      if (one.group == 0) buttons.push(Value::table({{"id", one.id}, {"countdown", 4 * 24 * 3600}}));
    lord.tell(MsgType::ACTIVITY_BUTTON_SHOW, Value::table({{"list", buttons}}));
  }

 private:
  /// Opens the one that the player looks for, else the first.
  void list(int64_t group, int64_t wanted) {
    Value tabs = Value::list();
    for (const RunningActivity& one : runningActivities())
      if (one.group == group) tabs.push(Value::table({{"id", one.id}, {"gp", group}, {"zk", one.discount}}));
    lord.tell(MsgType::ACTIVITY_LIST, Value::table({{"list", tabs}}));
    if (tabs.size() > 0) open(wanted ? wanted : tabs[0]["id"].toInt());
  }
  void open(int64_t id) {
    const auto activity = activities_.find(id);
    lord.tell(MsgType::ACTIVITY_INIT_VIEW,
              withId(activity == activities_.end() ? Value::table() : activity->second->view(), id));
  }

  std::map<int64_t, std::unique_ptr<Activity>> activities_;
};

const Registered<Activities> registered;

}  // namespace
