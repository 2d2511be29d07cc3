/*
 * Decides a battle from the strength of both sides and writes the outcome into its troops and
 * their lords. fight() weighs the sides, lets suffer() move the fallen from each army to its
 * wounded and dead, and only then shares out the kills and tells the deeds. pages() and report()
 * read what fight() has left in the troops, so they come after it. Each side needs at least one
 * troop, because its front is read without a check.
 */
#include "practice/Battle.h"

#include <algorithm>
#include <cmath>

#include "practice/Deed.h"
#include "practice/features/Mails.h"
#include "practice/news.h"
#include "practice/tables.h"
#include "tables/formulas.h"

int64_t sizeOf(const Army& army) {
  int64_t sum = 0;
  for (const auto& [id, count] : army) sum += count;
  return sum;
}

Value pairsOf(const Army& army) {
  Value list = Value::list();
  for (const auto& [id, count] : army)
    if (count) list.push(Value::list({id, count}));
  return list;
}

Value tablesOf(const Army& army, const char* id) {
  Value list = Value::list();
  for (const auto& [kind, count] : army)
    if (count) list.push(Value::table({{id, kind}, {"num", count}}));
  return list;
}

// A kind that is written twice adds up.
Army guardsFrom(const Value& text) {
  Army army;
  for (const auto& [id, count] : contentsOf(text)) army[id] += count;
  return army;
}

double strengthOf(const Army& army) {
  return strengthOf(pairsOf(army), [](int64_t id) -> const Value& { return row("cfg_soldier", id); });
}

// Rates each kind by a single soldier of it and takes from the best downwards. With `most` 50, 30
// of the best kind and 40 of the next, it takes 30 and 20. Traps never march along; of equally
// strong kinds the higher id goes first.
Army strongestOf(const Army& army, int64_t most) {
  std::vector<std::pair<double, int64_t>> kinds;
  for (const auto& [id, count] : army)
    if (!isTrap(id)) kinds.emplace_back(strengthOf({{id, 1}}), id);
  std::ranges::sort(kinds, std::greater());
  Army strongest;
  for (const auto& [strength, id] : kinds)
    if (const int64_t count = std::min(most, army.at(id)); count > 0) most -= strongest[id] = count;
  return strongest;
}

bool isTrap(int64_t soldier) {
  constexpr int64_t traps = 99;
  return row("cfg_soldier", soldier)["bigType"].toInt() == traps;
}

// Works on a copy, so the lord's own soldiers stay as they are. A kind that is both soldier and
// guard adds up.
Army defendersOf(const Lord& lord) {
  Army all = lord.soldiers;
  for (const auto& [id, count] : lord.guards) all[id] += count;
  return all;
}

int64_t bedsOf(const Lord& lord) {
  constexpr int64_t inTents = 100;
  return std::max(inTents, lord.building(lord.plotOf("abbey"))["out2"].toInt());
}

namespace {

/// What makes soldiers stronger: how hard they strike, and how long they stand.
std::vector<std::pair<std::string, double>> bonusesOf(const Troop& troop) {
  // Each bonus is the sum of what the lord has, what the troop brings along and what the ship
  // gives. Those that come to 0 are left out, which also keeps them out of the report.
  std::vector<std::pair<std::string, double>> bonuses;
  const auto add = [&](const std::string& name, double more = 0) {
    const double ofLord = troop.lord ? troop.lord->property(name) : 0;
    if (const double value = ofLord + troop.bonuses[name] + more) bonuses.emplace_back(name, value);
  };
  // A ship helps only if the lord really has one of that type, and only with the attack of all
  // soldiers.
  const bool sails = troop.lord && troop.lord->warships.contains(troop.ship);
  add("SoldierAtk", sails ? troop.lord->warships.at(troop.ship).bonus("Atk") : 0);
  add("SoldierDef");
  // Makes names like "AtkBigType1Plus"; powerOf() finds the kind of soldier in them again by
  // "BigType1".
  for (const char* kind : {"1", "2", "3", "4"})
    for (const char* what : {"Atk", "Def", "Hp"}) add(what + std::string("BigType") + kind + "Plus");
  return bonuses;
}

}  // namespace

