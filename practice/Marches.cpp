/*
 * Moves armies between cities, land and strongholds and tells lords what they may see of it. `all`
 * holds the marches by id, and each works as a small state machine: setStatus() and wait() give it
 * an end and schedule a job, and when that job runs, arrive() picks the next step by status. An
 * army that gives up or is done goes through turnBack(), and comeHome() hands its soldiers back
 * and erases the entry. What `from` and `to` mean depends on the status, so a warning is withdrawn
 * before they change and changed() tells the viewers afterwards.
 */
#include "practice/Marches.h"

#include <algorithm>

#include "practice/features/FortHeroes.h"
#include "practice/features/Guards.h"
#include "practice/features/StrangeLand.h"
#include "practice/features/Warships.h"
#include "practice/news.h"
#include "practice/tables.h"
#include "protocol/codes.h"

namespace {

constexpr int64_t SCOUTING = TROOP_STATE_ARCH_DONE;  // what the client calls it

}  // namespace

int64_t March::left() const { return leftUntil(until); }
// In these states `from` is the place where the army stands and `to` is its way back.
// TROOP_STATE_DEFEND is not among them: such an army stands still too, but keeps the city in `to`,
// so code that asks where armies are has to test for it separately.
bool March::stays() const {
  return status == TROOP_STATE_STATIONED || status == TROOP_STATE_THRONE_STATIONED ||
         status == TROOP_STATE_EVENT_OCCUPY || status == TROOP_STATE_DIGGING ||
         status == TROOP_STATE_RALLY_WAIT_2;
}
bool March::calls() const { return status == TROOP_STATE_RALLY_WAIT || status == TROOP_STATE_RALLY_WAIT_3; }
bool March::joins() const { return status == TROOP_STATE_RALLY_MARCH || status == TROOP_STATE_RALLY_MARCH_2; }

// `ship` is only a key into the lord's warships, so a ship that he no longer has yields 0, just
// like no ship.
int64_t March::shipId() const {
  const auto known = lord->warships.find(ship);
  return known == lord->warships.end() ? 0 : known->second.defId;
}

std::vector<March*> Marches::of(const Lord& lord) {
  std::vector<March*> marches;
  for (auto& [id, march] : all)
    if (march.lord == &lord) marches.push_back(&march);
  return marches;
}

// The lowest number not in use: with 1, 2 and 4 taken it is 3. A march that is already in `all`
// but has no number yet holds 0, which cannot get in the way because the search starts at 1.
int64_t Marches::freeNumber(const Lord& lord) {
  const auto own = of(lord);
  int64_t number = 1;
  while (std::ranges::count(own, number, &March::number)) ++number;
  return number;
}

// Soldiers that return to a stronghold move from the march's army to the hold's, and both are
// summed here, so the total stays the same when comeHome() moves them.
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
Army Marches::allOf(const Lord& lord) const {
  Army all = outside(lord);
  for (const auto& [id, count] : lord.soldiers) all[id] += count;
  return all;
}

// A march outside of rallies has team 0, so without the test of `leader` a call with 0 would
// return all lone marches as one rally. The pointers stay valid until their march is erased, as
// map entries don't move.
std::vector<March*> Marches::team(int64_t leader) {
  std::vector<March*> marches;
  for (auto& [id, march] : all)
    if (march.team == leader && leader) marches.push_back(&march);
  return marches;  // the leader has the lowest number
}

// A stationed army has its place in `from`, one that defends has it in `to`; see stays().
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

// An army moves from the first two sums to the guards when arrive() turns REINFORCE into DEFEND or
// STATION into STATIONED, so it is not counted twice: 300 on the way and 200 in the city make 500
// before and after the 300 arrive.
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

// A city goes before the land under it. Null means wild land, or land without an owner.
Lord* Marches::ownerOf(Tile tile) const {
  if (Lord* lord = land_.cityOn(tile)) return lord;
  const Land::Place* place = land_.at(tile);
  return place ? place->owner : nullptr;
}

// ---------------------------------------------------------------- orders

