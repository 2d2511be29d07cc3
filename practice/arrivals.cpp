// What armies do where they arrive: dig, gather, look around and fight.
#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "practice/Alliances.h"
#include "practice/Marches.h"
#include "practice/features/Guards.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Mails.h"
#include "practice/features/Map.h"
#include "practice/features/Relics.h"
#include "practice/features/StrangeLand.h"
#include "practice/news.h"
#include "practice/tables.h"
#include "protocol/codes.h"
#include "tables/gameConstants.h"
#include "tables/places.h"

// ---------------------------------------------------------------- what lies on the land

void Marches::dig(March& march) {
  // Stays 0 if no row of "book_speed" covers the distance.
  double time = 0;
  // Each row covers distances from "dist1" up to, but not including, "dist2", so that neighbouring
  // rows do not overlap.
  for (const Value& row : rows("book_speed").items())
    if (const double way = distance(march.from, march.to);
        row["dist1"].toNumber() <= way && way < row["dist2"].toNumber())
      time = row["time"].toNumber() / (1 + march.lord->property("ArchSpeed"));
  // The time of one dig in seconds, times the number of digs, in milliseconds.
  stay(march, TROOP_STATE_DIGGING, int64_t(1000 * time * double(march.digs)));
}

/// One after the other, as the map shows it: whoever leaves early has found fewer.
void Marches::keepFinds(const March& march) {
  // In proportion to the time spent, rounded down: with 10 digs and 35 of 100 seconds left it is
  // 10 * 65 / 100 = 6. Without time left all digs count, and nothing is divided.
  const int64_t finds = march.left() ? march.digs * (march.time - march.left()) / march.time : march.digs;
  if (!finds) return;
  march.lord->did({Deed::dug, 0, finds});
  digUp(*march.lord, Land::ground(march.from), finds, march.from);
}

/// Some finds are guarded, others take their time.
void Marches::gather(March& march) {
  Guest guest = land_.guestAt(march.to);
  // Somebody else may have emptied the place while the army was on its way.
  if (!row("map_rand_event_data", guest.find)) {
    march.lord->warn(nothingLeft);
    return turnBack(march);
  }
  if (guest.isGuarded()) return fight(march);
  // As long as it takes to fill the army or to empty the place, whichever comes first: 500 goods
  // at 5 per second take 100,000 milliseconds.
  const int64_t time = 1000 * std::min(int64_t(load(march)), guest.left) / guest.goodsPerSecond();
  // Never shortens its stay, only extends it if the gathering would outlast it.
  guest.until = std::max(guest.until, serverNow() + time + minute);  // it stays for that long
  land_.put(march.to, guest);
  stay(march, TROOP_STATE_EVENT_OCCUPY, time);
}

int64_t Marches::gathered(const March& march) const {
  // Called once the army stands at the place, which is then its `from`; `gather` still reads it
  // from `to`.
  const Guest guest = land_.guestAt(march.from);
  // Works backwards from the full amount: with 500 to take, 5 per second and 20 seconds left, 100
  // are missing and 400 are there. Both the limit of 0 and the test of `find` cover a place that
  // has been emptied meanwhile.
  const int64_t missing = guest.goodsPerSecond() * march.left() / 1000;
  return guest.find ? std::max<int64_t>(std::min(int64_t(load(march)), guest.left) - missing, 0) : 0;
}

/// It leaves, and takes along what it has by then.
void Marches::takeAlong(March& march) {
  const Tile at = march.from;
  const int64_t carried = gathered(march);
  if (!carried) return;
  Guest guest = land_.guestAt(at);
  // The row's reward decides only which good it is; the amount is what was gathered.
  march.loot = {{contentsOf(row("map_rand_event_data", guest.find)["reward"])[0].first, carried}};
  // Only an army that stayed to the end gets the deed and the news. One that leaves early still
  // takes its goods.
  if (!march.left()) {
    march.lord->did({Deed::found, guest.find});
    tellNews(*march.lord, NOTICE_FIND_SEARCHED,
             {march.number, guest.name(), wordFor(at), wordFor(march.loot)});
  }
  // `guest` is a copy, so the land learns of the change only through `put`. What remains can be
  // gathered by others, and at 0 the find disappears.
  guest.left -= carried;
  if (!guest.left) guest.find = 0;
  land_.put(at, guest);
}

