// The list of activities that run, their panels and their orders.
#include "practice/Activity.h"

#include "practice/features/Mails.h"
#include "practice/tables.h"

// A static inside the function is built on the first call, so initialisers of other files can add
// to the list in whatever order they run.
std::vector<RunningActivity>& runningActivities() {
  static std::vector<RunningActivity> all;
  return all;
}

// A given beginning wins. Activities that are alike for everybody run in rounds counted from day
// 4: with 7 days, on day 20, (20 - 4) % 7 = 2 days have passed, so the round began on day 18.
// Others begin with today.
static int64_t beginOf(const RunningActivity& about) {
  if (about.begins) return about.begins;
  constexpr int64_t aMonday = 4;
  const int64_t since = about.when == RunningActivity::alike ? (today() - aMonday) % about.days : 0;
  return (today() - since) * day;
}

// The end is computed from the member begins, which therefore has to be declared before ends.
// Seven days from the start of day 18 end at the start of day 25.
Activity::Activity(Lord& lord, const RunningActivity& about)
    : id(about.id), begins(beginOf(about)), ends(begins + about.days * day), lord(lord) {}

void Activity::tell(Value change) const {
  lord.tell(MsgType::ACTIVITY_UPDATE_DETAIL, with(std::move(change), {{"activityId", id}}));
}
void Activity::send(const Amounts& goods) const { sendUnclaimed(lord, nameOf("activity_list", id), goods); }
void Activity::show() { lord.tell(MsgType::ACTIVITY_INIT_VIEW, with(view(), {{"activityId", id}})); }

Value Activity::lasting(Value content) const {
  return with(std::move(content), {{"openDate", begins}, {"endDate", ends}});
}

void award(Lord& lord, const Amounts& goods) {
  lord.give(goods);
  lord.tell(MsgType::ACTIVITY_FINISH_REWARD, {{"items", listOf(goods)}});
}

std::vector<Task> tasksOf(const Lord& lord, std::string_view kind) {
  std::vector<Task> tasks;
  for (const Value& row : rows(kind).items()) tasks.emplace_back(lord, row);
  return tasks;
}

// Gives nullptr for an unknown id and for a task that isn't ready. The pointer leads into the
// vector, so it holds until that is changed; the caller hands out the reward.
const Task* claim(std::vector<Task>& tasks, const Value& id) {
  const auto task = std::ranges::find(tasks, id, [](const Task& one) { return one.row["id"]; });
  if (task == tasks.end() || task->status() != Task::ready) return nullptr;
  task->isClaimed = true;
  return &*task;
}

// The caller names the keys, the states are fixed: having reached 30, a claimed goal of 10 gets 2,
// an unclaimed one of 20 gets 1 and one of 50 gets 0.
Value Goals::list(std::string_view number, std::string_view reward, std::string_view status) const {
  const int64_t now = reached();
  Value list = Value::list();
  for (const Goal& goal : goals_) {
    const int state = claimed_.contains(goal.number) ? 2 : now >= goal.number ? 1 : 0;
    list.push(Value::table({{std::string(number), goal.number},
                            {std::string(status), state},
                            {std::string(reward), listOf(goal.reward)}}));
  }
  return list;
}

// Adds up the rewards that list() shows with state 1, without marking them as claimed.
Amounts Goals::unclaimed() const {
  Amounts all;
  const int64_t now = reached();
  for (const Goal& goal : goals_)
    if (now >= goal.number && !claimed_.contains(goal.number)) addTo(all, goal.reward);
  return all;
}

// The insertion stands last in the condition, so an unknown or unreached number is never recorded;
// it fails for a number that was claimed before.
bool Goals::claim(Lord& lord, int64_t number) {
  const auto goal = std::ranges::find(goals_, number, &Goal::number);
  if (goal == goals_.end() || reached() < number || !claimed_.insert(number).second)
    return lord.refuse("NOT_GET_REWARD_CONDITION"), false;
  award(lord, goal->reward);
  return true;
}

namespace {

/// Some gifts come with the hour, others by what allies do.
class Lookout {
 public:
  explicit Lookout(World& world) : world_(world) { wait(); }

