// The heroes of forts: their trials, and the soldiers that they offer to their friends.
#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "practice/Land.h"
#include "practice/Marches.h"
#include "practice/features/FortHeroes.h"
#include "practice/features/Forts.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

constexpr int64_t heroCount = 12;

/// All lords of an alliance try one hero after the other, as long as it lasts.
struct Trial {
  int64_t hero = 0, id = 0, until = 0;  // its kind, and the row of its rank
  // Both are read from the row of `id`, so `id` has to be declared before them. openTrial() gives
  // only `hero`, `id` and `until`. `health` is that of the hero now fighting, `left` how many are
  // still to be beaten.
  int64_t health = row("hero", id)["hp"].toInt(), left = row("hero", id)["bossnum"].toInt();
  std::map<Lord*, int64_t, ByAge> damage = {};
  void keep(Memory& memory) {
    memory("hero", hero)("id", id)("until", until)("health", health)("left", left)("damage", damage);
  }

  bool runs() const { return until > serverNow() && left > 0; }
  int64_t beaten() const { return row("hero", id)["bossnum"].toInt() - left; }
  Ranking ranks() const { return sorted({damage.begin(), damage.end()}); }
};
using TrialsOfForts = std::map<Tile, Trial, ByPlace>;  // the last of each
// A part of the world, so that all lords of an alliance wound the same heroes; the FortHeroes of
// each lord only refers to it.
struct Trials {
  explicit Trials(World&) {}
  std::map<int64_t, TrialsOfForts> all;                // by alliance
  std::map<const Lord*, int64_t, ByAge> restingUntil;  // from a lord's last fight
  void keep(Memory& memory) { memory("ofAlliances", all)("restingUntil", restingUntil); }
};

class FortHeroes final : public Feature {
 public:
  explicit FortHeroes(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(WORLD_FORT_HERO_GENERAL, [this](const Value&) {
      tellHeroes();
      tellForts(lord);
    });
    on(WORLD_FORT_HERO_RANK, [this](const Value& c) { tellTrial(tileOf(c)); });
    on(WORLD_FORT_CLEAR_TIME, &FortHeroes::endRest);
    on(WORLD_FORT_HERO_OPEN, &FortHeroes::openTrial);
    on(WORLD_FORT_HERO_HOSTORY_GENERAL, [this](const Value& c) { tellLastTrial(c["type"].toInt()); });
    on(WORLF_FORT_HERO_SOLDIER, &FortHeroes::tellFriends);
    on(WORLD_FORT_RECURIT_SOLDIER, [this](const Value& c) { tellOffers(c["type"].toInt()); });
    on(WORLD_FORT_SOLDIER_UPDATA, [this](const Value& c) { changeOffers(c["type"].toInt()); });
    on(WORLD_FORT_SOLDIER_BUY, [this](const Value& c) { recruit(c["type"].toInt(), c["index"].toInt()); });
  }

  void fight(Tile fort, int64_t power) {
    constexpr int64_t rest = 300'000, healthOfPower = 5, healthOfFriend = 100;
    if (!hasTrial(lord, fort)) return lord.refuse("EXPER_IS_OVER");
    Trial& trial = trials()[fort];
    int64_t damage = healthOfPower * power;
    // Makes the lord's entry as well. The difference at the end is what this fight alone has done.
    const int64_t before = trial.damage[&lord];
    // One attack can beat several: 1'000 power make 5'000 damage, and with 3'000 health each the
    // first falls and the second keeps 1'000. It ends when a hero survives, the damage is used up
    // or none is left.
    while (damage > 0 && trial.left > 0) {
      const int64_t done = std::min(damage, trial.health);
      trial.damage[&lord] += done;
      // Rounded down for each hero beaten or wounded: 3'000 and 2'000 damage bring 30 and 20.
      lord.friendship[trial.hero] += done / healthOfFriend;
      damage -= done;
      if (trial.health -= done; trial.health) break;
      // After the last one `health` stays 0 and runs() is false.
      if (--trial.left) trial.health = row("hero", trial.id)["hp"].toInt();
    }
    land_.tellOf(fort, MsgType::SHENJIANG_BATTLE_EFFECT,
                 Value::table({{"x", fort.x}, {"y", fort.y}, {"hp", trial.damage[&lord] - before}}));
    // The last hero has fallen before the time was up, so the map is told now and not only by the
    // timer of openTrial().
    if (!trial.runs()) land_.changedFort(fort);
    trials_.restingUntil[&lord] = serverNow() + rest;
    tellTrial(fort);
  }

