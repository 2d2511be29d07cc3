#include "practice/Marches.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "practice/Alliances.h"
#include "practice/Deed.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Mails.h"
#include "practice/tables.h"
#include "protocol/codes.h"
#include "tables/formulas.h"

namespace {

constexpr int64_t forEver = 1'000'000'000;
constexpr int64_t SCOUTING = TROOP_STATE_ARCH_DONE;  // what the client calls it

const Value& constant(int64_t row) { return ::row("cfg_const", row)["data"]; }

double shipBonus(const March& march, std::string_view name) {
  const auto ship = march.lord->warships.find(march.ship);
  if (ship == march.lord->warships.end()) return 0;
  double sum = 0;
  for (const Value& tech : ship->second["tech"].items())
    if (const Value& level = row("ship_tech", tech["defId"].toInt()); level["exttype"].text() == name)
      sum += level["ext"].toNumber();
  return sum;
}

bool isRallyCall(int64_t status) {
  return status == TROOP_STATE_RALLY_WAIT || status == TROOP_STATE_RALLY_WAIT_3;
}
bool joinsRally(int64_t status) {
  return status == TROOP_STATE_RALLY_MARCH || status == TROOP_STATE_RALLY_MARCH_2;
}

}  // namespace

int64_t March::left() const { return std::max<int64_t>(until - serverNow(), 0); }
bool March::stays() const {
  return status == TROOP_STATE_STATIONED || status == TROOP_STATE_THRONE_STATIONED ||
         status == TROOP_STATE_EVENT_OCCUPY || status == TROOP_STATE_DIGGING ||
         status == TROOP_STATE_RALLY_WAIT_2;
}

std::vector<March*> Marches::of(const Lord& lord) {
  std::vector<March*> marches;
  for (auto& [id, march] : all)
    if (march.lord == &lord) marches.push_back(&march);
  return marches;
}

std::vector<March*> Marches::team(int64_t leader) {
  std::vector<March*> marches;
  for (auto& [id, march] : all)
    if (march.team == leader && leader) marches.push_back(&march);
  return marches;  // the leader has the lowest number
}

std::vector<March*> Marches::guards(Tile tile) {
  std::vector<March*> marches;
  for (auto& [id, march] : all)
    if (((march.status == TROOP_STATE_STATIONED || march.status == TROOP_STATE_THRONE_STATIONED) &&
         march.from == tile) ||
        (march.status == TROOP_STATE_DEFEND && march.to == tile))
      marches.push_back(&march);
  return marches;
}

Lord* Marches::ownerOf(Tile tile) const {
  if (Lord* lord = land_.cityOn(tile)) return lord;
  const Land::Place* place = land_.at(tile);
  return place ? place->owner : nullptr;
}

// ---------------------------------------------------------------- what a march takes

/// As the client foretells it (MarchPlan).
double Marches::seconds(const March& march, Tile to) const {
  const Lord& lord = *march.lord;
  const int64_t status = march.status;
  double faster = lord.property("Speed") + shipBonus(march, "Speed"), slowest = 999'999;
  constexpr double ofScouts = 40;
  if (!sizeOf(march.army)) slowest = ofScouts;
  if (status == TROOP_STATE_MOBILIZE) {
    double best = 0;
    for (const Tile end : {march.from, to})
      if (const Land::Place* place = land_.at(end); place && place->hold)
        best = std::max(best, row("bastion_data", place->hold->level)["speed"].toNumber() / 100);
    faster += best;
  }
  if (joinsRally(status) || isRallyCall(status)) faster += lord.property("JiHuoSpeed");
  if (status == TROOP_STATE_REINFORCE) faster += lord.property("YuanZhuSpeed");
  if (const Lord* victim = land_.cityOn(to); victim && victim != &lord && !areAllies(*victim, lord))
    faster += lord.property("AtkCitySpeed");
  if (const int64_t kind = row("boss_data", land_.guestAt(to).monster)["type"].toInt();
      kind == 1 || kind == 4)
    faster += 6;
  for (const auto& [id, count] : march.army)
    if (count) slowest = std::min(slowest, row("cfg_soldier", id)["speed"].toNumber());
  const double time = secondsToMarch(distance(march.from, to), slowest, faster),
               toThrone = lord.property("ThroneAtkArmySpeed");
  return status == TROOP_STATE_OCCUPY && toThrone > 0 ? std::min(time, toThrone) : time;
}