/// What scouts see, and that they were seen.
void Marches::look(const March& march) {
  const Tile at = march.to;
  Lord& lord = *march.lord;
  // Any status but TROOP_STATE_ATTACK lets `battleAt` look at a guest on the tile before the land
  // itself, so the scouts see what is camping there.
  const Battle there =
      march.isAbroad ? world_.part<StrangeLand>().battle(lord, at) : battleAt(at, TROOP_STATE_ATTACK_BOSS);
  // `battleAt` puts the holder of the place first and leaves the list never empty. Null means that
  // no lord holds it.
  Lord* owner = there.defenders.front().lord;
  Value content = Value::table({{"x", at.x}, {"y", at.y}, {"rType", 1}, {"success", true}});
  // Writes the same four facts under the names that each side has in the message.
  const auto introduce = [&](const Lord& one, const std::array<const char*, 4>& fields) {
    const Value known[] = {one.name, one.level, one.head, one.country};
    for (size_t i = 0; i < fields.size(); ++i) content.set(fields[i], known[i]);
  };
  introduce(lord, {"attacker", "alv", "atkHead", "atkCountry"});
  owner ? introduce(*owner, {"defender", "dlv", "dfdHead", "defCountry"})
        : content.set("defender", there.name);
  content.set("defenderLanguage", int64_t(!owner));

  Army army;
  int64_t traps = 0;
  for (const Troop& troop : there.defenders)
    for (const auto& [id, count] : troop.army) (isTrap(id) ? traps : army[id]) += count;
  Value seen = Value::table({{"npc", !owner}, {"army", pairsOf(army)}});
  if (traps) seen.set("trap", Value::table({{"num", traps}}));
  // Goods are seen only in a city, not on other land of its owner.
  if (owner && land_.cityOn(at)) {
    Amounts goods;
    for (int64_t good = FOOD; good <= GOLD; ++good) goods.emplace_back(good, owner->owned(good));
    seen.set("item", listOf(goods));
  }
  mailTo(lord, {.kind = SCOUTS,
                .words = Value::table({{"content", content}}),
                .pages = {seen},
                .isAbroad = march.isAbroad});
  lord.did({Deed::scouted});
  // Nobody to warn, or he has scouted his own.
  if (!owner || owner == &lord) return;
  // The report is the same but for its type, and its page stays empty: the owner learns who came,
  // not what was seen.
  Value warning = content.copy();
  warning.set("rType", 2);
  mailTo(*owner, {.kind = SCOUTS,
                  .words = Value::table({{"content", warning}}),
                  .pages = {Value::table()},
                  .isAbroad = march.isAbroad});
  if (land_.cityOn(at)) tellNews(*owner, NOTICE_CITY_SCOUTED, {lord.name});
}

// ---------------------------------------------------------------- battles

