// Barbarians come to an alliance when its officers call their chiefs.
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

constexpr int64_t invasion = 100, group = 200;

class Invasion final : public Feature {
 public:
  explicit Invasion(Lord& lord) : Feature(lord) {
    using enum MsgType;
    on(ACTIVITY_LIST, [this](const Value& c) {
      Value list = Value::list();
      if (c["gp"].toInt() == group) list.push(Value::table({{"id", invasion}, {"gp", group}}));
      this->lord.tell(ACTIVITY_LIST, Value::table({{"list", list}}));
    });
    on(ACTIVITY_INIT_VIEW, [this](const Value& c) {
      this->lord.tell(ACTIVITY_INIT_VIEW,
                      c["id"].toInt() == invasion
                          ? state()
                          : Value::table({{"activityId", c["id"]}, {"list", Value::list()}}));
    });
    on(ACTIVITY_FAMILY_SUMMON_BARBARIAN_BOSS, [this](const Value& c) { summon(c["id"].toInt()); });
    on(ACTIVITY_UPDATE_DETAIL, [this](const Value& c) {
      if (c["typeid"].toInt() == 0) claim(c["defid"].toInt());
      this->lord.tell(ACTIVITY_UPDATE_DETAIL, state());
    });
    on(CROSS_SEVER_REWARD, [this](const Value& c) {
      Value award = Value::list();
      for (const auto& [first, last] : {std::pair{1, 1}, {2, 3}, {4, 10}, {11, 50}}) {
        const int64_t worth = 100 * c["stp"].toInt(1) / first;
        award.push(
            Value::table({{"bg", first},
                          {"ed", last},
                          {"rw", Value::list({Value::list({GEMS, worth}), Value::list({104, worth / 10 + 1}),
                                              Value::list({80, worth / 5 + 1})})}}));
      }
      this->lord.tell(CROSS_SEVER_REWARD, Value::table({{"type", c["type"]}, {"award", award}}));
    });
  }

 private:
  static constexpr int64_t points = 5200, goals[] = {1000, 5000, 20'000, 80'000};

  Value state() const {
    Value list = Value::list();
    for (const int64_t goal : goals)
      list.push(Value::table({{"score", goal},
                              {"state", claimed_.contains(goal) ? 2
                                        : points >= goal        ? 1
                                                                : 0},
                              {"reward", prize(goal)}}));
    return Value::table({{"activityId", invasion},
                         {"countdown", 7'200'000},
                         {"familySummonMaxNum", summons_},
                         {"bossId", boss_},
                         {"unlock", Value::list({1, 2, 3})},
                         {"x", 640},
                         {"y", 505},
                         {"value", points},
                         {"list", list}});
  }
  static Value prize(int64_t goal) {
    return Value::list(
        {Value::list({GEMS, goal / 100}), Value::list({103, 2}), Value::list({80, goal / 500})});
  }
  void summon(int64_t stage) {
    if (boss_) return lord.refuse("BARBARIAN_BOSS_EXIST");
    if (summons_ <= 0) return lord.refuse("BARBARIAN_WAVE_EXCEED");
    --summons_;
    boss_ = row("barbarian_invasion", stage)["bossid"].toInt();
    lord.tell(MsgType::ACTIVITY_FAMILY_BARBARIAN_BOSS_NOTICE);
  }
  void claim(int64_t goal) {
    if (std::ranges::find(goals, goal) != std::end(goals) && points >= goal && claimed_.insert(goal).second)
      lord.give(amountsFrom(prize(goal)));
  }

  int64_t boss_ = 0, summons_ = 2;
  std::set<int64_t> claimed_;
};

const Registered<Invasion> registered;

}  // namespace
