#pragma once

#include "engine/core/Node.h"

/// Shows a part of something larger, which the player drags; it glides on and springs back from its edges.
/// Children go into what scrolls, so whatever else is added there scrolls along. Moves by code raise no
/// event.
class ScrollView : public Node {
 public:
  enum Way : uint8_t { vertical = 1, horizontal = 2, both = 3 };

  explicit ScrollView(Way way = vertical);

  /// What scrolls. Its origin is its lower left corner.
  Node& inner() final { return inner_ ? *inner_ : *this; }
  /// A width or height of 0 is the view's own.
  void setInnerSize(Size size);
  Way way() const { return way_; }
  virtual void setWay(Way way);

  /// Where the inner node stands in the view: (0, 0) shows its lower left corner, and a height of view -
  /// inner its top, which is where it starts and where short content rests.
  Vec2 offset() const { return inner_->position(); }
  /// These stop at the edges and slow down towards the end; 0 seconds: at once.
  void scrollTo(Vec2 offset, double seconds = 0);
  /// 0 is the top (horizontally the left), 100 the end.
  void scrollToPercent(double percent, double seconds = 0);
  /// Moves as little as it takes to show the node, which may be anywhere inside.
  void scrollToNode(const Node& node, double seconds = 0);
  bool atEnd() const;

  /// The player has scrolled, or it still glides.
  void onScroll(Callback<void()> f) { scrolled_ = std::move(f); }
  /// The player has reached the end, or pulls at it once more.
  void onEnd(Callback<void()> f) { ended_ = std::move(f); }

  void arrange() override;
  void childResized() override { arrange(); }
  void load(const Attributes& attributes) override;
  void takeChild(std::unique_ptr<Node> child, int64_t z) override;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new ScrollView(*this)); }
  ScrollView(const ScrollView& other);
  ScrollView(Way way, std::unique_ptr<Node> inner);
  void cloned() override;
  void sizeChanged() override { fitInner(); }

  bool scrollsAlong(bool horizontally) const override;
  void dragBegan() override;
  void dragMoved(Vec2 by) override;
  void dragEnded(Vec2 velocity) override;
  bool wheel(Vec2 by) override;

  /// The view's size has changed, or what it shows.
  virtual void fitInner();
  /// Another part is in view now.
  virtual void moved() {}

  /// How far it is scrolled to the right and down, from 0 to `furthest`; beyond while it is pulled past an
  /// edge.
  Vec2 at() const { return at_; }
  Vec2 furthest() const;
  void moveTo(Vec2 at, double seconds);
  void stopMoving();

 private:
  void put(Vec2 at, bool byPlayer);
  void place();
  void glide();
  bool glideOn(double seconds);

  Node* inner_ = nullptr;
  Size innerSize_;
  Way way_;
  bool bounces_ = true, gliding_ = false, atEndTold_ = false;
  Vec2 at_, speed_;  // points per second
  Callback<void()> scrolled_, ended_;
};