void Marches::scout(Lord& lord, Tile tile) {
  const bool isAbroad = ::isAbroad(lord);
  const Lord* owner = isAbroad ? nullptr : ownerOf(tile);
  if (owner && land_.cities.at(owner->uid).isProtected()) return lord.refuse("PROTECTED_PALYER");
  const auto own = of(lord);
  // Only scouts on the way out count, because turnBack() gives them another status. With a limit
  // of 2, a third can leave as soon as one of the first two has turned round.
  if (std::ranges::count(own, SCOUTING, &March::status) >= int64_t(lord.property("TroopsAdd")))
    return lord.refuseSaying("tid94660");
  const Tile city =
      isAbroad ? world_.part<StrangeLand>().visitors.at(&lord).city : land_.cities.at(lord.uid).tile;
  const int64_t id = ++last_;
  // The entry has to be in the map before setStatus(), since the scheduled job finds the march
  // again by its id. Ids grow from 1 on, so 0 can stand for no team.
  March& march = all[id] = {.lord = &lord, .id = id, .from = city, .to = tile, .home = city};
  march.isAbroad = isAbroad;
  march.number = freeNumber(lord);
  setStatus(march, SCOUTING, int64_t(1000 * seconds(march, tile)));
  changed(march, MsgType::WORLD_ARMY_DP);
  // Last, because untilSeen() works with the time and the end that setStatus() has just set.
  warn(march, true);
}

// Marches abroad count as hostile to nobody here, and neither do those to land without an owner. A
// true result also promises that ownerOf(march.to) is not null, which warn() and untilSeen() rely
// on.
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
  const bool isSeen = march.team || away <= sight;
  // Sight covers the last part of the way. With a way of 40, a sight of 10 and a march of 80000
  // ms, the victim sees the last 10 / 40 of it, which is 20000 ms, so at departure this gives
  // 60000. Since sight is at least 10, a distance of 0 counts as seen and is never divided by.
  return isSeen ? 0 : std::max<int64_t>(march.left() - int64_t(double(march.time) * sight / away), 0);
}

/// To whom it marches against.
void Marches::warn(const March& march, bool comes) {
  if (!isHostile(march)) return;
  const Lord* victim = ownerOf(march.to);
  if (!comes) return victim->tell(MsgType::ROLE_BE_ATTACK_ALERT_REMOVE, {{"uid", march.id}});
  // Still out of sight: try again when it comes into view. The job keeps the id and the count of
  // changes, not the march itself, so it does nothing if the march is gone or wait() has given it
  // another end meanwhile.
  if (const int64_t unseen = untilSeen(march))
    return world_.after(unseen, [this, id = march.id, change = march.changes] {
      if (const auto known = all.find(id); known != all.end() && known->second.changes == change)
        warn(known->second, true);
    });
  // A rally that gathers has its whole way before it.
  const int64_t way = march.calls() ? int64_t(1000 * seconds(march, march.to)) : 0;
  // For a rally that gathers, the countdown reaches to the hit and not to the departure: 300000 ms
  // of waiting and 60000 ms of way are told as 360000, with the status of a rally that is already
  // marching.
  Value warning = Value::table({{"uid", march.id},
                                {"name", march.lord->name},
                                {"family", march.lord->familyName},
                                {"shorName", march.lord->shorName},
                                {"time", serverNow()},
                                {"ox", march.from.x},
                                {"oy", march.from.y},
                                {"x", march.to.x},
                                {"y", march.to.y},
                                {"status", way ? int64_t(TROOP_STATE_RALLY_JOINED) : march.status},
                                {"countTime", march.left() + way}});
  if (land_.cityOn(march.to)) warning.set("city", 1);
  victim->tell(MsgType::ROLE_BE_ATTACK_ALERT, warning);
}

void Marches::tellWarnings(const Lord& lord) {
  for (const auto& [id, march] : all) {
    const bool comes = march.status != TROOP_STATE_RETURN && !march.stays() && march.left() > 0,
               leads = !march.team || march.team == id;
    // A rally is told once, by its leader's march. untilSeen() comes last because it needs the
    // owner that isHostile() has made sure of; what is still out of sight is left to the job that
    // warn() has scheduled.
    if (!comes || !leads || !isHostile(march) || ownerOf(march.to) != &lord || untilSeen(march)) continue;
    warn(march, false);  // his game may know of it, and would count it twice
    warn(march, true);
  }
}

