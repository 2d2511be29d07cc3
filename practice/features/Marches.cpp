// Armies walk over the map, fight, stay or dig, and come home. Saved armies are kept.
#include <algorithm>
#include <cmath>

#include "practice/Feature.h"
#include "practice/tables.h"
#include "protocol/codes.h"

namespace {

using Army = std::map<int64_t, int64_t>;

// Runs the armies of one lord from setting out to coming home. A request is checked and its
// soldiers are taken from the lord; then the march is stored with a state and a timer. Each time a
// timer ends, arrive() picks what follows: a fight, a stay, a further wait or the way home, where
// soldiers and loot are handed over. Timers can't be taken back, so each march counts its changes
// and outdated ones are ignored. Rallies are reported to and steered by another feature through
// lord.hear() and messages.
Army armyFrom(const Value& list) {
  Army army;
  // Adds up, so a kind that is listed twice counts in full: 50 and 50 make 100.
  for (const Value& kind : list.items()) army[kind["id"].toInt()] += kind["num"].toInt();
  return army;
}
int64_t count(const Army& army) {
  int64_t sum = 0;
  for (const auto& [id, num] : army) sum += num;
  return sum;
}
Value pairs(const Army& army) {
  Value list = Value::list();
  for (const auto& [id, num] : army) list.push(Value::list({id, num}));
  return list;
}

// An attack goes from its first state through fight() to TROOP_STATE_RETURN and then comeHome().
// An exploring army has a stop between: it stays for 8 seconds as TROOP_STATE_EVENT_OCCUPY and
// gets its loot when that ends. From the moment soldiers leave lord.soldiers until comeHome(),
// they exist only in the march or among the wounded.
class Marches final : public Feature {
 public:
  explicit Marches(Lord& lord) : Feature(lord) {
    // Given only to a lord who has no value yet, so that a loaded one isn't filled up again.
    if (!lord.info().has("power")) lord.info().set("power", 24);
    on(MsgType::WORLD_MAP_PATH, [this](const Value& c) { findWay(c); });
    on(MsgType::WORLD_ARMY_DP, [this](const Value& c) { send(c); });
    on(MsgType::WORLD_MAP_ARMY_CALL_BACK, [this](const Value& c) { callBack(c["auid"].toInt()); });
    on(MsgType::WORLD_TEAM_CALL_BACK, [this](const Value& c) {
      if (pay(recallItem, recallPrice, c)) callBack(c["auid"].toInt());
    });
    on(MsgType::WORLD_ARMY_CALL_BACK, [this](const Value& c) { hurry(c); });
    on(MsgType::WORLD_MAP_ARMY_STATE, [this](const Value& c) { tellState(c["id"].toInt()); });
    on(MsgType::WORLD_ARMY_DETAIL, [this](const Value& c) { tellDetails(c); });
    on(MsgType::WORLD_ARMY_DP_UPDATE, [this](const Value& c) { setOut(c); });
    on(MsgType::CITY_ARMY_INFO, [this](const Value&) { tellArmy(); });
    on(MsgType::MSG_ARMY_TEAM_INFO, [this](const Value&) { tellTeams(); });
    on(MsgType::MSG_SAVE_ARMY_TEAM, [this](const Value& c) { saveTeam(c); });
  }
  void enterMap() override { tell(MsgType::WORLD_ARMY_DP); }

 private:
  static constexpr double perTile = 480;  // seconds at a fifth of speed 1
  static constexpr int64_t recallItem = 71, hurryItem = 72, recallPrice = 31,
                           hurryPrice = 32;  // the prices: of cfg_const

  // One army outside. `time` is the length of the whole present stage and `until` its end; the two
  // differ when it turns back halfway. `from` and `to` change with each stage, `home` doesn't.
  struct March {
    int64_t id, status;
    Value from, to;  // {x, y}
    Army army;
    int64_t time, until;  // milliseconds of the way, and when it ends
    int64_t team = 0;     // the rally that it belongs to
    Value pet = 0;
    int64_t digs = 0;
    Amounts loot = {};
    // The army as it set out. The difference to `army` tells the wounded.
    Army sent = {};
    // Takes the start of the first way when the march is made. stay() swaps `from` and `to` later,
    // so neither of them would do as the goal of the way back.
    Value home = from;    // it comes back to
    int64_t changes = 0;  // so that an end that was put off does not count
    // Never negative, even if the timer fires a little late.
    int64_t left() const { return std::max<int64_t>(until - serverNow(), 0); }
  };

