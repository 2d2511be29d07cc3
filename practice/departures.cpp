// Whether an army can set out, and how long its way takes.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "practice/Marches.h"
#include "practice/features/Chat.h"
#include "practice/features/FortHeroes.h"
#include "practice/features/HeroLevels.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Map.h"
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

constexpr int64_t settlesFrom = 7;  // the level of a town centre that lets armies stay abroad
// planned multiplies the client's waitTime by minute before obstacle compares it with these, so a
// waitTime of 10 passes and one of 7 is refused.
constexpr int64_t waitingTimes[] = {5 * minute, 10 * minute, 20 * minute, 30 * minute};  // of rallies
/// What a lord sends armies for; all else becomes of them on the way.
constexpr int64_t orders[] = {
    TROOP_STATE_EXPLORE,       TROOP_STATE_ATTACK,      TROOP_STATE_STATION,    TROOP_STATE_ARCH,
    TROOP_STATE_MOBILIZE,      TROOP_STATE_ATTACK_BOSS, TROOP_STATE_RALLY_WAIT, TROOP_STATE_REINFORCE,
    TROOP_STATE_RALLY_MARCH,   TROOP_STATE_FORT_TRIAL,  TROOP_STATE_OCCUPY,     TROOP_STATE_RALLY_WAIT_3,
    TROOP_STATE_RALLY_MARCH_2, TROOP_STATE_HERO_LEVEL,  TROOP_STATE_PLUNDER,    TROOP_STATE_MAZE_HUNT};

double shipBonus(const March& march, std::string_view name) {
  // A march without a ship, or with one that its lord doesn't have, simply gets no bonus.
  const auto ship = march.lord->warships.find(march.ship);
  return ship == march.lord->warships.end() ? 0 : ship->second.bonus(name);
}

}  // namespace

// ---------------------------------------------------------------- what a march takes

/// As the client foretells it (MarchPlan).
double Marches::seconds(const March& march, Tile to) const {
  // All bonuses are summed in `faster`, while `slowest` finds the speed of the slowest kind of
  // soldier. Both go into secondsToMarch with the distance, and only the resulting time is then
  // changed for flags and the throne.
  const Lord& lord = *march.lord;
  const int64_t status = march.status;
  const bool isHere = !march.isAbroad;
  double faster = lord.property("Speed") + shipBonus(march, "Speed"), slowest = 999'999;
  constexpr double ofScouts = 40;
  // Without soldiers the loop below finds no speed and the huge starting value would stay, so such
  // a march gets a fixed speed.
  if (!sizeOf(march.army)) slowest = ofScouts;
  if (status == TROOP_STATE_MOBILIZE) {
    // The better hold of the two ends counts, not their sum. The table has percent: 20 at one end
    // and 30 at the other add 0.3.
    double best = 0;
    for (const Tile end : {march.from, to})
      if (const Land::Place* place = land_.at(end); place && place->hold)
        best = std::max(best, row("bastion_data", place->hold->level)["speed"].toNumber() / 100);
    faster += best;
  }
  if (march.team) faster += lord.property("JiHuoSpeed");
  if (status == TROOP_STATE_REINFORCE) faster += lord.property("YuanZhuSpeed");
  if (const Lord* victim = isHere ? land_.cityOn(to) : nullptr;
      victim && victim != &lord && !areAllies(*victim, lord))
    faster += lord.property("AtkCitySpeed");
  if (const int64_t kind = row("boss_data", land_.guestAt(to).monster)["type"].toInt();
      isHere && (kind == 1 || kind == 4))
    faster += 6;
  // Kinds with a count of 0 are left out, so that one who is no longer there doesn't slow the
  // others.
  for (const auto& [id, count] : march.army)
    if (count) slowest = std::min(slowest, row("cfg_soldier", id)["speed"].toNumber());
  double time = secondsToMarch(distance(march.from, to), slowest, faster);
  if (march.isAbroad && world_.part<StrangeLand>().isAt(lord, StrangeLand::flags))
    time *= double(contentsOf(constant(TIME_IN_FLAG_BATTLE))[0].second) / 100;
  // Despite its name this is used as a time in seconds, the longest that the way to the throne may
  // take. With 30, a way of 200 seconds takes 30 and one of 20 stays at 20.
  const double toThrone = lord.property("ThroneAtkArmySpeed");
  return status == TROOP_STATE_OCCUPY && toThrone > 0 ? std::min(time, toThrone) : time;
}

