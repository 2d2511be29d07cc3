#pragma once

#include <optional>

#include "minigame/scene/FieldView.h"

/// The finger on the field. From an own building it draws a line; anywhere else it cuts those that it
/// crosses, or taps one away.
class ControlCtrl final : public View {
 public:
  ControlCtrl(Node& node, LineGame::GameMgr& game, FieldView& field, BattleSounds& sounds)
      : View(node), game_(game), field_(field), sounds_(sounds) {}

  bool isDragging() const { return source_; }

 private:
  void init() override;
  void began(Vec2 at);
  void moved(Vec2 at);
  void ended(Vec2 at);
  void letGo();
  /// Where a line can be drawn from.
  LineGame::BuildingCtrl* sourceAt(Vec2 at) const;
  LineGame::BuildingCtrl* targetAt(Vec2 at) const;

  LineGame::GameMgr& game_;
  FieldView& field_;
  BattleSounds& sounds_;
  int finger_ = 0;  // whose line or cut it is; no other one ends it
  LineGame::BuildingCtrl* source_ = nullptr;
  Weak<DragLineView> line_;
  std::optional<Vec2> cutFrom_;
};
