#include "practice/Marches.h"

#include <algorithm>
#include <cmath>

#include "practice/Alliances.h"
#include "practice/Deed.h"
#include "practice/features/FortHeroes.h"
#include "practice/features/HeroLevels.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Mails.h"
#include "practice/features/Map.h"
#include "practice/features/Relics.h"
#include "practice/features/StrangeLand.h"
#include "practice/features/Warships.h"
#include "practice/features/activities/maze.h"
#include "practice/news.h"
#include "practice/tables.h"
#include "protocol/codes.h"
#include "tables/formulas.h"
#include "tables/gameConstants.h"
#include "tables/places.h"

namespace {

constexpr int64_t SCOUTING = TROOP_STATE_ARCH_DONE;  // what the client calls it
constexpr int64_t settlesFrom = 7;  // the level of a town centre that lets armies stay abroad
constexpr int64_t waitingTimes[] = {5 * minute, 10 * minute, 20 * minute, 30 * minute};  // of rallies
/// What a lord sends armies for; all else becomes of them on the way.
constexpr int64_t orders[] = {
    TROOP_STATE_EXPLORE,       TROOP_STATE_ATTACK,      TROOP_STATE_STATION,    TROOP_STATE_ARCH,
    TROOP_STATE_MOBILIZE,      TROOP_STATE_ATTACK_BOSS, TROOP_STATE_RALLY_WAIT, TROOP_STATE_REINFORCE,
    TROOP_STATE_RALLY_MARCH,   TROOP_STATE_FORT_TRIAL,  TROOP_STATE_OCCUPY,     TROOP_STATE_RALLY_WAIT_3,
    TROOP_STATE_RALLY_MARCH_2, TROOP_STATE_HERO_LEVEL,  TROOP_STATE_PLUNDER,    TROOP_STATE_MAZE_HUNT};

double shipBonus(const March& march, std::string_view name) {
  const auto ship = march.lord->warships.find(march.ship);
  return ship == march.lord->warships.end() ? 0 : ship->second.bonus(name);
}

bool isRallyCall(int64_t status) {
  return status == TROOP_STATE_RALLY_WAIT || status == TROOP_STATE_RALLY_WAIT_3;
}
bool joinsRally(int64_t status) {
  return status == TROOP_STATE_RALLY_MARCH || status == TROOP_STATE_RALLY_MARCH_2;
}

}  // namespace

int64_t March::left() const { return leftUntil(until); }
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

Army Marches::outside(const Lord& lord) const {
  Army outside = lord.digging;
  const auto add = [&](const Army& army) {
    for (const auto& [id, count] : army) outside[id] += count;
  };
  for (const auto& [id, march] : all)
    if (march.lord == &lord) add(march.army);
  for (const auto& [tile, place] : land_.owned())
    if (place.owner == &lord && place.hold) add(place.hold->soldiers);
  return outside;
}

std::vector<March*> Marches::team(int64_t leader) {
  std::vector<March*> marches;
  for (auto& [id, march] : all)
    if (march.team == leader && leader) marches.push_back(&march);
  return marches;  // the leader has the lowest number
}

std::vector<March*> Marches::guards(Tile tile, bool isAbroad) {
  std::vector<March*> marches;
  for (auto& [id, march] : all)
    if (march.isAbroad == isAbroad &&
        (((march.status == TROOP_STATE_STATIONED || march.status == TROOP_STATE_THRONE_STATIONED) &&
          march.from == tile) ||
         (march.status == TROOP_STATE_DEFEND && march.to == tile)))
      marches.push_back(&march);
  return marches;
}

int64_t Marches::helpFor(const Lord& lord) {
  const Tile city = land_.cities.at(lord.uid).tile;
  int64_t sum = comingFor(TROOP_STATE_REINFORCE, city) + comingFor(TROOP_STATE_STATION, city);
  for (const March* guard : guards(city)) sum += sizeOf(guard->army);
  return sum;
}

int64_t Marches::comingFor(int64_t status, Tile to) const {
  int64_t sum = 0;
  for (const auto& [id, march] : all)
    if (march.status == status && march.to == to) sum += sizeOf(march.army);
  return sum;
}