double Marches::load(const March& march) const {
  double sum = 0;
  for (const auto& [id, count] : march.army)
    sum += double(count) * row("cfg_soldier", id)["carry"].toNumber();
  // The small addition keeps floor from losing a whole unit to binary rounding: 100 with a bonus
  // of 0.15 comes out just below 115 and would otherwise give 114.
  return std::floor(sum * (1 + march.lord->property("Carry") + shipBonus(march, "Carry")) + 1e-6);
}

bool Marches::tire(Lord& lord, const March& march) const {
  // Abroad the guest stays empty, since land_ knows only the home map; there only digging costs
  // stamina.
  const Guest guest = march.isAbroad ? Guest() : land_.guestAt(march.to);
  int64_t cost = 0;
  if (march.status == TROOP_STATE_ARCH) {
    cost = march.digs * constant(STAMINA_FOR_HERO).toInt();
  } else if (guest.isGuarded()) {
    cost = constant(STAMINA_FOR_EVENT).toInt();
  } else if (march.status == TROOP_STATE_ATTACK_BOSS || (march.calls() && guest.monster)) {
    // staminaOfBoss gives the key of a constant, not an amount. A boss with 0 there falls back to
    // the general one.
    const int64_t own = staminaOfBoss(row("boss_data", guest.monster));
    // One who joins a rally has the leader's starting place as his target, not the monster. The
    // test that follows therefore looks up where the rally itself is going.
    cost = constant(own ? own : STAMINA_FOR_BOSS).toInt();
  } else if (const auto rally = all.find(march.team);
             rally != all.end() && !march.isAbroad && land_.guestAt(rally->second.to).monster) {
    cost = constant(STAMINA_FOR_DRAGON).toInt();
  }
  return lord.pay({{STAMINA, cost}});
}

// ---------------------------------------------------------------- orders

March Marches::planned(Lord& lord, const Value& c) const {
  // Only puts together what the client asks for; whether it may be done is for obstacle to say.
  // The id is a forecast, as last_ itself isn't raised before send stores the march.
  March march{.lord = &lord,
              .id = last_ + 1,
              .status = c["status"].toInt(),
              .from = tileOf(c, "ox", "oy"),
              .to = tileOf(c),
              .time = minute * c["waitTime"].toInt(),
              .team = c["teamId"].toInt(),
              .digs = c["archtime"].toInt(),
              .ship = c["shipType"].toInt(),
              .pet = c["petDefId"].toInt()};
  if (!march.joins()) march.team = 0;
  // Adds up entries of the same kind, so that obstacle compares their sum with what is there:
  // twice 30 of one kind needs 60.
  for (const Value& kind : c["army"].items()) march.army[kind["id"].toInt()] += kind["num"].toInt();
  march.sent = march.army;
  const StrangeLand& strange = world_.part<StrangeLand>();
  march.isAbroad = strange.hears(lord, c);
  if (march.isAbroad) {
    // Abroad the target is settled here and the march returned early, because the steps below look
    // into the home map.
    if (const auto* city = strange.friendAt(lord, march.to)) march.to = city->city;
    const bool joins = march.status == TROOP_STATE_OCCUPY || march.status == TROOP_STATE_REINFORCE;
    if (joins && strange.isOurs(lord, march.to)) march.status = TROOP_STATE_STATION;  // those who are there
    return march;
  }
  // Those who join first go to where the leader set out from. This has to come before the next
  // step, which moves any tile of a city to the one the city is registered at. To occupy always
  // means the throne, whatever tile was sent.
  if (const auto leader = all.find(march.team); leader != all.end()) march.to = leader->second.from;
  if (const Lord* city = land_.cityOn(march.to)) march.to = land_.cities.at(city->uid).tile;
  if (march.status == TROOP_STATE_OCCUPY) march.to = Kingdom::throne;
  return march;
}

