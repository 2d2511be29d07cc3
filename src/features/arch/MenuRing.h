#pragma once

#include <vector>

#include "engine/core/Node.h"

/// Cards one below the other, where the first follows on the last. The player turns them, or taps one to
/// bring it to the middle, where it shows its frame "chosen".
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
  /// Where the highest place begins, in cards below the front.
  double top() const { return -double((cards_.size() - 1) / 2) - 0.5; }
  /// How many cards below the front a card is.
  double away(size_t card) const;
  double pitch() const { return cards_.front()->size().height + 4; }
  void place();
  void settle(double turn);

  std::vector<Node*> cards_;
  size_t front_;
  double turn_;  // the place of the card in front, and parts of the way to the next
  Callback<void(size_t)> onFront_;
};