Battle Marches::battleAt(Tile at, int64_t status) {
  // Decides what is fought over by the first case that fits: a city, a guest, the throne, a fort,
  // then plain land. The order of the defenders matters as well, since callers take the first
  // one's lord for the holder.
  const Value& ground = Land::ground(at);
  Battle battle{
      .at = at, .name = nameOf("map_event_data", ground["id"].toInt()), .level = ground["landlv"].toInt()};
  Lord* city = land_.cityOn(at);
  const Guest guest = land_.guestAt(at);
  // Copies the battle's name into the troop, so a case that changes the name must do so before it
  // calls this.
  const auto guardedBy = [&](const Value& npc) {
    battle.defenders.push_back({.name = battle.name, .army = guardsFrom(npc)});
  };
  constexpr double wallsThatDouble = 50'000;
  if (city) {
    battle.over = status == TROOP_STATE_RALLY_JOINED ? Battle::CITY_RALLY : Battle::CITY;
    battle.name.clear();
    // Walls and the power of ships on guard add up; 25,000 together make the battle 1 + 25,000 /
    // 50,000 = 1.5 times as hard.
    auto stands = double(land_.cities.at(city->uid).wallsLeft());
    for (const auto& [type, ship] : city->warships)
      if (ship.status == Warship::onGuard) stands += ship.power();  // its guns count like walls
    battle.harder = 1 + stands / wallsThatDouble;
    battle.defenders.push_back(
        {.lord = city, .army = defendersOf(*city), .home = at, .source = &city->soldiers});
  } else if (status != TROOP_STATE_ATTACK && guest) {
    battle.over = guest.monster ? Battle::MONSTER : Battle::FIND;
    battle.name = guest.name();
    battle.isForetold = guest.find || row("boss_data", guest.monster)["type"].toInt() == BOSS_OF_RUNES;
    battle.defenders.push_back({.name = battle.name, .army = guest.army()});
    // Returns here because armies stationed on the tile do not defend a guest.
    return battle;
  } else if (at == Kingdom::throne) {
    // Has no troops of its own: only armies stationed there defend it, and the first of them
    // counts as the holder.
    battle.over = Battle::THRONE;
    battle.name = "tid90961";
  } else if (const Value& fort = Land::fortRow(at)) {
    battle.over = Battle::FORT;
    battle.name = nameOf("fortdata", fort["id"].toInt());
    guardedBy(fort["capNpc"]);
    // Bandits guard a fort in any case; what the holding alliance has learnt makes it harder on
    // top.
    if (const auto held = land_.forts.find(at); held != land_.forts.end())
      if (const Alliance* holder = world_.part<Alliances>().find(held->second.alliance))
        battle.harder = 1 + holder->learnt()["fortDefence"];
  } else {
    // Null for land that nobody owns.
    Land::Place* place = land_.at(at);
    battle.isForetold = !place;
    if (place && place->hold) {
      battle.over = Battle::STRONGHOLD;
      battle.harder = 1 + row("bastion_data", place->hold->level)["defense"].toNumber() / wallsThatDouble;
      // By reference, because `source` has to point at the garrison itself and not at a copy that
      // ends with this function.
      Army& garrison = place->hold->soldiers;
      battle.defenders.push_back({.lord = place->owner, .army = garrison, .home = at, .source = &garrison});
    } else if (place) {
      // Without any army, only so that the owner stands first and is recognised as the holder.
      battle.defenders.push_back({.lord = place->owner, .home = at});
    }
    // Must directly precede the guest's army, which joins the last defender, these bandits.
    guardedBy(ground["npc"]);
    if (guest.isGuarded())
      for (const auto& [id, count] : guest.army()) battle.defenders.back().army[id] += count;
  }
  // After the others, so that they do not take the owner's place at the front.
  for (March* guard : guards(at)) battle.defenders.push_back(guard->troop());
  // Keeps `defenders.front()` valid for a place without any defence.
  if (battle.defenders.empty()) battle.defenders.push_back({.name = battle.name});
  return battle;
}

