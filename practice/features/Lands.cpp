// Land that a lord holds outside his city, and the strongholds that he builds there.
#include <algorithm>
#include <cstdlib>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

class Lands final : public Feature {
 public:
  explicit Lands(Lord& lord) : Feature(lord) {
    army_ = lord.takeFromAccount(MsgType::WORLD_STRONG_HOLD_LIST)["list"][0]["army"];
    using enum MsgType;
    on(ROLE_MAP_LAND_INFO, [this](const Value&) { tellLands(); });
    on(WORLD_MAP_DROP_POINT, [this](const Value& c) { giveUp(tileOf(c)); });
    on(WORLD_MAP_DROP_POINT_CANCEL, [this](const Value& c) { keep(tileOf(c)); });
    on(WORLD_STRONG_HOLD_STRUCT, [this](const Value& c) { build(tileOf(c), c["name"].toText()); });
    on(WORLD_STRONG_HOLD_UPlEVEL, [this](const Value& c) { raise(tileOf(c), c["quick"].toBool()); });
    on(WORLD_STRONG_HOLD_SPEEDUP, [this](const Value& c) { hurry(tileOf(c)); });
    on(WORLD_STRONG_HOLD_CANCELUP, [this](const Value& c) { stop(tileOf(c)); });
    on(BASTION_GET_PRICE, [this](const Value& c) {
      Value price = c.copy();
      price.set("need", renamePrice_);
      this->lord.tell(BASTION_GET_PRICE, price);
    });
    on(BASTION_CHANGE_NAME, [this](const Value& c) { rename(c); });
  }
  void signIn() override {
    if (holds_.empty()) findHolds();
    Value list = Value::list();
    for (const auto& [tile, hold] : holds_) list.push(told(tile, hold));
    lord.tell(MsgType::WORLD_STRONG_HOLD_LIST, Value::table({{"list", list}}));
  }

 private:
  using Tile = std::pair<int64_t, int64_t>;
  enum State : int64_t { stands = 1, beingBuilt, grows };
  static constexpr int64_t strongholdPoint = 110, own = 2;

  struct Hold {
    int64_t id, level, state = stands;
    std::string name;
    Value army = Value::list();
    int64_t until = 0, job = 0;  // of what goes on; a job that was called off has an older number
  };

  static Tile tileOf(const Value& c) { return {c["x"].toInt(), c["y"].toInt()}; }
  bool isOwn(const Value& place) const { return place["uid"].toInt() == lord.uid; }
  static int64_t left(const Hold& hold) { return std::max<int64_t>(hold.until - serverNow(), 0); }

  /// Those that stand there from the beginning; the account's soldiers keep the first.
  void findHolds() {
    for (const auto& [tile, place] : lord.places) {
      if (place["type"].toInt() != strongholdPoint || !isOwn(place)) continue;
      Hold& hold = holds_[tile] = {.id = place["strongHoldId"].toInt(),
                                   .level = place["strongHoldLv"].toInt(),
                                   .name = place["strongHoldName"].toText()};
      lastId_ = std::max(lastId_, hold.id);
      if (place["strongHoldNew"].toInt())
        begin(tile, beingBuilt, place["strongHoldtime"].toInt() * 1000);
      else if (army_)
        hold.army = army_;
    }
  }

  Value told(Tile tile, const Hold& hold) const {
    return Value::table({{"strongHoldId", hold.id},
                         {"state", hold.state},
                         {"strongHoldName", hold.name},
                         {"x", tile.first},
                         {"y", tile.second},
                         {"strongHoldLv", hold.level},
                         {"army", hold.army},
                         {"defense", row("bastion_data", std::max<int64_t>(hold.level, 1))["defense"]},
                         {"strongHoldtime", left(hold)}});
  }
  void tellPlace(Tile tile) {
    Value& place = lord.places[tile];
    place.set("x", tile.first);
    place.set("y", tile.second);
    lord.tell(MsgType::WORLD_POINT, place);
  }
  void tellHold(Tile tile) {
    const Hold& hold = holds_.at(tile);
    Value place =
        Value::table({{"type", strongholdPoint},
                      {"uid", lord.uid},
                      {"state", own},
                      {"strongHoldId", hold.id},
                      {"strongHoldLv", std::max<int64_t>(hold.level, 1)},
                      {"strongHoldName", hold.name},
                      {"strongHoldDef", row("bastion_data", std::max<int64_t>(hold.level, 1))["defense"]}});
    if (hold.state == beingBuilt) place.set("strongHoldNew", 1);
    if (left(hold)) place.set("strongHoldtime", left(hold) / 1000);
    lord.places[tile] = place;
    tellPlace(tile);
    lord.tell(MsgType::WORLD_STRONG_HOLD_UPDATE, told(tile, hold));
  }

  // ---- what takes time
  void begin(Tile tile, State state, int64_t time) {
    Hold& hold = holds_.at(tile);
    hold.state = state;
    hold.until = serverNow() + time;
    lord.begin({.time = time, .done = [this, tile, job = ++hold.job](const Lord::Job&) {
                  if (const auto known = holds_.find(tile); known != holds_.end() && known->second.job == job)
                    finish(tile);
                }});
  }
  void finish(Tile tile) {
    Hold& hold = holds_.at(tile);
    hold.level++;
    rest(hold);
    tellHold(tile);
  }
  static void rest(Hold& hold) {
    hold.state = stands;
    hold.until = 0;
    hold.job++;
  }