 private:
  /// Of his alliance.
  TrialsOfForts& trials() const { return trials_.all[allianceOf(lord)]; }
  int64_t rest() const { return leftUntil(trials_.restingUntil[&lord]); }
  void tellHeroes() {
    Value list = Value::list();
    for (int64_t hero = 1; hero <= heroCount; ++hero) {
      const int64_t rank = rankWith(lord, hero);
      Value one = Value::table({{"id", heroId(hero, rank)},
                                {"lv", rank},
                                {"st", 0},
                                {"initNm", row("hero", heroId(hero, rank))["bossnum"]},
                                {"exp", lord.friendship[hero]}});
      // A trial stays in the map when its time is over or the fort is lost, so hasTrial() has to
      // be asked too.
      for (const auto& [fort, trial] : trials())
        if (trial.hero == hero && hasTrial(lord, fort))
          with(one, {{"st", 1},
                     {"stid", trial.id},
                     {"x", fort.x},
                     {"y", fort.y},
                     {"tm", trial.until - serverNow()},
                     {"nm", trial.left},
                     {"hp", trial.health}});
      list.push(one);
    }
    lord.tell(MsgType::WORLD_FORT_HERO_GENERAL, {{"list", list}});
  }
  void endRest(const Value& c) {
    // The price comes from the row of rank 1, whatever rank he has reached.
    const Value& hero = row("hero", heroId(c["type"].toInt(), 1));
    if (!lord.pay({{GEMS, hero["coldtimeprice"].toInt()}})) return;
    trials_.restingUntil.erase(&lord);
    lord.tell(MsgType::WORLD_FORT_CLEAR_TIME);
  }

  void openTrial(const Value& c) {
    constexpr int64_t lasts = 1'500'000;
    const Tile fort = tileOf(c);
    const int64_t hero = Land::fortRow(fort)["herotype"].toInt();
    if (!isHeldBy(lord, fort)) return lord.refuse("NOT_USER_FORTRESS");
    // `herotype` is 0 for a fort without a hero. A running trial must not be replaced, since its
    // damage list would go with it.
    if (!hero || trials()[fort].runs()) return lord.refuse("EXPER_START_EXISTS");
    // The rank is that of the lord who opens it, and it holds for his whole alliance.
    trials()[fort] = {.hero = hero, .id = heroId(hero, rankWith(lord, hero)), .until = serverNow() + lasts};
    for (const Lord* one : sideOf(lord))
      one->tell(MsgType::WORLD_FORT_HERO_OPEN, {{"x", fort.x}, {"y", fort.y}, {"st", 1}});
    // The timer captures the land and the fort, not this feature, so it needs nothing of the
    // lord's when it comes.
    lord.world.after(lasts, [&land = land_, fort] { land.changedFort(fort); });
  }

  void tellTrial(Tile fort) {
    // Checked before trials()[fort], which makes an entry for whatever tile is asked.
    if (!Land::fortRow(fort)) return lord.refuse("NOT_USER_FORTRESS");
    const Trial& trial = trials()[fort];
    // `own` stays null for a lord who has not fought there.
    Value list = Value::list(), own;
    for (const auto& [one, done] : trial.ranks()) {
      const Value entry =
          Value::table({{"rk", std::ssize(list.items()) + 1}, {"nm", one->name}, {"ht", done}});
      if (one == &lord) own = entry;
      list.push(entry);
    }
    lord.tell(MsgType::WORLD_FORT_HERO_RANK, {{"x", fort.x},
                                              {"y", fort.y},
                                              {"id", trial.id},
                                              {"hp", trial.health},
                                              {"tm", trial.until - serverNow()},
                                              {"cd", rest()},
                                              {"cnm", trial.left},
                                              {"list", list},
                                              {"mrk", own}});
  }

