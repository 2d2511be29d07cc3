/*
 * Works out what a march can do, takes and costs, and finally sends it. The order is fixed, while
 * army, fillMode, percent, digs, ship and pet are open to change. The figures are computed afresh
 * from these and from the player's data at each call, so none has to be updated by hand. Only the
 * army is kept: after a change of percent, digs or ship, fill() has to run again for it to follow.
 * next() finds what still stands in the way, and send() turns the result into a command without
 * asking it.
 */
#include "rules/march/MarchPlan.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/mapGeometry.h"
#include "model/records/alliance.h"
#include "model/records/forts.h"
#include "model/records/kingdom.h"
#include "model/records/map.h"
#include "model/records/resources.h"
#include "model/records/runes.h"
#include "model/records/soldiers.h"
#include "model/state/runes.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/icons.h"
#include "tables/formulas.h"
#include "tables/gameConstants.h"

namespace {

double property(std::string_view name) { return user().propertyValue[name].toNumber(); }

bool isHostile(const mapCellData& cell) { return cell.occState == OCC_STATE_HOSTILE; }

}  // namespace

double strengthOf(const Value& army) {
  return strengthOf(army,
                    [](int64_t id) -> const Value& { return cfgStore().row(CfgType::CFG_SOLDIER, id); });
}

// kind, room and army are all initialised from the member `order`, so it must stay declared before
// them; `o` has been moved from by then.
MarchPlan::MarchPlan(MarchOrder o) : order(std::move(o)), army(order.soldiers) {}

std::shared_ptr<const mapCellData> MarchPlan::target() const { return getCellData(order.tag); }
double MarchPlan::distance() const { return marchDistance(order.ori, order.tag); }
double MarchPlan::defenceByDistance() const {
  return distance() * cfgStore().constant(DEFENCE_BY_DISTANCE).toNumber();
}

// ---------------------------------------------------------------- who goes

int64_t MarchPlan::capacity() const {
  // The ship's bonus counts before the strongholds do. For a destination its free places are the
  // bound, otherwise the garrison of the one they leave.
  int64_t most = user().maxTroopsNum + int64_t(shipBonus("BingliAdd"));
  if (order.to)
    most = std::min(most, order.to->getDef()["num"].toInt() - order.to->getBastionSoldierNum());
  else if (order.from)
    most = std::min(most, order.from->getBastionSoldierNum());
  // An unset room changes nothing. An overfull stronghold or a negative room would give less than
  // 0, which becomes 0.
  return std::max<int64_t>(std::min(most, room.value_or(most)), 0);
}

// Rounds up, so that a small part of a small army is not nobody: 1 percent of 150 gives (150 + 99)
// / 100 = 2.
int64_t MarchPlan::limit() const { return (capacity() * percent + 99) / 100; }

double MarchPlan::carryFactor() const { return 1 + property("Carry") + shipBonus("Carry"); }

// Only digs, and exploring an event that is no fight, have a load to go for. With 0, fill() goes
// by fillMode and limit() instead.
int64_t MarchPlan::goal() const {
  if (kind.form == MarchKind::digs) return loadOfDig() * digs;
  const auto cell = order.status == TROOP_STATE_EXPLORE ? target() : nullptr;
  const bool collects = cell && cell->hasEvent() && !isFight(*cell) && cell->wagon <= 1;
  return collects ? cell->data.toInt() : 0;
}
bool MarchPlan::hasGoal() const { return goal() > 0; }

void MarchPlan::fill() {
  if (!hasGoal()) return army.fill(fillMode, limit());
  const bool unlimited = kind.form == MarchKind::digs;
  // load() multiplies by the carry factor, so the goal is divided by it first and rounded up: 1000
  // at a factor of 1.25 needs 800. Percent plays no part here, and digs are not bound by
  // capacity() either.
  army.fillToCarry(std::ceil(double(goal()) / carryFactor()),
                   unlimited ? std::numeric_limits<int64_t>::max() : capacity(), unlimited ? 1 : 0);
}

// An unknown team leaves army and percent as they were. Otherwise percent goes back to 100, so
// that limit() agrees with the full capacity used here.
std::vector<int64_t> MarchPlan::fillFromTeam(int64_t teamId) {
  const auto team = soldierState().armyTeamData[teamId];
  if (!team) return {};
  percent = 100;
  return army.fillFrom(team->army, capacity());
}

