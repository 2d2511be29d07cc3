// Events with something to fight, to bid for or to answer.
#include "practice/Activity.h"
#include "practice/Land.h"
#include "practice/tables.h"

namespace {

/// A monster near the lord's city.
Value monsterNear(Lord& lord, int64_t east, int64_t north, int64_t id) {
  Land& land = lord.world.part<Land>();
  // The lord must have a city before this is called, since the tile is counted from there.
  const Tile home = land.cities.at(lord.uid).tile, tile{home.x + east, home.y + north};
  // The monster starts with the full hp of its row and stays for 9'000'000 milliseconds, which is
  // two and a half hours.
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
    // Both kinds of goals go into one list. The type put into each row tells them apart again.
    for (const auto& [type, goals] : {std::pair{1, &damage_}, {2, &attacks_}}) {
      Value rows = goals->list("need", "item");
      for (Value row : rows.items()) {
        // One number carries both type and need, and obey() takes it apart: five attacks become
        // 2'000'005. This works as long as every need is below 1'000'000, and the highest is
        // 80'000.
        row.set("index", type * 1'000'000 + row["need"].toInt());
        row.set("type", type);
        list.push(row);
      }
    }
    return Value::table({{"open", 1},
                         {"countdown", 90'000},
                         {"list", list},
                         {"score", damage_.reached},
                         {"score2", attacks_.reached},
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
      // For 2'000'005 the division gives 2 and the remainder 5, so the goal of five attacks is
      // claimed. Every type but 2 goes to the goals for damage.
      Goals& goals = index / 1'000'000 == 2 ? attacks_ : damage_;
      return goals.claim(lord, index % 1'000'000) ? view() : Value();
    }
    constexpr int64_t redDragon = 5;
    // exchange() returns the old value while it sets the new one. The first call thus gets false,
    // puts no dragon and is answered with rst 0. The second finds true and puts it.
    const bool isHeard = std::exchange(wasCalled_, true);
    // Once the dragon has a place, further calls are answered but put no second one and leave
    // calls_ as it is.
    if (isHeard && !place_.has("x")) {
      place_ = monsterNear(lord, -1, 3, redDragon);
      ++calls_;
    }
    Value answer = view();
    // A defid of 0 marks this as the answer to a call and not to a claim.
    answer.set("defid", 0);
    answer.set("rst", int64_t(isHeard));
    return answer;
  }

 private:
  // With 24'000 reached, the goals at 5000 and 20'000 are met and the one at 80'000 is not. Of the
  // goals for attacks below, 3 meets only the first.
  Goals damage_{
      {{5000, {{GEMS, 20}, {104, 2}}}, {20'000, {{GEMS, 60}, {302, 2}}}, {80'000, {{GEMS, 200}, {303, 2}}}},
      24'000};
  Goals attacks_{{{1, {{GEMS, 10}}}, {5, {{GEMS, 40}, {80, 10}}}, {10, {{GEMS, 100}, {80, 40}}}}, 3};
  bool wasCalled_ = false;
  int64_t calls_ = 0;
  // The table stays empty until the dragon comes. Whether it has an x is what the class asks to
  // know if he is there.
  Value place_ = Value::table();
};

/// Beasts on the map, for which the lord searches.
class Beasts final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    constexpr int64_t beast = 11;
    // Each view puts the beast at the same distance from the city again, with full hp and a new
    // time to stay.
    monsterNear(lord, -3, -1, beast);
    return lasting(Value::table({{"aliveNum", 3}, {"showRwds", Value::list({9008, 7101, 7401, 7402, 80})}}));
  }
};

/// Invaders come in waves.
class Waves final : public Activity {
 public:
  Waves(Lord& lord, int64_t id) : Activity(lord, id) {
    using enum MsgType;
    // The handlers write this->lord because the plain name would mean the constructor's parameter,
    // which they do not capture.
    on(MSG_SET_WAVE, [this](const Value& c) {
      // The number is kept for expectWave in view(), and the message goes back unchanged as the
      // answer.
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
      // This makes five awards, the last at wave 25, which view() gives as maxWave. Wave 5 brings
      // 20 gems, 5 of item 104 and 10 of item 80, and wave 25 five times as much.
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
    // Whatever the message holds, it means joining. Doing so again changes nothing.
    joined_ = true;
    return view();
  }

 private:
  bool joined_ = false;
  int64_t waves_ = 10;
};

/// Lots for the lords of all servers. Whoever bids is topped once.
class Auction final : public Activity {
 public:
  Auction(Lord& lord, int64_t id) : Activity(lord, id) {
    // from and to are counted from now, so a negative from means that bidding has already begun.
    // An empty holder leaves the uid at 0.
    const auto lot = [this](int64_t item, int64_t price, int64_t from, int64_t to, const char* holder) {
      // The number is taken before the lot is inserted, so the lots count from 1. The holder's uid
      // is 600 more than that.
      const int64_t index = std::ssize(lots_) + 1;
      lots_[index] = Value::table({{"index", index},
                                   {"id", item},
                                   {"price", price},
                                   {"startTime", serverNow() + from},
                                   {"endTime", serverNow() + to},
                                   {"state", 0},
                                   {"uid", *holder ? 600 + index : 0},
                                   {"name", holder},
                                   {"level", 1},
                                   {"shunxu", index}});
    };
    constexpr int64_t hour = 3'600'000;
    lot(303, 800, -hour, 2 * hour, "Kenji");
    lot(7104, 1500, -hour, 3 * hour, "");
    lot(106, 400, -hour, 5 * hour, "Ysolde");
    // This one begins only in four hours.
    lot(304, 3000, 4 * hour, 8 * hour, "");
    // This one ended an hour ago, so it is still listed, but bid() refuses it.
    lot(7102, 900, -9 * hour, -hour, "Itzel");
    on(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE, [this](const Value& c) { bid(c); });
  }
  Value view() override {
    Value list = Value::list();
    for (const auto& [index, lot] : lots_) list.push(lot);
    return Value::table({{"list", list}});
  }

 private:
  void bid(const Value& c) {
    const auto known = lots_.find(c["id"].toInt());
    // An unknown lot is treated like one that is over. The check for end() comes first, because
    // the second half reads the entry.
    if (known == lots_.end() || known->second["endTime"].toInt() <= serverNow())
      return lord.refuse("AUCTION_END");
    Value& lot = known->second;
    const int64_t price = c["price"].toInt();
    // A bid must be higher than the price, so an equal one is refused.
    if (price <= lot["price"].toInt()) return lord.refuse("AUCTION_LIMIT_PRICE");
    // Paying comes after the other checks, so a refused bid costs nothing. If the lord can't pay,
    // the lot stays as it was.
    if (!lord.pay({{GEMS, price}})) return;
    lord.tell(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE, Value::table({{"id", c["id"]}}));
    // An anonymous bid hides only the name. The uid is still the lord's, and the job below needs
    // it to see who holds the lot.
    hold(lot, price, lord.uid, c["isAnonymity"].toBool() ? "" : lord.info()["name"].toText());
    // After five seconds, if the lord still holds the lot, his gems come back and the price rises
    // by a tenth: a bid of 1000 is topped with 1100. The job may keep a reference to the lot
    // because entries of a std::map stay in place when others are added, and none is erased here.
    lord.begin({.time = 5000, .done = [this, &lot, price](const Lord::Job&) {
                  if (lot["uid"].toInt() != lord.uid) return;
                  lord.give({{GEMS, price}});
                  hold(lot, price * 11 / 10, 601, "Kenji");
                }});
  }
  void hold(Value& lot, int64_t price, int64_t uid, const std::string& name) {
    // lot is the entry in lots_ itself, so from here on view() lists the new price and holder as
    // well.
    lot = lot.copy();
    lot.set("price", price);
    lot.set("uid", uid);
    lot.set("name", name);
    lord.tell(MsgType::MSG_TRANS_CROSS_AUCTION_PRICE_SYNC, lot);
  }

  std::map<int64_t, Value> lots_;
};

class Quiz final : public Activity {
 public:
  Quiz(Lord& lord, int64_t id) : Activity(lord, id) {
    // A later answer to the same question replaces the earlier one.
    on(MsgType::ACTIVITY_QUESTION, [this](const Value& c) { answers_[c["qid"].toInt()] = c["aid"].toInt(); });
  }
  Value view() override {
    Value content = parseJson(R"({"qustion": [
      {"title": "What do farmers need first?", "answer": ["A house", "A crown", "A dragon"]},
      {"title": "Who guards your city?", "answer": ["Nobody", "The guards", "The river", "The moon"]},
      {"title": "What opens every gate?", "answer": ["Patience", "A siege engine"]}]})");
    const Value questions = content["qustion"];
    // Questions are stored from 0 but answered by numbers from 1, hence the + 1. Asking for a
    // missing answer creates it as 0, so an open question is shown with uAnswer 0.
    for (size_t i = 0; i < questions.size(); ++i)
      Value(questions[i]).set("uAnswer", answers_[int64_t(i) + 1]);
    // The third question is the last, and an answer above 0 to it sets finish, whatever the first
    // two hold.
    content.set("finish", int64_t(answers_[3] > 0));
    return lasting(content);
  }

