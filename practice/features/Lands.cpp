// Land that a lord holds outside his city, and the strongholds that he builds there.
#include "practice/Land.h"

#include <algorithm>

#include "practice/Feature.h"
#include "practice/Marches.h"
#include "practice/features/StrangeLand.h"
#include "practice/tables.h"
#include "protocol/codes.h"
#include "tables/formulas.h"

namespace {

// Answers a lord's requests about his tiles and strongholds. The places themselves lie in the
// world's shared Land, so requests that change one look its tile up anew through own() or holdAt()
// and are refused if that finds nothing of his. Building and raising run from begin() through a
// timed job to finish(). Timers are not cancelled here: when they fire, they compare what they
// remember with the present state and do nothing if it has moved on.
class Lands final : public Feature {
 public:
  explicit Lands(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(ROLE_MAP_LAND_INFO, &Lands::tellLands);
    on(WORLD_MAP_DROP_POINT, [this](const Value& c) { leave(tileOf(c)); });
    on(WORLD_MAP_DROP_POINT_CANCEL, &Lands::keepPlace);
    on(WORLD_STRONG_HOLD_STRUCT, [this](const Value& c) { build(tileOf(c), c["name"].toText()); });
    on(WORLD_STRONG_HOLD_UPlEVEL, [this](const Value& c) { raise(tileOf(c), c["quick"].toBool()); });
    on(WORLD_STRONG_HOLD_SPEEDUP, [this](const Value& c) { hurry(tileOf(c)); });
    on(WORLD_STRONG_HOLD_CANCELUP, &Lands::stopRaising);
    on(BASTION_GET_PRICE, &Lands::tellPrice);
    on(BASTION_CHANGE_NAME, &Lands::rename);
  }
  void signIn() override {
    Value list = Value::list();
    for (const auto& [tile, place] : land_.owned())
      if (place.owner == &lord && place.hold) list.push(land_.stronghold(tile));
    lord.tell(MsgType::WORLD_STRONG_HOLD_LIST, {{"list", list}});
    explainLimit();
  }
  // A conquest may have filled his land, so the hint is tried again then. It counts as known only
  // once he marches to attack while full; until that, it comes back at sign-in.
  void hearOf(const Deed& deed) override {
    if (deed.kind == Deed::conquered) explainLimit();
    knowsLimit_ |= deed.kind == Deed::marched && deed.what == TROOP_STATE_ATTACK && isFull();
  }

 private:
  Land::Place* own(Tile tile) {
    Land::Place* place = land_.at(tile);
    return place && place->owner == &lord ? place : nullptr;
  }
  Stronghold* holdAt(Tile tile) {
    Land::Place* place = own(tile);
    return place && place->hold ? &*place->hold : nullptr;
  }

  // ---- strongholds
  void begin(Tile tile, Stronghold::State state, double seconds) {
    // The caller must have made sure that a stronghold of his is on the tile, since holdAt() gives
    // null otherwise. finish() relies on the same.
    Stronghold& hold = *holdAt(tile);
    const auto time = int64_t(1000 * seconds);
    hold.state = state;
    hold.until = serverNow() + time;
    // The job number tells the timer whether it is still wanted. If work began as job 5 and was
    // then cancelled or hurried, rest() has made it 6 and the timer does nothing. The tile is
    // looked up again because it may have changed hands meanwhile.
    lord.schedule({.time = time, .done = [this, tile, job = ++hold.job](const Lord::Job&) {
                     if (const Stronghold* known = holdAt(tile); known && known->job == job) finish(tile);
                   }});
    land_.changedHold(tile);
  }
  void finish(Tile tile) {
    Stronghold& hold = *holdAt(tile);
    // The old level is tested, then raised: 0 means that the first construction has just ended, so
    // only the step from 0 to 1 counts as the deed.
    if (!hold.level++) lord.did({Deed::settled});
    rest(hold);
    land_.changedHold(tile);
  }
  static void rest(Stronghold& hold) {
    hold.state = Stronghold::stands;
    hold.until = 0;
    // Makes a timer that is still running for this stronghold stale.
    hold.job++;
  }

