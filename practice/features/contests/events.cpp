// Events with something to fight, to bid for or to answer.
#include "practice/Activity.h"
#include "practice/Land.h"
#include "practice/tables.h"

namespace {

/// A monster near the lord's city.
Value monsterNear(Lord& lord, int64_t east, int64_t north, int64_t id) {
  Land& land = lord.world.part<Land>();
  const Tile home = land.cities.at(lord.uid).tile, tile{home.x + east, home.y + north};
  land.put(tile,
           {.monster = id, .left = row("boss_data", id)["hp"].toInt(), .until = serverNow() + 9'000'000});
  return Value::table({{"x", tile.x}, {"y", tile.y}});
}

/// The alliance calls a dragon. The first call of all is never heard.
class Dragon final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list();
    for (const auto& [type, goals] : {std::pair{1, &damage_}, {2, &attacks_}}) {
      Value rows = goals->list("need", "item");
      for (Value row : rows.items()) {
        row.set("index", type * 1'000'000 + row["need"].toInt());
        row.set("type", type);
        list.push(row);
      }
    }
    return Value::table({{"open", 1},
                         {"countdown", 90'000},
                         {"list", list},
                         {"score", damage_.reached()},
                         {"score2", attacks_.reached()},
                         {"view", Value::list({9008, 303, 106, 80})},
                         {"familyBossNum", calls_},
                         {"curNum", calls_},
                         {"max", 2},
                         {"alive", int64_t(place_.has("x"))},
                         {"call", int64_t(place_.has("x"))},
                         {"callTime", 0},
                         {"lv", 5},
                         {"x", place_["x"].toInt()},
                         {"y", place_["y"].toInt()},
                         {"zhbl", int64_t(place_.has("x"))}});
  }
  Value obey(const Value& c) override {
    const int64_t index = c["defid"].toInt();
    if (index > 0) {
      Goals& goals = index / 1'000'000 == 2 ? attacks_ : damage_;
      return goals.claim(lord, index % 1'000'000) ? view() : Value();
    }
    constexpr int64_t redDragon = 5;
    const bool isHeard = std::exchange(wasCalled_, true);
    if (isHeard && !place_.has("x")) {
      place_ = monsterNear(lord, -1, 3, redDragon);
      ++calls_;
    }
    Value answer = view();
    answer.set("defid", 0);
    answer.set("rst", int64_t(isHeard));
    return answer;
  }

 private:
  Goals damage_{
      {{500, {{GEMS, 4}, {102, 2}}}, {2'000, {{GEMS, 12}, {301, 2}}}, {8'000, {{GEMS, 40}, {302, 2}}}},
      Count(lord, "damage:5")};
  Goals attacks_{{{1, {{GEMS, 2}}}, {5, {{GEMS, 8}, {80, 10}}}, {10, {{GEMS, 20}, {80, 40}}}},
                 Count(lord, "strike:5")};
  bool wasCalled_ = false;
  int64_t calls_ = 0;
  Value place_ = Value::table();
};

/// Beasts on the map, for which the lord searches.
class Beasts final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    constexpr int64_t beast = 11;
    monsterNear(lord, -3, -1, beast);
    return lasting(Value::table({{"aliveNum", 3}, {"showRwds", Value::list({9008, 7101, 7401, 7402, 80})}}));
  }
};

/// Invaders come in waves.
class Waves final : public Activity {
 public:
  Waves(Lord& lord, const RunningActivity& about) : Activity(lord, about) {
    using enum MsgType;
    on(MSG_SET_WAVE, [this](const Value& c) {
      waves_ = c["maxW"].toInt();
      this->lord.tell(MSG_SET_WAVE, c);
    });
    on(ACTIVITY_RESIST_ENEMY_DETAIL, [this](const Value&) {
      this->lord.tell(
          ACTIVITY_RESIST_ENEMY_DETAIL,
          parseJson(R"({"name": "tid44056", "army": [[103, 1200], [203, 800], [303, 300]], "shipId": 101})"));
    });
    on(ACTIVITY_RESISTINVASION_REWARDS, [this](const Value& c) {
      Value award = Value::list();
      for (int64_t wave = 5; wave <= 25; wave += 5)
        award.push(
            Value::table({{"wave", wave}, {"rw", listOf({{GEMS, wave * 4}, {104, wave}, {80, wave * 2}})}}));
      this->lord.tell(ACTIVITY_RESISTINVASION_REWARDS, Value::table({{"id", c["id"]}, {"award", award}}));
    });
  }
  Value view() override {
    constexpr int64_t toJoin = 0, joined = 2;
    return Value::table({{"status", joined_ ? joined : toJoin},
                         {"countdown", 5400},
                         {"level", 12},
                         {"award", listOf({{GEMS, 200}, {303, 2}, {106, 3}, {80, 40}})},
                         {"wave", 0},
                         {"maxWave", 25},
                         {"expectWave", waves_}});
  }
  Value obey(const Value&) override {
    joined_ = true;
    return view();
  }

 private:
  bool joined_ = false;
  int64_t waves_ = 10;
};

/// Wars of servers, for which the lord signs up.
class Wars final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return lasting(Value::table({{"reged", signed_}, {"join", signed_}, {"list", servers()}}));
  }
  Value obey(const Value&) override {
    signed_ = true;
    return Value::table({{"list", servers()}});
  }

 private:
  static Value servers() {
    return parseJson(
        R"([{"name": "Kingsbridge"}, {"name": "Ravenmoor"}, {"name": "Highwater"}, {"name": "Stonegate"}])");
  }
  bool signed_ = false;
};

/// A merchant whose discount shop is open.
class Merchant final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return lasting(Value::table({{"open", 1},
                                 {"countdown", 4 * 86'400},
                                 {"notice", "tid44073"},
                                 {"comsume", 12'400},
                                 {"agio", 0.8}}));
  }
};

const Running<Waves> waves{{.id = 55}};
const Running<Dragon> dragon{{.id = 50}};
const Running<Wars> wars{{.id = 51}, {.id = 92, .group = 3}};
const Running<Beasts> beasts{{.id = 74, .group = 3}};
const Running<Merchant> merchant{{.id = 18, .group = 3}};

}  // namespace