double powerOf(const Troop& troop) {
  if (!troop.lord && troop.bonuses.all().empty()) return strengthOf(troop.army);
  double sum = 0;
  const auto bonuses = bonusesOf(troop);
  // Bonuses add up within attack and within the rest, and the two sums multiply. SoldierAtk 0.1,
  // AtkBigType1Plus 0.2 and DefBigType1Plus 0.1 give soldiers of type 1 the factor 1.3 * 1.1 =
  // 1.43. Traps have type 99, which no name carries, so they get the Soldier bonuses alone.
  for (const auto& [id, count] : troop.army) {
    const std::string kind = "BigType" + row("cfg_soldier", id)["bigType"].toText();
    double strikes = 1, stands = 1;
    for (const auto& [name, value] : bonuses)
      if (name.starts_with("Soldier") || name.find(kind) != name.npos)
        (name.find("Atk") != name.npos ? strikes : stands) += value;
    sum += strikes * stands * strengthOf({{id, count}});
  }
  return sum;
}

namespace {

double powerOf(const std::vector<Troop>& side, bool bare = false) {
  double sum = 0;
  for (const Troop& troop : side) sum += bare ? strengthOf(troop.army) : powerOf(troop);
  return sum;
}

/// How much stronger those are who march or stand together, as their leader's alliance has learnt it.
double unityOf(const Battle& battle, bool attacks) {
  const auto& side = attacks ? battle.attackers : battle.defenders;
  // The leader here is the first troop that has a lord, which need not be the front one. A side
  // without lords has no alliance and keeps the factor 1.
  const auto leader = std::ranges::find_if(side, [](const Troop& one) { return one.lord != nullptr; });
  if (leader == side.end()) return 1;
  const auto more = [&](std::string_view name) { return 1 + leader->lord->property(name); };
  // A single troop gains nothing from unity, nor do the defenders of a fort. For other defenders
  // the two bonuses multiply: 0.1 and 0.2 make 1.1 * 1.2 = 1.32.
  if (side.size() < 2 || (battle.over == Battle::FORT && !attacks)) return 1;
  return attacks ? more("rallyAttack") : more("cityAttack") * more("cityDefence");
}

/// That part of them falls. Four of five are only wounded, as far as there are beds.
void suffer(Troop& troop, double part) {
  // Free beds only. This may be negative if more lie wounded than there are beds; the clamp below
  // then makes it 0. Troops of nobody have no beds, so all their fallen die.
  int64_t beds = troop.lord ? bedsOf(*troop.lord) - sizeOf(troop.lord->wounded) : 0;
  for (auto& [id, count] : troop.army) {
    // Rounds down: of 3 soldiers with a part of 0.3 nobody falls.
    const auto fallen = int64_t(double(count) * part);
    if (!fallen) continue;
    // Four fifths, rounded to the nearest: of 3 fallen 2 are wounded, of 7 it is 6. Kinds that
    // come first in the army get the beds first. Traps have no wounded.
    const int64_t wounded = isTrap(id) ? 0 : std::clamp<int64_t>(beds, 0, (fallen * 4 + 2) / 5);
    beds -= wounded;
    count -= fallen;
    if (wounded) troop.wounded[id] = wounded;
    if (fallen > wounded) troop.dead[id] = fallen - wounded;
    if (!troop.lord) continue;
    // Must happen here and not after the battle: a second troop of the same lord reckons its free
    // beds from this.
    troop.lord->wounded[id] += wounded;
    if (!isTrap(id)) troop.lord->dead[id] += fallen - wounded;
  }
}

int64_t fallenOf(const std::vector<Troop>& side) {
  int64_t sum = 0;
  for (const Troop& troop : side) sum += sizeOf(troop.wounded) + sizeOf(troop.dead);
  return sum;
}

/// All who fought, whatever has become of them.
Army foughtIn(const Troop& troop) {
  // Survivors, wounded and dead together give the numbers before the battle, since suffer() only
  // moves soldiers between the three.
  Army all = troop.army;
  for (const Army* fallen : {&troop.wounded, &troop.dead})
    for (const auto& [id, count] : *fallen) all[id] += count;
  return all;
}

// ---------------------------------------------------------------- the report

/// Unit by unit: [id, survivors, dead, enemies defeated, wounded].
void addUnits(Value& units, const Troop& troop) {
  const auto count = [](const Army& army, int64_t id) {
    const auto known = army.find(id);
    return known == army.end() ? 0 : known->second;
  };
  const Army all = foughtIn(troop);
  const double whole = strengthOf(all);
  // The troop's kills are split by strength: a kind with 30 of 100 gets 3 of 10 kills. Each share
  // is rounded by itself, so the units may not add up to the total. A kind that fell to the last
  // man is still listed, as suffer() leaves it in the army with 0.
  for (const auto& [id, alive] : troop.army)
    units.push(
        Value::list({id, alive, count(troop.dead, id),
                     int64_t(whole > 0 ? troop.kills * strengthOf({{id, count(all, id)}}) / whole + 0.5 : 0),
                     count(troop.wounded, id)}));
}
Value unitsOf(const std::vector<Troop>& side) {
  Value units = Value::list();
  for (const Troop& troop : side) addUnits(units, troop);
  return units;
}

Value summaryOf(const std::vector<Troop>& side) {
  int64_t alive = 0, wounded = 0, dead = 0;
  double kills = 0;
  for (const Troop& troop : side) {
    alive += sizeOf(troop.army);
    wounded += sizeOf(troop.wounded);
    dead += sizeOf(troop.dead);
    kills += troop.kills;
  }
  Value summary = Value::table(
      {{"alive", alive}, {"disabled", wounded}, {"lose", dead}, {"kill", int64_t(std::round(kills))}});
  // Place and bonuses are those of the front troop alone; a leader without a lord has neither in
  // the summary.
  const Troop& leader = side.front();
  if (!leader.lord) return summary;
  summary.set("x", leader.home.x);
  summary.set("y", leader.home.y);
  Value bonuses = Value::list();
  for (const auto& [name, value] : bonusesOf(leader)) bonuses.push(Value::list({name, value}));
  summary.set("property", bonuses);
  return summary;
}

Value groupsOf(const std::vector<Troop>& side) {
  Value groups = Value::list();
  for (const Troop& troop : side)
    groups.push(Value::table(
        {{"name", troop.lord ? troop.lord->name : Value(troop.name)}, {"army", unitsOf({troop})}}));
  return groups;
}

}  // namespace