  void tellLastTrial(int64_t hero) const {
    // Among the trials that are over and in which somebody fought, the one with the latest end.
    // `until` is the planned end, even if all heroes fell sooner.
    const Trial* last = nullptr;
    for (const auto& [fort, trial] : trials())
      if (trial.hero == hero && !trial.runs() && !trial.damage.empty() &&
          (!last || trial.until > last->until))
        last = &trial;
    if (!last) return lord.tell(MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL);
    Value players = Value::list();
    for (const auto& [one, done] : last->ranks())
      players.push(fmt::format("{},{},{},{},{}", one->uid, one->name, one->level, done, done / 1000));
    lord.tell(MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL,
              {{"id", last->id}, {"tm", last->until / 1000}, {"kn", last->beaten()}, {"dt", players}});
  }

  // ---- soldiers
  /// As many as their hall says.
  int64_t mostADay() const { return lord.building(lord.plotOf("hall"))["out2"].toInt(500); }
  // Recruits are not told apart from other soldiers of their kind, so each loss of that kind is
  // taken off their number.
  void hearOf(const Deed& deed) override {
    if (const auto fallen = recruits_.find(deed.what);
        deed.kind == Deed::mourned && fallen != recruits_.end())
      fallen->second = std::max<int64_t>(fallen->second - deed.count, 0);
  }
  /// He may have promoted or dismissed some.
  int64_t recruitsLeft() {
    Army all = lord.world.part<Marches>().allOf(lord);
    for (const Army* army : {&lord.guards, &lord.wounded})
      for (const auto& [kind, count] : *army) all[kind] += count;
    // With 300 recruits noted and only 220 of their kind left in marches, guards and wounded
    // together, 220 remain. The cut is lasting, since `recruits_` itself changes.
    for (auto& [kind, count] : recruits_) count = std::min(count, all[kind]);
    return sizeOf(recruits_);
  }
  void newDay() override {
    recruitedToday_ = 0;
    offers_.clear();
    // Shifts the ranks in offersOf(), so that the new day brings other soldiers.
    ++changes_;
  }
  struct Offer {
    int64_t soldier, count;
    Value price;
    bool isGems, isBought = false;
    void keep(Memory& memory) {
      memory("soldier", soldier)("count", count)("price", price)("isGems", isGems)("isBought", isBought);
    }
  };
  void tellFriends() {
    Value list = Value::list();
    for (int64_t hero = 1; hero <= heroCount; ++hero)
      list.push(Value::table({{"id", heroId(hero, rankWith(lord, hero))}, {"sd", hero}}));
    lord.tell(MsgType::WORLF_FORT_HERO_SOLDIER, {{"list", list}});
  }
  std::vector<Offer>& offersOf(int64_t hero) {
    auto& offers = offers_[hero];
    // Made when first asked for and then kept, so that recruit() sells what tellOffers() has
    // shown.
    if (!offers.empty()) return offers;
    const int64_t arm = row("cfg_soldier", heroId(hero, 1))["bigType"].toInt();  // he fights as one of them
    for (int64_t i = 0; i < 5; ++i) {
      // Ranks go from 2 to 5, and each change shifts them by one. For hero 3 without changes the
      // first offer is 40 soldiers of rank 5 for 12'000 food, 8'000 wood, 2'000 stone and 1'000
      // gold; the fourth is 130 soldiers for 65 gems.
      const int64_t rank = 2 + (hero + i + changes_) % 4, count = 40 + 30 * i, soldier = 100 * arm + rank;
      const bool isGems = i >= 3;
      const Value price =
          isGems
              ? Value::list({Value::list({i == 3 ? GEMS : PAID_GEMS, count / 2})})
              : Value::list({Value::list({FOOD, count * rank * 60}), Value::list({WOOD, count * rank * 40}),
                             Value::list({STONE, count * rank * 10}), Value::list({GOLD, count * rank * 5})});
      offers.push_back({soldier, count, price, isGems});
    }
    return offers;
  }
  void tellOffers(int64_t hero) {
    Value list = Value::list();
    for (const Offer& offer : offersOf(hero))
      list.push(Value::table({{"id", offer.soldier},
                              {"nm", offer.count},
                              {"tp", offer.isGems ? 2 : 1},
                              {"nd", offer.price},
                              {"hs", offer.isBought ? 1 : 0}}));
    lord.tell(MsgType::WORLD_FORT_RECURIT_SOLDIER, {{"id", hero},
                                                    {"cn", mostADay() - recruitedToday_},
                                                    {"cd", leftUntil(tomorrow())},
                                                    {"max", mostADay()},
                                                    {"curWonder", recruitsLeft()},
                                                    {"wonderMax", room},
                                                    {"list", list}});
  }
  void changeOffers(int64_t hero) {
    if (!lord.pay({{GEMS, row("miracle_rectuit_def", hero)["refreshcost"].toInt()}})) return;
    // Must go up before tellOffers() makes the list anew, or the same offers would come back.
    // Lists already made for other heroes stay.
    ++changes_;
    offers_.erase(hero);
    tellOffers(hero);
  }
  void recruit(int64_t hero, int64_t index) {
    if (rankWith(lord, hero) < row("miracle_rectuit_def", hero)["needherolevel"].toInt())
      return lord.refuse("FRIEND_SC_NOT_ENOUGHT");
    auto& offers = offersOf(hero);
    if (index < 0 || index >= std::ssize(offers)) return lord.refuse("ITEM_NOT_ENOUGH");
    Offer& offer = offers[size_t(index)];
    // An offer is taken whole or not at all: with 480 recruited of 500, one of 40 is refused.
    if (recruitedToday_ + offer.count > mostADay()) return lord.refuse("RECRUIT_TIME_NOT_ENOUGHT");
    if (recruitsLeft() + offer.count > room) return lord.refuse("TROOP_FULL");
    if (offer.isBought) return lord.refuse("BUY_NUMBER_LIMITE");
    // Paid after all other checks, so that a refusal costs nothing.
    if (!lord.pay(amountsFrom(offer.price))) return;
    offer.isBought = true;
    recruits_[offer.soldier] += offer.count;
    recruitedToday_ += offer.count;
    // Has to come before recruitsLeft() below, which cuts the recruits down to the soldiers he
    // has.
    lord.addSoldiers(offer.soldier, offer.count);
    lord.tell(MsgType::WORLD_FORT_SOLDIER_BUY, {{"dx", index},
                                                {"tm", mostADay() - recruitedToday_},
                                                {"curWonder", recruitsLeft()},
                                                {"wonderMax", room}});
  }