bool Marches::isCalled(const March& march) { return isRallyCall(march.status); }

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
  const bool isHere = !march.isAbroad;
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
  if (const Lord* victim = isHere ? land_.cityOn(to) : nullptr;
      victim && victim != &lord && !areAllies(*victim, lord))
    faster += lord.property("AtkCitySpeed");
  if (const int64_t kind = row("boss_data", land_.guestAt(to).monster)["type"].toInt();
      isHere && (kind == 1 || kind == 4))
    faster += 6;
  for (const auto& [id, count] : march.army)
    if (count) slowest = std::min(slowest, row("cfg_soldier", id)["speed"].toNumber());
  double time = secondsToMarch(distance(march.from, to), slowest, faster);
  if (march.isAbroad && world_.part<StrangeLand>().isAt(lord, StrangeLand::flags))
    time *= double(contentsOf(constant(TIME_IN_FLAG_BATTLE))[0].second) / 100;
  const double toThrone = lord.property("ThroneAtkArmySpeed");
  return status == TROOP_STATE_OCCUPY && toThrone > 0 ? std::min(time, toThrone) : time;
}

double Marches::load(const March& march) const {
  double sum = 0;
  for (const auto& [id, count] : march.army)
    sum += double(count) * row("cfg_soldier", id)["carry"].toNumber();
  return std::floor(sum * (1 + march.lord->property("Carry") + shipBonus(march, "Carry")) + 1e-6);
}

std::string Marches::numberOf(const March& march) {
  const auto own = of(*march.lord);
  return std::to_string(std::ranges::find(own, &march) - own.begin() + 1);
}

bool Marches::tire(Lord& lord, const March& march) const {
  const Guest guest = march.isAbroad ? Guest() : land_.guestAt(march.to);
  int64_t cost = 0;
  if (march.status == TROOP_STATE_ARCH) {
    cost = march.digs * constant(STAMINA_FOR_HERO).toInt();
  } else if (guest.isGuarded()) {
    cost = constant(STAMINA_FOR_EVENT).toInt();
  } else if (march.status == TROOP_STATE_ATTACK_BOSS || (isRallyCall(march.status) && guest.monster)) {
    const int64_t own = staminaOfBoss(row("boss_data", guest.monster));
    cost = constant(own ? own : STAMINA_FOR_BOSS).toInt();
  } else if (const auto rally = all.find(march.team);
             rally != all.end() && !march.isAbroad && land_.guestAt(rally->second.to).monster) {
    cost = constant(STAMINA_FOR_DRAGON).toInt();
  }
  return lord.pay({{STAMINA, cost}});
}

// ---------------------------------------------------------------- orders

March Marches::planned(Lord& lord, const Value& c) const {
  March march{.lord = &lord,
              .id = last_ + 1,
              .status = c["status"].toInt(),
              .from = tileOf(c, "ox", "oy"),
              .to = tileOf(c),
              .time = minute * c["waitTime"].toInt(),
              .team = joinsRally(c["status"].toInt()) ? c["teamId"].toInt() : 0,
              .digs = c["archtime"].toInt(),
              .ship = c["shipType"].toInt(),
              .pet = c["petDefId"].toInt()};
  for (const Value& kind : c["army"].items()) march.army[kind["id"].toInt()] += kind["num"].toInt();
  march.sent = march.army;
  const StrangeLand& strange = world_.part<StrangeLand>();
  march.isAbroad = strange.hears(lord, c);
  if (march.isAbroad) {
    if (const auto* city = strange.friendAt(lord, march.to)) march.to = city->city;
    const bool joins = march.status == TROOP_STATE_OCCUPY || march.status == TROOP_STATE_REINFORCE;
    if (joins && strange.isOurs(lord, march.to)) march.status = TROOP_STATE_STATION;  // those who are there
    return march;
  }
  if (const auto leader = all.find(march.team); leader != all.end()) march.to = leader->second.from;
  if (const Lord* city = land_.cityOn(march.to)) march.to = land_.cities.at(city->uid).tile;
  if (march.status == TROOP_STATE_OCCUPY) march.to = Kingdom::throne;
  return march;
}

