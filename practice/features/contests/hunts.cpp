// Monsters that alliances call or lords search for, and invaders who come by themselves.
#include "practice/Alliances.h"
#include "practice/features/Mails.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"
#include "tables/alliance.h"
#include "tables/gameConstants.h"
#include "tables/notices.h"

namespace {

/// What an alliance has called to the map for all its lords; who has none calls alone.
class Calls {
 public:
  // Calls remembers only what was called and where. The monsters themselves stand in Land, which
  // alone knows whether they still live.
  explicit Calls(World& world) : land_(world.part<Land>()) {}

  struct Call {
    Tile tile;
    int64_t monster = 0, times = 0;
    void keep(Memory& memory) { memory("tile", tile)("monster", monster)("times", times); }
  };
  Call& of(Lord& lord, const Activity& activity) {
    const int64_t alliance = allianceOf(lord);
    // A lord without an alliance goes by his negative uid, so lord 7 alone is -7 and can't meet
    // alliance 7. As the beginning of the event is in the key too, its next run starts with a new
    // Call and no times. The reference stays good while others are added, as it points into a
    // std::map.
    return all_[{activity.id, activity.begins, alliance ? alliance : -lord.uid}];
  }
  bool isThere(const Call& call) const {
    // The first test is needed: a call never made has monster 0, and so has a tile whose guest was
    // removed, which would pass for a match. Nobody clears a Call when its monster dies; this
    // comparison finds it out.
    return call.monster && land_.guestAt(call.tile).monster == call.monster;
  }
  /// Near his city, until that time.
  void come(Lord& lord, Call& call, int64_t monster, int64_t until) {
    // The new Call is built whole before it replaces the old one, so the times are the old ones
    // plus 1. A lord without a city makes at() throw before anything has changed.
    call = {land_.freeNear(land_.cities.at(lord.uid).tile), monster, call.times + 1};
    land_.put(call.tile,
              {.monster = monster, .left = row("boss_data", monster)["hp"].toInt(), .until = until});
  }

  /// The highest row of BARBARIAN_INVASION whose chief each alliance has beaten, by its uid.
  std::map<int64_t, int64_t> beaten;
  void keep(Memory& memory) { memory("all", all_)("beaten", beaten); }

 private:
  Land& land_;
  std::map<std::array<int64_t, 3>, Call> all_;
};

/// The alliance calls a dragon, which hears every second call.
class Dragon final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    Value list = Value::list();
    for (const auto& [type, goals] : {std::pair{1, &damage_}, {2, &attacks_}}) {
      const Value steps = goals->list("need", "item");
      for (const Value& step : steps.items()) {
        Value row = step.copy();
        // One number tells the client both list and step: 500 damage is 1'000'500, and 5 attacks
        // are 2'000'005. It comes back as defid and obey takes it apart, so a need must stay below
        // a million.
        row.set("index", type * 1'000'000 + row["need"].toInt());
        row.set("type", type);
        list.push(row);
      }
    }
    const Calls::Call& call = calls_.of(lord, *this);
    const int64_t isThere = calls_.isThere(call);
    return Value::table({{"open", 1},
                         {"countdown", left() / 1000},
                         {"list", list},
                         {"score", damage_.reached()},
                         {"score2", attacks_.reached()},
                         {"view", Value::list({GEMS, 303, 80})},
                         {"familyBossNum", call.times},
                         {"curNum", called()},
                         {"max", most},
                         {"alive", isThere},
                         {"call", isThere},
                         {"callTime", 0},
                         {"lv", row("boss_data", redDragon)["level"]},
                         {"x", isThere ? call.tile.x : 0},
                         {"y", isThere ? call.tile.y : 0},
                         {"zhbl", isThere}});
  }
  Value obey(const Value& c) override {
    const int64_t index = c["defid"].toInt();
    if (index > 0) {
      // Only the quotient 2 chooses the attacks, all others the damage; the remainder is the need
      // of the step. A claim that fails answers with an empty Value.
      Goals& goals = index / 1'000'000 == 2 ? attacks_ : damage_;
      return goals.claim(lord, index % 1'000'000) ? view() : Value();
    }
    Calls::Call& call = calls_.of(lord, *this);
    if (calls_.isThere(call)) return lord.refuse("BARBARIAN_BOSS_EXIST"), Value();
    // Two limits apply: the times of the whole alliance, which grow only when a dragon comes, and
    // the calls of this lord that were heard.
    if (call.times >= constant(DRAGON_CALLS).toInt() || called() >= most)
      return lord.refuse("CANT_CALL"), Value();
    // Refused calls have returned above and don't count as tries. The first try isn't heard, the
    // second is, the third isn't, the fourth is; then called() is 4 / 2 = 2 and the next one is
    // refused.
    const bool isHeard = ++tries_ % 2 == 0;
    if (isHeard) {
      calls_.come(lord, call, redDragon, ends);
      // The allies' panels show the same Call, so they are sent anew. He himself gets his view as
      // the answer, hence the test for this.
      for (Lord* one : sideOf(lord))
        if (Dragon* own = runningFor<Dragon>(*one, id); own && own != this) own->tell(own->view());
    }
    return with(view(), {{"defid", 0}, {"rst", int64_t(isHeard)}});
  }
  Amounts unclaimed() const override {
    Amounts all = damage_.unclaimed();
    addTo(all, attacks_.unclaimed());
    return all;
  }

 private:
  static constexpr int64_t redDragon = 5, most = 2;  // of his own calls
  int64_t called() const { return tries_ / 2; }
  Goals damage_{
      {{500, {{GEMS, 4}, {102, 2}}}, {2'000, {{GEMS, 12}, {301, 2}}}, {8'000, {{GEMS, 40}, {302, 2}}}},
      Count(lord, "damage:5")};
  Goals attacks_{{{1, {{GEMS, 2}}}, {5, {{GEMS, 8}, {80, 10}}}, {10, {{GEMS, 20}, {80, 40}}}},
                 Count(lord, "strike:5")};
  void keep(Memory& memory) override { memory("damage", damage_)("attacks", attacks_)("tries", tries_); }
  int64_t tries_ = 0;
  Calls& calls_ = lord.world.part<Calls>();
};