double Marches::load(const March& march) const {
  double sum = 0;
  for (const auto& [id, count] : march.army)
    sum += double(count) * row("cfg_soldier", id)["carry"].toNumber();
  return std::floor(sum * (1 + march.lord->property("Carry") + shipBonus(march, "Carry")) + 1e-6);
}

bool Marches::tire(Lord& lord, const March& march) const {
  enum : int64_t { ofHero = 20, ofBoss = 34, ofFight = 36 };  // rows of cfg_const
  const Guest guest = land_.guestAt(march.to);
  int64_t cost = 0;
  if (march.status == TROOP_STATE_ARCH) {
    cost = march.digs * constant(ofHero).toInt();
  } else if (march.status == TROOP_STATE_HERO_LEVEL || march.status == TROOP_STATE_MAZE_HUNT) {
    cost = constant(ofHero).toInt();
  } else if (row("map_rand_event_data", guest.find)["type"].toInt() >= 5) {
    cost = constant(ofFight).toInt();
  } else if (march.status == TROOP_STATE_ATTACK_BOSS) {
    const int64_t own = staminaOfBoss(row("boss_data", guest.monster));
    cost = constant(own ? own : ofBoss).toInt();
  }
  return lord.pay({{STAMINA, cost}});
}

// ---------------------------------------------------------------- orders