// Settles an arrival in this order: find out who defends, attack if that is allowed, send home
// those who lost the place, then the arrivals themselves. Whoever comes to a throne that his own
// side holds joins without a battle.
void Marches::fight(March& leader) {
  // A rally fights as one; a single march is a team of itself.
  const auto armies = leader.team ? team(leader.team) : std::vector{&leader};
  if (leader.isAbroad) {
    StrangeLand& strange = world_.part<StrangeLand>();
    const bool joins = leader.team && strange.isOurs(*leader.lord, leader.to);  // those who hold the throne
    if (!joins) strange.fight(armies);
    for (March* march : armies) {
      march->team = 0;  // each goes home when he likes
      joins ? stay(*march, TROOP_STATE_STATIONED, forEver) : turnBack(*march);
    }
    return;
  }
  Battle battle = battleAt(leader.to, leader.status);
  const Lord* holder = battle.defenders.front().lord;
  const bool isOurs = isOnSideOf(*leader.lord, holder);
  // Three outcomes for a foreign place: a battle, a warning if its holder's city is protected, or
  // simply the way back.
  if (!isOurs && isOpen(battle, leader))
    attack(battle, armies);
  else if (!isOurs && holder && land_.cities.at(holder->uid).isProtected())
    for (const March* march : armies) march->lord->warn("PROTECTED_PALYER");
  // Only the leader remains at the throne; the rest of his rally goes home below.
  const bool holds = battle.over == Battle::THRONE && (battle.won || isOurs);
  constexpr Battle::Prize places[] = {Battle::LAND, Battle::STRONGHOLD, Battle::FORT, Battle::THRONE};
  if (battle.won && std::ranges::count(places, battle.over))  // whose it was has no place there any more
    for (March* loser : guards(leader.to)) turnBack(*loser);
  for (March* march : armies)
    if (march != &leader || !holds) turnBack(*march);
  if (!holds) return;
  if (!isOurs)
    for (const Lord* one : world_.lords)
      tellNews(*one, NOTICE_THRONE_TAKEN, {leader.lord->name, leader.lord->familyName});
  leader.team = leader.id;  // others of his alliance see who holds it
  stay(leader, TROOP_STATE_THRONE_STATIONED, forEver);
  // His side held it already, so it has not been occupied anew.
  if (isOurs) return;
  world_.part<Kingdom>().occupied(*leader.lord);
  leader.lord->did({Deed::enthroned});
}

/// Cities are protected meanwhile.
bool Marches::isOpen(const Battle& battle, const March& leader) const {
  if (battle.over == Battle::THRONE && !(allianceOf(*leader.lord) && world_.part<Kingdom>().isOpen()))
    return false;  // he has left his alliance meanwhile, or there is a king
  // Bandits, monsters and empty land have no protection.
  const Lord* victim = battle.defenders.front().lord;
  if (!victim) return true;
  return battle.over == Battle::THRONE  // which the shield of his city does not cover
             ? !world_.part<Kingdom>().isInForce(Kingdom::peace, allianceOf(*victim))
             : !land_.cities.at(victim->uid).isProtected();
}

void Marches::attack(Battle& battle, const std::vector<March*>& armies) {
  // The list must not be empty and must begin with the leader, since distance, protection and news
  // go by him.
  const March& leader = *armies.front();
  Lord* victim = battle.defenders.front().lord;
  // Without a lord, a place gets harder the further the leader has come from. Against a lord
  // distance plays no part, but oil helps the alliance that holds the throne.
  if (!victim)
    battle.harder += distance(leader.from, battle.at) * constant(DEFENCE_BY_DISTANCE).toNumber();
  else if (battle.over == Battle::THRONE &&
           world_.part<Kingdom>().isInForce(Kingdom::oil, allianceOf(*victim)))
    battle.harder *= 1.5;
  for (March* march : armies) battle.attackers.push_back(march->troop());
  battle.fight();
  // Attacking a lord costs all who take part their own protection. Bandits, monsters and the
  // throne do not.
  if (victim && battle.over != Battle::THRONE)  // with others, or protected since he has set out
    for (const March* march : armies) endProtection(*march->lord);
  if (victim && land_.cityOn(battle.at)) {
    // The share of the home army that still stands: 60 unhurt, 20 wounded and 20 dead give 60 /
    // 100 = 0.6. The lower limit of 1 covers a city without soldiers.
    const Troop& home = battle.defenders.front();
    const auto standing = double(sizeOf(home.army));
    postGuards(*victim,
               standing / std::max(standing + double(sizeOf(home.wounded) + sizeOf(home.dead)), 1.0));
  }
  if (victim)
    for (const auto& [id, count] : victim->soldiers) victim->addSoldiers(id, 0);  // he is told
  for (const auto* side : {&battle.attackers, &battle.defenders})
    for (const Troop& troop : *side)
      if (troop.lord) troop.lord->recount();
  // Has to come before `win`, which reads from the land whether the monster has any health left.
  if (battle.over == Battle::MONSTER) wound(battle);
  if (battle.over == Battle::STRONGHOLD) land_.changedHold(battle.at);
  if (battle.won) win(battle, armies);
  if (victim && land_.cityOn(battle.at)) tellNews(*victim, NOTICE_CITY_ATTACKED, {leader.lord->name});
  // Relies on the order of the kinds of battle in their enumeration: what stands from CITY on
  // concerns the alliances.
  if (victim && battle.over >= Battle::CITY) {
    tellAlliances(*leader.lord, *victim);
    if (!battle.won) victim->did({Deed::wonDefence, leader.lord->uid});
  }
  // Only now, because `win` still fills in the loot, the shares, the damage and whether the place
  // was taken.
  battle.report();
  if (leader.team) note(battle);
  for (const March* march : armies)
    march->lord->tell(
        MsgType::WORLD_BATTLE_EFFECT,
        Value::table(
            {{"x", battle.at.x}, {"y", battle.at.y}, {"damage", battle.damage}, {"success", battle.won}}));
}