/// Barbarians come to an alliance when its officers call their chiefs, one after the other: who beats one
/// awakes the next.
class Barbarians final : public Activity {
 public:
  Barbarians(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    // The chiefs' own clicks and the orders that askOfficers makes for neighbours both arrive
    // here, so both meet the same checks in summon.
    on(MsgType::ACTIVITY_FAMILY_SUMMON_BARBARIAN_BOSS, [this](const Value& c) { summon(c["id"].toInt()); });
    // These are functions and not values, so each question is answered from the state at that
    // time.
    lord.gifts["barbarian_boss_reward"] = [this] { return hasGift(); };
    lord.gifts["barbarian_boss"] = [this] { return calls_.isThere(calls_.of(lord, *this)); };
  }
  Value view() override {
    const Calls::Call& call = calls_.of(lord, *this);
    Value unlocked = Value::list();
    for (int64_t id = 1; id <= awake(); ++id) unlocked.push(id);
    return Value::table({{"countdown", left()},
                         {"familySummonMaxNum", callsLeft(call)},
                         {"bossId", calls_.isThere(call) ? call.monster : 0},
                         {"unlock", unlocked},
                         {"x", call.tile.x},
                         {"y", call.tile.y},
                         {"value", score_.points()},
                         {"list", goals_.list("score", "reward", "state")}});
  }
  Value obey(const Value& c) override {
    constexpr int64_t asks = 1;
    if (c["typeid"].toInt() == asks)
      askOfficers(c["defid"].toInt());
    else if (!goals_.claim(lord, c["defid"].toInt()))
      return {};
    return view();
  }
  void hearOf(const Deed& deed) override {
    // Before the return below, so that a lord without an alliance still gets his points.
    score_.hearOf(deed);
    if (deed.kind != Deed::beaten || !allianceOf(lord)) return;
    // Looks for the rows whose chief was beaten. The best only grows: row 2 beaten after row 4
    // leaves 4, and a deed heard by several allies does no harm. The entry is made even if no row
    // fits, with 0, which awake() treats like none.
    for (const Value& row : rows("barbarian_invasion").items())
      if (int64_t& best = calls_.beaten[allianceOf(lord)]; row["bossid"].toInt() == deed.what)
        best = std::max(best, row["id"].toInt());
  }
  Amounts unclaimed() const override { return goals_.unclaimed(); }
  void finish() override { score_.finish("tid94645"); }