  static double distance(const Value& from, const Value& to) {
    return std::hypot(from["x"].toNumber() - to["x"].toNumber(), from["y"].toNumber() - to["y"].toNumber());
  }
  // The names of the fields are passed because a request has its start in ox and oy and its goal
  // in x and y.
  static Value tile(const Value& c, const char* x, const char* y) {
    return Value::table({{"x", c[x]}, {"y", c[y]}});
  }
  /// Defenders of a tile: more of them in some places than in others.
  static Army defenders(const Value& at) {
    // Depends on the place alone, so findWay() announces the same defenders that fight() meets
    // later. For (3, 4) it is 21 + 52 = 73, which leaves 3: 520 soldiers of kind 101 and 200 of
    // kind 301.
    const int64_t strength = (at["x"].toInt() * 7 + at["y"].toInt() * 13) % 5;
    return {{101, 40 + 160 * strength}, {301, 20 + 60 * strength}};
  }
  // Number times the fight value from the table, summed over the kinds. fight() compares both
  // sides by this sum, and the player is told the same for the defenders.
  static double power(const Army& army) {
    double sum = 0;
    for (const auto& [id, num] : army) sum += double(num) * row("cfg_soldier", id)["fight"].toNumber();
    return sum;
  }

  void findWay(const Value& c) {
    Value way = c.copy();
    const Army there = defenders(c);
    way.set("list", Value::list());
    way.set("fightPower", power(there));
    way.set("npc", count(there));
    way.set("npcValue", pairs(there));
    way.set("notice", 1);
    lord.tell(MsgType::WORLD_MAP_PATH, way);
  }

  // Nothing is taken from the lord until all soldiers are known to be there. Fights that are
  // decided at once leave after the stamina is paid, without a march being made.
  void send(const Value& c) {
    March march{.id = ++lastId_,
                .status = c["status"].toInt(),
                .from = tile(c, "ox", "oy"),
                .to = tile(c, "x", "y"),
                .army = armyFrom(c["army"]),
                .team = c["teamId"].toInt(),
                .pet = c["petDefId"],
                .digs = c["archtime"].toInt()};
    // The slowest kind sets the pace for all; 999 is just a start above which no kind counts.
    double slowest = 999;
    for (const auto& [id, num] : march.army) {
      // Also turns away zero and negative numbers, which would otherwise add soldiers to the lord
      // when they are subtracted below.
      if (num <= 0 || lord.soldiers[id] < num) return lord.refuse("SOLDIER_NOT_ENOUGH");
      slowest = std::min(slowest, row("cfg_soldier", id)["speed"].toNumber());
    }
    // An empty army passes the loop without a refusal, so it needs its own check.
    if (march.army.empty()) return lord.refuse("SOLDIER_NOT_ENOUGH");
    // The last check, because it already takes the stamina when it succeeds.
    if (!tire(c)) return;
    // In this state ox and oy carry the level and the position and not a place on the map. The
    // soldiers stay at home.
    if (march.status == TROOP_STATE_HERO_LEVEL) {  // HeroLevels.cpp fights it at once
      lord.hear({MsgType::MSG_HEROLEVEL_CONQUER_RESULT,
                 Value::table({{"level", c["ox"]}, {"posi", c["oy"]}, {"power", power(march.army)}})});
      return;
    }
    if (march.status == TROOP_STATE_MAZE_HUNT) {  // and activities/maze.cpp this one
      lord.hear({MsgType::MAZE_FIGHT_RESULT, Value::table({{"power", power(march.army)}})});
      return;
    }
    for (const auto& [id, num] : march.army) lord.addSoldiers(id, -num);
    // Noted before any fight can reduce `army`.
    march.sent = march.army;
    // With 10 tiles, speed 2 and no bonus it is 10 * 480 / (2 * 5) = 480 seconds. A Speed of 0.5
    // makes it 320.
    const double seconds =
        distance(march.from, march.to) * perTile / (slowest * 5 * (1 + lord.property("Speed")));
    const bool calls = march.status == TROOP_STATE_RALLY_WAIT || march.status == TROOP_STATE_RALLY_WAIT_3;
    // Who calls a rally gives it the id of his own march. tell() recognises the leader by that.
    if (calls) march.team = march.id;
    // Whoever calls waits first: waitTime is in minutes and goes through practiceTime(). Everyone
    // else starts walking, and the seconds become milliseconds.
    const int64_t time = calls ? practiceTime(60 * c["waitTime"].toNumber()) : int64_t(seconds * 1000);
    // The march is copied into the map first and begun there. The local one gets neither state nor
    // timer, which is why the next lines read from the map.
    begin(marches_[march.id] = march, march.status, time);
    if (march.team) tellRally(marches_[march.id]);
    tell(MsgType::WORLD_ARMY_DP, march.id);
    tellCount();
  }

