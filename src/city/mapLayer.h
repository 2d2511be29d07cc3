#pragma once

#include "common/View.h"

/// The ground of the city, which the player drags; everything on it moves along. It glides on after a flick
/// and never leaves the screen's edges. The rest of the client brings a building into view with it.
class mapLayer final : public View {
 public:
  using View::View;

  /// What is dragged; plots, buildings and walkers lie inside it.
  Node& mNode() const { return *mNode_; }

  /// Scrolls there while nothing else takes touches; returns the seconds that it takes.
  double focusNode(Node& target, Callback<void()> then = {});
  double moveToPoint(Vec2 point);
  /// Scrolls there; the player may go on meanwhile.
  void moveToNode(Node& target, Callback<void()> then = {});
  /// At once.
  void centerOnNode(Node& target);

  void enableTouch();
  void disableTouch();

 private:
  void init() override;

  Node* mNode_ = nullptr;
};
