/*
 * Fills the city with idle soldiers and a guard patrol, both drawn from soldierState(). Crowds
 * appear through a queue of soldier types that a timer works off one type at a time, and freshly
 * trained soldiers walk in from their building; both ways go through add(), which limits each
 * kind. The guards are separate: checkShowGuards throws the old patrol away and sends a new one
 * round the same path without end. The figures sit in the build layer while this part keeps plain
 * pointers to them, so whoever removes a figure must also drop its pointer.
 */
#include "city/CityCrowds.h"

#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/CityWorkers.h"
#include "city/buildings/buildingObj.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "common/me.h"
#include "engine/core/Action.h"
#include "model/constants.h"
#include "model/mapGeometry.h"
#include "model/records/soldiers.h"
#include "model/state/buildings.h"
#include "model/state/soldiers.h"
#include "model/text.h"

static const Value& soldierRow(int64_t id) { return cfgStore().row(CfgType::CFG_SOLDIER, id); }

/// Traps have rows too.
static bool gathers(const Value& def) { return def["bigType"].toInt() >= 1 && def["bigType"].toInt() <= 4; }

void CityCrowds::init() {
  // Drawn once, so a patrol that is set up again later always begins at the same point of the
  // path.
  roundStart_ = me::randomInt(std::size(guardPatrolPathIds)) - 1;
  onBuild(BuildStep::guards, "checkShowGuards", [this] { checkShowGuards(); });
  onBuild(BuildStep::soldiers, "initSoldier", [this] { showSoldierCrowds(); });
  onScene({MsgType::MSG_GUARD_STATUS_CHANGE}, [this] { checkShowGuards(); });
}

// ---------------------------------------------------------------- crowds

void CityCrowds::showSoldierCrowds() {
  pendingSoldiers_.clear();
  for (const auto& [id, soldiers] : soldierState().soldierData)
    pendingSoldiers_.emplace_back(id, soldiers->num);
  // The old timer must stop, or two chains would work off the same queue.
  engine().timers.stop(next_);
  next_ = after(1, [this] { showNextSoldierCrowd(); });
}

/// A few of one type stand for all of them.
void CityCrowds::showNextSoldierCrowd() {
  constexpr int64_t mostOfType = 2;
  // Types that don't gather are skipped without a pause. The first that does puts up at most two
  // figures (500 soldiers give 2, a single one gives 1), sets the timer for the next type and
  // leaves. The chain ends when the queue is empty.
  while (!pendingSoldiers_.empty()) {
    const auto [id, count] = pendingSoldiers_.front();
    pendingSoldiers_.pop_front();
    const Value& def = soldierRow(id);
    if (!gathers(def)) continue;
    for (int64_t i = 0; i < std::min(count, mostOfType); i++) {
      soldierMoudle& soldier = add(def, placeIn(def["bigType"].toInt()));
      soldier.standIdle();
      soldier.setOpacity(0);
      soldier.run(Action::fadeTo(1, 255));
    }
    next_ = after(double(1 + me::randomInt(4)), [this] { showNextSoldierCrowd(); });
    return;
  }
}

void CityCrowds::addTrainedSoldier(int64_t plot, int64_t soldierId) {
  const buildingObj* building = city().part<CityBuildings>().at(plot);
  const Value& def = soldierRow(soldierId);
  if (!building || !gathers(def)) return;
  const int64_t kind = def["bigType"].toInt();
  const bool wonder = building->type() == BUILDING_TYPE_WONDER;
  // Kind 4 comes out on the right and the others on the left, but out of a wonder they all take
  // the left and then pass path points 32 and 35. The last point is a random spot among their own
  // kind.
  std::vector<Vec2> path{kind == 4 && !wonder ? building->getRightPoint() : building->getLeftPoint()};
  if (wonder)
    for (int64_t point : {32, 35}) path.push_back(city().part<CityWorkers>().pathPoint(point));
  path.push_back(placeIn(kind));
  soldierMoudle& soldier = add(def, path.front());
  soldier.moveByPath(path, [&soldier] { soldier.standIdle(); });
}

Vec2 CityCrowds::placeOf(int64_t kind) const {
  return city().maplayer().widget(fmt::format("crowds_army{}", kind)).position();
}

Vec2 CityCrowds::placeIn(int64_t kind) const {
  return me::pointOnCircle(placeOf(kind), double(me::randomInt(100)), double(me::randomInt(360)));
}