 private:
  /// So many of them may be called.
  int64_t awake() const {
    constexpr int64_t atFirst = 3;
    const auto best = calls_.beaten.find(allianceOf(lord));
    // The first three are awake from the start, so beating row 2 changes nothing, while beating
    // row 3 awakes 4. What was beaten isn't tied to one run of the event, so the chiefs stay awake
    // in later ones.
    return std::max(atFirst, best == calls_.beaten.end() ? 0 : best->second + 1);
  }
  void summon(int64_t id) {
    Calls::Call& call = calls_.of(lord, *this);
    const int64_t boss = row("barbarian_invasion", id)["bossid"].toInt();
    if (!callsAlliance(rankOf(lord))) return lord.refuse("FAMILY_NOT_DEGREE");
    if (calls_.isThere(call)) return lord.refuse("BARBARIAN_BOSS_EXIST");
    // An id without a chief gives boss 0 and ends here, before anything is put on the map or
    // counted.
    if (!boss || id > awake() || callsLeft(call) <= 0) return lord.refuse("BARBARIAN_WAVE_EXCEED");
    // This raises the alliance's times, and the next line his own count; callsLeft needs both.
    calls_.come(lord, call, boss, ends);
    ++called_;
    lord.world.part<Alliances>().of(lord)->note(LOG_SUMMONED, {lord.name, nameOf("boss_data", boss)});
    for (const Lord* one : sideOf(lord)) {
      one->tell(MsgType::ROLE_NOTICE, {{"id", NOTICE_MONSTER_CALLED}, {"txt", Value::list({lord.name})}});
      one->tell(MsgType::ACTIVITY_FAMILY_BARBARIAN_BOSS_NOTICE);
    }
  }
  /// One whom nobody plays calls it soon; the others read who asks.
  void askOfficers(int64_t id) {
    const Value& chief = row("barbarian_invasion", id);
    // The insertion stands last, so that an ask for a chief who doesn't exist or still sleeps
    // isn't noted. The same chief can be asked for again once another call has raised the times.
    if (!chief || id > awake() || !asked_.insert({allianceOf(lord), calls_.of(lord, *this).times, id}).second)
      return;
    const std::string boss = nameOf("boss_data", chief["bossid"].toInt());
    for (Lord* one : lord.world.lords) {
      if (!areAllies(*one, lord) || !callsAlliance(rankOf(*one))) continue;
      if (!one->isNeighbour()) {
        mailTo(*one, notice("tid94654", "tid94655@" + lord.name + "@" + boss));
        continue;
      }
      // The order holds the lord and the id but not this activity, which may have ended by then.
      // If several neighbours are asked, the first puts the chief on the map and the later ones
      // are refused while it stands there.
      lord.world.after(minute / 2, [one, id] {
        one->hear({MsgType::ACTIVITY_FAMILY_SUMMON_BARBARIAN_BOSS, Value::table({{"id", id}})});
      });
    }
  }
  /// His alliance's, and his own in all alliances of the day.
  int64_t callsLeft(const Calls::Call& call) const { return aDay - std::max(call.times, called_); }
  void keep(Memory& memory) override { memory("score", score_)("goals", goals_)("called", called_); }
  static constexpr int64_t aDay = 2;
  int64_t called_ = 0;
  std::set<std::array<int64_t, 3>> asked_;  // whom, after how many calls, and for which chief
  Calls& calls_ = lord.world.part<Calls>();
  Score score_{lord, RankType::FAMILY_BARBARIAN_BOSS_RANK, begins, "damage:"};
  // The goals hold no points of their own but ask score_ through the function each time, so the
  // two can't differ.
  Goals goals_{{{1000, {{GEMS, 2}, {102, 2}, {80, 2}}},
                {5000, {{GEMS, 10}, {103, 2}, {80, 10}}},
                {20'000, {{GEMS, 40}, {103, 5}, {80, 40}}}},
               [this] { return score_.points(); }};
};

/// Points for every wound that a monster gets.
class Hunt final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    return Value::table({{"open", 2},
                         {"countDown", left() / 1000},
                         {"refreshCountDown", 0},
                         {"items", Value::list({GEMS, 103, 80})},
                         {"value", score_.points()},
                         {"single", goals_.list("need", "reward")}});
  }
  Value obey(const Value& c) override { return goals_.claim(lord, c["defid"].toInt()) ? view() : Value(); }
  Amounts unclaimed() const override { return goals_.unclaimed(); }
  void hearOf(const Deed& deed) override { score_.hearOf(deed); }
  /// The places are those of alliances, and all their lords win the prize.
  void finish() override {
    const auto all = byAlliance(lord.world.part<Scores>().ranked(RankType::BOSS_ACT_FAMILY_RANK, begins));
    const auto own = all.find(allianceOf(lord));
    // Who is in no alliance on the list gets nothing.
    if (own == all.end()) return;
    const auto isBetter = [&](const auto& other) { return other.second > own->second; };
    // Counts the better alliances, so equal ones share a place: with 900, 700, 700 and 500 points
    // the places are 1, 2, 2 and 4.
    const int64_t place = 1 + std::ranges::count_if(all, isBetter);
    // Each lord's own activity sends him his prize, so allies who wounded nothing get it too.
    sendPrize(lord, place, "tid94646");
    if (place == 1) lord.did({Deed::triumphed});
  }

