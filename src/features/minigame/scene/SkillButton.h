#pragma once

#include "engine/ui/Bar.h"
#include "minigame/scene/FieldView.h"

/// Shows the power of the skill. A drag from here to a building spends it.
class SkillButton final : public View {
 public:
  SkillButton(Node& node, LineGame::GameMgr& game, FieldView& field)
      : View(node), game_(game), skill_(game.getSkillCtrl()), field_(field) {}

  void refresh();
  /// On the field.
  Vec2 place() const;

 private:
  void init() override;
  bool begin();
  void aim(Vec2 at);
  void end();

  LineGame::GameMgr& game_;
  LineGame::SkillCtrl& skill_;
  FieldView& field_;
  Bar& power_ = widget<Bar>("loading_bar_power");
  Node& full_ = widget("guardAni");
  std::pair<int64_t, int64_t> shown_{-1, 0};  // its power, and how often it has gathered some
  bool hasBeenFull_ = false;
  std::vector<LineGame::BuildingCtrl*> targets_;
  LineGame::BuildingCtrl* target_ = nullptr;
  Weak<DragLineView> line_;
};
