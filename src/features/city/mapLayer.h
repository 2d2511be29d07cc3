#pragma once

#include "common/View.h"

/// The ground of the city, which the player drags; everything on it moves along. It glides on after a flick
/// and never leaves the screen's edges. The rest of the client brings a building into view with it.
class mapLayer final : public View {
 public:
  using View::View;

  /// What is dragged; plots, buildings and walkers lie inside it.
  Node& mNode() const { return *mNode_; }

  /// Scrolls there while nothing else takes touches; returns the seconds that it takes. While the ground
  /// moves already, it does nothing.
  double focusNode(Node& target, Owned<void()> then = {});
  double moveToPoint(Vec2 point);
  /// Scrolls there; the player may go on meanwhile.
  void moveToNode(Node& target, Owned<void()> then = {});
  /// Whether it stands in the middle now, as far as the edges allow: the player, or another wish, may have
  /// moved the ground on.
  bool isCentred(Node& target) const;
  /// At once.
  void centerOnNode(Node& target);

 private:
  void init() override;
  /// Where the ground has to stand for that point of it to be in the middle, as far as its edges allow.
  Vec2 centred(Vec2 point) const;
  Vec2 centred(Node& target) const;
  double scrollTo(Vec2 place, double pause, Owned<void()> then);
  /// Keeps touches away until then.
  double scrollAlone(Vec2 place, Owned<void()> then);

  Node* mNode_ = nullptr;
};
