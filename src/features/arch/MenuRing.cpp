/*
 * Turns a ring of cards by drag or tap and reports which one comes to the front. The whole state
 * is turn_, a position in cards that may run past either end; place lays out the cards from it,
 * and settle eases it to a whole number.
 */
#include "arch/MenuRing.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Action.h"

MenuRing::MenuRing(std::vector<std::unique_ptr<Node>> cards, size_t front, Callback<void(size_t)> onFront)
    : front_(front), turn_(double(front)), onFront_(std::move(onFront)) {
  setTouchable(true);
  for (auto& card : cards) {
    cards_.push_back(&add(std::move(card)));
    cards_.back()->onClick([this, at = cards_.size() - 1] { settle(turn_ + away(at)); });
  }
}

// Wraps the distance into one round that starts at top(). With 5 cards top() is -2.5; at turn 0
// card 4 is 6.5 from the top, less one round 1.5, so it lies at -1, just above the front.
double MenuRing::away(size_t card) const {
  const double count = double(cards_.size()), fromTop = double(card) - turn_ - top();
  return fromTop - std::floor(fromTop / count) * count + top();
}

void MenuRing::place() {
  constexpr double behind = 0.92;
  for (size_t i = 0; i < cards_.size(); i++) {
    Node& card = *cards_[i];
    const double steps = away(i);
    card.setPosition({size().width / 2, size().height / 2 - steps * pitch()});
    card.setScale(1 - (1 - behind) * std::min(std::abs(steps), 1.0));
    // It fades on its way from one end to the other.
    const double fromEnd = std::min(steps - top(), top() + double(cards_.size()) - steps);
    card.setOpacity(255 * std::min(1.0, 2 * fromEnd));
    if (Node* frame = card.find("chosen")) frame->setVisible(std::abs(steps) < 0.5);
  }
}

void MenuRing::dragMoved(Vec2 by) {
  if (cards_.empty()) return;
  stopActions();
  turn_ += by.y / pitch();
  place();
}

void MenuRing::dragEnded(Vec2 velocity) { settle(std::round(turn_ + velocity.y / size().height / 4)); }

void MenuRing::settle(double turn) {
  constexpr int turning = 1;
  if (cards_.empty()) return;
  run(Action::tween(
          0.25,
          [this, turn](Node&) {
            return [this, from = turn_, turn](Node&, double progress) {
              turn_ = from + (turn - from) * progress;
              place();
            };
          },
          Ease::out),
      turning);
  // turn may be negative or beyond the count: -1 with 5 cards gives place 4. The listener is told
  // as the turn starts, and only if the front changes.
  const auto count = int64_t(cards_.size());
  const auto front = size_t((std::llround(turn) % count + count) % count);
  if (front != std::exchange(front_, front)) onFront_(front);
}
