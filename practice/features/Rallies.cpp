// The alliance rallies: allies call one and wait for the lord, join his, and guard his city. The lord's own
// armies are those of Marches.cpp, which tells of them and lets them go on.
#include <algorithm>

#include "practice/Feature.h"
#include "protocol/codes.h"

namespace {

constexpr int64_t cityTeam = 800, allyCalls = 3'000, allyWaits = 600'000, allyJoins = 4'000,
                  lastMinute = 10'000, road = 60'000;

Value tile(int64_t x, int64_t y) { return Value::table({{"x", x}, {"y", y}}); }

struct Army {
  int64_t id, status;
  std::string name;
  Value troops;
  int64_t until = 0;  // it arrives, by the server's clock
  bool isOwn = false;

  Value toValue() const {
    return Value::table({{"armyId", id},
                         {"status", status},
                         {"counttime", std::max<int64_t>(until - serverNow(), 0)},
                         {"army", troops},
                         {"name", name},
                         {"shipId", 0}});
  }
  int64_t size() const {
    int64_t sum = 0;
    for (const Value& kind : troops.items()) sum += kind[1].toInt();
    return sum;
  }
};

struct Rally {
  int64_t id;
  std::string leader, target;
  Value from, to;
  int64_t time, until, status = TROOP_STATE_RALLY_WAIT;
  std::vector<Army> armies = {};
  bool isOurs = true;

