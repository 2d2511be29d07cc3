#pragma once

#include <vector>

#include "engine/core/Node.h"

/// Cards on an upright ring. The player turns it, or taps a card to bring it to the front, which shows its
/// frame "chosen".
class MenuRing final : public Node {
 public:
  /// `onFront` hears of every other card that the player brings there, by its place.
  MenuRing(std::vector<std::unique_ptr<Node>> cards, size_t front, Callback<void(size_t)> onFront);

 protected:
  bool scrollsAlong(bool horizontal) const override { return !horizontal; }
  void dragMoved(Vec2 by) override;
  void dragEnded(Vec2 velocity) override;
  void sizeChanged() override { place(); }

 private:
  /// How far a card is from the front, the shorter way round.
  double away(size_t card) const;
  void place();
  void settle(double turn);

  std::vector<Node*> cards_;
  size_t front_;
  double turn_;  // the place of the card in front, and parts of the way to the next
  Callback<void(size_t)> onFront_;
};
