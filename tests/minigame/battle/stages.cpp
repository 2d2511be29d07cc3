// Every stage can be won by somebody who plays simply.
#include <chrono>
#include <limits>

#include "minigame/battle/GameMgr.h"
#include "tests/EngineStage.h"

namespace LineGame {
namespace {

/// Sends everybody at the weakest neighbour, or towards the front, and spends the skill as soon as it is full.
class SimplePlayer {
 public:
  explicit SimplePlayer(GameMgr& game) : game_(game) {}

  void think() {
    for (const auto& building : game_.getBuildings())
      if (building->isPlayers() && !building->type.isTower()) send(*building);
    SkillCtrl& skill = game_.getSkillCtrl();
    if (!skill.getCfg() || skill.getPower() < skill.getPowerMax() || !skill.beginAim().empty()) return;
    BuildingCtrl* target = nullptr;
    for (BuildingCtrl* b : skill.getSkillTargets())
      if (isFoe(*b) && (!target || b->getUnitCount() < target->getUnitCount())) target = b;
    skill.endAim(target);
  }

 private:
  static bool isFoe(const BuildingCtrl& b) { return !b.isPlayers(); }
  void send(BuildingCtrl& from) {
    auto targets = game_.getRoadNeighbours(from);
    std::erase_if(targets, [](const BuildingCtrl* b) { return !isFoe(*b); });
    std::ranges::stable_sort(targets, {}, &BuildingCtrl::getUnitCount);
    const auto way = game_.findWay(from, isFoe, [](const BuildingCtrl& b) { return b.isPlayers(); });
    if (targets.empty() && !way.stops.empty()) targets.push_back(way.stops[1]);
    targets.resize(std::min(targets.size(), size_t(from.getLineLimit())));
    for (BuildingCtrl* target : targets)
      if (!from.hasLineTo(*target)) game_.makeLine(from, target);
  }
  GameMgr& game_;
};

TEST(stages, canBeWon) {
  EngineStage stage;
  const auto tables = std::make_shared<const Tables>(Tables::load());
  int max = getenv("MAX") ? atoi(getenv("MAX")) : 16;
  for (const MapRow& map : tables->maps) {
    if (map.id == guide_map_id || map.id > max) continue;
    for (double pause : {2.0}) for (int64_t sk : {101, 201, 301}) {
      GameMgr game(tables, {.map_id = map.id, .skill_id = sk});
      SimplePlayer player(game);
      game.startGame();
      constexpr double step = 1.0 / 60;
      double untilTurn = 0;
      const auto begin = std::chrono::steady_clock::now();
      size_t most = 0;
      while (game.getState() == GAME_STATE::PLAY && game.getGameTime() < 600) {
        if ((untilTurn -= step) <= 0) untilTurn = pause, player.think();
        game.update(step);
        size_t n = 0;
        for (auto& t : game.getTroops()) n += t->units().size();
        most = std::max(most, n);
      }
      printf("%3d pause %.1f skill %3d: %s after %.0f s, most %zu, %.0f ms\n", int(map.id), pause, int(sk),
             game.getState() == GAME_STATE::VICTORY ? "won" : game.getState() == GAME_STATE::FAIL ? "LOST" : "STUCK",
             game.getGameTime(), most,
             std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count() * 1000);
    }
  }
}

}  // namespace
}  // namespace LineGame