  // Refuses by itself, so callers just return. Only his own strongholds are compared, including
  // the one being renamed: its present name counts as taken.
  bool isNameGood(const std::string& name) const {
    const bool isTaken = std::ranges::any_of(land_.owned(), [&](const auto& one) {
      return one.second.owner == &lord && one.second.hold && one.second.hold->name == name;
    });
    if (name.size() > 1 && isName(name, "") && !isTaken) return true;
    lord.refuse("STRONG_HOLD_NAME_NOT_VAILD");
    return false;
  }

  void build(Tile tile, const std::string& name) {
    Land::Place* place = own(tile);
    if (!place) return lord.refuse("NOT_MINE_LAND");
    if (place->hold || land_.cityOn(tile)) return lord.refuse("REPEAT_BUILD_INDEX");
    const auto isHold = [this](const auto& one) { return one.second.owner == &lord && one.second.hold; };
    Bonuses allowed;
    allowed.addAll(lord.townCentre()["ext"]);
    // One more is about to be added, hence >=: with 2 allowed, the second may be built and the
    // third is refused.
    if (double(std::ranges::count_if(land_.owned(), isHold)) >= allowed["city"])
      return lord.refuse("STRONG_HOLD_THAN_MAX");
    const Value& cost = row("bastion_data", 1);
    // Payment comes last, after all that can be refused, so nothing is charged for a stronghold
    // that isn't built.
    if (!isNameGood(name) || !lord.pay(costOf(cost))) return;
    // Must be there before begin(), which looks it up by its tile. The numbers come from one
    // counter for the whole world.
    place->hold = {.id = ++land_.lastHold, .name = name};
    begin(tile, Stronghold::beingBuilt, timeOf(cost));
  }
  // In seconds. A bonus of 0.25 turns 1000 seconds into 1000 / 1.25 = 800.
  double timeOf(const Value& level) const {
    return level["time"].toNumber() / (1 + lord.property("BuildTime"));
  }

  void raise(Tile tile, bool atOnce) {
    const Stronghold* hold = holdAt(tile);
    if (!hold || hold->state != Stronghold::stands) return lord.refuse("STRONG_HOLD_NOT_FOUND");
    const Value& cost = row("bastion_data", hold->level + 1);
    if (!cost) return lord.refuse("STRONG_HOLD_THAN_MAX_LEVEL");
    const double faster = lord.property("BuildTime") + lord.property("StrongholdBuildSpeed"),
                 paid = secondsToPay(cost["time"].toNumber(), faster, 0);
    if (!(atOnce ? lord.payAtOnce(costOf(cost), PRICE_BUILD_TIME, paid) : lord.pay(costOf(cost)))) return;
    // At once means no timer at all: the level rises within this request. Otherwise the price is
    // paid now and the level rises when the job ends.
    atOnce ? finish(tile) : begin(tile, Stronghold::grows, timeOf(cost));
  }
  void hurry(Tile tile) {
    const Stronghold* hold = holdAt(tile);
    // A stronghold at rest has `until` 0, which makes this negative, so one check covers both that
    // case and a missing stronghold.
    const int64_t left = hold ? hold->until - serverNow() : 0;
    if (left <= 0) return lord.refuse("STRONG_HOLD_NOT_UP_LEVEL");
    // The goods were paid when the work began, so only the remaining time is charged. finish()
    // goes through rest(), which keeps the old timer from raising the level a second time.
    if (lord.payAtOnce({}, PRICE_BUILD_TIME, double(left) / 1000)) finish(tile);
  }
  void stopRaising(const Value& c) {
    Stronghold* hold = holdAt(tileOf(c));
    if (!hold || hold->state != Stronghold::grows) return lord.refuse("STRONG_HOLD_NOT_UP_LEVEL");
    // The level rises only at the end, so the work under way is still that of level + 1. Half
    // comes back, rounded down: 75 becomes 37.
    Amounts back = costOf(row("bastion_data", hold->level + 1));
    for (auto& [good, count] : back) count /= 2;
    lord.give(back);
    rest(*hold);
    land_.changedHold(tileOf(c));
  }
  void tellPrice(const Value& c) {
    Value price = c.copy();
    price.set("need", renamePrice_);
    lord.tell(MsgType::BASTION_GET_PRICE, price);
  }
  void rename(const Value& c) {
    Stronghold* hold = holdAt(tileOf(c));
    const std::string name = c["name"].toText();
    if (!hold) return lord.refuse("STRONG_HOLD_NOT_FOUND");
    if (!isNameGood(name) || !lord.pay({{GEMS, renamePrice_}})) return;
    // Set only after the payment, which was 0 until now. The price belongs to the lord, not to the
    // stronghold: renaming a second one costs 100 too.
    renamePrice_ = 100;  // the first time is free
    hold->name = name;
    lord.tell(MsgType::BASTION_CHANGE_NAME, c);
    land_.changed(tileOf(c));
  }