  /// Rallies.cpp hears of the armies that belong to one, and says when they go on.
  void tellRally(const March& march) {
    // Has to come after begin() or stay(), as it reports the state and the time left that they
    // set.
    lord.hear({MsgType::WORLD_TEAM_ADD, Value::table({{"teamId", march.team},
                                                      {"armyId", march.id},
                                                      {"status", march.status},
                                                      {"time", march.left()},
                                                      {"army", pairs(march.army)},
                                                      {"from", march.from},
                                                      {"to", march.to}})});
  }
  void setOut(const Value& c) {
    const auto known = marches_.find(c["id"].toInt());
    // The march may have come home in the meantime, so an unknown id is passed over in silence.
    if (known == marches_.end()) return;
    // Without a place in the message the old goal stays.
    if (c.has("x")) known->second.to = tile(c, "x", "y");
    begin(known->second, c["status"].toInt(TROOP_STATE_RALLY_JOINED), c["time"].toInt());
    tell(MsgType::WORLD_ARMY_DP_UPDATE, known->first);
  }

  /// Monsters and finds cost the lord's stamina.
  bool tire(const Value& c) {
    constexpr int64_t ofFind = 20, ofMonster = 34;  // cfg_const
    // Digging costs by the number of digs, and without digs it is 0. The two states below have a
    // fixed price, which replaces this one.
    int64_t cost = c["archtime"].toInt() * row("cfg_const", ofFind)["data"].toInt();
    if (c["status"].toInt() == TROOP_STATE_HERO_LEVEL) cost = row("cfg_const", ofFind)["data"].toInt();
    if (c["status"].toInt() == TROOP_STATE_ATTACK_BOSS) cost = row("cfg_const", ofMonster)["data"].toInt();
    const int64_t left = lord.info()["power"].toInt() - cost;
    // refuse() has no value to return, so the comma adds the false that stops send(). The stamina
    // is untouched.
    if (left < 0) return lord.refuse("ARCH_POWER_NOT_ENOUGH"), false;
    lord.info().set("power", left);
    // Ways that cost nothing change nothing, so the player isn't told.
    if (cost) lord.tell(MsgType::ROLE_POWER_UPDATE, Value::table({{"value", left}}));
    return true;
  }

  /// From now on it does something else.
  void begin(March& march, int64_t status, int64_t time) {
    march.status = status;
    march.time = time;
    wait(march, time);
  }
  void wait(March& march, int64_t left) {
    march.until = serverNow() + left;
    // The timer remembers the id and the number of the change, not the march itself, which may be
    // gone by then. If a hurried march goes from change 1 to change 2, the first timer still fires
    // but finds 2 and does nothing.
    lord.begin({.time = left, .done = [this, id = march.id, change = ++march.changes](const Lord::Job&) {
                  if (const auto known = marches_.find(id);
                      known != marches_.end() && known->second.changes == change)
                    arrive(known->second);
                }});
  }