void Marches::send(Lord& lord, const Value& c) {
  March march{.lord = &lord,
              .id = last_ + 1,
              .status = c["status"].toInt(),
              .from = tileOf(c, "ox", "oy"),
              .to = tileOf(c),
              .team = joinsRally(c["status"].toInt()) ? c["teamId"].toInt() : 0,
              .digs = c["archtime"].toInt(),
              .ship = c["shipType"].toInt(),
              .pet = c["pet"].toInt()};
  for (const Value& kind : c["army"].items()) march.army[kind["id"].toInt()] += kind["num"].toInt();
  march.sent = march.army;

  // Who is in the city, or in the stronghold there.
  Land::Place* place = land_.at(march.from);
  Army* hold = place && place->owner == &lord && place->hold ? &place->hold->soldiers : nullptr;
  for (const auto& [id, count] : march.army)
    if (count <= 0 || (hold ? *hold : lord.soldiers)[id] < count) return lord.refuse("SOLDIER_NOT_ENOUGH");
  const auto most = lord.marchSize() + int64_t(shipBonus(march, "BingliAdd"));
  if (march.army.empty() || sizeOf(march.army) > most) return lord.refuse("SOLDIER_NOT_ENOUGH");
  if (std::ssize(of(lord)) >= int64_t(lord.property("TroopsAdd")))
    return lord.refuse("FORBIDDEN_ARMY_DP_OPERATION");

  if (const Lord* city = land_.cityOn(march.to)) march.to = land_.cities.at(city->uid).tile;
  const Lord* owner = ownerOf(march.to);
  const bool isHostile = owner && owner != &lord && !areAllies(*owner, lord);
  if (isHostile && land_.cities.at(owner->uid).isProtected()) return lord.refuse("PROTECTED_PALYER");
  if (march.status == TROOP_STATE_OCCUPY) {
    const auto state = world_.part<Kingdom>().state();
    if (state == Kingdom::closed || state == Kingdom::ruled) return lord.refuse("CAN_NOT_ATTACK");
    if (!allianceOf(lord)) return lord.refuse("FAMILY_NOT_IN");
    march.to = Kingdom::throne;
  }
  if (joinsRally(march.status)) {
    if (!all.contains(march.team) || !isRallyCall(all.at(march.team).status))
      return lord.refuse("TEAM_NOT_FOUND");
    int64_t soldiers = sizeOf(march.army);
    for (const March* one : team(march.team)) soldiers += sizeOf(one->army);
    if (soldiers > all.at(march.team).lord->rallySize()) return lord.refuse("TEAM_THAN_MAX_SOLIDER");
  }
  if (!tire(lord, march)) return;
  if (march.status == TROOP_STATE_HERO_LEVEL)  // HeroLevels.cpp fights it at once
    return void(
        lord.hear({MsgType::MSG_HEROLEVEL_CONQUER_RESULT,
                   Value::table({{"level", c["ox"]}, {"posi", c["oy"]}, {"army", pairsOf(march.army)}})}));
  if (march.status == TROOP_STATE_MAZE_HUNT)  // and activities/maze.cpp this one
    return void(lord.hear({MsgType::MAZE_FIGHT_RESULT, Value::table({{"army", pairsOf(march.army)}})}));

  if (!hold) march.from = land_.cities.at(lord.uid).tile;
  march.home = march.from;
  for (const auto& [id, count] : march.army) hold ? void((*hold)[id] -= count) : lord.addSoldiers(id, -count);
  if (hold) land_.changedHold(march.from);
  const bool calls = isRallyCall(march.status);
  if (calls) march.team = march.id;
  March& known = all[++last_] = march;
  begin(known, march.status,
        calls ? 60'000 * c["waitTime"].toInt() : int64_t(1000 * seconds(march, march.to)));
  changed(known, MsgType::WORLD_ARMY_DP);
  lord.did({march.team ? Deed::rallied : Deed::marched, march.status, sizeOf(march.army)});
  if (isHostile) {
    land_.cities.at(lord.uid).shieldUntil = 0;  // who attacks can be attacked
    warn(known, true);
  }
  if (calls || joinsRally(march.status))
    for (const Lord* one : world_.lords)
      if (one == &lord || areAllies(*one, lord))
        one->tell(calls ? MsgType::WORLD_TEAM_CREATE : MsgType::WORLD_TEAM_ADD, Value::table({{"atc", 1}}));
}

void Marches::scout(Lord& lord, Tile tile) {
  const Lord* owner = ownerOf(tile);
  if (owner && land_.cities.at(owner->uid).isProtected()) return lord.refuse("PROTECTED_PALYER");
  const Tile city = land_.cities.at(lord.uid).tile;
  const int64_t id = ++last_;
  March& march = all[id] = {.lord = &lord, .id = id, .from = city, .to = tile, .home = city};
  begin(march, SCOUTING, int64_t(1000 * seconds(march, tile)));
  changed(march, MsgType::WORLD_ARMY_DP);
  if (owner && owner != &lord) warn(march, true);
}

/// To whom it marches against.
void Marches::warn(const March& march, bool comes) const {
  const Lord* victim = ownerOf(march.to);
  if (!victim || victim == march.lord || areAllies(*victim, *march.lord)) return;
  if (!comes) return victim->tell(MsgType::ROLE_BE_ATTACK_ALERT_REMOVE, Value::table({{"uid", march.id}}));
  const Value& own = march.lord->info();
  Value warning = Value::table({{"uid", march.id},
                                {"name", own["name"]},
                                {"family", own["familyName"]},
                                {"shorName", own["shorName"]},
                                {"time", serverNow()},
                                {"ox", march.from.x},
                                {"oy", march.from.y},
                                {"x", march.to.x},
                                {"y", march.to.y},
                                {"status", march.status},
                                {"countTime", march.left()}});
  if (land_.cityOn(march.to)) warning.set("city", 1);
  victim->tell(MsgType::ROLE_BE_ATTACK_ALERT, warning);
}

void Marches::hurry(March& march) {
  march.time /= 2;
  wait(march, march.left() / 2);
  changed(march);
}

void Marches::turnBack(March& march) {
  if (march.status == TROOP_STATE_RETURN) return;
  if (isRallyCall(march.status)) return comeHome(march.id);  // it has never left
  const int64_t gone = march.time - march.left();
  const bool walks = !march.stays() && march.status != TROOP_STATE_DEFEND && march.left() > 0;
  if (walks) warn(march, false);
  if (!march.stays()) march.from = march.to;
  march.to = march.home;
  march.team = 0;
  begin(march, TROOP_STATE_RETURN, walks ? march.time : int64_t(1000 * seconds(march, march.to)));
  if (walks) wait(march, gone);
  changed(march);
}

void Marches::dissolve(int64_t leader) {
  for (March* march : team(leader)) {
    march->lord->tell(MsgType::WORLD_TEAM_RELEASE, Value::table({{"teamId", leader}}));
    turnBack(*march);
  }
}

// ---------------------------------------------------------------- what it does

void Marches::begin(March& march, int64_t status, int64_t time) {
  march.status = status;
  march.time = time;
  wait(march, time);
}

void Marches::wait(March& march, int64_t left) {
  march.until = serverNow() + left;
  if (left >= forEver) return;
  march.lord->begin({.time = left, .done = [this, id = march.id, change = ++march.changes](const Lord::Job&) {
                       if (const auto known = all.find(id);
                           known != all.end() && known->second.changes == change)
                         arrive(known->second);
                     }});
}

void Marches::stay(March& march, int64_t status, int64_t time) {
  std::swap(march.from, march.to);
  begin(march, status, time);
  changed(march);
}

void Marches::comeHome(int64_t id) {
  const March march = all[id];
  all.erase(id);
  Land::Place* place = land_.at(march.home);
  const bool isHold = place && place->owner == march.lord && place->hold;
  for (const auto& [kind, count] : march.army)
    isHold ? void(place->hold->soldiers[kind] += count) : march.lord->addSoldiers(kind, count);
  if (isHold) land_.changedHold(march.home);
  const Value gone =
      Value::table({{"list", Value::list({Value::table({{"id", id}, {"uid", march.lord->uid}})})}});
  for (const Lord* lord : world_.lords)
    if (lord == march.lord || land_.isSeen(march.home, *lord))
      lord->tell(MsgType::WORLD_MAP_ARMY_REMOVE_TABLE, gone);
  march.lord->tell(MsgType::ARMY_QUEUENUM_UPDATE, Value::table({{"n", of(*march.lord).size()}}));
  constexpr int64_t gain = 19;
  march.lord->give(march.loot, gain);
}

void Marches::arrive(March& march) {
  march.until = serverNow();
  warn(march, false);
  switch (march.status) {
    case TROOP_STATE_RETURN:
      return comeHome(march.id);
    case SCOUTING:
      look(march);
      return turnBack(march);
    case TROOP_STATE_RALLY_WAIT:
    case TROOP_STATE_RALLY_WAIT_3:
      return setOutTogether(march);
    case TROOP_STATE_RALLY_MARCH:
    case TROOP_STATE_RALLY_MARCH_2:
      if (!all.contains(march.team) || !isRallyCall(all.at(march.team).status)) return turnBack(march);
      stay(march, TROOP_STATE_RALLY_WAIT_2, forEver);
      return march.lord->tell(MsgType::WORLD_TEAM_ARMY_WAIT);
    case TROOP_STATE_STATION:
      return stay(march, TROOP_STATE_STATIONED, forEver);
    case TROOP_STATE_REINFORCE:
      if (const Lord* host = land_.cityOn(march.to))
        helpers[host->uid].push(Value::table({{"name", march.lord->info()["name"]},
                                              {"num", sizeOf(march.army)},
                                              {"time", serverNow() / 1000}}));
      begin(march, TROOP_STATE_DEFEND, forEver);
      return changed(march);
    case TROOP_STATE_MOBILIZE:
      march.home = march.to;
      return comeHome(march.id);
    case TROOP_STATE_ARCH:
      return dig(march);
    case TROOP_STATE_DIGGING:
      march.lord->did({Deed::dug, 0, march.digs});
      march.lord->hear({MsgType::MSG_ARCH_INCOME_TIPS,
                        Value::table({{"x", march.from.x}, {"y", march.from.y}, {"digs", march.digs}})});
      return turnBack(march);
    case TROOP_STATE_FORT_TRIAL:  // FortHeroes.cpp knows how it goes on
      march.lord->hear(
          {MsgType::WORLD_FORT_HERO_BUFF,
           Value::table({{"x", march.to.x}, {"y", march.to.y}, {"power", int64_t(strengthOf(march.army))}})});
      return turnBack(march);
    case TROOP_STATE_EVENT_OCCUPY:
    case TROOP_STATE_EXPLORE:
    case TROOP_STATE_PLUNDER:
      return gather(march);
    case TROOP_STATE_RALLY_JOINED:
    case TROOP_STATE_RALLY_JOINED_2:
      if (march.team != march.id) return;  // its leader fights for all
      [[fallthrough]];
    default:
      return fight(march);
  }
}

void Marches::setOutTogether(March& leader) {
  int64_t time = 0;
  const auto armies = team(leader.id);
  std::vector<March*> ready;
  for (March* march : armies) {
    if (march != &leader && march->status != TROOP_STATE_RALLY_WAIT_2) {
      turnBack(*march);  // too late
      continue;
    }
    march->from = leader.from;
    march->to = leader.to;
    time = std::max(time, int64_t(1000 * seconds(*march, leader.to)));
    ready.push_back(march);
  }
  for (March* march : ready) {
    begin(*march, TROOP_STATE_RALLY_JOINED, time);
    changed(*march);
    march->lord->tell(MsgType::WORLD_TEAM_ARMY_WAIT);
  }
  warn(leader, true);
}

// ---------------------------------------------------------------- what lies on the land

void Marches::dig(March& march) {
  double time = 0;
  for (const Value& row : rows("book_speed").items())
    if (const double way = distance(march.from, march.to);
        row["dist1"].toNumber() <= way && way < row["dist2"].toNumber())
      time = row["time"].toNumber() / (1 + march.lord->property("ArchSpeed"));
  stay(march, TROOP_STATE_DIGGING, int64_t(1000 * time * double(march.digs)));
}

/// Some finds are guarded, others take their time.
void Marches::gather(March& march) {
  const Tile at = march.status == TROOP_STATE_EVENT_OCCUPY ? march.from : march.to;
  Guest guest = land_.guestAt(at);
  const Value& find = row("map_rand_event_data", guest.find);
  if (!find) return turnBack(march);
  if (find["type"].toInt() >= 5) return fight(march);
  const int64_t carried = std::min(int64_t(load(march)), guest.left);
  const int64_t pace = 10 * find["caijilv"].toInt(1);  // a second
  if (march.status != TROOP_STATE_EVENT_OCCUPY)
    return stay(march, TROOP_STATE_EVENT_OCCUPY, 1000 * carried / pace);
  march.loot = {{contentsOf(find["reward"])[0].first, carried}};
  march.lord->did({Deed::found, guest.find});
  guest.left -= carried;
  if (!guest.left) guest.find = 0;
  land_.put(at, guest);
  turnBack(march);
}

/// What scouts see, and that they were seen.
void Marches::look(const March& march) {
  const Tile at = march.to;
  Lord& lord = *march.lord;
  const Battle there = battleAt(at, TROOP_STATE_ATTACK_BOSS);
  Lord* owner = there.defenders.front().lord;
  Value content = Value::table({{"x", at.x}, {"y", at.y}, {"rType", 1}, {"success", true}});
  const auto introduce = [&](Lord& one, const std::array<const char*, 4>& fields) {
    constexpr const char* known[] = {"name", "level", "head", "country"};
    for (size_t i = 0; i < fields.size(); ++i) content.set(fields[i], one.info()[known[i]]);
  };
  introduce(lord, {"attacker", "alv", "atkHead", "atkCountry"});
  owner ? introduce(*owner, {"defender", "dlv", "dfdHead", "defCountry"})
        : content.set("defender", there.name);

  Army army;
  int64_t traps = 0;
  for (const Troop& troop : there.defenders)
    for (const auto& [id, count] : troop.army) (isTrap(id) ? traps : army[id]) += count;
  Value seen = Value::table({{"npc", !owner}, {"army", pairsOf(army)}});
  if (traps) seen.set("trap", Value::table({{"num", traps}}));
  if (owner && land_.cityOn(at)) {
    Amounts goods;
    for (int64_t good = FOOD; good <= GOLD; ++good) goods.emplace_back(good, owner->owned(good));
    seen.set("item", listOf(goods));
  }
  mailTo(lord, SCOUTS, Value::table({{"content", content}}), {seen});
  lord.did({Deed::scouted});
  if (!owner || owner == &lord) return;
  Value warning = content.copy();
  warning.set("rType", 2);
  mailTo(*owner, SCOUTS, Value::table({{"content", warning}}), {Value::table()});
}

// ---------------------------------------------------------------- battles

Battle Marches::battleAt(Tile at, int64_t status) {
  const Value& ground = Land::ground(at);
  Battle battle{.at = at, .name = ground["name"].toText(), .level = ground["landlv"].toInt()};
  Lord* city = land_.cityOn(at);
  const Guest guest = land_.guestAt(at);
  const auto guardedBy = [&](const Value& npc) {
    battle.defenders.push_back({.name = battle.name, .army = guardsFrom(npc)});
  };
  if (city) {
    constexpr double wallsThatDouble = 50'000;
    battle.over = status == TROOP_STATE_RALLY_JOINED ? Battle::CITY_RALLY : Battle::CITY;
    battle.name.clear();
    battle.harder = 1 + double(land_.cities.at(city->uid).wallsLeft()) / wallsThatDouble;
    battle.defenders.push_back({.lord = city, .army = city->soldiers, .home = at, .source = &city->soldiers});
  } else if (status != TROOP_STATE_ATTACK && guest) {
    const Value& row =
        guest.monster ? ::row("boss_data", guest.monster) : ::row("map_rand_event_data", guest.find);
    battle.over = guest.monster ? Battle::MONSTER : Battle::FIND;
    battle.name = row["name"].toText();
    battle.defenders.push_back({.name = battle.name, .army = guest.army()});
    return battle;
  } else if (at == Kingdom::throne) {
    battle.over = Battle::THRONE;
    battle.name = "tid90961";
  } else if (const Value& fort = Land::fortRow(at)) {
    battle.over = Battle::FORT;
    battle.name = fort["name"].toText();
    guardedBy(fort["capNpc"]);
  } else {
    Land::Place* place = land_.at(at);
    if (place && place->hold) {
      battle.over = Battle::STRONGHOLD;
      Army& garrison = place->hold->soldiers;
      battle.defenders.push_back({.lord = place->owner, .army = garrison, .home = at, .source = &garrison});
    } else if (place) {
      battle.defenders.push_back({.lord = place->owner, .home = at});
    }
    guardedBy(ground["npc"]);
  }
  for (March* guard : guards(at))
    battle.defenders.push_back(
        {.lord = guard->lord, .army = guard->army, .home = guard->home, .source = &guard->army});
  if (battle.defenders.empty()) battle.defenders.push_back({.name = battle.name});
  return battle;
}

void Marches::fight(March& leader) {
  const Tile at = leader.to;
  const auto armies = leader.team ? team(leader.team) : std::vector{&leader};
  Battle battle = battleAt(at, leader.status);
  Lord* victim = battle.defenders.front().lord;
  const Kingdom& kingdom = world_.part<Kingdom>();
  const bool isThrone = battle.over == Battle::THRONE,
             isOurs = victim && (victim == leader.lord || areAllies(*victim, *leader.lord)),
             isGone = leader.status == TROOP_STATE_ATTACK_BOSS && battle.over != Battle::MONSTER,
             isPeace = victim && (isOurs || land_.cities.at(victim->uid).isProtected() ||
                                  (isThrone && kingdom.isInForce(Kingdom::peace, allianceOf(*victim))));
  if (isThrone && victim && kingdom.isInForce(Kingdom::oil, allianceOf(*victim))) battle.harder *= 1.5;
  if (!isGone && !isPeace) {
    constexpr int64_t byDistance = 17;
    if (!victim) battle.harder += distance(leader.from, at) * constant(byDistance).toNumber();
    for (March* march : armies)
      battle.attackers.push_back(
          {.lord = march->lord, .army = march->army, .home = march->home, .source = &march->army});
    battle.fight();
    if (victim)
      for (const auto& [id, count] : victim->soldiers) victim->addSoldiers(id, 0);
    if (battle.over == Battle::MONSTER) wound(battle);
    if (battle.over == Battle::STRONGHOLD) land_.changedHold(at);
    if (battle.won) win(battle, armies);
    if (victim && battle.over >= Battle::CITY) {
      const auto placeOf = [](Lord& lord) {
        return lord.info()["x"].toText() + "," + lord.info()["y"].toText();
      };
      const Value &attacker = leader.lord->info()["name"], &defender = victim->info()["name"];
      Alliances& alliances = world_.part<Alliances>();
      if (Alliance* own = alliances.of(*leader.lord))
        Alliances::note(*own, 6, {attacker, placeOf(*leader.lord), defender});
      if (Alliance* own = alliances.of(*victim))
        Alliances::note(*own, 8, {defender, placeOf(*victim), attacker});
      if (!battle.won) victim->did({Deed::wonDefence, leader.lord->uid});
    }
    battle.report();
    if (leader.team) note(battle);
    for (const March* march : armies)
      march->lord->tell(
          MsgType::WORLD_BATTLE_EFFECT,
          Value::table({{"x", at.x}, {"y", at.y}, {"damage", battle.damage}, {"success", battle.won}}));
  }
  if (!isThrone || !(battle.won || isOurs)) {
    for (March* march : armies) turnBack(*march);
    return;
  }
  if (!isOurs)
    for (March* loser : guards(at)) turnBack(*loser);
  stay(leader, TROOP_STATE_THRONE_STATIONED, forEver);
  world_.part<Kingdom>().occupied();
}

/// Both alliances remember a rally.
void Marches::note(const Battle& battle) {
  const auto side = [](const std::vector<Troop>& troops) {
    const Troop& first = troops.front();
    return Value::table({{"name", first.lord ? first.lord->info()["name"] : Value(first.name)},
                         {"playerNum", troops.size()},
                         {"x", first.home.x},
                         {"y", first.home.y}});
  };
  constexpr int64_t attacked = 3, defended = 4;
  for (const bool attacks : {true, false}) {
    const Lord* lord = (attacks ? battle.attackers : battle.defenders).front().lord;
    if (lord)
      history[allianceOf(*lord)].push(Value::table({{"win", attacks == battle.won},
                                                    {"rType", attacks ? attacked : defended},
                                                    {"time", serverNow()},
                                                    {"attacker", side(battle.attackers)},
                                                    {"defener", side(battle.defenders)}}));
  }
}

/// It keeps its wounds for whoever comes next.
void Marches::wound(Battle& battle) {
  Guest guest = land_.guestAt(battle.at);
  battle.damage = guest.left;
  guest.left = std::min(guest.left, sizeOf(battle.defenders.front().army) * Guest::healthOfOne);
  battle.damage -= guest.left;
  for (const Troop& troop : battle.attackers) troop.lord->did({Deed::struck, guest.monster, battle.damage});
  land_.put(battle.at, guest);
}

void Marches::win(Battle& battle, const std::vector<March*>& armies) {
  Lord& lord = *armies.front()->lord;
  Lord* victim = battle.defenders.front().lord;
  const Guest guest = land_.guestAt(battle.at);
  const auto reward = [&](const Value& goods) {
    battle.loot = contentsOf(goods);
    for (March* march : armies) march->loot = battle.loot;
  };
  switch (battle.over) {
    case Battle::CITY:
    case Battle::CITY_RALLY:
      return plunder(battle, armies);
    case Battle::MONSTER:
      reward(row("boss_data", guest.monster)["rewardShow"]);
      for (const March* march : armies) march->lord->did({Deed::beaten, guest.monster});
      return land_.put(battle.at, {.until = guest.until});
    case Battle::FIND:
      reward(row("map_rand_event_data", guest.find)["reward"]);
      lord.did({Deed::found, guest.find});
      return land_.put(battle.at, {.until = guest.until});
    case Battle::FORT:
      if (!allianceOf(lord)) return;
      battle.taken = true;
      land_.take(battle.at, &lord);
      return lord.did({Deed::tookFort});
    case Battle::THRONE:
      return;
    case Battle::LAND:
    case Battle::STRONGHOLD:
      break;
  }
  reward("9006:80");
  if (victim && !land_.isNear(lord, battle.at)) return land_.give(battle.at, nullptr);
  if (land_.sizeOf(lord) >= int64_t(lord.property("LandNumAdd"))) return;
  battle.taken = true;
  land_.give(battle.at, &lord);
  lord.did({Deed::conquered, Land::ground(battle.at)["id"].toInt()});
}

/// Half of what no store protects, as far as they can carry it. The walls suffer.
void Marches::plunder(Battle& battle, const std::vector<March*>& armies) {
  Lord& victim = *battle.defenders.front().lord;
  City& city = land_.cities.at(victim.uid);
  battle.damage = city.wallsLeft() / 3;
  city.damage = city.walls() - city.wallsLeft() + battle.damage;
  city.damagedAt = serverNow();
  Lord& leader = *armies.front()->lord;
  if (!city.captor && allianceOf(leader) && city.wallsLeft() < city.walls() / 2) {
    city.captor = allianceOf(leader);
    city.ransom = 0;
    land_.tellCaptor(victim);
  }
  constexpr const char* stores[] = {"protectFood", "protectWood", "protectStone", "protectGold"};
  double room = 0, there = 0;
  for (const March* march : armies) room += load(*march);
  for (int64_t good = FOOD; good <= GOLD; ++good) {
    const int64_t open = victim.owned(good) - victim.info()[stores[good - FOOD]].toInt();
    battle.loot.emplace_back(good, std::max<int64_t>(open / 2, 0));
    there += double(battle.loot.back().second);
  }
  for (auto& [good, count] : battle.loot) {
    count = int64_t(double(count) * std::min(1.0, room / std::max(there, 1.0)));
    victim.give({{good, -count}});
    leader.did({Deed::plundered, good, count});
    for (March* march : armies)
      march->loot.emplace_back(good, int64_t(double(count) * load(*march) / std::max(room, 1.0)));
  }
  leader.did({Deed::wonAttack, victim.uid});
}

// ---------------------------------------------------------------- what lords see

Value Marches::told(const March& march, const Lord& viewer) const {
  enum Whose : int64_t { strangers = -1, allied, own };
  const Value& info = march.lord->info();
  Value told = Value::table({{"id", march.id},
                             {"uid", march.lord->uid},
                             {"name", info["name"]},
                             {"shorName", info["shorName"]},
                             {"familyName", info["familyName"]},
                             {"status", march.status},
                             {"ox", march.from.x},
                             {"oy", march.from.y},
                             {"x", march.to.x},
                             {"y", march.to.y},
                             {"time", march.time},
                             {"countdown", march.left()},
                             {"type", march.lord == &viewer            ? own
                                      : areAllies(*march.lord, viewer) ? allied
                                                                       : strangers},
                             {"teamUid", march.team},
                             {"pet", march.pet},
                             {"armySkin", info["armySkin"]},
                             {"armyAdornment", info["armyAdornment"]},
                             {"leader", int64_t(march.team == march.id || !march.team)},
                             {"power", int64_t(strengthOf(march.army))},
                             {"tm", march.id}});
  if (march.status == TROOP_STATE_DIGGING)
    told.set("archBookTime", march.time / std::max<int64_t>(march.digs, 1));
  if (const Guest guest = land_.guestAt(march.from); march.status == TROOP_STATE_EVENT_OCCUPY) {
    told.set("cTotalData", std::min(int64_t(load(march)), guest.left));
    told.set("cData", 0);
    told.set("cSpeed", 10 * row("map_rand_event_data", guest.find)["caijilv"].toInt(1));
  }
  return told;
}

void Marches::tellAll(const Lord& lord) const {
  Value list = Value::list();
  for (const auto& [id, march] : all)
    if (march.lord == &lord || land_.isSeen(march.from, lord) || land_.isSeen(march.to, lord))
      list.push(told(march, lord));
  if (list.size()) lord.tell(MsgType::WORLD_ARMY_DP, Value::table({{"list", list}}));
}

void Marches::changed(const March& march, MsgType type) const {
  for (const Lord* lord : world_.lords)
    if (march.lord == lord || land_.isSeen(march.from, *lord) || land_.isSeen(march.to, *lord))
      lord->tell(type, Value::table({{"list", Value::list({told(march, *lord)})}}));
}