void Marches::tellAlliances(Lord& attacker, Lord& victim) {
  const auto placeOf = [](Lord& lord) { return fmt::format("{},{}", lord.x, lord.y); };
  // Both alliances get the same event from their own side: own name, own place, then the other's
  // name. A lord without an alliance is passed over.
  const auto tell = [&](AllianceEvent event, Lord& own, Lord& other) {
    if (Alliance* alliance = world_.part<Alliances>().of(own))
      alliance->note(event, {own.name, placeOf(own), other.name});
  };
  tell(LOG_ATTACKED, attacker, victim);
  tell(LOG_WAS_ATTACKED, victim, attacker);
}

/// Both alliances remember a rally.
void Marches::note(const Battle& battle) {
  const auto side = [&](const std::vector<Troop>& troops) {
    const Troop& first = troops.front();
    // Bandits and monsters have no home, so the place of the battle stands in for it.
    const Tile home = first.lord ? first.home : battle.at;
    return Value::table({{"name", first.lord ? first.lord->name : Value(first.name)},
                         {"playerNum", troops.size()},
                         {"x", home.x},
                         {"y", home.y}});
  };
  constexpr int64_t attacked = 3, defended = 4;
  // One entry for each side that a lord leads. "win" compares the side with the outcome: after a
  // victory of the attackers it is true for them and false for the defenders.
  for (const bool attacks : {true, false}) {
    const Lord* lord = (attacks ? battle.attackers : battle.defenders).front().lord;
    if (lord)
      addLatest(historyOf(*lord), Value::table({{"win", attacks == battle.won},
                                                {"rType", attacks ? attacked : defended},
                                                {"time", serverNow()},
                                                {"attacker", side(battle.attackers)},
                                                {"defener", side(battle.defenders)}}));
  }
}

/// It keeps its wounds for whoever comes next. A dragon flies up after each blow, so it takes an alliance.
void Marches::wound(Battle& battle) {
  constexpr int64_t blows = 10;
  Guest guest = land_.guestAt(battle.at);
  const Value& row = ::row("boss_data", guest.monster);
  // The least health an elite can be left with after this battle, a tenth of its full health below
  // what it had. With 1,000,000 in full and 950,000 left, it keeps at least 850,000. For others
  // the limit is 0.
  const int64_t escapes = row["type"].toInt() == BOSS_ELITE ? guest.left - row["hp"].toInt() / blows : 0;
  battle.damage = guest.left;
  // Health is counted back from the soldiers that still stand for it. The upper limit keeps a
  // battle from healing it.
  guest.left = std::clamp(sizeOf(battle.defenders.front().army) * Guest::healthOfOne, escapes, guest.left);
  // What it had before, less what it has now.
  battle.damage -= guest.left;
  for (const Troop& troop : battle.attackers) troop.lord->did({Deed::struck, guest.monster, battle.damage});
  land_.put(battle.at, guest);
}

