/*
 * Plays the computer's sides on a timer. When update() has counted down, each computer building
 * gets one call of think(), which ranks targets, drops lines that lead elsewhere and may draw a
 * new one. Buildings take their turns one after another, so later ones see the lines that earlier
 * ones have changed.
 */
#include "rules/lineBattle/AIMgr.h"

#include <algorithm>

#include "rules/lineBattle/GameMgr.h"

namespace LineGame {

// thinkInterval() reads game_ and difficulty_, so both must stay declared before untilTurn_.
AIMgr::AIMgr(GameMgr& game, double difficulty)
    : game_(game), difficulty_(difficulty), untilTurn_(ai.first_time + thinkInterval()) {}

double AIMgr::thinkInterval() const {
  // A draw of 0 adds half of ai_random_time, 50 adds nothing, and 75 takes a quarter away.
  const double jitter = ai.ai_random_time * (0.5 - double(game_.random(100)) / 100);
  return ai.interval + ai.interval_fix_rate * difficulty_ + jitter;
}

void AIMgr::update(double seconds) {
  untilTurn_ -= seconds;
  if (untilTurn_ > 0) return;
  // Set anew, not added to, so a long frame gives one turn and not several. The timer runs on in a
  // guided battle, where the computer does not think.
  untilTurn_ = thinkInterval();
  if (game_.getGuideMgr()) return;
  for (const auto& building : game_.getBuildings())
    if (isComputer(building->getCamp())) think(*building);
}

namespace {

/// Neighbours through which soldiers come to where they are needed, past buildings that are full; the nearest
/// first.
std::vector<BuildingCtrl*> relayTargets(const GameMgr& game, const BuildingCtrl& from) {
  const auto isFull = [&](const BuildingCtrl& b) { return b.getCamp() == from.getCamp() && b.isMaxLevel(); };
  const auto needs = [&](const BuildingCtrl& b) { return !isFull(b) && &b != &from; };
  // Towers are no relay, as they do not send soldiers on.
  const auto passes = [&](const BuildingCtrl& b) { return isFull(b) && !b.type.isTower() && &b != &from; };
  std::vector<std::pair<double, BuildingCtrl*>> ways;
  for (BuildingCtrl* next : game.getRoadNeighbours(from)) {
    // A neighbour in need is its own goal, at length 0; from a full one the search goes on. A
    // length of 3 beyond a neighbour 2 tiles away counts as 5.
    const auto way = needs(*next)    ? GameMgr::Way{{next}, 0}
                     : passes(*next) ? game.findWay(*next, needs, passes)
                                     : GameMgr::Way{};
    if (!way.stops.empty()) ways.push_back({way.length + tilesBetween(from, *next), next});
  }
  std::ranges::stable_sort(ways, {}, &std::pair<double, BuildingCtrl*>::first);
  std::vector<BuildingCtrl*> targets;
  for (const auto& [length, next] : ways) targets.push_back(next);
  return targets;
}

}  // namespace

void AIMgr::think(BuildingCtrl& building) const {
  // First the weak of its own side, then whoever is not, then those who can still grow, then further ones.
  const auto neighbours = game_.getRoadNeighbours(building);
  std::vector<BuildingCtrl*> targets;
  // The first rule that matches fixes a building's place, since later ones skip what is listed.
  const auto add = [&](auto&& wanted) {
    for (BuildingCtrl* b : neighbours)
      if (wanted(*b) && !std::ranges::count(targets, b)) targets.push_back(b);
  };
  const auto isOwn = [&](const BuildingCtrl& b) { return b.getCamp() == building.getCamp(); };
  // An own building that already sends here is left out, or the two would feed each other.
  const auto isFed = [&](const BuildingCtrl& b) { return isOwn(b) && !b.hasLineTo(building); };
  add([&](const BuildingCtrl& b) { return isFed(b) && b.getLevel() < 2; });
  add([&](const BuildingCtrl& b) { return !isOwn(b); });
  add([&](const BuildingCtrl& b) { return isFed(b) && !b.isMaxLevel(); });
  for (BuildingCtrl* b : relayTargets(game_, building))
    if (!std::ranges::count(targets, b)) targets.push_back(b);
  // Cut after ranking, so the least wanted go.
  targets.resize(std::min(targets.size(), size_t(building.getLineLimit())));

  // Collected first, because removeLine() erases from the list being walked.
  std::vector<const DragLineCtrl*> useless;
  // A target below level 2 keeps its line even when it is off the list.
  for (const auto& line : building.getLines())
    if (!line->isSkillLine && line->target.getLevel() >= 2 && !std::ranges::count(targets, &line->target))
      useless.push_back(line.get());
  for (const DragLineCtrl* line : useless) building.removeLine(*line);

  for (BuildingCtrl* target : targets) {
    if (building.hasLineTo(*target) || (isOwn(*target) && target->hasLineTo(building))) continue;
    if (building.countLines() < building.getLineLimit() && !building.type.isTower())
      game_.makeLine(building, target);
    // The first target not yet served ends the turn, even if no line could be drawn; lesser ones
    // must wait.
    return;
  }
}

}  // namespace LineGame