/// Why it can't set out, as the client knows it; empty if it can. `there`: who are where it begins.
std::string_view Marches::obstacle(const March& march, const Army& there) {
  const Lord& lord = *march.lord;
  if (!std::ranges::count(orders, march.status)) return "FORBIDDEN_ARMY_DP_OPERATION";
  const auto isThere = [&](const auto& kind) {
    const auto known = there.find(kind.first);
    return kind.second > 0 && known != there.end() && known->second >= kind.second && !isTrap(kind.first);
  };
  const int64_t most = lord.marchSize() + int64_t(shipBonus(march, "BingliAdd")),
                soldiers = sizeOf(march.army);
  if (march.army.empty() || !std::ranges::all_of(march.army, isThere) || soldiers > most)
    return "SOLDIER_NOT_ENOUGH";
  if (const auto alert = obstacleToSail(lord, march.ship); !alert.empty()) return alert;
  // These two are fought at once, beside all marches.
  if (march.status == TROOP_STATE_HERO_LEVEL || march.status == TROOP_STATE_MAZE_HUNT) return "";
  // The map tells how many can still leave, and knows none of another one.
  if (std::ranges::count(of(lord), march.isAbroad, &March::isAbroad) >= int64_t(lord.property("TroopsAdd")))
    return "FORBIDDEN_ARMY_DP_OPERATION";
  if (isCalled(march) && !std::ranges::count(waitingTimes, march.time)) return "TEAM_WAIT_TIME_ERROR";
  if (march.isAbroad && !joinsRally(march.status)) {
    const StrangeLand& strange = world_.part<StrangeLand>();
    if (isCalled(march) && strange.visitors.at(&lord).captor) return "CAPTINEING";
    const bool stays =
        march.status == TROOP_STATE_STATION || (isCalled(march) && strange.isOurs(lord, march.to));
    return strange.obstacle(lord, march.to, stays);
  }
  return joinsRally(march.status) ? obstacleToRally(march) : obstacleThere(march);
}

/// Where it goes, and what it wants there.
std::string_view Marches::obstacleThere(const March& march) {
  const Lord &lord = *march.lord, *owner = ownerOf(march.to), *city = land_.cityOn(march.to);
  const bool isOwn = owner == &lord, isOurs = isOnSideOf(lord, owner);
  const auto isFull = [&] { return helpFor(*city) + sizeOf(march.army) > city->rallySize(); };
  switch (march.status) {
    case TROOP_STATE_STATION:
      if (!city && lord.townCentre()["level"].toInt() < settlesFrom) return "NEW_PLAYE_CANT_STATIONEDING";
      if (city && isOurs && !isOwn && isFull()) return "TEAM_THAN_MAX_SOLIDER";
      [[fallthrough]];
    case TROOP_STATE_EXPLORE:  // wild land has to be won first
      return mayStay(lord, march.to) ? "" : "NOT_MINE_LAND";
    case TROOP_STATE_ARCH:
      if (load(march) < double(march.digs * constant(LOAD_OF_DIG).toInt())) return "TROOP_NOTENOUGHT";
      return isOurs && !city ? "" : "NOT_MINE_LAND";
    case TROOP_STATE_MOBILIZE: {
      const Land::Place* place = land_.at(march.to);
      if (!isOwn || !(city || (place && place->hold))) return "STRONG_HOLD_NOT_FOUND";
      if (city) return "";
      const int64_t together =
          sizeOf(march.army) + sizeOf(place->hold->soldiers) + comingFor(march.status, march.to);
      return together > row("bastion_data", place->hold->level)["num"].toInt() ? "STRONG_SOLDIER_THAN_MAX"
                                                                               : "";
    }
    case TROOP_STATE_FORT_TRIAL:
      return obstacleToTrial(lord, march.to);
    case TROOP_STATE_REINFORCE:
      if (isOwn) return "TEAM_DEFENS_MINE";
      if (!city || !isOurs) return "TEAM_NOT_IN_FAMILY";
      return isFull() ? "TEAM_THAN_MAX_SOLIDER" : "";
    default:
      if (isOurs && (city || march.status == TROOP_STATE_ATTACK)) return "CAN_NOT_ATTACK";
      return march.status == TROOP_STATE_ATTACK && isHeldBy(lord, march.to) ? "FORTRESS_FAMILY"
                                                                            : obstacleToFight(march);
  }
}