 private:
  // Waits for the next full five minutes: at 12:03 that is two minutes, at 12:05 exactly another
  // five. Each run orders the next one.
  void wait() {
    constexpr int64_t often = 5 * minute;
    world_.after(often - serverNow() % often, [this] {
      for (Lord* lord : world_.lords) lookForGifts(*lord);
      wait();
    });
  }
  World& world_;
};

// Holds this lord's running activities, passes orders, deeds and days on to them, and tells which
// ones have a gift waiting.
class Activities final : public Feature {
 public:
  explicit Activities(Lord& owner) : Feature(owner) {
    using enum MsgType;
    for (const MsgType old : {ACTIVITY_LIST, ACTIVITY_INIT_VIEW})
      while (lord.takeFromAccount(old)) {
      }
    for (const RunningActivity& one : runningActivities()) {
      begin(one);
      // Handlers are registered once, but newDay() and keep() replace activities. So each handler
      // remembers the id and looks the activity up when the order comes; a pointer to it could
      // dangle.
      for (const auto& [type, order] : activities_.at(one.id)->orders)
        on(type, [this, type = type, id = one.id](const Value& c) {
          const auto activity = activities_.find(id);
          if (activity == activities_.end()) return lord.refuse("ACTIVITY_NO_OPEN");
          activity->second->orders.at(type)(c);
        });
    }
    on(ACTIVITY_LIST, [this](const Value& c) { list(c["gp"].toInt(), c["id"].toInt()); });
    // Who names none wants to buy gems.
    on(ACTIVITY_INIT_VIEW, [this](const Value& c) { open(c["id"].toInt(ACTIVITY_ID_RECHARGE_GEM)); });
    on(ACTIVITY_UPDATE_DETAIL, [this](const Value& c) {
      const int64_t id = c["activityId"].toInt();
      const auto activity = activities_.find(id);
      if (activity == activities_.end()) return lord.refuse("ACTIVITY_NO_OPEN");
      // An empty answer means that there is nothing to tell.
      if (Value answer = activity->second->obey(c))
        lord.tell(ACTIVITY_UPDATE_DETAIL, with(std::move(answer), {{"activityId", id}}));
      lookForGifts();
    });
    on(MSG_RED_POINT_REMOVE, [this](const Value& c) {
      seen_.insert(c["id"].toText());
      lookForGifts();
    });
  }
  void signIn() override {
    forgetGifts();
    // The exchange notes today at once, so signing in repeatedly counts as one deed a day.
    if (std::exchange(lastDay_, today()) != today()) lord.did({Deed::signedIn});
    tellButtons();
    lookForGifts();
    // The result isn't needed: asking for the part is what gets the Lookout's clock going.
    lord.world.part<Lookout>();
    for (const auto& [id, activity] : activities_) activity->signIn();
  }
  void endDay() override {
    for (const auto& [id, activity] : activities_) activity->endDay();
  }
  void newDay() override {
    // Goes through the list rather than the map, because the map is changed on the way.
    for (const RunningActivity& one : runningActivities()) {
      const auto activity = activities_.find(one.id);
      if (activity == activities_.end()) continue;
      if (activity->second->ends > serverNow()) {
        activity->second->newDay();
        continue;
      }
      // finish() comes before unclaimed(), so that its results can still count. The old activity
      // is erased before begin() puts a new one under the same id.
      activity->second->finish();
      // Whoever was away all the time has taken no part.
      if (lord.hasPlayedSince(activity->second->begins))
        activity->second->send(activity->second->unclaimed());
      activities_.erase(activity);
      if (one.when != RunningActivity::once) begin(one);
    }
    // The others get all this from signIn(). Setting lastDay_ here keeps signIn() from counting
    // the same day twice.
    if (!lord.home) return;
    forgetGifts();
    lastDay_ = today();
    lord.did({Deed::signedIn});
    tellButtons();
    lookForGifts();
  }
  void hearOf(const Deed& deed) override {
    for (const auto& [id, activity] : activities_) activity->hearOf(deed);
    // A raised town centre may just have reached the level from which buttons are shown.
    if (deed.kind == Deed::raised) tellButtons();
    lookForGifts();
  }