/// Whoever is there for it or on the way to it goes home, and his own armies come back to the new place.
void Marches::moveCity(Lord& lord, Tile to) {
  const Tile from = land_.cities.at(lord.uid).tile;
  // The iterator moves on before the body runs, because dissolve() can erase the current entry.
  for (auto next = all.begin(); next != all.end();) {
    March& march = (next++)->second;  // a rally that is called off is gone at once
    if (march.isAbroad) continue;
    const bool isOwn = march.lord == &lord && march.home == from;
    if (isOwn) march.home = to;
    // An own army that stands on a tile which the new city will cover can't stay there. It fails
    // this test and, if its `to` is still the old city, is sent home by the last branch.
    const bool staysAway = march.stays() && !std::ranges::count(Land::partsOf(to), march.from);
    // For an army that returns or stays away, `to` is the way home, so only that end is moved; its
    // time runs on as before. One that is marching out just keeps the new home for later, when
    // turnBack() reads it.
    if (isOwn && (march.status == TROOP_STATE_RETURN || staysAway)) {
      march.to = to;
      changed(march);
    } else if (march.calls() && (isOwn || march.to == from)) {
      dissolve(march.id);
    } else if (march.to == from || (march.stays() && march.from == from)) {
      march.lord->warn("ATTACK_CITY_MOVE");
      turnBack(march);
    }
  }
  // Only after the loop: until then the withdrawn warnings, the hosts and the victim of a
  // dissolved rally are looked up by the old tile, where the city has to be found.
  land_.settle(lord, to);
  lord.recount();  // other forts are near
  lord.tell(MsgType::ROLE_ORIGIN_UPDATE, {{"x", to.x}, {"y", to.y}});
}

// Both the whole time and what is left are halved, so the share of the way behind it stays the
// same: 60 of 80 seconds left become 30 of 40. wait() also makes the job for the old end void.
void Marches::hurry(March& march) {
  march.time /= 2;
  wait(march, march.left() / 2);
  changed(march);
}

void Marches::turnBack(March& march) {
  if (march.status == TROOP_STATE_RETURN) return;
  // comeHome() erases the entry, so whoever passed a gathering rally must not touch `march` after
  // this call.
  if (march.calls()) {  // it has never left
    warn(march, false);
    return comeHome(march.id);
  }
  // Goods and finds are settled first, while status, time and both ends still describe the work.
  if (march.status == TROOP_STATE_EVENT_OCCUPY) takeAlong(march);
  if (march.status == TROOP_STATE_DIGGING) keepFinds(march);
  // Taken before setStatus() replaces time and end. An army that is 30 seconds into a way of 80
  // needs 30 seconds back, but keeps 80 as its whole time, so that time and countdown together
  // still tell where on the road it is.
  const int64_t gone = march.time - march.left();
  const bool walks = !march.stays() && march.status != TROOP_STATE_DEFEND && march.left() > 0;
  const bool guards = march.status == TROOP_STATE_DEFEND || march.status == TROOP_STATE_STATIONED;
  // The victim is found by `to`, so this has to come before `to` becomes the home.
  if (walks) warn(march, false);
  // The return runs from the goal that it was heading for, even if it never got there. An army
  // that stays has its place in `from` already.
  if (!march.stays()) march.from = march.to;
  march.to = march.home;
  march.team = 0;
  setStatus(march, TROOP_STATE_RETURN, walks ? march.time : int64_t(1000 * seconds(march, march.to)));
  if (walks) wait(march, gone);
  changed(march);
  if (const Lord* host = guards && !march.isAbroad ? land_.cityOn(march.from) : nullptr)
    host->tell(MsgType::WORLD_TEAM_CITY_ARMY_WAIT);
}

void Marches::dissolve(int64_t leader) {
  const March& rally = all.at(leader);
  // Both are copied out of the rally now: while it still gathers, turnBack() erases the leader's
  // march in the loop below, and `rally` would refer to nothing.
  const Lord *caller = rally.lord, *victim = rally.isAbroad ? nullptr : land_.cityOn(rally.to);
  for (March* march : team(leader)) {
    if (march->lord != caller) march->lord->warn("TEAM_NOT_FOUND");
    turnBack(*march);
  }
  for (const Lord* one : world_.lords)  // who have not joined, or feared it, look at it as well
    if (isOnSideOf(*one, caller) || isOnSideOf(*one, victim))
      one->tell(MsgType::WORLD_TEAM_RELEASE, {{"teamId", leader}});
}