std::string_view Marches::obstacleToFight(const March& march) {
  const Lord &lord = *march.lord, *city = land_.cityOn(march.to);
  if (!(city || Land::isDry(march.to) || Land::isFort(march.to) || march.to == Kingdom::throne))
    return "NOT_VAILD_POINT";
  if (march.status == TROOP_STATE_PLUNDER && !isHostile(march)) return "CAN_NOT_ATTACK";
  if (const Land::Place* place = land_.at(march.to);
      place && place->hold && isHostile(march) && !land_.isNear(lord, march.to))
    return "NOT_NEAR_ROAD";
  const Value& monster = row("boss_data", land_.guestAt(march.to).monster);
  if (isCalled(march)) {
    if (!(city || monster || march.to == Kingdom::throne)) return "TEAM_TARGET_NOT_CITY";
    if (land_.isCaptive(lord)) return "CAPTINEING";
    if (city && land_.isCaptive(*city)) return "THRONE_TARGET_CAPTIVED";
  }
  if (march.status != TROOP_STATE_ATTACK && monster["type"].toInt() == BOSS_OF_RUNES &&
      monster["level"].toInt() > lord.building(lord.plotOf("altar"))["out2"].toInt())
    return "RUNE_GUARD_LV_NOT_ENOUGHT";
  if (isHostile(march) && land_.cities.at(ownerOf(march.to)->uid).isProtected()) return "PROTECTED_PALYER";
  if (march.to == Kingdom::throne) {
    if (!world_.part<Kingdom>().isOpen()) return "CAN_NOT_ATTACK";
    if (!allianceOf(lord)) return "FAMILY_NOT_IN";
  }
  return "";
}

std::string_view Marches::obstacleToRally(const March& march) {
  const auto leader = all.find(march.team);
  if (leader == all.end() || !isCalled(leader->second) || !areAllies(*leader->second.lord, *march.lord) ||
      leader->second.isAbroad != march.isAbroad)
    return "TEAM_NOT_FOUND";
  const auto armies = team(march.team);
  if (std::ranges::count(armies, march.lord, &March::lord)) return "TEAM_ALREADY_IN";
  if (std::ssize(armies) >= mostLords) return "TEAM_THAN_MAX";
  int64_t together = sizeOf(march.army);
  for (const March* one : armies) together += sizeOf(one->army);
  return together > leader->second.lord->rallySize() ? "TEAM_THAN_MAX_SOLIDER" : "";
}

void Marches::send(Lord& lord, const Value& c) {
  March march = planned(lord, c);
  Land::Place* place = march.isAbroad ? nullptr : land_.at(march.from);
  Army* hold = place && place->owner == &lord && place->hold ? &place->hold->soldiers : nullptr;
  if (const auto alert = obstacle(march, hold ? *hold : lord.soldiers); !alert.empty())
    return lord.refuse(alert);
  if (march.status == TROOP_STATE_HERO_LEVEL)
    return fightLevel(lord, c["ox"].toInt(), c["oy"].toInt(), march.army);
  if (march.status == TROOP_STATE_MAZE_HUNT) return fightInMaze(lord, march.army);
  if (!tire(lord, march)) return;

  if (!hold && !march.isAbroad) march.from = land_.cities.at(lord.uid).tile;
  march.home = march.from;
  const bool calls = isRallyCall(march.status);
  if (calls) march.team = march.id;
  March& known = all[++last_] = march;
  known.army.clear();
  for (const auto& [id, count] : march.army) {  // kind by kind, so that they are his all the time
    known.army[id] = count;
    hold ? void((*hold)[id] -= count) : lord.addSoldiers(id, -count);
  }
  if (hold) land_.changedHold(march.from);
  setSail(lord, march.ship, Warship::withArmy);
  setStatus(known, march.status, calls ? march.time : int64_t(1000 * seconds(march, march.to)));
  changed(known, MsgType::WORLD_ARMY_DP);
  lord.did({march.team ? Deed::rallied : Deed::marched, march.status, sizeOf(march.army)});
  if (isHostile(march)) {
    endProtection(lord);
    warn(known, true);
  }
  if (calls) countRallies();
  if (calls && !known.isAbroad)
    for (const Lord* one : world_.lords)
      if (areAllies(lord, *one)) tellNews(*one, NOTICE_RALLY_CALLED, {lord.name, wordFor(known.to)});
  if (joinsRally(march.status))
    for (const Lord* one : world_.lords)
      if (isOnSideOf(lord, one))  // his own game goes to the map, to see him leave
        one->tell(one == &lord ? MsgType::WORLD_TEAM_ADD : MsgType::WORLD_TEAM_ARMY_WAIT);
}