 private:
  void keep(Memory& memory) override { memory("score", score_)("goals", goals_); }
  Score score_{lord, RankType::BOSS_ACT_FAMILY_RANK, begins, "damage:"};
  Goals goals_{{{1000, {{GEMS, 4}, {102, 2}}},
                {4000, {{GEMS, 8}, {103, 2}}},
                {10'000, {{GEMS, 12}, {301, 1}, {80, 10}}},
                {30'000, {{GEMS, 20}, {302, 1}, {80, 20}}}},
               [this] { return score_.points(); }};
};

/// Three beasts a day near his city, for which the lord searches.
class Beasts final : public Activity {
 public:
  Beasts(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    on(MsgType::MSG_WORLD_ATTACK_NIANSHOU, [this](const Value& c) { frighten(tileOf(c)); });
  }
  Value view() override {
    // The beasts come when the panel is first looked at. A beaten one keeps its number in its
    // Call, so its place isn't filled again and there are no more than three.
    for (Calls::Call& call : beasts_)
      if (!call.monster) calls_.come(lord, call, beast, ends);
    return lasting(
        Value::table({{"aliveNum", std::ranges::count_if(
                                       beasts_, [this](const auto& call) { return calls_.isThere(call); })},
                      {"showRwds", Value::list({GEMS, 7401, 7402})}}));
  }

 private:
  static constexpr int64_t beast = 11;

  /// A firecracker takes a quarter of its courage, and it leaves something behind.
  void frighten(Tile tile) {
    constexpr int64_t lantern = 7401;
    // The :: is needed, as the new name hides the function already in its own initializer.
    const Value& row = ::row("boss_data", beast);
    Land& land = lord.world.part<Land>();
    Guest guest = land.guestAt(tile);
    // Tested before the firecracker is paid for, so a wrong tile costs nothing. Only the kind is
    // compared: a beast that came to another lord can be frightened as well.
    if (guest.monster != beast) return lord.refuse("NOT_FOUND_BOSS");
    if (!lord.pay({{ITEM_FIRECRACKER, 1}})) return;
    // A quarter of the full courage, not of what is left. With 1002 it takes 250 four times, and
    // the fifth time only the 2 that remain, so it can't fall below 0.
    const int64_t damage = std::min(row["hp"].toInt() / 4, guest.left);
    guest.left -= damage;
    // The guest is a copy: it must be marked as gone here, before it is put back, and the tests of
    // guest below go by this mark.
    if (!guest.left) guest.monster = 0;
    land.put(tile, guest);
    const Amounts found = guest ? Amounts{{lantern, 1}} : contentsOf(row["rewardShow"]);
    lord.give(found);
    lord.tell(MsgType::MSG_WORLD_ATTACK_NIANSHOU,
              {{"x", tile.x}, {"y", tile.y}, {"damage", damage}, {"items", listOf(found)}});
    // The wound is told before the death, and it carries the damage really done, not the full
    // quarter.
    lord.did({Deed::struck, beast, damage});
    if (!guest) lord.did({Deed::beaten, beast});
  }

  Calls& calls_ = lord.world.part<Calls>();
  void keep(Memory& memory) override { memory("beasts", beasts_); }
  // His own calls, apart from those that Calls keeps for alliances; from there he uses only come
  // and isThere.
  std::array<Calls::Call, 3> beasts_;
};

/// Invaders come in waves, each stronger than the last, until the soldiers at home have lost three times.
class Waves final : public Activity {
 public:
  Waves(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    using enum MsgType;
    on(MSG_SET_WAVE, [this](const Value& c) {
      if (state_ == over) return lord.refuse("ACTIVITY_NO_OPEN");  // how it ended goes by this number
      // 0 or less becomes 1, and 40 becomes 25. It may still be changed while they gather, as
      // attack reads it only when it begins.
      wanted_ = std::clamp<int64_t>(c["maxW"].toInt(), 1, most);
      lord.tell(MSG_SET_WAVE, {{"maxW", wanted_}});
      tell(view());  // they bring something else
    });
    on(ACTIVITY_RESIST_ENEMY_DETAIL, [this](const Value&) {
      lord.tell(ACTIVITY_RESIST_ENEMY_DETAIL, {{"name", "tid44056"}, {"army", pairsOf(invaders(wanted_))}});
    });
    on(ACTIVITY_RESISTINVASION_REWARDS, [this](const Value& c) {
      Value award = Value::list();
      // Lists the waves 5, 10, 15, 20 and 25, the only ones at which prizeFor grows.
      for (int64_t wave = step; wave <= most; wave += step)
        award.push(Value::table({{"wave", wave}, {"rw", listOf(rewardOf(wave))}}));
      lord.tell(ACTIVITY_RESISTINVASION_REWARDS, {{"id", c["id"]}, {"award", award}});
    });
  }
  Value view() override {
    Value ranks = Value::list();
    const Ranking ranking = scores_.ranked(RankType::RESIST_INVASION_RANK, begins);
    for (const auto& [one, points] : ranking)
      ranks.push(Value::table({{"name", one->name}, {"value", points}}));
    return Value::table({{"status", state_},
                         {"countdown", (state_ == joined ? until_ - serverNow() : left()) / 1000},
                         {"level", lord.townCentre()["level"]},
                         {"award", listOf(prizeFor(wanted_))},
                         {"wave", hasWithstood() ? most + 1 : wave_},
                         {"maxWave", most},
                         {"expectWave", wanted_},
                         {"fail", listOf(lost_)},
                         {"rank", ranks},
                         {"myRank", placeOf(lord, ranking)},
                         {"myRankValue", 100 * (wave_ - std::ssize(lost_))}});
  }
  Value obey(const Value& c) override {
    constexpr int64_t gathering = minute;
    // Only from open can he call them, so a second order while they gather sets no second timer,
    // and after the end they don't come again.
    if (state_ != open) return Activity::obey(c);
    if (!callsAlliance(rankOf(lord))) return lord.refuse("FAMILY_NOT_DEGREE"), Value();
    until_ = serverNow() + gathering;
    lord.world.after(gathering, [&lord = lord] {  // unless the event has ended
      // The activity is looked up anew because it may be gone. The state is tested too, since
      // finish may have let them attack already, and they must not come twice.
      if (Waves* waves = runningFor<Waves>(lord, invasion); waves && waves->state_ == joined) waves->attack();
    });
    turn(joined);
    return view();
  }
  void finish() override {
    // Must come before the ranking is read, as attack adds his points to it.
    if (state_ == joined) attack();  // they were on their way
    sendPrize(lord, placeOf(lord, scores_.ranked(RankType::RESIST_INVASION_RANK, begins)), "tid94606");
  }
  /// While they come, the guard hall shows it. The sign goes as well for who was away when they were beaten.
  void signIn() override { lord.tell(MsgType::MSG_GUARD_RESIST_STATUS, {{"status", int(state_ == joined)}}); }

  static constexpr int64_t invasion = ACTIVITY_ID_RESIST_INVASION_2;

 private:
  // The numbers go to the client as status and into the memory, so their order must stay: open is
  // 0, over 1 and joined 2.
  enum State : int64_t { open, over, joined };
  static constexpr int64_t most = 25, step = 5;
  static constexpr size_t defeats = 3;
  // Changes the state and sends the sign for the guard hall with it, so that the two agree.
  void turn(State state) {
    state_ = state;
    signIn();
  }
  /// All waves that he wanted; the panel reads that from a wave beyond them.
  bool hasWithstood() const { return state_ == over && lost_.size() < defeats; }
  static Amounts rewardOf(int64_t wave) { return {{GEMS, wave}, {102, wave}, {80, wave}}; }
  static Amounts prizeFor(int64_t withstood) {
    // Rounds down to a full step: 13 withstood waves are paid as 10, and fewer than 5 bring
    // nothing.
    const int64_t best = withstood / step * step;
    return best ? rewardOf(best) : Amounts();
  }
  static Army invaders(int64_t wave) {
    // The kind of soldiers rises at each sixth wave. Wave 5 still has rank 1; wave 12 has rank 3,
    // and so 240 of 103 and 120 of 303.
    const int64_t rank = 1 + wave / 6;
    return {{100 + rank, 20 * wave}, {300 + rank, 10 * wave}};
  }
  void attack() {
    // All waves are fought at once in this loop. It ends at the wave he wanted or with the third
    // defeat, whichever comes first.
    while (wave_ < wanted_ && lost_.size() < defeats) {
      Battle battle{.at = {lord.x, lord.y},
                    .over = Battle::CITY,
                    .attackers = {{.name = "tid94617", .army = invaders(++wave_)}},
                    .defenders = {{.lord = &lord, .army = defendersOf(lord), .home = {lord.x, lord.y}}},
                    .isTrial = true};
      battle.fight();
      // Won is meant from the side of the attackers, so here the lord has lost.
      if (battle.won) lost_.push_back(wave_);
      // Reports go out for defeats and for the last wave only. With 10 wanted and 4 and 7 lost, he
      // reads of 4, 7 and 10 and not of the seven others.
      if (battle.won || wave_ == wanted_) battle.report(INVASION);
    }
    turn(over);
    // Lost waves don't count. If 4, 7 and 9 are lost, the attack ends at 9 with 6 held: 600
    // points, and the prize of wave 5. Who holds none isn't entered in the ranking.
    const int64_t held = wave_ - std::ssize(lost_);
    if (held) scores_.add(RankType::RESIST_INVASION_RANK, begins, lord, 100 * held);
    if (const Amounts prize = prizeFor(held); !prize.empty()) sendGift(lord, "tid94606", prize);
    tell(view());
  }

  void keep(Memory& memory) override {
    // The timer and until_ aren't kept, so a kept joined would wait forever. In this state wave_
    // is still 0 and nothing is lost, so he can simply call them again.
    if (state_ == joined) state_ = open;  // nobody has come yet
    memory("state", state_)("wanted", wanted_)("wave", wave_)("lost", lost_);
  }
  Scores& scores_ = lord.world.part<Scores>();
  State state_ = open;
  /// How many each lord wants, on the next days as well.
  struct Wishes {
    explicit Wishes(World&) {}
    std::map<const Lord*, int64_t> waves;
  };
  // A lord without a wish starts with 10; try_emplace leaves an older wish as it is. The reference
  // points into a std::map, so it stays good when other lords are added.
  int64_t& wanted_ = lord.world.part<Wishes>().waves.try_emplace(&lord, 10).first->second;
  int64_t wave_ = 0, until_ = 0;
  // The numbers of the lost waves. Its size decides when the attack ends and how the event turned
  // out.
  std::vector<int64_t> lost_;
};

// The same id by which the timer in obey looks for this activity; with another one it would find
// nothing and the waves would not come.
const Running<Waves> waves{{.id = Waves::invasion, .days = 1}};
const Running<Dragon> dragon{{.id = ACTIVITY_ID_KILL_DRAGON, .when = RunningActivity::alike}};
const Running<Hunt> hunt{{.id = ACTIVITY_ID_BOSS_2, .when = RunningActivity::alike}};
const Running<Beasts> beasts{{.id = ACTIVITY_ID_SEARCH_BOSS, .group = festivalGroup, .days = 1}};
const Running<Barbarians> barbarians{
    {.id = BARBARIAN_ACTIVITY_ID, .group = allianceGroup, .days = 1, .when = RunningActivity::alike}};

}  // namespace