void Marches::win(Battle& battle, const std::vector<March*>& armies) {
  Lord& lord = *armies.front()->lord;
  Lord* victim = battle.defenders.front().lord;
  const Guest guest = land_.guestAt(battle.at);
  for (Troop& troop : battle.defenders) troop.share.emplace();  // rewards are taken from nobody
  // Each march gets the whole reward, it is not divided among them.
  const auto reward = [&](const Value& goods) {
    battle.loot = contentsOf(goods);
    for (March* march : armies) march->loot = battle.loot;
  };
  switch (battle.over) {
    case Battle::CITY:
    case Battle::CITY_RALLY:
      return plunder(battle, armies);
    case Battle::MONSTER:
      // Its army was beaten in this battle, but the monster lives on and gives nothing yet.
      if (guest.left) return;
      reward(row("boss_data", guest.monster)["rewardShow"]);
      for (const March* march : armies) {
        march->lord->did({Deed::beaten, guest.monster});
        tellNews(*march->lord, NOTICE_MONSTER_BEATEN,
                 {march->number, guest.name(), wordFor(battle.at), wordFor(battle.loot)});
      }
      // Leaves a guest without monster or find, so the place is empty but keeps its old `until`.
      return land_.put(battle.at, {.until = guest.until});
    case Battle::FIND:
      reward(row("map_rand_event_data", guest.find)["reward"]);
      lord.did({Deed::found, guest.find});
      tellNews(lord, NOTICE_CAMP_DESTROYED,
               {armies[0]->number, guest.name(), wordFor(battle.at), wordFor(battle.loot)});
      return land_.put(battle.at, {.until = guest.until});
    case Battle::FORT:
      // The battle is won all the same, but without an alliance, or without room for the fort, it
      // does not change hands.
      if (!allianceOf(lord) || !land_.hasRoomFor(battle.at, allianceOf(lord))) return;
      battle.taken = true;
      return takeFort(battle.at, lord);
    case Battle::THRONE:
      // `fight` decides who stays there.
      return;
    case Battle::LAND:
    case Battle::STRONGHOLD:
      break;
  }
  // Whoever takes the land has beaten the bandits on it, too.
  reward(guest.isGuarded() ? "9006:80," + row("map_rand_event_data", guest.find)["reward"].toText()
                           : "9006:80");
  if (guest.isGuarded()) {
    land_.put(battle.at, {.until = guest.until});
    lord.did({Deed::found, guest.find});
  }
  const std::initializer_list<Value> words{"", "", wordFor(battle.at), Land::ground(battle.at)["id"]};
  if (victim) tellNews(*victim, NOTICE_LAND_LOST, words);
  // Land out of the winner's reach is lost to its owner but falls to nobody.
  if (victim && !land_.isNear(lord, battle.at)) return land_.give(battle.at, nullptr);
  // At the limit of his lands he has the reward, but does not take the place.
  if (land_.sizeOf(lord) >= int64_t(lord.property("LandNumAdd"))) return;
  battle.taken = true;
  land_.give(battle.at, &lord);
  tellNews(lord, NOTICE_LAND_WON, words);
  lord.did({Deed::conquered, Land::ground(battle.at)["id"].toInt()});
}

void Marches::takeFort(Tile fort, Lord& winner) {
  // The winner must be in an alliance, since his is used below without a test; `win` makes sure of
  // that.
  const std::string name = nameOf("fortdata", Land::fortRow(fort)["id"].toInt());
  const auto tell = [&](Notice what, int64_t alliance, const Lord& who) {
    for (const Lord* one : world_.lords)
      if (allianceOf(*one) == alliance) tellNews(*one, what, {who.name, who.familyName, name, wordFor(fort)});
  };
  Alliances& alliances = world_.part<Alliances>();
  // The former holder has to be looked up before `take` changes the entry. An alliance that no
  // longer exists is not told.
  if (const auto held = land_.forts.find(fort); held != land_.forts.end())
    if (Alliance* loser = alliances.find(held->second.alliance)) {
      tell(NOTICE_FORT_LOST, loser->uid, *alliances.members(*loser)[0]);
      loser->note(LOG_LOST, {loser->name, name, winner.name});
    }
  tell(NOTICE_FORT_WON, allianceOf(winner), winner);
  alliances.of(winner)->note(LOG_TAKEN, {name, fmt::format("({},{})", fort.x, fort.y)});
  const Kingdom& kingdom = world_.part<Kingdom>();
  // Taken before the fort changes hands, so that `announce` can compare it with what follows from
  // the change.
  const auto before = kingdom.state();
  land_.take(fort, &winner);
  kingdom.announce(before);
  winner.did({Deed::tookFort});
}