void Marches::scout(Lord& lord, Tile tile) {
  const bool isAbroad = ::isAbroad(lord);
  const Lord* owner = isAbroad ? nullptr : ownerOf(tile);
  if (owner && land_.cities.at(owner->uid).isProtected()) return lord.refuse("PROTECTED_PALYER");
  const auto own = of(lord);
  if (std::ranges::count(own, SCOUTING, &March::status) >= int64_t(lord.property("TroopsAdd")))
    return lord.refuse("FORBIDDEN_ARMY_DP_OPERATION");
  const Tile city =
      isAbroad ? world_.part<StrangeLand>().visitors.at(&lord).city : land_.cities.at(lord.uid).tile;
  const int64_t id = ++last_;
  March& march = all[id] = {.lord = &lord, .id = id, .from = city, .to = tile, .home = city};
  march.isAbroad = isAbroad;
  setStatus(march, SCOUTING, int64_t(1000 * seconds(march, tile)));
  changed(march, MsgType::WORLD_ARMY_DP);
  warn(march, true);
}

bool Marches::isHostile(const March& march) const {
  const Lord* owner = march.isAbroad ? nullptr : ownerOf(march.to);
  return owner && owner != march.lord && !areAllies(*owner, *march.lord);
}

/// Until the watchtower of whom it marches against does. All hear of a rally at once.
int64_t Marches::untilSeen(const March& march) const {
  constexpr double withoutTower = 10;
  const Lord& victim = *ownerOf(march.to);
  const double sight = std::max(withoutTower, victim.building(victim.plotOf("tower"))["out2"].toNumber()),
               away = distance(march.from, march.to);
  const bool isSeen = isRallyCall(march.status) || away <= sight;
  return isSeen ? 0 : std::max<int64_t>(march.left() - int64_t(double(march.time) * sight / away), 0);
}