 private:
  std::map<int64_t, int64_t> answers_;
};

/// Wars of servers, for which the lord signs up.
class Wars final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    // Signing up counts as joining too, so one flag serves both fields.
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

/// Red packets, each with a few gems. REDBAO_OPEN lets them fall.
class Packets final : public Activity {
 public:
  Packets(Lord& lord, int64_t id) : Activity(lord, id) {
    on(MsgType::REDBAO_CLICK, [this](const Value&) {
      // The gems run from 1 to 9 and then start over. From 4 the first packet brings 5, and after
      // 9 comes 9 % 9 + 1 = 1. The number changes before it is used, so the gems given and the
      // gems told are the same.
      gems_ = gems_ % 9 + 1;
      this->lord.give({{GEMS, gems_}});
      this->lord.tell(MsgType::REDBAO_CLICK, Value::table({{"result", 1}, {"gem", gems_}}));
    });
  }
  Value view() override { return lasting(Value::table()); }

 private:
  int64_t gems_ = 4;
};

/// A merchant whose discount shop is open.
class Merchant final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    // The countdown is in seconds and always shows four days.
    return lasting(Value::table({{"open", 1},
                                 {"countdown", 4 * 86'400},
                                 {"notice", "tid44073"},
                                 {"comsume", 12'400},
                                 {"agio", 0.8}}));
  }
};

const Running<Waves> waves{{.id = 55}};
const Running<Dragon> dragon{{.id = 50}};
const Running<Auction> auction{{.id = 94}};
const Running<Wars> wars{{.id = 51}, {.id = 92, .group = 3}};
const Running<Beasts> beasts{{.id = 74, .group = 3}};
const Running<Quiz> quiz{{.id = 47, .group = 3}};
const Running<Packets> packets{{.id = 22, .group = 3}};
const Running<Merchant> merchant{{.id = 18, .group = 3}};

}  // namespace