/// Why it can't set out, as the client knows it; empty if it can. `there`: who are where it begins.
std::string_view Marches::obstacle(const March& march, const Army& there) {
  // The first reason found is the one told, so the order of the tests decides which alert the
  // player sees. Nothing is changed here.
  const Lord& lord = *march.lord;
  if (!std::ranges::count(orders, march.status)) return "FORBIDDEN_ARMY_DP_OPERATION";
  const auto isThere = [&](const auto& kind) {
    const auto known = there.find(kind.first);
    // Counts of 0 or less are refused as well. send subtracts these numbers from the soldiers at
    // the start, so a negative one would create soldiers there.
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
  if (march.calls() && !std::ranges::count(waitingTimes, march.time)) return "TEAM_WAIT_TIME_ERROR";
  // One who joins skips this and the tests of the land, as his way leads to the leader;
  // obstacleToRally judges him instead.
  if (march.isAbroad && !march.joins()) {
    const StrangeLand& strange = world_.part<StrangeLand>();
    if (march.calls() && strange.visitors.at(&lord).captor) return "CAPTINEING";
    const bool stays =
        march.status == TROOP_STATE_STATION || (march.calls() && strange.isOurs(lord, march.to));
    return strange.obstacle(lord, march.to, stays);
  }
  return march.joins() ? obstacleToRally(march) : obstacleThere(march);
}

/// Where it goes, and what it wants there.
std::string_view Marches::obstacleThere(const March& march) {
  const Lord &lord = *march.lord, *owner = ownerOf(march.to), *city = land_.cityOn(march.to);
  const bool isOwn = owner == &lord, isOurs = isOnSideOf(lord, owner);
  // May only be called where there is a city, so each use comes after a test of `city`. Exactly
  // rallySize() soldiers still fit.
  const auto isFull = [&] { return helpFor(*city) + sizeOf(march.army) > city->rallySize(); };
  switch (march.status) {
    case TROOP_STATE_STATION:
      // The level matters only outside of cities. With level 6 one can't station there; with 7 the
      // next case still asks whether he may stay on that land.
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
      // Three groups share the room of a hold: this army, those inside and those already on their
      // way. Without the last, several marches could each fit alone and overfill it together.
      const int64_t together =
          sizeOf(march.army) + sizeOf(place->hold->soldiers) + comingFor(march.status, march.to);
      return together > row("bastion_data", place->hold->level)["num"].toInt() ? "STRONG_SOLDIER_THAN_MAX"
                                                                               : "";
    }
    case TROOP_STATE_FORT_TRIAL:
      return obstacleToTrial(lord, march.to);
    case TROOP_STATE_REINFORCE:
      if (isOwn) return "TEAM_DEFENS_MINE";
      if (!city) return "ATTACK_CITY_MOVE";
      if (!isOurs) return "FAMILY_NOT_IN";
      return isFull() ? "TEAM_THAN_MAX_SOLIDER" : "";
    default:
      // Cities of one's own side are barred to all orders that end up here, but its open land only
      // to a plain attack. A boss that stands on it can still be fought.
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
  if (march.calls()) {
    if (!(city || monster || march.to == Kingdom::throne)) return "TEAM_TARGET_NOT_CITY";
    if (land_.isCaptive(lord)) return "CAPTINEING";
    if (city && land_.isCaptive(*city)) return "THRONE_TARGET_CAPTIVED";
  }
  if (march.status != TROOP_STATE_ATTACK && monster["type"].toInt() == BOSS_OF_RUNES &&
      monster["level"].toInt() > lord.building(lord.plotOf("altar"))["out2"].toInt())
    return "RUNE_GUARD_LV_NOT_ENOUGHT";
  // isHostile has to come first: the owner is needed for the lookup, and land may have none.
  if (isHostile(march) && land_.cities.at(ownerOf(march.to)->uid).isProtected()) return "PROTECTED_PALYER";
  const bool isForAlliances = march.to == Kingdom::throne || Land::isFort(march.to);
  if (march.to == Kingdom::throne && !world_.part<Kingdom>().isOpen()) return "CAN_NOT_ATTACK";
  return isForAlliances && !allianceOf(lord) ? "NOT_HAVE_FAMILY" : "";
}

std::string_view Marches::obstacleToRally(const March& march) {
  const auto leader = all.find(march.team);
  // A rally can be joined only while its leader's march still calls, by an ally, and on the same
  // map.
  if (leader == all.end() || !leader->second.calls() || !areAllies(*leader->second.lord, *march.lord) ||
      leader->second.isAbroad != march.isAbroad)
    return "TEAM_NOT_FOUND";
  const auto armies = team(march.team);
  if (std::ranges::count(armies, march.lord, &March::lord)) return "TEAM_ALREADY_IN";
  if (std::ssize(armies) >= mostLords) return "TEAM_THAN_MAX";
  int64_t together = sizeOf(march.army);
  for (const March* one : armies) together += sizeOf(one->army);
  // The leader's limit counts, not that of the lord who joins. With a limit of 1,000 and 900
  // gathered, 100 more may come but 101 may not.
  return together > leader->second.lord->rallySize() ? "TEAM_THAN_MAX_SOLIDER" : "";
}

// All refusals come before the first change to soldiers or marches. tire is the last of them
// because it takes the stamina, which nobody should pay for a march that is then refused.
void Marches::send(Lord& lord, const Value& c) {
  March march = planned(lord, c);
  Land::Place* place = march.isAbroad ? nullptr : land_.at(march.from);
  // The army leaves from the lord's own hold if it starts at one, otherwise from his city. This
  // choice decides which soldiers obstacle counts and which are reduced below.
  Army* hold = place && place->owner == &lord && place->hold ? &place->hold->soldiers : nullptr;
  if (const auto alert = obstacle(march, hold ? *hold : lord.soldiers); !alert.empty())
    return lord.refuse(alert);
  // For this order ox and oy are handed on as two plain numbers, not as a tile of the map.
  if (march.status == TROOP_STATE_HERO_LEVEL)
    return fightLevel(lord, c["ox"].toInt(), c["oy"].toInt(), march.army);
  if (march.status == TROOP_STATE_MAZE_HUNT) return fightInMaze(lord, march.army);
  if (!tire(lord, march)) return;

  // Replaces the start that the client sent by the real place of the city. It must happen before
  // seconds is asked, which measures from here.
  if (!hold && !march.isAbroad) march.from = land_.cities.at(lord.uid).tile;
  march.home = march.from;
  march.number = freeNumber(lord);
  const bool calls = march.calls();
  // A caller's team is his own march's id. Others send this number as teamId, and it finds the
  // leader in `all`.
  if (calls) march.team = march.id;
  // The key equals the id that planned foretold, as long as nothing in between raises last_.
  March& known = all[++last_] = march;
  known.army.clear();
  for (const auto& [id, count] : march.army) {  // kind by kind, so that they are his all the time
    known.army[id] = count;
    // The cast gives both arms of the conditional the type void.
    hold ? void((*hold)[id] -= count) : lord.addSoldiers(id, -count);
  }
  if (hold) land_.changedHold(march.from);
  setSail(lord, march.ship, Warship::withArmy);
  // A rally first waits for its chosen time; any other march is under way at once. seconds is
  // turned into thousandths: 12.5 becomes 12,500.
  setStatus(known, march.status, calls ? march.time : int64_t(1000 * seconds(march, march.to)));
  changed(known, MsgType::WORLD_ARMY_DP);
  // team is set for callers and for those who join, so both count as rallied.
  lord.did({march.team ? Deed::rallied : Deed::marched, march.status, sizeOf(march.army)});
  if (isHostile(march)) {
    endProtection(lord);
    warn(known, true);
  }
  if (calls) countRallies(&lord);  // he needn't be told that there is one
  if (calls && !known.isAbroad) {
    for (const Lord* one : world_.lords)
      if (areAllies(lord, *one)) tellNews(*one, NOTICE_RALLY_CALLED, {lord.name, wordFor(known.to)});
    tellAllies(lord, NOTICE_RALLY, Value::list({lord.name, fmt::format("{},{}", known.to.x, known.to.y)}));
  }
  if (march.joins())
    for (const Lord* one : sideOf(lord))  // his own game goes to the map, to see him leave
      one->tell(one == &lord ? MsgType::WORLD_TEAM_ADD : MsgType::WORLD_TEAM_ARMY_WAIT);
}