/// On his land, and in his rallies.
bool Marches::isWelcome(const Lord& lord, const Lord& host) const {
  // Being a captive counts in one direction only, as the order of the arguments shows; the other
  // two ways in are being the host himself or his ally.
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
    // Team 0 finds nothing, as no march has that id. In a rally only the leader matters, not the
    // owner of the goal. A rally that gathers passes this check itself, being its own leader or no
    // visitor, so turnBack() erases nothing while the loop runs.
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
  // The order matters: an army that starts to dig in the first pass is finished in the second.
  // Only then does comeHome() empty the map, one entry at a time.
  for (const int64_t work : {TROOP_STATE_ARCH, TROOP_STATE_DIGGING, TROOP_STATE_EVENT_OCCUPY})
    for (auto& [id, march] : all)
      if (march.status == work && !march.isAbroad) arrive(march);
  while (!all.empty()) comeHome(all.begin()->first);
}

// ---------------------------------------------------------------- what it does

void Marches::setStatus(March& march, int64_t status, int64_t time) {
  march.status = status;
  march.time = time;
  wait(march, time);
}

void Marches::wait(March& march, int64_t left) {
  // Without an end there is no job, and time and end are both 0; the army stays until something
  // else moves it.
  if (left == forEver) march.time = march.until = 0;
  if (left == forEver) return;
  march.until = serverNow() + left;
  // The job acts only if `changes` still has the value it was given here. If a march with change 1
  // gets a new end, that job holds 2, and the first one finds 2 instead of 1 and does nothing.
  march.lord->schedule(
      {.time = left, .done = [this, id = march.id, change = ++march.changes](const Lord::Job&) {
         if (const auto known = all.find(id); known != all.end() && known->second.changes == change)
           arrive(known->second);
       }});
}

void Marches::stay(March& march, int64_t status, int64_t time) {
  // From now on `from` is the place and `to` the way back, as stays() and place() expect.
  std::swap(march.from, march.to);
  setStatus(march, status, time);
  changed(march);
}

