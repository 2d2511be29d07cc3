// Every stage of the campaign can be won by somebody who plays simply.
#include "minigame/battle/GameMgr.h"
#include "model/CfgStore.h"
#include "tests/Stage.h"

namespace LineGame {
namespace {

/// Sends everybody at the weakest neighbours, or towards the front, and spends the skill as soon as it is
/// full.
class SimplePlayer {
 public:
  explicit SimplePlayer(GameMgr& game) : game_(game) {}

  void think() {
    for (const auto& building : game_.getBuildings())
      if (building->isPlayers() && !building->type.isTower()) send(*building);
    SkillCtrl& skill = game_.getSkillCtrl();
    if (!skill.getCfg() || skill.getPower() < skill.getPowerMax() || !skill.beginAim().empty()) return;
    auto targets = skill.getSkillTargets();
    std::erase_if(targets, [](const BuildingCtrl* b) { return b->isPlayers(); });
    const auto weakest = std::ranges::min_element(targets, {}, &BuildingCtrl::getUnitCount);
    skill.endAim(weakest == targets.end() ? nullptr : *weakest);
  }

 private:
  void send(BuildingCtrl& from) {
    const auto isFoe = [](const BuildingCtrl& b) { return !b.isPlayers(); };
    auto targets = game_.getRoadNeighbours(from);
    std::erase_if(targets, [&](const BuildingCtrl* b) { return !isFoe(*b); });
    std::ranges::stable_sort(targets, {}, &BuildingCtrl::getUnitCount);
    const auto way = game_.findWay(from, isFoe, [](const BuildingCtrl& b) { return b.isPlayers(); });
    if (targets.empty() && !way.stops.empty()) targets.push_back(way.stops[1]);
    targets.resize(std::min(targets.size(), size_t(from.getLineLimit())));
    for (BuildingCtrl* target : targets)
      if (!from.hasLineTo(*target)) game_.makeLine(from, target);
  }

  GameMgr& game_;
};

/// The first land and the last; those between are of the same kind.
TEST(stages, canBeWon) {
  Stage stage;
  const auto tables = std::make_shared<const Tables>(Tables::load());
  for (const Value& gate : cfgStore()[CfgType::MINI_GAME_GATE_AWARD].items()) {
    const int64_t number = gate["id"].toInt(), map = gate["missionId"].toInt();
    if (map == guide_map_id || (number > 15 && number <= 75)) continue;
    constexpr double step = 1.0 / 60, turn = 2, patience = 600;
    bool isWon = false;
    for (const int64_t skill : {101, 201, 301}) {
      if (isWon || (!gate["skill"].toBool() && skill > 101)) break;
      GameMgr game(tables, {.map_id = map,
                            .skill_id = !gate["skill"].toBool() ? 0
                                        : number > 15           ? skill + 2
                                                                : skill,
                            .centerLevel = gate["centerLv"].toInt()});
      SimplePlayer player(game);
      game.startGame();
      for (double next = 0; game.getState() == GAME_STATE::PLAY && game.getGameTime() < patience;) {
        if (game.getGameTime() >= next) player.think(), next += turn;
        game.update(step);
      }
      isWon = game.getState() == GAME_STATE::VICTORY;
    }
    EXPECT_TRUE(isWon) << "stage " << number;
  }
}

}  // namespace
}  // namespace LineGame