  /// They give their buttons a red point, until he has looked.
  void lookForGifts() {
    if (!lord.link || lord.isNeighbour()) return;  // nobody looks, and some take a while
    std::set<std::string> gifts;
    for (const auto& [id, activity] : activities_)
      if (activity->hasGift()) gifts.insert(std::to_string(id));
    for (const auto& [name, waits] : lord.gifts)
      if (waits()) gifts.insert(name);
    // What comes later he hasn't seen.
    std::erase_if(seen_, [&](const std::string& name) { return !gifts.contains(name); });
    // After forgetGifts() gifts_ holds no set at all, which differs even from an empty one, so the
    // points are then told in any case.
    if (gifts == gifts_) return;
    gifts_ = gifts;
    // With gifts 7 and 9, of which 7 has been seen, only 9 gets a point.
    Value points = Value::table();
    for (const std::string& name : gifts)
      if (!seen_.contains(name)) points.set(name, 1);
    lord.tell(MsgType::MSG_RED_POINT_UPDATE, points);
  }

  Activity* find(int64_t id) const {
    const auto activity = activities_.find(id);
    return activity == activities_.end() ? nullptr : activity->second.get();
  }

 private:
  // The beginnings come first, because reading needs them to make each activity with its old
  // period before its own state is read into it.
  void keep(Memory& memory) override {
    std::map<int64_t, int64_t> begins;
    for (const auto& [id, activity] : activities_) begins[id] = activity->begins;
    memory("begins", begins)("lastDay", lastDay_);
    // A copy, since the lord's own beginning is written into it; beginOf() then uses that.
    for (RunningActivity one : runningActivities()) {
      const std::string name = std::to_string(one.id);
      // Drops what the constructor began. An id without a stored beginning stays absent, such as
      // one that ran once and is over.
      if (memory.reads && memory.has("begins")) activities_.erase(one.id);
      if (const auto known = begins.find(one.id); known != begins.end()) {
        one.begins = known->second;
        if (memory.reads) begin(one);
        memory(name, *activities_.at(one.id));
      }
    }
  }
  void begin(const RunningActivity& one) { activities_[one.id] = one.make(lord, one); }

  /// A newcomer has enough to look at.
  void tellButtons() {
    constexpr int64_t townLevel = 4;
    // hearOf() calls this again when something is raised, so the buttons appear as soon as level 4
    // is reached.
    if (lord.townCentre()["level"].toInt() < townLevel) return;
    Value buttons = Value::list();
    for (const RunningActivity& one : runningActivities())
      if (const auto activity = activities_.find(one.id);
          one.group == ownButton && activity != activities_.end())
        buttons.push(Value::table(
            {{"id", one.id},
             {"countdown", one.days == forEver ? 0 : inSeconds(leftUntil(activity->second->ends))}}));
    lord.tell(MsgType::ACTIVITY_BUTTON_SHOW, {{"list", buttons}});
  }

  /// They are told anew, with those that he has seen.
  void forgetGifts() {
    seen_.clear();
    gifts_.reset();
  }

  /// Opens the one that the player looks for, else the first with a red point, else the first. Whoever lacks
  /// gems only passes the offers: they keep their red points.
  void list(int64_t group, int64_t wanted) {
    Value tabs = Value::list();
    for (const RunningActivity& one : runningActivities())
      if (const auto activity = activities_.find(one.id);
          one.group == group && activity != activities_.end()) {
        tabs.push(Value::table({{"id", one.id}, {"gp", group}, {"zk", one.discount}}));
        if (!wanted && group != offerGroup && activity->second->hasGift() &&
            !seen_.contains(std::to_string(one.id)))
          wanted = one.id;
      }
    lord.tell(MsgType::ACTIVITY_LIST, {{"list", tabs}});
    // The tabs are told before the panel. A group without running activities opens none.
    if (tabs.size() > 0) open(wanted ? wanted : tabs[0]["id"].toInt());
  }
  void open(int64_t id) {
    const auto activity = activities_.find(id);
    activity == activities_.end() ? lord.refuse("ACTIVITY_NO_OPEN") : activity->second->show();
  }

  std::map<int64_t, std::unique_ptr<Activity>> activities_;
  int64_t lastDay_ = 0;
  std::optional<std::set<std::string>> gifts_;  // as he was told
  // Names of gifts he has looked at: ids of activities as text, or names from lord.gifts. A name
  // leaves when its gift is gone, so a later gift gets a point again.
  std::set<std::string> seen_;
};

const Registered<Activities> activities;

}  // namespace

// Gives nullptr if it isn't running. Don't store the pointer: a new day may destroy the activity.
Activity* runningFor(Lord& lord, int64_t id) { return lord.feature<Activities>().find(id); }
void lookForGifts(Lord& lord) {
  if (lord.link) lord.feature<Activities>().lookForGifts();
}