  // ---- strongholds
  /// By the town centre: "house:18,city:3,food:9".
  int64_t allowed() const {
    const std::string limits = "," + lord.building(lord.plotOf("center"))["ext"].toText();
    const size_t at = limits.find(",city:");
    return at == std::string::npos ? 0 : std::atoi(limits.c_str() + at + 6);
  }
  bool isNameGood(const std::string& name) const {
    const bool isTaken =
        std::ranges::any_of(holds_, [&](const auto& entry) { return entry.second.name == name; });
    if (name.size() > 1 && !isTaken) return true;
    lord.refuse("STRONG_HOLD_NAME_NOT_VAILD");
    return false;
  }

  void build(Tile tile, const std::string& name) {
    const auto place = lord.places.find(tile);
    if (place == lord.places.end() || !isOwn(place->second)) return lord.refuse("STRONG_HOLD_NOT_FOUND");
    if (std::ssize(holds_) >= allowed()) return lord.refuse("STRONG_HOLD_THAN_MAX");
    const Value& cost = row("bastion_data", 1);
    if (!isNameGood(name) || !lord.pay(costOf(cost))) return;
    holds_[tile] = {.id = ++lastId_, .level = 0, .name = name};
    begin(tile, beingBuilt, practiceTime(cost["time"].toNumber()));
    tellHold(tile);
    lord.did({Deed::settled});
  }

  void raise(Tile tile, bool atOnce) {
    const auto known = holds_.find(tile);
    if (known == holds_.end() || known->second.state != stands) return lord.refuse("STRONG_HOLD_NOT_FOUND");
    const Value& cost = row("bastion_data", known->second.level + 1);
    if (!cost) return lord.refuse("STRONG_HOLD_THAN_MAX_LEVEL");
    constexpr int64_t buildTime = 1;
    if (atOnce ? !lord.payAtOnce(costOf(cost), buildTime, cost["time"].toNumber()) : !lord.pay(costOf(cost)))
      return;
    if (atOnce) return finish(tile);
    begin(tile, grows, practiceTime(cost["time"].toNumber()));
    tellHold(tile);
  }

  void hurry(Tile tile) {
    const auto known = holds_.find(tile);
    if (known == holds_.end() || !left(known->second)) return lord.refuse("STRONG_HOLD_NOT_UP_LEVEL");
    if (lord.pay({{GEMS, gemsFor(1, double(left(known->second)) / 1000)}})) finish(tile);
  }

  void stop(Tile tile) {
    const auto known = holds_.find(tile);
    if (known == holds_.end() || known->second.state != grows) return lord.refuse("STRONG_HOLD_NOT_UP_LEVEL");
    rest(known->second);
    tellHold(tile);
  }

  void rename(const Value& c) {
    const auto known = holds_.find(tileOf(c));
    const std::string name = c["name"].toText();
    if (known == holds_.end() || !isNameGood(name) || !lord.pay({{GEMS, renamePrice_}})) return;
    renamePrice_ = 100;  // the first time is free
    known->second.name = name;
    lord.tell(MsgType::BASTION_CHANGE_NAME, c);
    lord.places[known->first].set("strongHoldName", name);
    tellPlace(known->first);
  }

  // ---- land
  void tellLands() const {
    Value list = Value::list();
    for (const auto& [tile, place] : lord.places) {
      const int64_t type = place["type"].toInt();
      if (!isOwn(place) || (type != 0 && type != strongholdPoint)) continue;
      Value land =
          Value::table({{"x", tile.first}, {"y", tile.second}, {"type", int64_t(type == strongholdPoint)}});
      if (type == strongholdPoint) land.set("name", place["strongHoldName"]);
      if (place.has("pstatus")) {
        land.set("pstatus", place["pstatus"]);
        land.set("time", place["time"]);
      }
      list.push(land);
    }
    lord.tell(MsgType::ROLE_MAP_LAND_INFO, Value::table({{"list", list}}));
  }

  void giveUp(Tile tile) {
    constexpr int64_t seconds = 60, givenUp = 1;
    const auto place = lord.places.find(tile);
    if (place == lord.places.end() || !isOwn(place->second)) return;
    place->second.set("pstatus", givenUp);
    place->second.set("time", seconds);
    lord.begin({.time = seconds * 1000, .done = [this, tile, order = ++orders_](const Lord::Job&) {
                  if (const auto dropped = dropped_.find(tile);
                      dropped != dropped_.end() && dropped->second == order)
                    lose(tile);
                }});
    dropped_[tile] = orders_;
    tellPlace(tile);
    lord.tell(MsgType::WORLD_MAP_DROP_POINT,
              Value::table({{"x", tile.first}, {"y", tile.second}, {"pstatus", givenUp}, {"time", seconds}}));
  }
  void keep(Tile tile) {
    if (!dropped_.erase(tile)) return;
    lord.places[tile].remove("pstatus");
    lord.places[tile].remove("time");
    tellPlace(tile);
    lord.tell(MsgType::WORLD_MAP_DROP_POINT_CANCEL, Value::table({{"x", tile.first}, {"y", tile.second}}));
  }
  void lose(Tile tile) {
    dropped_.erase(tile);
    if (const auto hold = holds_.find(tile); hold != holds_.end()) {
      lord.tell(MsgType::WORLD_STRONG_HOLD_REMOVE, Value::table({{"strongHoldId", hold->second.id}}));
      holds_.erase(hold);
    }
    lord.places[tile] = Value::table({{"type", 0}, {"uid", 0}, {"state", 0}});
    tellPlace(tile);
  }

  std::map<Tile, Hold> holds_;
  std::map<Tile, int64_t> dropped_;  // land that is being given up, and by which order
  Value army_;
  int64_t lastId_ = 0, orders_ = 0, renamePrice_ = 0;
};

const Registered<Lands> registered;

}  // namespace