  // The end of a stage decides by the state what comes next. Most branches start a new timer, so
  // the march moves on by itself until comeHome() removes it.
  void arrive(March& march) {
    constexpr int64_t collecting = 8'000, digging = 12'000, forEver = 100'000'000;
    switch (march.status) {
      case TROOP_STATE_RETURN:
        // The reference is invalid after this call, since the march is erased there, so nothing
        // may follow that uses it.
        return comeHome(march.id);
      case TROOP_STATE_EXPLORE:
        return stay(march, TROOP_STATE_EVENT_OCCUPY, collecting);
      case TROOP_STATE_ARCH:
        return stay(march, TROOP_STATE_DIGGING, digging);
      // These wait for something from outside, such as setOut() or a recall. The end of their
      // timer has no effect.
      case TROOP_STATE_DEFEND:
      case TROOP_STATE_RALLY_WAIT:
      case TROOP_STATE_RALLY_WAIT_2:
      case TROOP_STATE_RALLY_WAIT_3:
        return;
      case TROOP_STATE_RALLY_MARCH:
      case TROOP_STATE_RALLY_MARCH_2:
        // Staying comes first, so that the report carries the new state and the place where the
        // army now stands.
        stay(march, TROOP_STATE_RALLY_WAIT_2, forEver);
        return tellRally(march);
      case TROOP_STATE_STATION:
      case TROOP_STATE_MOBILIZE:
        return stay(march, TROOP_STATE_STATIONED, forEver);
      case TROOP_STATE_REINFORCE:
        // The 0 lets the timer end at once, and TROOP_STATE_DEFEND then does nothing further.
        begin(march, TROOP_STATE_DEFEND, 0);
        return tell(MsgType::WORLD_ARMY_DP_UPDATE, march.id);
      // Reached when the stay begun under TROOP_STATE_EXPLORE ends, so loot is given for staying
      // to the end. An army called back earlier comes home without it.
      case TROOP_STATE_EVENT_OCCUPY:
        march.loot = {{WOOD, 2'000}, {STONE, 500}};
        lord.did({Deed::found});
        return turnBack(march);
      case TROOP_STATE_DIGGING:
        // Three digs bring 150.
        march.loot = {{EXPERIENCE, 50 * march.digs}};
        lord.did({Deed::dug, 0, march.digs});
        // The place is in `from`, because stay() swapped both ends when the digging began.
        lord.hear({MsgType::MSG_ARCH_INCOME_TIPS,
                   Value::table({{"x", march.from["x"]}, {"y", march.from["y"]}, {"digs", march.digs}})});
        return turnBack(march);
      default:
        // Fought before turnBack(), which overwrites the state and the place that the fight reads.
        fight(march);
        return turnBack(march);
    }
  }

  /// The stronger side wins, and the other one costs it a part of its soldiers.
  void fight(March& march) {
    const Army enemies = defenders(march.to);
    const double own = power(march.army), theirs = power(enemies);
    const bool won = own >= theirs;
    // A win costs less the greater the lead: with 1,000 against 500 a fifth is wounded, with equal
    // strength two fifths. A defeat costs four fifths, however close it was.
    const double lost = won ? 0.4 * theirs / own : 0.8;
    int64_t fallen = 0;
    for (auto& [id, num] : march.army) {
      // Rounded down, so a single soldier always gets through. Kinds stay in the army even at 0,
      // and tellDetails() relies on finding them.
      const int64_t wounded = int64_t(double(num) * lost);
      num -= wounded;
      fallen += wounded;
      // The wounded are with the lord at once. comeHome() brings back only those who can still
      // walk.
      lord.wounded[id] += wounded;
    }
    lord.tell(MsgType::WORLD_BATTLE_EFFECT, Value::table({{"x", march.to["x"]},
                                                          {"y", march.to["y"]},
                                                          {"damage", won ? count(enemies) : fallen},
                                                          {"success", won}}));
    // A lost fight brings no loot, but the survivors go home like the others.
    if (!won) return lord.did({Deed::lost});
    march.loot = {{FOOD, 3'000}, {GOLD, 500}, {EXPERIENCE, 80}};
    lord.did({Deed::won});
    // A second deed after the general one tells what was won. The state still is that of the
    // attack here.
    lord.did({march.status == TROOP_STATE_ATTACK_BOSS ? Deed::beaten : Deed::conquered});
  }

  void stay(March& march, int64_t status, int64_t time) {
    std::swap(march.from, march.to);  // where it stays is where it sets out from next
    begin(march, status, time);
    tell(MsgType::WORLD_ARMY_DP_UPDATE, march.id);
  }

  // The states entered through stay(), in which `from` is already the place where the army stands.
  // A new state that uses stay() belongs here too, or turnBack() would take the wrong start.
  static bool stays(const March& march) {
    return march.status == TROOP_STATE_STATIONED || march.status == TROOP_STATE_EVENT_OCCUPY ||
           march.status == TROOP_STATE_DIGGING || march.status == TROOP_STATE_RALLY_WAIT_2;
  }
  /// Home from where it is.
  void turnBack(March& march, double part = 1) {
    if (!stays(march)) march.from = march.to;
    march.to = march.home;
    double slowest = 999;
    for (const auto& [id, num] : march.army)
      slowest = std::min(slowest, row("cfg_soldier", id)["speed"].toNumber());
    march.status = TROOP_STATE_RETURN;
    // `time` holds the whole way and the timer only its part. The player gets both, so the army
    // can be shown in the middle of the line and not at its end.
    march.time = int64_t(distance(march.from, march.to) * perTile / (slowest * 5) * 1000);
    wait(march, int64_t(double(march.time) * part));
    tell(MsgType::WORLD_ARMY_DP_UPDATE, march.id);
  }

  void callBack(int64_t id) {
    const auto march = marches_.find(id);
    if (march == marches_.end() || march->second.status == TROOP_STATE_RETURN)
      return lord.refuse("NOT_FOUND_ARMY");
    const March& known = march->second;
    // The whole army goes back to the lord at once, without a way to walk.
    if (known.status == TROOP_STATE_RALLY_WAIT || known.status == TROOP_STATE_RALLY_WAIT_3)
      return comeHome(id);  // it has never left
    // Standing armies have the full way before them. The time must be above 0, as it is the
    // divisor below.
    const bool walks = !stays(known) && known.status != TROOP_STATE_DEFEND && known.time > 0;
    // With 70 of 100 seconds left, the army has covered 0.3 of the way, and this is what it has to
    // walk back.
    turnBack(march->second, walks ? 1 - double(known.left()) / double(known.time) : 1);
  }

  bool pay(int64_t item, int64_t price, const Value& c) {
    return lord.pay(c["useGem"].toBool() ? Amounts{{GEMS, row("cfg_const", price)["data"].toInt()}}
                                         : Amounts{{item, 1}});
  }

  /// Twice as fast from where it is.
  void hurry(const Value& c) {
    const auto known = marches_.find(c["auid"].toInt());
    if (known == marches_.end()) return lord.refuse("NOT_FOUND_ARMY");
    // Paid only once the march is known, so a wrong id costs nothing.
    if (!pay(hurryItem, hurryPrice, c)) return;
    March& march = known->second;
    // Both the whole time and what is left are halved, so the army doesn't jump on the map: 60 of
    // 100 seconds become 30 of 50. The new wait() also makes the old timer void.
    march.time /= 2;
    wait(march, march.left() / 2);
    tell(MsgType::WORLD_ARMY_DP_UPDATE, march.id);
  }

  void comeHome(int64_t id) {
    // A copy, because the soldiers and the loot are needed after the march has been erased. The id
    // must be known, as the brackets would make an empty march otherwise.
    const March march = marches_[id];
    marches_.erase(id);
    for (const auto& [kind, num] : march.army) lord.addSoldiers(kind, num);
    lord.tell(MsgType::WORLD_MAP_ARMY_REMOVE_TABLE,
              Value::table({{"list", Value::list({Value::table({{"id", id}, {"uid", lord.uid}})})}}));
    // After erasing, so that the number no longer includes this army.
    tellCount();
    lord.give(march.loot, 19);
  }

  void tellCount() { lord.tell(MsgType::ARMY_QUEUENUM_UPDATE, Value::table({{"n", marches_.size()}})); }

  /// What the lord has under arms, and where.
  void tellArmy() {
    constexpr int64_t beds = 5000;
    int64_t outside = 0, place = 0;
    Value armies = Value::list();
    for (const auto& [id, march] : marches_) {
      Value soldiers = Value::list();
      for (const auto& [kind, num] : march.army) soldiers.push(Value::table({{"id", kind}, {"num", num}}));
      // The index is the place in the order of ids, so the army that set out first has 1.
      armies.push(Value::table(
          {{"id", id}, {"index", ++place}, {"x", march.to["x"]}, {"y", march.to["y"]}, {"army", soldiers}}));
      outside += count(march.army);
    }
    lord.tell(MsgType::CITY_ARMY_INFO, Value::table({{"soliderNum", count(lord.soldiers)},
                                                     {"toops", marches_.size()},
                                                     {"totalToops", lord.property("TroopsAdd")},
                                                     {"desableSoliderNum", count(lord.wounded)},
                                                     {"totalDesableSoliderNum", beds},
                                                     {"outArmyNum", outside},
                                                     {"armys", armies},
                                                     {"shs", Value::list()}}));
  }

  /// All marches, or one.
  void tell(MsgType type, int64_t only = 0) {
    Value list = Value::list();
    int64_t place = 0;
    for (const auto& [id, march] : marches_) {
      // Counted before others are skipped, so an army has the same index whether it is told alone
      // or with the rest.
      ++place;
      // 0 means all of them. Ids are above that as long as the lord's uid is, since they start
      // from it.
      if (only && id != only) continue;
      list.push(Value::table({{"id", id},
                              {"uid", lord.uid},
                              {"name", lord.info()["name"]},
                              {"status", march.status},
                              {"ox", march.from["x"]},
                              {"oy", march.from["y"]},
                              {"x", march.to["x"]},
                              {"y", march.to["y"]},
                              {"time", march.time},
                              {"countdown", march.left()},
                              {"type", 1},
                              {"teamUid", march.team},
                              {"pet", march.pet},
                              {"armySkin", lord.info()["armySkin"]},
                              {"armyAdornment", lord.info()["armyAdornment"]},
                              {"leader", int64_t(march.team == id)},
                              {"index", place},
                              {"tm", id}}));
    }
    // If no march fits, for instance on entering the map with no army outside, no message is sent.
    if (list.size()) lord.tell(type, Value::table({{"list", list}}));
  }

  void tellDetails(const Value& c) {
    const auto known = marches_.find(c["armyId"].toInt());
    if (known == marches_.end()) return lord.refuse("NOT_FOUND_ARMY");
    const March& march = known->second;
    Army wounded;
    // Kinds without losses are left out of the list. at() relies on `army` still having each kind
    // that was sent.
    for (const auto& [id, num] : march.sent)
      if (const int64_t lost = num - march.army.at(id)) wounded[id] = lost;
    lord.tell(MsgType::WORLD_ARMY_DETAIL, Value::table({{"armyId", march.id},
                                                        {"status", march.status},
                                                        {"counttime", march.left()},
                                                        {"time", march.time},
                                                        {"army", pairs(march.army)},
                                                        {"source", pairs(march.sent)},
                                                        {"desable", pairs(wounded)},
                                                        {"name", lord.info()["name"]},
                                                        {"flag", c["flag"]},
                                                        {"index", std::distance(marches_.begin(), known) + 1},
                                                        {"x", march.to["x"]},
                                                        {"y", march.to["y"]}}));
  }
  /// Whether it is still on its way.
  void tellState(int64_t id) {
    lord.tell(MsgType::WORLD_MAP_ARMY_STATE,
              Value::table({{"id", id}, {"rm", int64_t(marches_.contains(id))}}));
  }

  void tellTeams() {
    Value list = Value::list();
    for (const auto& [id, team] : teams_) list.push(team);
    lord.tell(MsgType::MSG_ARMY_TEAM_INFO, Value::table({{"list", list}}));
  }
  void saveTeam(const Value& c) {
    const Army army = armyFrom(c["army"]);
    std::map<int64_t, int64_t> kinds;
    // Summed by the big type, so two kinds of 200 that share one outweigh a single kind of 300.
    for (const auto& [id, num] : army) kinds[row("cfg_soldier", id)["bigType"].toInt()] += num;
    // On a tie the smallest type is taken. With an empty army this is the end of the map, and 0 is
    // stored instead of reading it.
    const auto most = std::ranges::max_element(kinds, {}, [](const auto& kind) { return kind.second; });
    Value& team = teams_[c["id"].toInt()];
    team = Value::table({{"id", c["id"]},
                         {"ship", c["shipType"]},
                         {"army", pairs(army)},
                         {"maxArmyType", most == kinds.end() ? 0 : most->first}});
    lord.tell(MsgType::MSG_SAVE_ARMY_TEAM, team);
  }

  // Ordered by id, on which the index told to the player rests. References to a march stay valid
  // while others are added or removed, so a handler may hold one until its own march is erased.
  std::map<int64_t, March> marches_;
  std::map<int64_t, Value> teams_;
  // The id is raised before use: lord 7 starts with 7001, then 7002. Removing a march doesn't free
  // its id.
  int64_t lastId_ = lord.uid * 1000;
};

const Registered<Marches> registered;

}  // namespace