  int64_t left() const { return std::max<int64_t>(until - serverNow(), 0); }
};

class Rallies final : public Feature {
 public:
  explicit Rallies(Lord& lord) : Feature(lord) {
    using enum MsgType;
    on(WORLD_TEAM_INFO, [this](const Value&) { tellList(); });
    on(WORLD_TEAM_DETAIL, [this](const Value& c) { tellOne(c); });
    on(WORLD_TEAM_ADD, [this](const Value& c) { join(c); });
    on(WORLD_TEAM_REJECT_ARMY,
       [this](const Value& c) { sendHome(c["teamId"].toInt(), c["armyId"].toInt()); });
    on(WORLD_TEAM_RELEASE, [this](const Value& c) { release(c["teamId"].toInt()); });
    on(WORLD_TEAM_CITY_ARMY, [this](const Value&) { tellGuests(); });
    on(WORLD_TEAM_HISTORY, [this](const Value&) {
      this->lord.tell(WORLD_TEAM_HISTORY, Value::table({{"list", history_}}));
    });
    on(ROLE_DEFENS_HISTORY, [this](const Value&) {
      const int64_t now = serverNow() / 1000;
      Value list = Value::list();
      list.push(Value::table({{"name", "Kenji"}, {"num", 1450}, {"time", now - 300}}));
      list.push(Value::table({{"name", "Maren"}, {"num", 900}, {"time", now - 7'200}}));
      list.push(Value::table({{"name", "Isolde"}, {"num", 4100}, {"time", now - 200'000}}));
      this->lord.tell(ROLE_DEFENS_HISTORY, Value::table({{"list", list}}));
    });
    note("Isolde", "Vilgard", true, 3);
    note("Harun", "Kenji", false, 4);
  }

 private:
  Rally* find(int64_t id) {
    const auto known = std::ranges::find(rallies_, id, &Rally::id);
    return known == rallies_.end() ? nullptr : &*known;
  }
  std::string name() const { return lord.info()["name"].toText(); }

  // ---- allies do their part
  void callAlly() {
    if (called_) return;
    called_ = true;
    lord.begin({.time = allyCalls, .done = [this](const Lord::Job&) {
                  const int64_t id = ++lastId_;
                  rallies_.push_back({.id = id,
                                      .leader = "Isolde",
                                      .target = "Vilgard",
                                      .from = tile(615, 490),
                                      .to = tile(620, 496),
                                      .time = allyWaits,
                                      .until = serverNow() + allyWaits,
                                      .armies = {army("Isolde", {104, 2200, 301, 800}, 0),
                                                 army("Tovar", {102, 1500}, 20'000)}});
                  lord.tell(MsgType::WORLD_TEAM_CREATE, Value::table({{"atc", 1}}));
                  lord.begin({.time = allyWaits, .done = [this, id](const Lord::Job&) { setOut(id); }});
                }});
  }
  Army army(const std::string& name, std::initializer_list<int64_t> troops, int64_t time) {
    Value list = Value::list();
    for (auto kind = troops.begin(); kind != troops.end(); kind += 2)
      list.push(Value::list({kind[0], kind[1]}));
    return {.id = ++lastId_,
            .status = time ? TROOP_STATE_RALLY_MARCH : TROOP_STATE_RALLY_WAIT_2,
            .name = name,
            .troops = list,
            .until = serverNow() + time};
  }

  // ---- the lord's own armies
  /// One of his calls a rally, is on its way to one, or has arrived there.
  void join(const Value& c) {
    const int64_t id = c["teamId"].toInt(), time = c["time"].toInt(), status = c["status"].toInt();
    const bool arrived = status == TROOP_STATE_RALLY_WAIT_2;
    const bool walks = status == TROOP_STATE_RALLY_MARCH || status == TROOP_STATE_RALLY_MARCH_2;
    Rally* rally = find(id);
    if (!rally && (status == TROOP_STATE_RALLY_WAIT || status == TROOP_STATE_RALLY_WAIT_3)) {
      rallies_.push_back({.id = id,
                          .leader = name(),
                          .target = "Itzel",
                          .from = c["from"],
                          .to = c["to"],
                          .time = time,
                          .until = serverNow() + time});
      rally = &rallies_.back();
      lord.begin({.time = time, .done = [this, id](const Lord::Job&) { setOut(id); }});
      lord.begin({.time = allyJoins, .done = [this, id](const Lord::Job&) {
                    if (Rally* known = find(id))
                      known->armies.push_back(army("Maren", {103, 700, 202, 350}, 0));
                    lord.tell(MsgType::WORLD_TEAM_ARMY_WAIT);
                  }});
    }
    if (!rally) return;
    std::erase_if(rally->armies, &Army::isOwn);
    rally->armies.push_back({.id = c["armyId"].toInt(),
                             .status = status,
                             .name = name(),
                             .troops = c["army"],
                             .until = walks ? serverNow() + time : 0,
                             .isOwn = true});
    if (arrived && rally->leader != name()) {  // who has waited for him alone
      rally->until = std::min(rally->until, serverNow() + lastMinute);
      lord.begin({.time = rally->left(), .done = [this, id](const Lord::Job&) { setOut(id); }});
    }
    if (arrived)  // it waits as long as the others
      lord.hear({MsgType::WORLD_ARMY_DP_UPDATE,
                 Value::table({{"id", c["armyId"]}, {"status", status}, {"time", rally->left()}})});
    lord.tell(arrived ? MsgType::WORLD_TEAM_ARMY_WAIT : MsgType::WORLD_TEAM_ADD);
  }

  /// It waits for the lord if he is on his way.
  void setOut(int64_t id) {
    Rally* rally = find(id);
    if (!rally || rally->status != TROOP_STATE_RALLY_WAIT) return;
    const auto own = std::ranges::find(rally->armies, true, &Army::isOwn);
    const bool goesAlong = own != rally->armies.end();
    if (goesAlong && own->status == TROOP_STATE_RALLY_MARCH) {
      lord.begin({.time = 1'000, .done = [this, id](const Lord::Job&) { setOut(id); }});
      return;
    }
    for (Army& army : rally->armies) army.until = 0;
    rally->status = TROOP_STATE_RALLY_JOINED;
    rally->time = road;
    rally->until = serverNow() + road;
    if (goesAlong)
      lord.hear(
          {MsgType::WORLD_ARMY_DP_UPDATE,
           Value::table({{"id", own->id}, {"x", rally->to["x"]}, {"y", rally->to["y"]}, {"time", road}})});
    lord.tell(MsgType::WORLD_TEAM_ARMY_WAIT);
    lord.begin({.time = road, .done = [this, id](const Lord::Job&) { end(id); }});
  }
  void end(int64_t id) {
    if (const Rally* rally = find(id)) note(rally->leader, rally->target, true, 3);
    forget(id);
  }
  void forget(int64_t id) {
    std::erase_if(rallies_, [id](const Rally& rally) { return rally.id == id; });
    lord.tell(MsgType::ALLIANCE_CONVERGE_RENIVE_HINT, Value::table({{"atc", 1}}));
    lord.tell(MsgType::WORLD_TEAM_RELEASE, Value::table({{"teamId", id}}));
  }
  void release(int64_t id) {
    const Rally* rally = find(id);
    if (!rally || rally->leader != name()) return lord.refuse("NOT_FOUND_ARMY");
    for (const Army& army : rally->armies)
      if (army.isOwn) lord.hear({MsgType::WORLD_MAP_ARMY_CALL_BACK, Value::table({{"auid", army.id}})});
    forget(id);
  }
  void sendHome(int64_t team, int64_t id) {
    const Rally* rally = find(team);
    auto& armies = rally ? find(team)->armies : guests_;
    if (!std::erase_if(armies, [id](const Army& army) { return army.id == id; }))
      return lord.refuse("NOT_FOUND_ARMY");
    lord.tell(MsgType::WORLD_TEAM_REJECT_ARMY, Value::table({{"teamId", team}, {"armyId", id}}));
  }

  // ---- what the client is told
  void tellList() {
    callAlly();
    Value attacks = Value::list();
    for (const Rally& rally : rallies_) {
      Value names = Value::list();
      for (const Army& army : rally.armies) names.push(army.name);
      attacks.push(Value::table({{"teamId", rally.id},
                                 {"name", rally.target},
                                 {"status", rally.status},
                                 {"countTime", rally.left()},
                                 {"time", rally.time},
                                 {"centerId", lord.building(lord.plotOf("center"))["id"]},
                                 {"x", rally.to["x"]},
                                 {"y", rally.to["y"]},
                                 {"tp", 0},
                                 {"isJoin", std::ranges::count(rally.armies, true, &Army::isOwn) > 0},
                                 {"attacker", Value::table({{"family", "TID"},
                                                            {"leader", rally.leader},
                                                            {"player", rally.armies.size()},
                                                            {"playerMaxNum", 10},
                                                            {"playerList", names},
                                                            {"teamId", rally.id}})},
                                 {"defener", Value::table({{"family", "WLF"},
                                                           {"leader", rally.target},
                                                           {"player", 1},
                                                           {"playerMaxNum", 10},
                                                           {"playerList", Value::list({rally.target})}})}}));
    }
    lord.tell(MsgType::WORLD_TEAM_INFO,
              Value::table({{"teamAttack", attacks}, {"teamDefen", Value::list()}}));
  }

  void tellOne(const Value& c) {
    const Rally* rally = find(c["teamId"].toInt());
    if (!rally) return lord.refuse("NOT_FOUND_ARMY");
    int64_t soldiers = 0;
    Value armies = Value::list();
    for (const Army& army : rally->armies) {
      soldiers += army.size();
      armies.push(army.toValue());
    }
    lord.tell(MsgType::WORLD_TEAM_DETAIL,
              Value::table({{"teamId", rally->id},
                            {"targetName", rally->target},
                            {"status", rally->status},
                            {"countTime", rally->left()},
                            {"time", rally->time},
                            {"targetCenterId", lord.building(lord.plotOf("center"))["id"]},
                            {"x", rally->to["x"]},
                            {"y", rally->to["y"]},
                            {"ox", rally->from["x"]},
                            {"oy", rally->from["y"]},
                            {"familyName", "TID"},
                            {"leaderName", rally->leader},
                            {"soliderNum", soldiers},
                            {"maxSoliderNum", 20'000},
                            {"playerNum", rally->armies.size()},
                            {"maxPlayerNum", 10},
                            {"list", armies}}));
  }

  void tellGuests() {
    int64_t soldiers = 0;
    Value armies = Value::list();
    for (const Army& army : guests_) {
      soldiers += army.size();
      Value guest = army.toValue();
      guest.set("ctiy", lord.building(lord.plotOf("center"))["id"]);
      guest.set("fightPower", army.size() * 14);
      armies.push(guest);
    }
    lord.tell(
        MsgType::WORLD_TEAM_CITY_ARMY,
        Value::table(
            {{"teamId", cityTeam}, {"soliderNum", soldiers}, {"maxSoliderNum", 12'000}, {"list", armies}}));
  }

  void note(const std::string& attacker, const std::string& defender, bool won, int64_t kind) {
    const auto side = [](const std::string& name, int64_t players, int64_t x) {
      return Value::table({{"name", name}, {"playerNum", players}, {"x", x}, {"y", 496}});
    };
    history_.push(Value::table({{"win", won},
                                {"rType", kind},
                                {"time", serverNow()},
                                {"attacker", side(attacker, 3, 612)},
                                {"defener", side(defender, 1, 620)}}));
  }

  int64_t lastId_ = 30'000;
  bool called_ = false;
  std::vector<Rally> rallies_;
  std::vector<Army> guests_{army("Kenji", {101, 800, 201, 450, 301, 200}, 0),
                            army("Maren", {103, 900}, 20'000)};
  Value history_ = Value::list();
};

const Registered<Rallies> registered;

}  // namespace