void Battle::fight() {
  // Only the front defender decides whether this is a battle between lords.
  const bool isOfLords = defenders.front().lord;
  const double ours = powerOf(attackers) * unityOf(*this, true),
               theirs = powerOf(defenders) * unityOf(*this, false) * harder;
  // A tie goes to the defenders if a lord leads them, otherwise to the attackers. If the outcome
  // is foretold, the attackers count without bonuses and unity, as the client reckoned them.
  won = isOfLords ? ours > theirs : (isForetold ? powerOf(attackers, true) : ours) >= theirs;
  // The loser's power as a part of the winner's. The floor of 1 avoids a division by zero when a
  // side has no power.
  const double odds = won ? theirs / std::max(ours, 1.0) : ours / std::max(theirs, 1.0);
  constexpr double ofWinners = 0.4, ofLosers = 0.6;
  // With 200 against 100 the odds are 0.5: the winners lose 0.4 * 0.5 = 20 %, beaten lords 60 %,
  // and beaten troops of nobody everything. In a trial lords lose nothing, but troops of nobody
  // still do. The odds are capped at 1 because a foretold winner may be the weaker side once
  // bonuses count.
  for (const bool attacks : {true, false})
    for (Troop& troop : attacks ? attackers : defenders)
      suffer(troop, troop.lord && isTrial ? 0
                    : attacks == won      ? ofWinners * std::min(odds, 1.0)
                    : troop.lord          ? ofLosers
                                          : 1);
  // A second pass, since the kills of one side are the fallen of the other and both must have
  // suffered first.
  for (const bool attacks : {true, false}) {
    auto& side = attacks ? attackers : defenders;
    const auto defeated = double(fallenOf(attacks ? defenders : attackers));
    double whole = 0;
    for (const Troop& troop : side) whole += double(sizeOf(foughtIn(troop)));
    for (Troop& troop : side) {
      // Shared by the number of soldiers who fought, not by their strength: of 30 fallen enemies,
      // troops of 100 and 200 get 10 and 20.
      troop.kills = whole > 0 ? defeated * double(sizeOf(foughtIn(troop))) / whole : 0;
      // Replaces the whole source, so it must be the very army that the troop was made from, or
      // soldiers are lost.
      if (troop.source) *troop.source = troop.army;
      if (!troop.lord) continue;
      troop.lord->did({attacks == won ? Deed::won : Deed::lost});
      for (const auto& [kind, count] : troop.dead) {
        troop.lord->did({Deed::mourned, kind, count});
        if (troop.graves) (*troop.graves)[kind] += count;
      }
      if (const int64_t fallen = sizeOf(troop.wounded) + sizeOf(troop.dead))
        troop.lord->did({Deed::bled, 0, fallen});
      // Victims count only if a lord leads the other side. A share below one whole soldier is not
      // told, as it would be a deed with count 0.
      if ((attacks ? defenders : attackers).front().lord && troop.kills >= 1)
        troop.lord->did({Deed::killed, 0, int64_t(troop.kills)});
    }
  }
}

