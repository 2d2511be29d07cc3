#pragma once

#include <map>

#include "common/View.h"
#include "minigame/scene/BattleSounds.h"
#include "minigame/scene/BuildingView.h"
#include "minigame/scene/DragLineView.h"
#include "rules/lineBattle/GameMgr.h"

/// The land with all that stands and walks on it. Its points are those of the battle.
class FieldView final : public View {
 public:
  FieldView(Node& node, LineGame::GameMgr& game, const GameParams& params, BattleSounds& sounds)
      : View(node), game_(game), params_(params), sounds_(sounds) {}

  /// Shows what has changed.
  void refresh();
  void show(const LineGame::Event& event);
  /// Leads the eye to where the player begins.
  void playCurrentMarker();

  /// A line that the player is drawing; the caller removes it.
  DragLineView& drawLine();
  /// Everything else lies in the dark.
  void showSkillTargets(const std::vector<LineGame::BuildingCtrl*>& targets);
  void hideSkillTargets() { showSkillTargets({}); }

 private:
  void init() override;
  void addRoads(const LineGame::BuildingCtrl& building);
  void showLines();
  void playOnce(std::string_view anim, Vec2 at, double scale, double opacity = 255);

  LineGame::GameMgr& game_;
  const GameParams& params_;
  BattleSounds& sounds_;
  Node* mask_ = nullptr;
  std::vector<BuildingView*> buildings_;
  std::map<int64_t, DragLineView*> lines_;  // by id
};