// Adds up all technologies of the ship whose exttype is the name; a ship without any gives 0.
// Inside the loop `order` is the key of a technology and hides the member.
double MarchPlan::shipBonus(std::string_view name) const {
  double sum = 0;
  if (const auto techs = runeState().Warship_Tech.find(shipType); techs != runeState().Warship_Tech.end())
    for (const auto& [order, tech] : techs->second)
      if (tech->cfg["exttype"].text() == name) sum += tech->cfg["ext"].toNumber();
  return sum;
}

// ---------------------------------------------------------------- what comes of it

int64_t MarchPlan::load() const { return int64_t(army.carry() * carryFactor() + 1e-6); }

// Bonuses are shares that are summed first and applied together by secondsToMarch; the cap and the
// factor after it work on the finished time, so their order matters.
double MarchPlan::seconds() const {
  double bonus = property("Speed") + shipBonus("Speed");
  if (kind.form == MarchKind::transfers) {
    double speed = 0;
    // The faster of the two strongholds counts, not their sum. Their speed is in percent: 50 adds
    // 0.5.
    for (const auto& stronghold : {order.from, order.to})
      if (stronghold) speed = std::max(speed, stronghold->getDef()["speed"].toNumber() / 100);
    bonus += speed;
  }
  if (kind.company == MarchKind::helps)
    bonus += property("YuanZhuSpeed");
  else if (kind.company != MarchKind::alone)
    bonus += property("JiHuoSpeed");
  if (const auto cell = target()) {
    if (cell->pointType == POINT_CITY && isHostile(*cell)) bonus += property("AtkCitySpeed");
    const auto boss = cell->getBossData();
    const int64_t type = boss ? boss->getDef()["type"].toInt() : int64_t(BOSS_RAIDERS);
    constexpr double toBosses = 6;  // seven times as fast
    if (type == BOSS_PACK || type == BOSS_OF_RUNES) bonus += toBosses;
  }
  double time = secondsToMarch(distance(), double(army.slowest()), bonus);
  const double toThrone = property("ThroneAtkArmySpeed");
  // In spite of its name the property is used as a number of seconds, the longest that an
  // occupying march may take. 0 means no such cap.
  if (order.status == TROOP_STATE_OCCUPY && toThrone > 0) time = std::min(time, toThrone);
  // The second number of the first pair is a percentage of the time, 100 if it cannot be read: 50
  // turns 600 seconds into 300. It also shortens a time that was capped above.
  if (journey().isAt(CROSS_ACT_FLAG))
    time *= parsePairs(cfgStore().constant(TIME_IN_FLAG_BATTLE).text())[0][1].toNumber(100) / 100;
  return time;
}

// The first rule that applies wins: the kind of march, then the rally's aim, then what stands on
// the target, and last the general price for a boss. Marches off the map skip the target.
int64_t MarchPlan::stamina() const {
  if (kind.stamina == MarchKind::ofDigs) return digs * cfgStore().constant(STAMINA_FOR_HERO).toInt();
  if (kind.stamina == MarchKind::ofLevel) return cfgStore().constant(STAMINA_FOR_HERO).toInt();
  if (order.onBoss) return cfgStore().constant(STAMINA_FOR_DRAGON).toInt();
  if (const auto cell = target(); cell && !kind.offMap) {
    if (isFight(*cell)) return cfgStore().constant(STAMINA_FOR_EVENT).toInt();
    const auto boss = cell->getBossData();
    // staminaOfBoss gives the key of a constant, not an amount; 0 means that this boss has no
    // price of its own.
    if (const int64_t own = boss ? staminaOfBoss(boss->getDef()) : 0) return cfgStore().constant(own).toInt();
  }
  return kind.stamina == MarchKind::ofBoss ? cfgStore().constant(STAMINA_FOR_BOSS).toInt() : 0;
}

bool MarchPlan::hasStamina() const { return user().currentPower >= stamina(); }

// With 20000 troops and level 10: (15000 / 1500 + 50) * 5^1.1, cut to 352. Up to level 6 the
// second factor is 1.
int64_t MarchPlan::loadOfDig() {
  const double troops = double(user().maxTroopsNum);
  if (troops <= 5000) return 50;
  return int64_t(((troops - 5000) / 1500 + 50) * std::pow(std::max<int64_t>(getCenterLevel() - 5, 1), 1.1));
}

// Works on a copy, so asking leaves the player's choice untouched.
int64_t MarchPlan::mostLoad() const {
  ArmyChoice all = army;
  all.fill(FILL_CARRY, std::numeric_limits<int64_t>::max());
  return int64_t(all.carry() * carryFactor());
}