std::vector<Value> Battle::pages(const Amounts& gains) const {
  Value summary = Value::table({{"attacker", summaryOf(attackers)}, {"defender", summaryOf(defenders)}});
  Value items = Value::list();
  // The four resources have fields of their own in the summary, anything else goes to "itemList".
  // The index works only while the ids from FOOD to GOLD follow each other in the order of
  // `goods`.
  for (const auto& [id, count] : gains) {
    constexpr const char* goods[] = {"food", "wood", "stone", "gold"};
    id >= FOOD&& id <= GOLD ? summary.set(goods[id - FOOD], count) : items.push(Value::list({id, count}));
  }
  summary.set("itemList", items);
  return {summary, Value::table({{"attacker", unitsOf(attackers)},
                                 {"defender", unitsOf(defenders)},
                                 {"teamAttacker", groupsOf(attackers)},
                                 {"teamDefneder", groupsOf(defenders)}})};
}

void Battle::report(int64_t kind) const {
  enum Role : int64_t { attack = 1, defence, rally, rallyDefence };
  // Only the attackers decide this: a lord who stands alone against a rally reads of a rally too,
  // while one attacker against many defenders makes a plain attack.
  const bool together = attackers.size() > 1;
  Value content = Value::table({{"x", at.x},
                                {"y", at.y},
                                {"nm", name},
                                {"ft", over},
                                {"llv", level},
                                {"zm", damage},
                                {"tp", int64_t(taken)},
                                {"atcNum", attackers.size()},
                                {"defNum", defenders.size()}});
  for (const auto& [side, name, isText, level, head, culture] :
       {std::tuple{&attackers, "attacker", "attackerLanguage", "alv", "atkHead", "atkCountry"},
        {&defenders, "defender", "defenderLanguage", "dlv", "dfdHead", "defCountry"}}) {
    Lord* lord = side->front().lord;
    content.set(name, lord ? lord->name : Value(side->front().name));
    content.set(isText, int64_t(!lord));
    if (!lord) continue;
    content.set(level, lord->level);
    content.set(head, lord->head);
    content.set(culture, lord->country);
  }
  for (const bool attacks : {true, false}) {
    const auto& side = attacks ? attackers : defenders;
    const bool success = attacks == won;
    for (const Troop& troop : side) {
      if (!troop.lord) continue;
      // A copy for each lord, because the fields set next depend on his side.
      Value own = content.copy();
      own.set("rType", attacks ? (together ? rally : attack) : (together ? rallyDefence : defence));
      own.set("win", int64_t(success));
      own.set("loseArmy", int64_t(fallenOf(side) > 0));
      // A share that is set but empty shows no gains; only a share that was never set falls back
      // to the whole loot.
      auto pages = this->pages(troop.share.value_or(loot));
      for (Value& page : pages) page.set("success", success);
      if (kind == BATTLE) tellNews(*troop.lord, success ? NOTICE_REPORT_OF_VICTORY : NOTICE_REPORT_OF_DEFEAT);
      mailTo(*troop.lord, {.kind = kind,
                           .words = Value::table({{"content", own}}),
                           .pages = std::move(pages),
                           .isAbroad = isAbroad});
    }
  }
}