/// Whoever has been there longest makes room.
soldierMoudle& CityCrowds::add(const Value& def, Vec2 at) {
  constexpr size_t CROWD_KIND_LIMIT = 20;
  auto& crowd = crowdQueues_[def["bigType"].toInt()];
  // The size is checked before the newcomer is added, so a kind grows to 21: with 20 standing
  // nobody leaves, with 21 the oldest goes and the number stays the same.
  if (crowd.size() > CROWD_KIND_LIMIT) {
    crowd.front()->remove();
    crowd.pop_front();
  }
  auto& soldier = city().buildLayer().make<soldierMoudle>(def);
  crowd.push_back(&soldier);
  soldier.setPosition(at);
  soldier.startStroll(placeOf(def["bigType"].toInt()));
  return soldier;
}

void CityCrowds::onHide() {
  // The timer stops first, or the next type would still appear in the hidden city. The pointers
  // are cleared along with the figures; CityBuildings starts the crowds again when the city is
  // shown.
  engine().timers.stop(next_);
  for (auto& [kind, crowd] : crowdQueues_)
    for (soldierMoudle* soldier : crowd) soldier->remove();
  crowdQueues_.clear();
}

// ---------------------------------------------------------------- guards

void CityCrowds::checkShowGuards() {
  for (soldierMoudle* guard : guardWalkers_) guard->remove();
  guardWalkers_.clear();
  // `knew` tells whether guards were already walking before this call. A patrol that sets out
  // starts at the first point of the path; one that was under way is met at roundStart_, which the
  // rotation brings to the front.
  const bool knew = std::exchange(guardsWalk_, soldierState().guard_patrol_status == 1);
  if (!guardsWalk_) return;

  round_.clear();
  for (int64_t point : guardPatrolPathIds) round_.push_back(city().part<CityWorkers>().pathPoint(point));
  if (knew) std::ranges::rotate(round_, round_.begin() + roundStart_);

  // They come into sight one behind the other.
  constexpr double gap = 40;
  for (int64_t id : guards()) {
    auto& guard = city().buildLayer().make<soldierMoudle>(soldierRow(id));
    // They start hidden, 40 further back for each one ahead: the third begins at (-80, 80) from
    // the first point. walkRound makes each visible on arrival there, then calls itself again
    // after each round.
    const double behind = gap * double(guardWalkers_.size());
    guardWalkers_.push_back(&guard);
    guard.setPosition(round_.front() + Vec2{-behind, behind});
    guard.setVisible(false);
    guard.moveTo(round_.front(), [this, &guard] { walkRound(guard); });
  }
}

void CityCrowds::walkRound(soldierMoudle& guard) {
  guard.setVisible(true);
  guard.moveByPath(round_, [this, &guard] { walkRound(guard); });
}

/// The player's guards as far as they can walk, else soldiers from his barracks.
std::vector<int64_t> CityCrowds::guards() const {
  constexpr size_t least = 4, most = 6;
  std::vector<int64_t> ids;
  for (const Value& entry : soldierState().guard_patrol_army.items()) {
    const Value& def = soldierRow(entry[0].toInt());
    if (def && def["bigType"].toInt() != 4 && def["icon"].toText() != "3101" && ids.size() < most)
      ids.push_back(entry[0].toInt());
  }
  // The last guard is repeated until there are four, so {a, b} becomes {a, b, b, b}. More than six
  // can't get here, as the loop above stops adding.
  if (!ids.empty()) {
    ids.resize(std::max(ids.size(), least), ids.back());
    return ids;
  }
  for (std::string_view type : {BUILDING_TYPE_HORSE, BUILDING_TYPE_BARRACK, BUILDING_TYPE_RANGE})
    for (const auto& [plot, building] : buildingState().building) {
      const Value& def = building->getDef();
      if (def["type"].text() != type) continue;
      // Takes the highest soldier id whose second number has come down to 0 or less. A building
      // without one leaves `best` at 0 and adds a guard only if row 0 exists.
      int64_t best = 0;
      const Value soldiers = parsePairs(def["show"].text());  // and the level that each still needs
      for (const Value& pair : soldiers.items())
        if (pair[1].toInt() <= 0) best = std::max(best, pair[0].toInt());
      if (soldierRow(best)) ids.push_back(best);
    }
  return ids;
}
