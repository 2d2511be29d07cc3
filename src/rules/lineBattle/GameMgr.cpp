/*
 * Runs one battle in steps and owns its buildings, troops and arrows. The constructor checks the
 * tables against the map, then places the buildings, or leaves that to the lesson. After
 * startGame, each update moves the arrows, then gives buildings, AI, troops, skill and fights
 * their turns for as long as the state stays PLAY. Those turns come back here to make lines,
 * create troops or change the state, so the lists can grow while they are being walked.
 */
#include "rules/lineBattle/GameMgr.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

namespace LineGame {

/// Whatever could be missing later is missed now.
static void check(const Tables& tables, const MapRow& map) {
  for (const int64_t id : map.pointlist) {
    // The rows found here are dropped, since the lookup itself is the check.
    const PosRow& pos = tables.getPos(id);
    tables.getBuilding(pos.type);
    // Ids must be unique because getBuildingById takes the first match.
    if (std::ranges::count(map.pointlist, id) > 1)
      throw std::runtime_error(fmt::format("duplicate building id `{}`", id));
    for (const int64_t road : pos.road) {
      tables.getPos(road);
      if (road == id)
        throw std::runtime_error(fmt::format("conflict building road, pos: ({},{})", pos.pos.x, pos.pos.y));
    }
  }
}

// The members are set up in the order of their declaration: map_ refers into *tables_, so tables_
// has to come first. `tables` has been moved from, so the body uses tables_.
GameMgr::GameMgr(std::shared_ptr<const Tables> tables, Start start)
    : tables_(std::move(tables)),
      start_(start),
      map_(tables_->getMap(start.map_id)),
      random_(start.seed),
      ai_(*this, double(start.difficulty)),
      skill_(*this, tables_->getSkill(start.skill_id), start.map_id == guide_skill_map_id) {
  check(*tables_, map_);
  if (start.map_id == guide_map_id) guide_.emplace(*this);
  // CAMP_ENEMY stands in for CAMP_ENEMY_2 as well, since getCampLevel gives both the same level.
  for (const int64_t camp : {CAMP_PLAYER, CAMP_ENEMY}) {
    for (const BuildingRow& type : tables_->buildings)
      if (!type.isTower()) tables_->getSoldier(type.soldiertype, getCampLevel(camp));
    tables_->getTower(getCampLevel(camp));
  }
  // The skill's type doubles as the soldier type when it is cast; arrows send nobody and need no
  // such row.
  if (const SkillRow* skill = skill_.getCfg(); skill && skill->skilltype != SKILL_ARROWS)
    tables_->getSoldier(skill->skilltype, getCampLevel(CAMP_PLAYER));
  if (guide_) {
    // The lesson looks these ids up without a test for null, so a map that lacks one is refused
    // here.
    for (const int64_t id : {GuideMgr::home, GuideMgr::second, GuideMgr::neutral, GuideMgr::enemy})
      if (!std::ranges::count(map_.pointlist, id))
        throw std::runtime_error(fmt::format("unknown building `{}` for the lesson", id));
    guide_->begin();
  } else {
    for (const int64_t id : map_.pointlist) addBuilding(id);
  }
}

// ---------------------------------------------------------------- time

void GameMgr::startGame() {
  if (guide_) guide_->setStep(GuideMgr::STEP1);
  setState(GAME_STATE::PLAY);
}

void GameMgr::update(double seconds) {
  std::erase_if(bullets_, [seconds](BulletCtrl& bullet) { return !bullet.update(seconds); });
  // The clock also runs while a skill is aimed, although the turns below are held.
  if (state_ == GAME_STATE::PLAY || state_ == GAME_STATE::SKILL) time_ += seconds;

  // Asked again before every turn, because a turn may end the battle or start the aiming.
  const auto goesOn = [this] { return state_ == GAME_STATE::PLAY; };
  // An index survives addBuilding, which can make the vector reallocate in the middle of the loop.
  for (size_t i = 0; i < buildings_.size() && goesOn(); ++i) buildings_[i]->update(seconds);
  if (goesOn()) ai_.update(seconds);
  // Soldiers may set out while others walk; their turn comes next time.
  for (size_t i = 0, count = troops_.size(); i < count && goesOn(); ++i)
    troops_[i]->update(seconds, [this](const TroopCtrl& troop) {
      // random(10) gives 1 to 10, so each offset lies between -5 and 4.
      const auto off = [this] { return double(5 - random(10)); };
      return UnitCtrl{++lastUnit_, troop.from + Vec2{off(), off()}, troop.soldier.hp};
    });
  if (goesOn()) skill_.update(seconds);
  if (goesOn()) fight(seconds);
}

void GameMgr::fight(double seconds) {
  constexpr double smokeSeconds = 0.5;
  for (const auto& troop : troops_) troop->smoke -= seconds;
  // The pairs point into the troops' units, so nobody is removed before the loop is over. A unit
  // can be in several pairs and may have fallen in an earlier one.
  for (const auto& [a, b] : contacts_.find(troops_)) {
    if (a.unit->hp == 0 || b.unit->hp == 0) continue;
    // One puff for both troops at most every half second, however many of their soldiers meet.
    if (a.troop->smoke <= 0 && b.troop->smoke <= 0) {
      a.troop->smoke = b.troop->smoke = smokeSeconds;
      onEvent({.kind = Event::fight, .at = a.unit->at});
    }
    // The stronger one goes on with what he is stronger by.
    const int64_t strengthA = a.unit->hp, strengthB = b.unit->hp;
    // Both strengths were read beforehand, since the first hurt changes hp that the second needs.
    // With 5 against 3, a takes 3 and b takes 5.
    hurt(*a.troop, *a.unit, strengthB);
    hurt(*b.troop, *b.unit, strengthA);
  }
  // removeFallen calls onRemove, which for a skill's soldier may create the troop for his next
  // stretch. The fixed count leaves such newcomers alone, and the index outlasts a reallocation.
  for (size_t i = 0, count = troops_.size(); i < count; ++i) troops_[i]->removeFallen();
  std::erase_if(troops_, [](const auto& troop) { return troop->isOver(); });
}

void GameMgr::hurt(TroopCtrl& troop, UnitCtrl& unit, int64_t damage) {
  troop.takeDamage(unit, damage);
  if (unit.hp == 0 && troop.camp == CAMP_PLAYER) onEvent({.kind = Event::fell, .at = unit.at});
}

// The unit may have fallen before the damage comes; then nothing matches and nothing happens. A
// unit that falls here stays in its troop until removeFallen.
void GameMgr::hurtUnit(int64_t id, int64_t damage) {
  for (const auto& troop : troops_)
    for (UnitCtrl& unit : troop->units())
      if (unit.id == id && unit.hp > 0) return hurt(*troop, unit, damage);
}

void GameMgr::checkGameOver() {
  // The lesson places its enemy building only at STEP4, so without this test the empty enemy side
  // would count as a victory.
  if (state_ != GAME_STATE::PLAY || (guide_ && !guide_->isFinalStep())) return;
  if (countBuildings(CAMP_PLAYER) == 0) {
    setState(GAME_STATE::FAIL);
  } else if (countBuildings(CAMP_ENEMY) + countBuildings(CAMP_ENEMY_2) == 0) {
    setState(GAME_STATE::VICTORY);
    if (guide_) guide_->setStep(GuideMgr::STEP10);
  }
}

Record recordAfter(Record before, bool won) {
  // A defeat ends the row of wins and lowers the difficulty by one. The first win of a row leaves
  // it alone, and each further one raises it: {1, 2} becomes {2, 3} after a win.
  if (!won) return {0, std::max(before.difficulty - 1, ai.victory_min)};
  const int64_t wins = before.wins + 1;
  return {wins, wins < 2 ? before.difficulty : std::min(before.difficulty + 1, ai.victory_max)};
}

// ---------------------------------------------------------------- buildings

BuildingCtrl& GameMgr::addBuilding(int64_t position) {
  // Each building has its own allocation, so references held by lines, ways and callbacks stay
  // valid when the vector grows.
  buildings_.push_back(std::make_unique<BuildingCtrl>(*this, tables_->getPos(position)));
  return *buildings_.back();
}

template <class Wanted>
static BuildingCtrl* first(const std::vector<std::unique_ptr<BuildingCtrl>>& buildings, Wanted wanted) {
  const auto found = std::ranges::find_if(buildings, [&](const auto& b) { return wanted(*b); });
  return found == buildings.end() ? nullptr : found->get();
}
BuildingCtrl* GameMgr::getBuildingAt(Vec2 point) const {
  // Where two buildings are both near enough, the one placed earlier is taken.
  return first(buildings_, [&](auto& b) { return (b.getPosition() - point).length() <= building_drag_size; });
}
BuildingCtrl* GameMgr::getBuildingById(int64_t position) const {
  return first(buildings_, [&](auto& b) { return b.pos.id == position; });
}
BuildingCtrl* GameMgr::getMainBuilding(int64_t camp) const {
  return first(buildings_, [&](auto& b) { return b.type.isMain() && b.pos.belong == camp; });
}
int64_t GameMgr::countBuildings(int64_t camp) const {
  return std::ranges::count(buildings_, camp, [](const auto& b) { return b->getCamp(); });
}

int64_t GameMgr::getCampLevel(int64_t camp) const {
  // A negative enemylv makes the enemies as strong as the player's town: with centerLevel 4, -1
  // gives 4, while 0 is taken as it is.
  return camp == CAMP_PLAYER || map_.enemylv < 0 ? start_.centerLevel : map_.enemylv;
}

// ---------------------------------------------------------------- roads

double tilesBetween(const BuildingCtrl& a, const BuildingCtrl& b) {
  return std::hypot(a.pos.pos.x - b.pos.pos.x, a.pos.pos.y - b.pos.pos.y);
}

bool GameMgr::isConnected(const BuildingCtrl& from, const BuildingCtrl& to) {
  return std::ranges::count(from.pos.road, to.pos.id) > 0;
}

std::vector<BuildingCtrl*> GameMgr::getRoadNeighbours(const BuildingCtrl& building) const {
  // Only placed buildings are looked at, so a road to a position without one leads nowhere.
  std::vector<BuildingCtrl*> all;
  for (const auto& other : buildings_)
    if (isConnected(building, *other)) all.push_back(other.get());
  return all;
}

// Dijkstra's search: `open` holds candidates, `done` those whose shortest length is settled, each
// with the stop before it.
GameMgr::Way GameMgr::findWay(BuildingCtrl& from, const Test& ends, const Test& passes) const {
  struct Reached {
    BuildingCtrl *building, *before;
    double length;
  };
  std::vector<Reached> open{{&from, nullptr, 0}}, done;
  while (!open.empty()) {
    const auto nearest = std::ranges::min_element(open, {}, &Reached::length);
    const Reached here = *nearest;
    open.erase(nearest);
    // A building can be in `open` several times; the shortest entry came out first, so later ones
    // are dropped.
    if (std::ranges::count(done, here.building, &Reached::building)) continue;
    done.push_back(here);
    // The start has no `before` and so never counts as an end. Asking `ends` ahead of `passes`
    // lets the way finish at a building it could not go through.
    if (here.before && ends(*here.building)) {
      Way way{{}, here.length};
      for (BuildingCtrl* stop = here.building; stop;
           stop = std::ranges::find(done, stop, &Reached::building)->before)
        way.stops.push_back(stop);
      std::ranges::reverse(way.stops);
      return way;
    }
    if (!passes(*here.building)) continue;
    for (BuildingCtrl* next : getRoadNeighbours(*here.building))
      open.push_back({next, here.building, here.length + tilesBetween(*here.building, *next)});
  }
  return {};
}

// ---------------------------------------------------------------- lines

bool GameMgr::canLink(const BuildingCtrl& source, const BuildingCtrl* target) {
  if (!target || !isConnected(source, *target) || source.hasLineTo(*target)) return false;
  // A skill's line the other way blocks the road until it is gone.
  const DragLineCtrl* back = target->getLineTo(source);
  return !back || !back->isSkillLine;
}

bool GameMgr::makeLine(BuildingCtrl& source, BuildingCtrl* target, bool isSkillLine) {
  if (!canLink(source, target)) return false;
  // Between buildings of one side the new line turns the old one round.
  if (const DragLineCtrl* back = target->getLineTo(source);
      back && !isSkillLine && source.getCamp() == target->getCamp())
    target->removeLine(*back);
  source.addLine(std::make_unique<DragLineCtrl>(++lastLine_, source, *target, isSkillLine));
  // The guide is told once the line is in place, since it may answer with a line in the opposite
  // direction.
  if (guide_) guide_->lineConfirmed(source, *target);
  if (source.isPlayers() && !isSkillLine && target->pos.id == guide_skill_pos_id)
    skill_.startSkillGuide(*target);
  return true;
}

int GameMgr::cutLines(Vec2 from, Vec2 to) {
  // Collected first, as removeLine changes the lists that are being walked.
  std::vector<const DragLineCtrl*> cut;
  for (const auto& building : buildings_)
    for (const auto& line : building->getLines())
      if (building->isPlayers() && !line->isSkillLine &&
          segmentsIntersect(from, to, building->getPosition(), line->target.getPosition()))
        cut.push_back(line.get());
  for (const DragLineCtrl* line : cut) line->source.removeLine(*line);
  return int(cut.size());
}

bool segmentsIntersect(Vec2 p1, Vec2 p2, Vec2 q1, Vec2 q2) {
  const auto apart = [](double a1, double a2, double b1, double b2) {
    return std::max(a1, a2) < std::min(b1, b2) || std::max(b1, b2) < std::min(a1, a2);
  };
  // Segments on one straight line, such as (0,0)-(1,0) and (2,0)-(3,0), give only zeros below;
  // just their extents tell them apart.
  if (apart(p1.x, p2.x, q1.x, q2.x) || apart(p1.y, p2.y, q1.y, q2.y)) return false;
  const auto side = [](Vec2 o, Vec2 a, Vec2 b) {
    return (a.x - o.x) * (b.y - o.y) - (a.y - o.y) * (b.x - o.x);
  };
  // The ends of each segment must lie on different sides of the other, or on it, so touching
  // counts. For (0,0)-(4,4) and (0,4)-(4,0) the first product is 16 * -16.
  return side(q1, p1, q2) * side(q1, p2, q2) <= 0 && side(p1, q1, p2) * side(p1, q2, p2) <= 0;
}

// ---------------------------------------------------------------- soldiers

TroopCtrl& GameMgr::createTroop(int64_t camp, int64_t count, const SoldierRow& soldier, Vec2 from, Vec2 to) {
  troops_.push_back(std::make_unique<TroopCtrl>(camp, count, soldier, from, to));
  return *troops_.back();
}

}  // namespace LineGame
