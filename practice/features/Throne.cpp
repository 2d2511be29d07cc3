// How alliances fight for the throne (practice/features/Kingdom.h).
#include <fmt/format.h>

#include <sstream>

#include "practice/Alliances.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Mails.h"
#include "practice/tables.h"
#include "tables/notices.h"

// Leads the fight for the throne from its capture to the end of a king's reign, and lets alliances
// help themselves with strategies. occupied starts a clock, and count gives the alliance of the
// first guard a heart each minute until it has enough and crown makes a king. crown sends the
// guards home and sets the timer for endReign, after which the throne can be fought for again. The
// class further down turns the requests of one lord into changes of the world's Kingdom, so hearts
// and launched are shared by all lords.
Lord* Kingdom::holder() const {
  const auto guards = world_.part<Marches>().guards(throne);
  return guards.empty() ? nullptr : guards[0]->lord;
}

// A king comes first, then a guard, so the forts matter only while the throne is empty. Different
// alliances are counted, not forts: five forts of two alliances leave it closed.
Kingdom::State Kingdom::state() const {
  if (king()) return ruled;
  if (holder()) return held;
  std::set<int64_t> strong;
  for (const auto& [tile, fort] : world_.part<Land>().forts) strong.insert(fort.alliance);
  constexpr size_t enough = 3;
  return strong.size() < enough ? closed : contested;
}

void Kingdom::occupied(const Lord& winner) {
  addLatest(log, fmt::format("{},{},{},{}", int64_t(NOTICE_THRONE_TAKEN), serverNow() / 1000, winner.name,
                             winner.familyName));
  world_.tell(MsgType::WORLD_THRONE_CREATE, told());
  // counts_ keeps it to one clock: a new holder starts no second one, which would give two hearts
  // a minute. The next heart goes to whoever stands there when the minute is over.
  if (!std::exchange(counts_, true)) world_.after(minute, [this] { count(); });
}

void Kingdom::count() {
  const Lord* lord = king() ? nullptr : holder();
  // False under a king or without a holder. Nothing is scheduled then, and the next occupied
  // starts the clock again.
  counts_ = lord;
  if (!lord) return king() ? void() : world_.tell(MsgType::WORLD_THRONE_CREATE, told());  // they have left it
  int64_t& won = hearts[allianceOf(*lord)];
  // crown clears hearts, so won must not be used after this. The clock is still set once more, and
  // stops at its next turn, when it finds the king.
  if (++won >= allHearts) crown(allianceOf(*lord));
  world_.after(minute, [this] { count(); });
}

void Kingdom::crown(int64_t alliance) {
  constexpr int64_t reign = 3 * day;
  const Alliance* own = world_.part<Alliances>().find(alliance);
  // Comes before the messages below, which need the king's name.
  officers = {{KING, world_.part<Alliances>().members(*own)[0]}};
  // The other alliances lose theirs too, so after the reign all begin from nothing.
  hearts.clear();
  motto.clear();
  isMottoFree = true;
  reignEnds = serverNow() + reign;
  world_.tell(MsgType::ROLE_NOTICE,
              Value::table({{"id", NOTICE_NEW_KING}, {"txt", Value::list({king()->name, own->name})}}));
  mailTo(*king(), notice("tid94661", "tid94662@" + own->name));  // he may be asleep
  fillTreasury(own->name);
  for (March* march : world_.part<Marches>().guards(throne)) world_.part<Marches>().turnBack(*march);
  changed();
  world_.after(reign, [this] { endReign(); });
}

/// Players bring too little for policies once a king has spent what there was.
void Kingdom::fillTreasury(const std::string& giver) {
  constexpr std::array<int64_t, 4> least{350'000, 300'000, 120'000, 50'000};
  std::array<int64_t, 4> gifts{};
  for (size_t i = 0; i < gifts.size(); ++i) {
    // Fills up to the least and takes nothing away: with 100000 in stock the first gift is 250000,
    // with 400000 it is 0.
    gifts[i] = std::max<int64_t>(least[i] - stock[i], 0);
    stock[i] += gifts[i];
  }
  // If all was full, the history gets no entry.
  if (gifts != std::array<int64_t, 4>{})
    addLatest(history,
              fmt::format("{},2001,{},tid94663,{}", serverNow() / 1000, giver, fmt::join(gifts, ",")));
}

