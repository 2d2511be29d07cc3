// Barbarians come to an alliance when its officers call their chiefs.
#include "practice/Activity.h"
#include "practice/tables.h"

namespace {

// Lets a lord summon a barbarian boss and claim rewards for damage done. Requests to summon arrive
// as a message of their own, while claims come through obey, and view shows the state of both.
class Invasion final : public Activity {
 public:
  Invasion(Lord& lord, const RunningActivity& about) : Activity(lord, about) {
    using enum MsgType;
    on(ACTIVITY_FAMILY_SUMMON_BARBARIAN_BOSS, [this](const Value& c) { summon(c["id"].toInt()); });
  }

  Value obey(const Value& c) override {
    // Type 0 claims the goal named by defid, and a failed claim gets an empty answer. Any other
    // type only asks for the view.
    if (c["typeid"].toInt() == 0 && !goals_.claim(lord, c["defid"].toInt())) return {};
    return view();
  }

  Value view() override {
    return Value::table({{"countdown", 7'200'000},
                         {"familySummonMaxNum", summons_},
                         {"bossId", boss_},
                         {"unlock", Value::list({1, 2, 3})},
                         {"x", 640},
                         {"y", 505},
                         {"value", goals_.reached()},
                         {"list", goals_.list("score", "reward", "state")}});
  }

 private:
  void summon(int64_t stage) {
    // The checks come before the count goes down, so a refused call uses up none of the summons.
    if (boss_) return lord.refuse("BARBARIAN_BOSS_EXIST");
    if (summons_ <= 0) return lord.refuse("BARBARIAN_WAVE_EXCEED");
    --summons_;
    boss_ = row("barbarian_invasion", stage)["bossid"].toInt();
    lord.tell(MsgType::ACTIVITY_FAMILY_BARBARIAN_BOSS_NOTICE);
  }
  int64_t boss_ = 0, summons_ = 2;
  // The goals lie at 1000, 5000 and 20,000, all measured by one count.
  Goals goals_{{{1000, {{GEMS, 2}, {102, 2}, {80, 2}}},
                {5000, {{GEMS, 10}, {103, 2}, {80, 10}}},
                {20'000, {{GEMS, 40}, {103, 5}, {80, 40}}}},
               Count(lord, "damage:")};
};

const Running<Invasion> running{{.id = 100, .group = 200, .days = 1}};

}  // namespace