/// Half of what no store protects, as far as they can carry it. The walls suffer.
void Marches::plunder(Battle& battle, const std::vector<March*>& armies) {
  Lord& victim = *battle.defenders.front().lord;
  City& city = land_.cities.at(victim.uid);
  // A third of what stands now, so repeated attacks do less and less.
  battle.damage = city.wallsLeft() / 3;
  // Old and new damage in one sum, as mending is counted anew from this moment. Of 9000 with 6000
  // standing, 2000 more fall, which makes 3000 + 2000 = 5000.
  city.damage = city.walls() - city.wallsLeft() + battle.damage;
  city.damagedAt = serverNow();
  // Also runs later as a plan, long after this function has ended. It refers to the land, the lord
  // and his city themselves, so these must not move or disappear until then.
  const auto tell = [&land = land_, &victim, &city] {
    land.tellFire(victim);
    land.changed(city.tile);
  };
  tell();
  // Told once more when the walls should be whole again: the share that is damaged of the full
  // mending time, and a minute to spare.
  world_.after(City::mending * city.damage / std::max<int64_t>(city.walls(), 1) + minute, tell);
  Lord& leader = *armies.front()->lord;
  // Comes after the damage has been set, so this blow counts. In the example 4000 of 9000 stand,
  // less than half, and the city is captured, unless it has a captor or the leader no alliance.
  if (!city.captor && allianceOf(leader) && city.wallsLeft() < city.walls() / 2) {
    land_.capture(victim, allianceOf(leader));
    const Value whose = allianceOf(victim) ? victim.familyName : Value("tid90627");
    for (const Lord* one : {&leader, &victim}) {
      tellNews(*one, NOTICE_CAPTURED, {leader.name, leader.familyName, victim.name, victim.familyName});
      if (Alliance* own = world_.part<Alliances>().of(*one))
        own->note(LOG_CAPTURED, {leader.name, leader.familyName, victim.name, whose});
    }
  }
  double room = 0, there = 0;
  // What all armies together can carry limits the loot.
  for (const March* march : armies) room += load(*march);
  for (int64_t good = FOOD; good <= GOLD; ++good) {
    battle.loot.emplace_back(good, victim.atRisk(good) / 2);
    there += double(battle.loot.back().second);
  }
  for (auto& [good, count] : battle.loot) {
    // Every good is cut by the same factor: if 2000 are there and the armies can carry 1000, half
    // of each is taken. The lower limit of 1 avoids a division by zero when there is nothing.
    count = int64_t(double(count) * std::min(1.0, room / std::max(there, 1.0)));
    // The victim loses the shortened amount, not all that was at risk.
    victim.give({{good, -count}});
    leader.did({Deed::plundered, good, count});
    // Divided by what each can carry: with room for 300 of 1000, a march gets three tenths of each
    // good. Fractions are dropped, so the parts may add up to slightly less than was taken.
    for (March* march : armies)
      march->loot.emplace_back(good, int64_t(double(count) * load(*march) / std::max(room, 1.0)));
  }
  // Matches by position, which holds because `attack` has added the troops in the order of
  // `armies`.
  for (size_t i = 0; i < armies.size(); ++i) battle.attackers.at(i).share = armies[i]->loot;
  // Replaces the empty share from `win`, since here the defender does lose something.
  battle.defenders.front().share = battle.loot;
  leader.did({Deed::wonAttack, victim.uid});
}