void Kingdom::endReign() {
  officers.clear();
  motto.clear();
  changed();
  // officers is empty by now, so state no longer says ruled. The throne is announced only if
  // enough alliances have forts.
  announce(ruled);
}

void Kingdom::changed() {
  world_.tell(MsgType::WORLD_THRONE_CREATE, told());
  for (Lord* lord : world_.lords) lord->recount();
}

// Speaks only when the state has become contested, so a caller must hand over the state from
// before its change.
void Kingdom::announce(State before) const {
  if (before == state() || state() != contested) return;
  world_.tell(MsgType::WORLD_THRONE_CREATE, told());
  world_.tell(MsgType::ROLE_NOTICE, Value::table({{"id", NOTICE_THRONE_IS_OPEN}}));
}

void Kingdom::keep(Memory& memory) {
  memory("hearts", hearts)("launched", launched)("log", log)("officers", officers)("reignEnds", reignEnds);
  memory("motto", motto)("isMottoFree", isMottoFree)("stock", stock)("crystals", crystals)("history",
                                                                                           history);
  memory("published", published);
  // Timers are not stored, so after reading the clock starts whether or not somebody holds the
  // throne, and count stops it if nobody does. When writing, counts_ stays as it is.
  counts_ |= memory.reads;
  if (memory.reads) world_.after(minute, [this] { count(); });
  // The reign goes on for what is left of it, not for three days anew.
  if (memory.reads && king()) world_.after(leftUntil(reignEnds), [this] { endReign(); });
}

int64_t Kingdom::officeOf(const Lord& lord) const {
  const auto office = std::ranges::find(officers, &lord, [](const auto& one) { return one.second; });
  return office == officers.end() ? 0 : office->first;
}

bool Kingdom::isInForce(Strategy strategy, int64_t alliance) const {
  const auto all = launched.find(alliance);
  if (all == launched.end() || !all->second.contains(strategy)) return false;
  // Peace lasts ten minutes from its launch, the others an hour. A time of 0, which restOf can
  // leave behind, is long past.
  return serverNow() < all->second.at(strategy) + (strategy == peace ? 10 * minute : hour);
}

Value Kingdom::told() const {
  // Without a king these are the names of the holder, while kingName stays empty and tm is 0.
  const Lord* first = king() ? king() : holder();
  return Value::table({{"st", state()},
                       {"msc", allHearts},
                       {"tm", king() ? reignEnds - serverNow() : 0},
                       {"fsn", first ? first->shorName : ""},
                       {"fnm", first ? first->familyName : ""},
                       {"kingName", king() ? king()->name : ""},
                       {"xy", motto}});
}

namespace {

class ThroneOrders final : public AllianceFeature {
 public:
  explicit ThroneOrders(Lord& owner) : AllianceFeature(owner) {
    lord.takeFromAccount(MsgType::WORLD_THRONE_CREATE);
    using enum MsgType;
    on(WORLD_THRONE_CREATE, &ThroneOrders::signIn);
    on(WORLD_THRONE_INIT, [this](const Value&) { lord.tell(WORLD_THRONE_INIT, {{"list", kingdom_.log}}); });
    on(WORLD_THRONE_MORALE, &ThroneOrders::tellHearts);
    on(WORLD_THRONE_STRATEGY, &ThroneOrders::tellStrategies);
    from(MEMBER, WORLD_THRONE_STRATEGY_START, &ThroneOrders::launch);
  }
  void signIn() override { lord.tell(MsgType::WORLD_THRONE_CREATE, kingdom_.told()); }
  void grant(Bonuses& grant) const override {
    constexpr double seconds = 60;  // to the throne, at most
    if (kingdom_.isInForce(Kingdom::drums, allianceOf(lord))) grant.add("ThroneAtkArmySpeed", seconds, true);
  }

 private:
  static constexpr int64_t rest = 2 * hour, restOfAll = 5 * minute;