/// To whom it marches against.
void Marches::warn(const March& march, bool comes) {
  if (!isHostile(march)) return;
  const Lord* victim = ownerOf(march.to);
  if (!comes) return victim->tell(MsgType::ROLE_BE_ATTACK_ALERT_REMOVE, {{"uid", march.id}});
  if (const int64_t unseen = untilSeen(march))
    return world_.after(unseen, [this, id = march.id, change = march.changes] {
      if (const auto known = all.find(id); known != all.end() && known->second.changes == change)
        warn(known->second, true);
    });
  Value warning = Value::table({{"uid", march.id},
                                {"name", march.lord->name},
                                {"family", march.lord->familyName},
                                {"shorName", march.lord->shorName},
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

void Marches::tellWarnings(const Lord& lord) {
  for (const auto& [id, march] : all) {
    const bool comes = march.status != TROOP_STATE_RETURN && !march.stays() && march.left() > 0,
               leads = !march.team || march.team == id;
    if (comes && leads && isHostile(march) && ownerOf(march.to) == &lord && !untilSeen(march))
      warn(march, true);
  }
}

/// Whoever is there for it or on the way to it goes home, and his own armies come back to the new place.
void Marches::moveCity(Lord& lord, Tile to) {
  const Tile from = land_.cities.at(lord.uid).tile;
  for (auto next = all.begin(); next != all.end();) {
    March& march = (next++)->second;  // a rally that is called off is gone at once
    if (march.isAbroad) continue;
    const bool isOwn = march.lord == &lord && march.home == from;
    if (isOwn) march.home = to;
    if (isOwn && march.status == TROOP_STATE_RETURN) {
      march.to = to;
      changed(march);
    } else if (isCalled(march) && (isOwn || march.to == from)) {
      dissolve(march.id);
    } else if (march.to == from || (march.stays() && march.from == from)) {
      march.lord->warn("ATTACK_CITY_MOVE");
      turnBack(march);
    }
  }
  land_.settle(lord, to);
  lord.tell(MsgType::ROLE_ORIGIN_UPDATE, {{"x", to.x}, {"y", to.y}});
}

void Marches::hurry(March& march) {
  march.time /= 2;
  wait(march, march.left() / 2);
  changed(march);
}

void Marches::turnBack(March& march) {
  if (march.status == TROOP_STATE_RETURN) return;
  if (isRallyCall(march.status)) {  // it has never left
    warn(march, false);
    return comeHome(march.id);
  }
  if (march.status == TROOP_STATE_EVENT_OCCUPY) takeAlong(march);
  const int64_t gone = march.time - march.left();
  const bool walks = !march.stays() && march.status != TROOP_STATE_DEFEND && march.left() > 0;
  if (walks) warn(march, false);
  if (!march.stays()) march.from = march.to;
  march.to = march.home;
  march.team = 0;
  setStatus(march, TROOP_STATE_RETURN, walks ? march.time : int64_t(1000 * seconds(march, march.to)));
  if (walks) wait(march, gone);
  changed(march);
}

void Marches::dissolve(int64_t leader) {
  const Lord* caller = all.at(leader).lord;
  for (March* march : team(leader)) turnBack(*march);
  for (const Lord* one : world_.lords)  // allies who have not joined look at it as well
    if (isOnSideOf(*caller, one)) one->tell(MsgType::WORLD_TEAM_RELEASE, {{"teamId", leader}});
}

/// On his land, and in his rallies.
bool Marches::isWelcome(const Lord& lord, const Lord& host) const {
  return &lord == &host || areAllies(lord, host) || land_.isCaptiveOf(host, lord);
}

/// With its owner's leave, or in a fort of his alliance; wild land has to be won first.
bool Marches::mayStay(const Lord& lord, Tile tile) const {
  const Lord* host = ownerOf(tile);
  return host ? isWelcome(lord, *host) : isHeldBy(lord, tile);
}

void Marches::sendStrangersHome() {
  for (auto& [id, march] : all) {
    const Lord& lord = *march.lord;
    const auto leader = all.find(march.team);
    const bool stays = march.status == TROOP_STATE_STATIONED,
               visits = stays || march.status == TROOP_STATE_STATION ||
                        march.status == TROOP_STATE_REINFORCE || march.status == TROOP_STATE_DEFEND;
    const bool isForNobody = march.status == TROOP_STATE_THRONE_STATIONED && !allianceOf(lord);
    const bool isWelcomeThere =
        leader != all.end() ? isWelcome(lord, *leader->second.lord)
                            : !visits || march.isAbroad || mayStay(lord, stays ? march.from : march.to);
    if (isForNobody || !isWelcomeThere) turnBack(march);
  }
}

void Marches::bringHome() {
  while (!all.empty()) comeHome(all.begin()->first);
}

// ---------------------------------------------------------------- what it does

void Marches::setStatus(March& march, int64_t status, int64_t time) {
  march.status = status;
  march.time = time;
  wait(march, time);
}

void Marches::wait(March& march, int64_t left) {
  if (left == forEver) march.time = march.until = 0;
  if (left == forEver) return;
  march.until = serverNow() + left;
  march.lord->schedule(
      {.time = left, .done = [this, id = march.id, change = ++march.changes](const Lord::Job&) {
         if (const auto known = all.find(id); known != all.end() && known->second.changes == change)
           arrive(known->second);
       }});
}

void Marches::stay(March& march, int64_t status, int64_t time) {
  std::swap(march.from, march.to);
  setStatus(march, status, time);
  changed(march);
}

void Marches::comeHome(int64_t id) {
  const March march = all[id];
  Land::Place* place = land_.at(march.home);
  const bool isHold = !march.isAbroad && place && place->owner == march.lord && place->hold;
  for (const auto& [kind, count] : march.army) {
    all[id].army.erase(kind);
    isHold ? void(place->hold->soldiers[kind] += count) : march.lord->addSoldiers(kind, count);
  }
  all.erase(id);
  moor(*march.lord, march.ship);
  if (isRallyCall(march.status)) countRallies();
  if (isHold) land_.changedHold(march.home);
  const Value gone =
      Value::table({{"list", Value::list({Value::table({{"id", id}, {"uid", march.lord->uid}})})}});
  tellOf(march, MsgType::WORLD_MAP_ARMY_REMOVE_TABLE, [&](const Lord&) { return gone; });
  march.lord->tell(MsgType::ARMY_QUEUENUM_UPDATE, {{"n", of(*march.lord).size()}});
  constexpr int64_t gain = 19;
  march.lord->give(march.loot, gain);
}

void Marches::welcome(const March& guard, const Lord& host) {
  addLatest(
      helpers[host.uid],
      Value::table({{"name", guard.lord->name}, {"num", sizeOf(guard.army)}, {"time", serverNow() / 1000}}));
  tellNews(host, NOTICE_HELP_HAS_COME,
           {guard.lord->name, wordFor({guard.army.begin(), guard.army.end()}, Wares::soldiers)});
  host.tell(MsgType::WORLD_TEAM_CITY_ARMY_WAIT);
}

void Marches::arrive(March& march) {
  march.until = serverNow();
  warn(march, false);
  const bool waits =
      isRallyCall(march.status) || joinsRally(march.status) || march.status == TROOP_STATE_STATION;
  if (march.isAbroad && march.status != TROOP_STATE_RETURN && march.status != SCOUTING && !waits)
    return march.team && march.team != march.id ? void() : fight(march);  // there is nothing else to do there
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
      if (march.isAbroad ? !world_.part<StrangeLand>().isOurs(*march.lord, march.to)
                         : !mayStay(*march.lord, march.to))
        return turnBack(march);  // it is lost
      return stay(march, TROOP_STATE_STATIONED, forEver);
    case TROOP_STATE_REINFORCE:
      if (!isOnSideOf(*march.lord, land_.cityOn(march.to))) return turnBack(march);  // the city has moved
      welcome(march, *land_.cityOn(march.to));
      setStatus(march, TROOP_STATE_DEFEND, forEver);
      return changed(march);
    case TROOP_STATE_MOBILIZE:
      march.home = march.to;
      return comeHome(march.id);
    case TROOP_STATE_ARCH:
      return dig(march);
    case TROOP_STATE_DIGGING:
      march.lord->did({Deed::dug, 0, march.digs});
      digUp(*march.lord, Land::ground(march.from), march.digs, march.from);
      return turnBack(march);
    case TROOP_STATE_FORT_TRIAL:
      fightTrial(*march.lord, march.to, int64_t(strengthOf(march.army)));
      return turnBack(march);
    case TROOP_STATE_EVENT_OCCUPY:
      return turnBack(march);
    case TROOP_STATE_EXPLORE:
    case TROOP_STATE_PLUNDER:
      return gather(march);
    case TROOP_STATE_ATTACK_BOSS:
      if (land_.guestAt(march.to).monster) return fight(march);
      march.lord->warn(nothingLeft);
      return turnBack(march);
    case TROOP_STATE_RALLY_JOINED:
    case TROOP_STATE_RALLY_JOINED_2:
      if (march.team != march.id) return;  // its leader fights for all
      [[fallthrough]];
    default:
      return fight(march);
  }
}

void Marches::countRallies(const Lord* newcomer) {
  for (const Lord* lord : world_.lords) {
    if (!lord->home && !lord->isNeighbour()) continue;  // his game still knows what he was last told
    std::array<int64_t, 2> now{}, &known = signs_[lord];
    const bool isAbroad = ::isAbroad(*lord);
    for (const auto& [id, march] : all)
      if (const bool calls = isOnSideOf(*lord, march.lord);
          isRallyCall(march.status) && march.isAbroad == isAbroad &&
          (calls || (!isAbroad && isOnSideOf(*lord, land_.cityOn(march.to)))))
        ++now[calls];
    for (const int64_t calls : {0, 1}) {
      const int64_t left = lord == newcomer ? 0 : now[size_t(calls)];
      for (int64_t& count = known[size_t(calls)]; count != left; count += count < left ? 1 : -1)
        lord->tell(count < left ? MsgType::WORLD_TEAM_CREATE : MsgType::ALLIANCE_CONVERGE_RENIVE_HINT,
                   {{"atc", calls}});
    }
    if (lord == newcomer) lord->tell(MsgType::ALLIANCE_CONVERGE_HINT, {{"atc", now[1]}, {"def", now[0]}});
    known = now;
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
    setStatus(*march, TROOP_STATE_RALLY_JOINED, time);
    changed(*march);
  }
  for (const Lord* one : world_.lords)
    if (isOnSideOf(*leader.lord, one)) one->tell(MsgType::WORLD_TEAM_ARMY_WAIT);
  countRallies();  // nobody can join it any more
  warn(leader, true);
}

// ---------------------------------------------------------------- what lords see

Value Marches::told(const March& march, const Lord& viewer) const {
  const bool isAllied = march.isAbroad ? world_.part<StrangeLand>().areFriends(*march.lord, viewer)
                                       : areAllies(*march.lord, viewer);
  enum Whose : int64_t { strangers = -1, allied, own };
  // Who has joined a rally waits until that sets out.
  const auto rally = march.status == TROOP_STATE_RALLY_WAIT_2 ? all.find(march.team) : all.end();
  const March& clock = rally == all.end() ? march : rally->second;
  Value told = Value::table({{"id", march.id},
                             {"uid", march.lord->uid},
                             {"name", march.lord->name},
                             {"shorName", march.lord->shorName},
                             {"familyName", march.lord->familyName},
                             {"status", march.status},
                             {"ox", march.from.x},
                             {"oy", march.from.y},
                             {"x", march.to.x},
                             {"y", march.to.y},
                             {"time", clock.time},
                             {"countdown", clock.left()},
                             {"type", march.lord == &viewer ? own
                                      : isAllied            ? allied
                                                            : strangers},
                             {"teamUid", march.team},
                             {"pet", march.pet},
                             {"armySkin", march.lord->armySkin},
                             {"armyAdornment", march.lord->armyAdornment},
                             {"leader", int64_t(march.team == march.id || !march.team)},
                             {"power", int64_t(strengthOf(march.army))},
                             {"tm", march.id}});
  if (march.status == TROOP_STATE_DIGGING)
    told.set("archBookTime", march.time / std::max<int64_t>(march.digs, 1));
  if (const Guest guest = land_.guestAt(march.from); march.status == TROOP_STATE_EVENT_OCCUPY) {
    told.set("cTotalData", std::min(int64_t(load(march)), guest.left));
    told.set("cData", gathered(march));
    told.set("cSpeed", guest.goodsPerSecond());
  }
  return told;
}

void Marches::tellAll(const Lord& lord) const {
  const bool isAbroad = ::isAbroad(lord);
  Value list = Value::list();
  for (const auto& [id, march] : all)
    if (march.isAbroad == isAbroad && isSeen(march, lord)) list.push(told(march, lord));
  if (list.size()) lord.tell(MsgType::WORLD_ARMY_DP, {{"list", list}});
}

bool Marches::isSeen(const March& march, const Lord& by) const {
  if (march.lord == &by) return true;
  return march.isAbroad ? world_.part<StrangeLand>().areFriends(*march.lord, by)
                        : land_.isSeen(march.from, by) || land_.isSeen(march.to, by);
}

void Marches::tellOf(const March& march, MsgType type, const std::function<Value(const Lord&)>& what) const {
  for (const Lord* lord : world_.lords)
    if (isSeen(march, *lord))
      march.isAbroad ? lord->tellThere(type, what(*lord)) : lord->tell(type, what(*lord));
}

void Marches::changed(const March& march, MsgType type) const {
  tellOf(march, type, [&](const Lord& lord) {
    return Value::table({{"list", Value::list({told(march, lord)})}});
  });
}
