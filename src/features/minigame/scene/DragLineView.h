#pragma once

#include "engine/core/Node.h"
#include "engine/draw/Pictures.h"
#include "rules/lineBattle/config.h"

/// A line between two buildings, with arrows that run along it. Two lines that meet share one.
class DragLineView final : public Node {
 public:
  /// While the player draws it, it has a handle at its end.
  explicit DragLineView(bool drawn = false);

  void setEnds(Vec2 from, Vec2 to);
  void setStyle(LineGame::DRAG_LINE_STYLE style);
  /// For the way of a skill's soldiers.
  void blink();

 private:
  void draw(Canvas& canvas) override;
  /// `along`: to which side its arrows run.
  void drawPart(Canvas& canvas, double from, double to, std::string_view colour, bool along);

  const bool drawn_;
  double length_ = 0;
  LineGame::DRAG_LINE_STYLE style_ = LineGame::DRAG_LINE_STYLE::BLUE;
  Node* handle_ = nullptr;
};