// digCounts rises, so the last count that passes is the largest. The result is at least 1 even if
// stamina or load is too small for that; next() reports these as tired and lightLoad.
int64_t MarchPlan::mostDigs() const {
  constexpr int64_t firstLevel = 7;  // of the town centre, for more than one
  int64_t most = 1;
  for (const int64_t count : digCounts)
    if (getCenterLevel() >= firstLevel && mostLoad() >= loadOfDig() * count &&
        user().currentPower >= cfgStore().constant(STAMINA_FOR_HERO).toInt() * count)
      most = count;
  return most;
}

// dist1 belongs to a row and dist2 to the one after it, so a distance on the border matches once.
// A row's time of 600 with a bonus of 0.5 and 20 digs gives 600 / 1.5 * 20 = 8000.
std::optional<double> MarchPlan::digTime() const {
  for (const Value& row : cfgStore()[CfgType::BOOK_SPEED].items())
    if (row["dist1"].toNumber() <= distance() && distance() < row["dist2"].toNumber())
      return row["time"].toNumber() / (1 + property("ArchSpeed")) * double(digs);
  return {};
}

MarchPlan::Forecast MarchPlan::forecast() const {
  const Value& defenders = order.path["npcValue"];
  if (!defenders) return order.teamId || order.waitTime ? unknown : hidden;
  const auto odds = kind.odds ? kind.odds(target().get()) : MarchKind::unknown;
  if (odds != MarchKind::known) return odds == MarchKind::hidden ? hidden : unknown;
  // Distance strengthens the defenders: 1000 with 0.2 counts as 1200. If the steps were 1.5 and 1,
  // a power of 1800 would be good, 1200 fair and less bad.
  const double enemy = strengthOf(defenders) * (1 + defenceByDistance());
  const auto steps = me::splitStr(cfgStore().constant(FORECAST_STEPS).text(), ',');
  // A step that is absent or unreadable counts as 1, an even match.
  const auto step = [&](size_t i) { return i < steps.size() ? Value(steps[i]).toNumber(1) : 1; };
  return army.power() >= enemy * step(0) ? good : army.power() >= enemy * step(1) ? fair : bad;
}

// ---------------------------------------------------------------- sending

MarchPlan::Step MarchPlan::next(Step from) const {
  const auto applies = [this](int step) {
    // Without a hero's level isWin defaults to true, so none of the three hero steps applies. For
    // a lost level they exclude one another by the values of revert and revertGem.
    const bool lost = !order.hero["isWin"].toBool(true);
    const int64_t reverts = order.hero["revert"].toInt(), gems = order.hero["revertGem"].toInt();
    switch (step) {
      case nobody:
        return army.total() == 0;
      case outnumbered:
        return kind.conquers && !target() && order.path["npc"].toInt() > army.total();
      case battle:
        return order.path["notice"].toBool() && !kind.peaceful;
      case heroLost:
        return lost && reverts <= 0;
      case heroReverts:
        return lost && reverts > 0 && gems <= 0;
      case heroRevertsForGems:
        return lost && reverts > 0 && gems > 0;
      case tired:
        return !hasStamina();
      case lightLoad:
        return kind.form == MarchKind::digs && load() < digs * cfgStore().constant(LOAD_OF_DIG).toInt();
      case lateForRally:
        // The countdown is in milliseconds and the march in seconds.
        return kind.company == MarchKind::joinsRally && double(order.countdown.left()) / 1000 < seconds();
    }
    return true;
  };
  // ready has no case above and so applies at once, which ends the loop; a new step has to be
  // placed before it. To go on after a question is answered, ask again from the step that follows
  // it.
  int step = from;
  while (!applies(step)) step++;
  return Step(step);
}

void MarchPlan::send() const {
  const Value soldiers = army.toValue();
  // Digging for ore has a command of its own, which takes neither tiles nor pet.
  if (order.ore)
    return sendCommand(
        build::ACTIVITY_DIGORE_EXPED(order.ore["groupId"], order.ore["index"], soldiers, shipType));
  // There and back is one order; the ends tell which.
  const int64_t status = kind.form == MarchKind::transfers ? int64_t(TROOP_STATE_MOBILIZE) : order.status;
  // Digs and maze hunts go without the pet, even if one is chosen.
  const bool digging = kind.form == MarchKind::digs, alone = digging || order.mazeHuntId;
  const Message command = build::WORLD_ARMY_DP(
      order.ori.x, order.ori.y, order.tag.x, order.tag.y, status, soldiers, shipType, digging ? digs : 0,
      alone ? 0 : pet, order.waitTime, order.teamId, order.mazeHuntId ? Value(order.mazeHuntId) : Value());
  // Off the map the main server takes the command; otherwise its type decides which server does.
  sendCommand(command, kind.offMap ? SERVER_MAIN : serverOf(command.t));
}