void Marches::comeHome(int64_t id) {
  // A copy, because the entry is erased below while lord, loot and status are still needed. The id
  // has to exist, or all[id] would create an empty march without a lord.
  const March march = all[id];
  Land::Place* place = land_.at(march.home);
  const bool isHold = !march.isAbroad && place && place->owner == march.lord && place->hold;
  // The loop runs over the copy, since the entry's own army shrinks meanwhile. Each kind leaves
  // the march before it is added elsewhere, so that allOf() doesn't find it twice. If the
  // stronghold is no longer his, the soldiers go to the lord himself.
  for (const auto& [kind, count] : march.army) {
    all[id].army.erase(kind);
    isHold ? void(place->hold->soldiers[kind] += count) : march.lord->addSoldiers(kind, count);
  }
  all.erase(id);
  fillGuardsUp(*march.lord);
  moor(*march.lord, march.ship);
  // After the erasure, so that the rally is no longer counted; the copy still knows that it was
  // one.
  if (march.calls()) countRallies();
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
  // Also called ahead of time by bringHome(), so the end is set to now.
  march.until = serverNow();
  warn(march, false);
  const bool waits = march.calls() || march.joins() || march.status == TROOP_STATE_STATION;
  // Abroad, only returns, scouts, gathering or joining rallies and stationing go on to the switch.
  // Everything else fights, and in a rally only the leader's march does so, on behalf of the team.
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
      // The rally was called off or has already set out.
      if (!all.contains(march.team) || !all.at(march.team).calls()) return turnBack(march);
      stay(march, TROOP_STATE_RALLY_WAIT_2, forEver);
      return march.lord->tell(MsgType::WORLD_TEAM_ARMY_WAIT);
    case TROOP_STATE_STATION:
      if (march.isAbroad ? !world_.part<StrangeLand>().isOurs(*march.lord, march.to)
                         : !mayStay(*march.lord, march.to))
        return turnBack(march);  // it is lost
      if (const Lord* host = march.isAbroad ? nullptr : land_.cityOn(march.to);
          host && host != march.lord && isOnSideOf(*march.lord, host))
        welcome(march, *host);
      return stay(march, TROOP_STATE_STATIONED, forEver);
    case TROOP_STATE_REINFORCE:
      if (!isOnSideOf(*march.lord, land_.cityOn(march.to))) return turnBack(march);  // the city has moved
      welcome(march, *land_.cityOn(march.to));
      // Not through stay(): an army that defends keeps the city in `to`, where guards() looks for
      // it.
      setStatus(march, TROOP_STATE_DEFEND, forEver);
      return changed(march);
    case TROOP_STATE_MOBILIZE:
      // The goal becomes the home first, so comeHome() puts the soldiers into the stronghold there
      // if it is still his.
      march.home = march.to;
      return comeHome(march.id);
    case TROOP_STATE_ARCH:
      return dig(march);
    case TROOP_STATE_FORT_TRIAL:
      fightTrial(*march.lord, march.to, int64_t(powerOf(march.troop())));
      return turnBack(march);
    case TROOP_STATE_EVENT_OCCUPY:
    case TROOP_STATE_DIGGING:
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
    // Index 0 counts rallies against his side, index 1 those that his side calls; `calls` serves
    // as the index. One that is both counts as called.
    std::array<int64_t, 2> now{}, &known = signs_[lord];
    const bool isAbroad = ::isAbroad(*lord);
    for (const auto& [id, march] : all)
      if (const bool calls = isOnSideOf(*lord, march.lord);
          march.calls() && march.isAbroad == isAbroad &&
          (calls || (!isAbroad && isOnSideOf(*lord, land_.cityOn(march.to)))))
        ++now[calls];
    for (const int64_t calls : {0, 1}) {
      const int64_t left = lord == newcomer ? 0 : now[size_t(calls)];
      // The game is told in steps of one: from 1 known rally to 3 takes two messages of creation.
      // For a newcomer the old count is first taken down to 0, and then the totals are sent at
      // once.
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
    // Whoever is still on the way to the meeting place is too late and goes home.
    if (march != &leader && march->status != TROOP_STATE_RALLY_WAIT_2) {
      march->lord->warn("TEAM_RUNNING");
      turnBack(*march);
      continue;
    }
    march->from = leader.from;
    march->to = leader.to;
    // The slowest sets the pace: ways of 40000 and 55000 ms make all arrive after 55000. That is
    // known only after the whole team has been looked at, hence the second loop.
    time = std::max(time, int64_t(1000 * seconds(*march, leader.to)));
    ready.push_back(march);
  }
  for (March* march : ready) {
    setStatus(*march, TROOP_STATE_RALLY_JOINED, time);
    changed(*march);
  }
  for (const Lord* one : sideOf(*leader.lord)) one->tell(MsgType::WORLD_TEAM_ARMY_WAIT);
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
  // An army that waits in a rally has no end of its own, its time being 0, so the viewer gets the
  // leader's countdown.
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
  if (march.lord == &viewer) told.set("index", march.number);
  if (march.status == TROOP_STATE_DIGGING)
    told.set("archBookTime", march.time / std::max<int64_t>(march.digs, 1));
  if (const Guest guest = land_.guestAt(march.from); march.status == TROOP_STATE_EVENT_OCCUPY) {
    // The goal of the gathering is the smaller of what it can carry and what is left: a load of
    // 500 at a place with 300 gives 300.
    told.set("cTotalData", std::min(int64_t(load(march)), guest.left));
    told.set("cData", gathered(march));
    told.set("cSpeed", guest.goodsPerSecond());
  }
  return told;
}

void Marches::tellAll(const Lord& lord, MsgType type) const {
  const bool isAbroad = ::isAbroad(lord);
  Value list = Value::list();
  for (const auto& [id, march] : all)
    if (march.isAbroad == isAbroad && isSeen(march, lord)) list.push(told(march, lord));
  // Nothing is sent if he sees no march, so an empty answer doesn't reach his game.
  if (list.size()) lord.tell(type, {{"list", list}});
}

void Marches::tellState(const Lord& lord, const Value& id) const {
  const auto march = all.find(id.toInt());
  const bool goesOn = march != all.end() && isSeen(march->second, lord);
  // The full state goes first, then the answer whether the march still exists for him: `rm` is 1
  // if it goes on, and 0 if it is gone or out of his sight.
  if (goesOn) lord.tell(MsgType::WORLD_ARMY_DP_UPDATE, {{"list", Value::list({told(march->second, lord)})}});
  lord.tell(MsgType::WORLD_MAP_ARMY_STATE, {{"id", id}, {"rm", int64_t(goesOn)}});
}

bool Marches::isSeen(const March& march, const Lord& by) const {
  if (march.lord == &by) return true;
  // At home one visible end of the road is enough. Abroad the tiles don't matter, only whether the
  // two lords are friends there.
  return march.isAbroad ? world_.part<StrangeLand>().areFriends(*march.lord, by)
                        : land_.isSeen(march.from, by) || land_.isSeen(march.to, by);
}

// `what` is called anew for each viewer, because the same march reads differently to its owner, an
// ally and a stranger; see told().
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
