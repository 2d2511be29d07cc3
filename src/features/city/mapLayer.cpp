#include "city/mapLayer.h"

#include "common/me.h"
#include "common/winMgr.h"
#include "model/Ask.h"
#include "model/Host.h"

namespace {

constexpr double scrollSpeed = 2048;  // points per second
constexpr int movingTag = 1;

/// Where the ground may stand: its edges never come into view.
Vec2 within(const Node& ground, Vec2 place) {
  const Size screen = me::screenSize();
  const Rect size = ground.box();
  return {std::min(0.0, std::max(place.x, screen.width - size.width)),
          std::min(0.0, std::max(place.y, screen.height - size.height))};
}

void closeOptionMenu() { host().ask(Ask::hideMenu); }

/// Takes the drags that begin on the ground and on what stands there.
class DragArea final : public Node {
 public:
  explicit DragArea(std::unique_ptr<Node> ground) {
    setName("cityGround");
    setPins({.widthPart = 1, .heightPart = 1});
    setTouchable(true);
    onClick(closeOptionMenu);
    ground_ = &add(std::move(ground));
  }

 private:
  bool scrollsAlong(bool) const override { return !dragged_; }
  void dragBegan() override {
    engine().timers.stop(glide_);
    perStep_ = std::exchange(caught_, {});  // none where a building was touched
    ground_->stopAction(movingTag);
  }
  void dragMoved(Vec2 by) override {
    closeOptionMenu();
    dragged_ = true;
    move(by);
  }
  void dragEnded(Vec2 velocity) override {
    dragged_ = false;
    perStep_ = velocity * (1.0 / Clock::stepsPerSecond);
    glide();
  }
  /// A finger that only stopped the ground lets it go on.
  void touched(const TouchEvent& event) override {
    if (event.phase == TouchPhase::began) caught_ = perStep_;
    if (event.phase == TouchPhase::ended) glide();
  }
  void sizeChanged() override {
    if (ground_) move({});
  }

  /// Returns how far it could go.
  Vec2 move(Vec2 by) {
    const Vec2 wanted = ground_->position() + by, to = within(*ground_, wanted);
    ground_->setPosition(to);
    return {to.x == wanted.x ? by.x : 0, to.y == wanted.y ? by.y : 0};
  }

  bool slowerThan(double speed) const {
    return std::abs(perStep_.x) <= speed && std::abs(perStep_.y) <= speed;
  }
  void glide() {
    constexpr double least = 5, rest = 2, slowing = 1.2;  // points per step
    engine().timers.stop(glide_);
    if (slowerThan(least)) return;
    glide_ = engine().timers.every(
        0, -1,
        [this](double, bool) {
          if (!slowerThan(rest)) {
            perStep_ = move(perStep_ * (1 / slowing));
            return;
          }
          move(perStep_ * 2);
          perStep_ = {};
          engine().timers.stop(glide_);
        },
        *this);
  }

  Node* ground_ = nullptr;
  bool dragged_ = false;  // a second finger changes nothing
  Vec2 perStep_;          // of the glide
  Vec2 caught_;           // the same, of one that a finger on the ground has just stopped
  Timer glide_;
};

}  // namespace

void mapLayer::init() {
  mNode_ = &widget("mNode");
  node().make<DragArea>(mNode_->detach());
}

// ---------------------------------------------------------------- by code

Vec2 mapLayer::centred(Vec2 point) const {
  const Size screen = me::screenSize();
  return within(*mNode_, Vec2{screen.width / 2, screen.height / 2} - point);
}

Vec2 mapLayer::centred(Node& target) const {
  const Vec2 middle =
      mNode_->fromScreen(target.toScreen({target.size().width / 2, target.size().height / 2}));
  return centred({middle.x * mNode_->scaleX(), middle.y * mNode_->scaleY()});
}

double mapLayer::scrollTo(Vec2 place, double pause, Owned<void()> then) {
  const double seconds = (place - mNode_->position()).length() / scrollSpeed;
  // Two actions, so that whoever waits hears of the end even if the ground is sent somewhere else meanwhile.
  mNode_->run(Action::moveTo(seconds, place), movingTag);
  mNode_->run(Action::sequence({Action::delay(seconds + pause), Action::call(std::move(then))}));
  return seconds;
}

double mapLayer::scrollAlone(Vec2 place, Owned<void()> then) {
  Node& cover = engine().scene().make<Node>();
  cover.setPins({.widthPart = 1, .heightPart = 1});
  cover.setTouchable(true);
  cover.setZ(me::Z_GUIDE);
  return scrollTo(place, 0.2, ownerless([&cover, then] {
                    cover.remove();
                    then();
                  }));
}

double mapLayer::focusNode(Node& target, Owned<void()> then) {
  winMgr::removeAllWindows();  // they would cover it
  return mNode_->acting() ? 0 : scrollAlone(centred(target), std::move(then));
}

double mapLayer::moveToPoint(Vec2 point) { return scrollAlone(centred(point), {}); }

void mapLayer::moveToNode(Node& target, Owned<void()> then) { scrollTo(centred(target), 0, std::move(then)); }

bool mapLayer::isCentred(Node& target) const {
  constexpr double closely = 2;
  return (centred(target) - mNode_->position()).length() < closely;
}

void mapLayer::centerOnNode(Node& target) { mNode_->setPosition(centred(target)); }
