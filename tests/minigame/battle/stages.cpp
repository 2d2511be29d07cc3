// Every stage of the campaign can be won by somebody who plays simply.
#include "model/CfgStore.h"
#include "rules/lineBattle/GameMgr.h"
#include "rules/lineBattle/campaign.h"
#include "tests/Stage.h"

namespace LineGame {
namespace {

/// Sends everybody at the weakest neighbours, or towards the front, and spends the skill as soon as it is
/// full.
class SimplePlayer {
 public:
  explicit SimplePlayer(GameMgr& game) : game_(game) {}

  // Towers are passed over as starting points. The skill is used at most once per call, and after
  // the lines are drawn.
  void think() {
    for (const auto& building : game_.getBuildings())
      if (building->isPlayers() && !building->type.isTower()) send(*building);
    SkillCtrl& skill = game_.getSkillCtrl();
    // The order matters: beginAim starts the aiming, so it is called only when a skill exists and
    // its power is full. A text that is not empty is a refusal, and then there is no aim to end.
    if (!skill.getCfg() || skill.getPower() < skill.getPowerMax() || !skill.beginAim().empty()) return;
    auto targets = skill.getSkillTargets();
    std::erase_if(targets, [](const BuildingCtrl* b) { return b->isPlayers(); });
    const auto weakest = std::ranges::min_element(targets, {}, &BuildingCtrl::getUnitCount);
    // Aiming has begun by now and must be ended in any case, so a null target is passed when no
    // foe is within the skill's choice.
    skill.endAim(weakest == targets.end() ? nullptr : *weakest);
  }

 private:
  void send(BuildingCtrl& from) {
    const auto isFoe = [](const BuildingCtrl& b) { return !b.isPlayers(); };
    auto targets = game_.getRoadNeighbours(from);
    std::erase_if(targets, [&](const BuildingCtrl* b) { return !isFoe(*b); });
    std::ranges::stable_sort(targets, {}, &BuildingCtrl::getUnitCount);
    // Matters for a building with no foe next to it: the way leads through the player's own
    // buildings to a foe. Its first stop is the building itself, so stops[1] is the next one to
    // send to, and units move up to the front step by step.
    const auto way = game_.findWay(from, isFoe, [](const BuildingCtrl& b) { return b.isPlayers(); });
    if (targets.empty() && !way.stops.empty()) targets.push_back(way.stops[1]);
    // The smaller of the two sizes keeps resize from filling up with null pointers. With three
    // foes and a limit of two, the two weakest remain.
    targets.resize(std::min(targets.size(), size_t(from.getLineLimit())));
    for (BuildingCtrl* target : targets)
      if (!from.hasLineTo(*target)) game_.makeLine(from, target);
  }

  GameMgr& game_;
};

/// How long a simple player needs; nothing if he does not win.
std::optional<double> secondsToWin(const std::shared_ptr<const Tables>& tables, const Value& gate) {
  // The stages of the first land get rank 1 and skill 101, the later ones rank 2 and skill 102.
  // Gates that allow no skill get 0.
  const int64_t rank = gate["id"].toInt() <= stagesPerMap ? 1 : 2, infantry = 100 + rank;
  GameMgr game(tables, {.map_id = gate["missionId"].toInt(),
                        .skill_id = gate["skill"].toBool() ? infantry : 0,
                        .centerLevel = gate["centerLv"].toInt()});
  SimplePlayer player(game);
  game.startGame();
  constexpr double step = 1.0 / 15, turn = 2, patience = 600;
  // Time is the game's own, in steps of a fifteenth of a second. The player thinks every two
  // seconds, and a battle that is still undecided after 600 counts as not won.
  for (double next = 0; game.getState() == GAME_STATE::PLAY && game.getGameTime() < patience;) {
    if (game.getGameTime() >= next) player.think(), next += turn;
    game.update(step);
  }
  if (game.getState() != GAME_STATE::VICTORY) return {};
  return game.getGameTime();
}

TEST(stages, canAllBeWonAndTakeLongerAndLonger) {
  Stage stage;
  const auto tables = std::make_shared<const Tables>(Tables::load());
  std::array<double, 3> seconds{};  // on the first, middle and last five of the lands
  for (const Value& gate : cfgStore()[CfgType::MINI_GAME_GATE_AWARD].items()) {
    if (gate["missionId"].toInt() == guide_map_id) continue;
    const int64_t number = gate["id"].toInt();
    const auto needed = secondsToWin(tables, gate);
    EXPECT_TRUE(needed) << "stage " << number;
    constexpr int64_t highestTown = 30;
    EXPECT_LE(gate["centerLv"].toInt(), highestTown) << "stage " << number;
    // Stages are numbered through all lands, so the remainder gives the place within a land: stage
    // 7 falls into the middle group, (7 - 1) / 5 = 1, and stage 16 into the first again. A stage
    // that was not won adds nothing here, as it has failed above already.
    seconds[size_t((number - 1) % stagesPerMap / 5)] += needed.value_or(0);
  }
  EXPECT_LT(seconds[0], seconds[1]);
  EXPECT_LT(seconds[1], seconds[2]);
}

}  // namespace
}  // namespace LineGame