  int64_t ownHearts() const {
    // Not looked up with [], which would add an alliance without hearts and so put it into the
    // list of tellHearts.
    const auto own = kingdom_.hearts.find(allianceOf(lord));
    return own == kingdom_.hearts.end() ? 0 : own->second;
  }
  void tellHearts() {
    std::vector<std::pair<int64_t, const Alliance*>> all;
    for (const auto& [uid, won] : kingdom_.hearts)
      if (const Alliance* one = alliances_.find(uid)) all.emplace_back(won, one);
    std::ranges::stable_sort(all, std::greater(), &std::pair<int64_t, const Alliance*>::first);
    constexpr int64_t shown = 3;
    int64_t place = 0, own = 0;
    Value list = Value::list();
    for (const auto& [won, one] : all) {
      const bool isOwn = one->uid == allianceOf(lord);
      // Places are counted beyond the three that are shown, so the fifth alliance still learns its
      // rank. It stays 0 if his own is not among them.
      if (++place; isOwn) own = place;
      if (place <= shown)
        list.push(Value::table(
            {{"fsn", one->shortName}, {"fnm", one->name}, {"sc", won}, {"myf", int64_t(!isOwn)}}));
    }
    lord.tell(MsgType::WORLD_THRONE_MORALE, {{"st", kingdom_.state()},
                                             {"msc", Kingdom::allHearts},
                                             {"myScore", ownHearts()},
                                             {"myRank", own},
                                             {"list", list}});
  }

  // ---- strategies: the people help those who have won some of them
  int64_t restOf(int64_t id) { return leftUntil(launched()[id] + rest); }
  // The [] makes an entry where an alliance has none. restOf does the same for a strategy never
  // launched: its time is 0, which means no rest.
  std::map<int64_t, int64_t>& launched() { return kingdom_.launched[allianceOf(lord)]; }
  // Runs from the latest launch, whichever it was: after one at 12:00 another may follow at 12:05,
  // but the same one only at 14:00.
  int64_t restOfThem() {
    int64_t last = 0;
    for (const auto& [id, time] : launched()) last = std::max(last, time);
    return leftUntil(last + restOfAll);
  }
  void tellStrategies() {
    Value list = Value::list();
    for (const Value& row : rows("throne_strategy").items())
      list.push(Value::table(
          {{"defId", row["id"]}, {"value", ownHearts()}, {"strgCD", restOf(row["id"].toInt())}}));
    lord.tell(MsgType::WORLD_THRONE_STRATEGY, {{"type", 1}, {"countdown", restOfThem()}, {"list", list}});
  }
  void launch(const Alliance& own, const Value& c) {
    const int64_t id = c["strategyId"].toInt();
    const Value& strategy = row("throne_strategy", id);
    // The refusals all stand before the payment, so a refused order costs nothing.
    if (!strategy || kingdom_.king()) return lord.refuse("STRATEGY_NOT_OPEN");
    if (lord.world.part<Land>().isCaptive(lord)) return lord.refuse("STRATEGY_CAPTIVED");
    if (restOf(id) || restOfThem()) return lord.refuse("STRATEGY_PLAYER_CD");
    if (ownHearts() < strategy["schedule"].toInt()) return lord.refuse("STRATEGY_VALUE_MAX");
    Amounts price;  // "20000,20000,5000,2000"
    std::istringstream in(strategy["resource"].toText());
    for (const Resource& one : resources) {
      int64_t amount = 0;
      in >> amount;
      // Skips the comma. If the text has fewer numbers than there are resources, the rest cost 0.
      in.ignore();
      price.emplace_back(one.id, amount);
    }
    if (!lord.pay(price)) return;
    constexpr int64_t moved = 10;
    // Has to be set before the recounts, since grant asks isInForce, which reads this time.
    launched()[id] = serverNow();
    // This can carry them past allHearts, but nobody is crowned here: the next count does it, if
    // they hold the throne.
    if (id == Kingdom::feast) kingdom_.hearts[own.uid] += moved;
    for (Lord* ally : alliances_.members(own)) ally->recount();
    // By then the strategy is no longer in force, and bonuses must follow. The timer holds the
    // world and not this object, and goes through all lords, so one who has changed his alliance
    // is recounted too.
    lord.world.after(hour, [world = &lord.world] {
      for (Lord* one : world->lords) one->recount();
    });
    lord.world.tell(MsgType::WORLD_THRONE_STRATEGY_START, Value::table({{"strategyId", id}}));
    tellStrategies();
  }

  Kingdom& kingdom_ = lord.world.part<Kingdom>();
};

const Registered<ThroneOrders> throneOrders;

}  // namespace