  // ---- land
  bool isFull() const { return land_.sizeOf(lord) >= int64_t(lord.property("LandNumAdd")); }
  /// He wins no more. His game says so in place of his next attack, once in his life.
  void explainLimit() const {
    if (!knowsLimit_ && isFull()) lord.tell(MsgType::MSG_SEND_GUIDE_LAND, {{"land", true}});
  }
  void tellLands() const {
    Value list = Value::list();
    for (const auto& [tile, place] : land_.owned()) {
      if (place.owner != &lord || isAbroad(lord)) continue;
      Value land = land_.told(tile, lord);
      land.set("type", int64_t(bool(place.hold)));
      if (place.hold) land.set("name", place.hold->name);
      list.push(land);
    }
    lord.tell(MsgType::ROLE_MAP_LAND_INFO, {{"list", list}});
  }
  void keepPlace(const Value& c) {
    Land::Place* place = own(tileOf(c));
    // Reads and clears in one step. 0 means that he wasn't leaving, which is refused; clearing it
    // also disarms the timer from leave(), whose time no longer matches.
    if (!place || !std::exchange(place->leftAt, 0)) return lord.refuse("NOT_MINE_LAND");
    land_.changed(tileOf(c));
    lord.tell(MsgType::WORLD_MAP_DROP_POINT_CANCEL, c);
  }
  void leave(Tile tile) {
    constexpr int64_t seconds = 60, givenUp = 1;
    Land::Place* place = own(tile);
    if (!place || place->leftAt || isAbroad(lord)) return lord.refuse("NOT_EXT_LAND");
    // The time doubles as the mark of this very request. If he leaves at second 10, takes it back
    // and leaves again at second 30, the first timer remembers 70'000 but finds 90'000, so only
    // the second one gives the land up.
    const int64_t at = place->leftAt = serverNow() + 1000 * seconds;
    lord.schedule({.time = 1000 * seconds, .done = [this, tile, at](const Lord::Job&) {
                     if (const Land::Place* known = own(tile); !known || known->leftAt != at) return;
                     land_.give(tile, nullptr);
                     lord.world.part<Marches>().sendStrangersHome();
                   }});
    land_.changed(tile);
    lord.tell(MsgType::WORLD_MAP_DROP_POINT,
              {{"x", tile.x}, {"y", tile.y}, {"pstatus", givenUp}, {"time", seconds}});
  }

  void keep(Memory& memory) override { memory("renamePrice", renamePrice_)("knowsLimit", knowsLimit_); }
  Land& land_ = lord.world.part<Land>();
  int64_t renamePrice_ = 0;
  bool knowsLimit_ = false;
};

const Registered<Lands> lands;

}  // namespace