  void keep(Memory& memory) override {
    memory("friendship", lord.friendship)("offers", offers_)("changes", changes_)("recruits", recruits_);
    memory("recruitedToday", recruitedToday_);
  }
  // For recruits he has at one time; mostADay() limits those of a single day.
  static constexpr int64_t room = 20'000;
  Trials& trials_ = lord.world.part<Trials>();
  Land& land_ = lord.world.part<Land>();
  std::map<int64_t, std::vector<Offer>> offers_;  // by hero
  Army recruits_;                                 // who have not fallen yet
  int64_t changes_ = 0, recruitedToday_ = 0;
};

const Registered<FortHeroes> fortHeroes;

}  // namespace

bool hasTrial(const Lord& lord, Tile fort) {
  const TrialsOfForts& own = lord.world.part<Trials>().all[allianceOf(lord)];
  // find() and not [], so that asking about a fort adds no trial to it.
  const auto trial = own.find(fort);
  return isHeldBy(lord, fort) && trial != own.end() && trial->second.runs();
}

// The first obstacle that applies is told; empty means that he may fight.
std::string_view obstacleToTrial(const Lord& lord, Tile fort) {
  if (!isHeldBy(lord, fort)) return "NOT_USER_FORTRESS";
  if (!hasTrial(lord, fort)) return "EXPER_IS_NOT_START";
  return leftUntil(lord.world.part<Trials>().restingUntil[&lord]) ? "EXPER_COLDING" : "";
}

int64_t rankWith(const Lord& lord, int64_t hero) {
  const auto known = lord.friendship.find(hero);
  const auto reached = [&](const Value& next) { return next && known->second >= next["exp"].toInt(); };
  // With 250 friendship, and rows asking for 100 at rank 2 and 300 at rank 3, the result is 2. The
  // climb also ends at the last rank, where the next row is null. A lord without an entry has rank
  // 1; that test must come before reached(), which reads `known`.
  int64_t rank = 1;
  while (known != lord.friendship.end() && reached(row("hero", heroId(hero, rank + 1)))) ++rank;
  return rank;
}

// fight() asks again whether the trial runs, but not whether the lord still rests;
// obstacleToTrial() tells that.
void fightTrial(Lord& lord, Tile fort, int64_t power) { lord.feature<FortHeroes>().fight(fort, power); }
