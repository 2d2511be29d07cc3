// Barbarians come to an alliance when its officers call their chiefs.
#include "practice/Activity.h"
#include "practice/tables.h"

namespace {

class Invasion final : public Activity {
 public:
  Invasion(Lord& lord, int64_t id) : Activity(lord, id) {
    using enum MsgType;
    on(ACTIVITY_FAMILY_SUMMON_BARBARIAN_BOSS, [this](const Value& c) { summon(c["id"].toInt()); });
    on(CROSS_SEVER_REWARD, [this](const Value& c) {
      Value award = Value::list();
      for (const auto& [first, last] : {std::pair{1, 1}, {2, 3}, {4, 10}, {11, 50}}) {
        const int64_t worth = 100 * c["stp"].toInt(1) / first;
        constexpr int64_t ofPlayers = 14;  // who need points instead of a place
        award.push(
            Value::table({{"bg", c["type"].toInt() == ofPlayers ? 10'000 / first : first},
                          {"ed", last},
                          {"rw", Value::list({Value::list({GEMS, worth}), Value::list({104, worth / 10 + 1}),
                                              Value::list({80, worth / 5 + 1})})}}));
      }
      this->lord.tell(CROSS_SEVER_REWARD, Value::table({{"type", c["type"]}, {"award", award}}));
    });
  }

  Value obey(const Value& c) override {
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
                         {"value", goals_.reached},
                         {"list", goals_.list("score", "reward", "state")}});
  }

 private:
  void summon(int64_t stage) {
    if (boss_) return lord.refuse("BARBARIAN_BOSS_EXIST");
    if (summons_ <= 0) return lord.refuse("BARBARIAN_WAVE_EXCEED");
    --summons_;
    boss_ = row("barbarian_invasion", stage)["bossid"].toInt();
    lord.tell(MsgType::ACTIVITY_FAMILY_BARBARIAN_BOSS_NOTICE);
  }
  int64_t boss_ = 0, summons_ = 2;
  Goals goals_{{{1000, {{GEMS, 10}, {103, 2}, {80, 2}}},
                {5000, {{GEMS, 50}, {103, 2}, {80, 10}}},
                {20'000, {{GEMS, 200}, {103, 2}, {80, 40}}},
                {80'000, {{GEMS, 800}, {103, 2}, {80, 160}}}},
               5200};
};

const Running<Invasion> running{{.id = 100, .group = 200}};

}  // namespace
