/*
 * Keeps `at_`, the distance scrolled right and down from the upper left corner, and places the
 * inner node by it. Code moves it with a tween, the player with drags and the wheel, which end in
 * a glide; tween and glide run under one tag, so that `stopMoving` ends either. Both go through
 * `put`, which raises events only for the player. `arrange` instead corrects the place silently
 * when sizes change.
 */
#include "engine/ui/ScrollView.h"

#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "engine/ui/Attributes.h"

namespace {

constexpr int movingTag = -7100;   // of the action that moves it; callers count their tags from 1
constexpr double friction = 3;     // of the speed, per second
constexpr double springRate = 14;  // how fast an edge pulls back
constexpr double pastEdge = 0.4;   // of the finger's way, once it pulls past an edge
constexpr double wheelLine = 60;   // points
constexpr double slowest = 10;     // points per second; less is rest

Vec2 within(Vec2 at, Vec2 furthest) {
  return {std::clamp(at.x, 0.0, furthest.x), std::clamp(at.y, 0.0, furthest.y)};
}

/// One step along one axis. The closed forms don't care how long it is.
void glideStep(double& at, double& speed, double furthest, double seconds) {
  // Signed: below 0 before the start, above 0 beyond the end, and 0 inside, where friction alone
  // acts. A glide may thus cross an edge in one step and is caught by the spring in the next.
  double edge = std::clamp(at, 0.0, furthest), past = at - edge;
  if (past == 0) {
    // All in all a speed carries speed / friction points: 300 points per second go 100 points,
    // less the last 3 or so that `slowest` cuts off.
    at += speed / friction * (1 - std::exp(-friction * seconds));
    speed *= std::exp(-friction * seconds);
    if (std::abs(speed) < slowest) speed = 0;
    return;
  }
  // A critically damped spring, which returns as fast as it can without swinging. `pull` is worked
  // out from the old speed, before the next lines overwrite it.
  double pull = speed + springRate * past, left = std::exp(-springRate * seconds);
  double now = (past + pull * seconds) * left;
  speed = (speed - pull * springRate * seconds) * left;
  // Crossing the edge counts as home too, so the spring never throws it back inside. Standing
  // exactly on the edge makes `past` 0 from then on.
  bool home = now * past <= 0 || (std::abs(now) < 0.5 && std::abs(speed) < slowest);
  if (home) speed = 0;
  at = home ? edge : edge + now;
}

}  // namespace

ScrollView::ScrollView(Way way) : ScrollView(way, std::make_unique<Node>()) {}

// `inner_` is set last: until then `inner()` is the view itself, and `fitInner` and `arrange`
// leave the inner node alone.
ScrollView::ScrollView(Way way, std::unique_ptr<Node> inner) : way_(way) {
  setClips(true);
  setTouchable(true);
  Node* scrolls = inner.get();
  scrolls->setAnchor({0, 0});
  addNode(std::move(inner), 0);
  inner_ = scrolls;
}

ScrollView::ScrollView(const ScrollView& other)
    : Node(other), innerSize_(other.innerSize_), way_(other.way_), bounces_(other.bounces_), at_(other.at_) {}

// Relies on the inner node being the first child. The copied pointer would be the original's, so
// the copy constructor leaves it null.
void ScrollView::cloned() { inner_ = children().front().get(); }

void ScrollView::takeChild(std::unique_ptr<Node> child, int64_t z) {
  if (child->isTemplate())
    addNode(std::move(child), z);  // stays when the content is cleared
  else
    add(std::move(child), z);
}

void ScrollView::setWay(Way way) {
  way_ = way;
  fitInner();
}

// ---------------------------------------------------------------- place

void ScrollView::setInnerSize(Size size) {
  innerSize_ = size;
  fitInner();
}

void ScrollView::fitInner() {
  if (!inner_) return;
  inner_->setSize({innerSize_.width > 0 ? innerSize_.width : size().width,
                   innerSize_.height > 0 ? innerSize_.height : size().height});
}

Vec2 ScrollView::furthest() const {
  return {std::max(0.0, inner_->size().width - size().width),
          std::max(0.0, inner_->size().height - size().height)};
}

void ScrollView::arrange() {
  Node::arrange();
  if (!inner_) return;
  if (!gliding_) at_ = within(at_, furthest());  // a glide finds the new edges by itself
  place();
  moved();
}

void ScrollView::place() {
  Size view = size(), all = inner_->size();
  // Turns a distance from the top into the place of the lower left corner. With a view 100 high
  // and 300 inside, 0 gives -200, which shows the top, and 200 gives 0.
  Vec2 to{-at_.x, view.height - all.height + at_.y};
  // Across its way, what is smaller than the view stands in the middle.
  if (!(way_ & horizontal) && all.width < view.width) to.x = (view.width - all.width) / 2;
  if (!(way_ & vertical) && all.height < view.height) to.y = (view.height - all.height) / 2;
  inner_->setPosition(to);
}

void ScrollView::put(Vec2 at, bool byPlayer) {
  if (at == at_) return;
  at_ = at;
  place();
  moved();
  if (!byPlayer) return;
  // The end is told once; only the start of another drag clears `atEndTold_`, not scrolling away
  // from the end.
  bool end = atEnd(), news = end && !std::exchange(atEndTold_, end);
  // The callback may destroy this view.
  Weak<ScrollView> self = this;
  scrolled_();
  if (self && news) ended_();
}

bool ScrollView::atEnd() const {
  constexpr double rounding = 0.5;
  // Where both ways scroll, the vertical one decides. Content that fits is at its end from the
  // start.
  return way_ & vertical ? at_.y >= furthest().y - rounding : at_.x >= furthest().x - rounding;
}

// ---------------------------------------------------------------- by code

void ScrollView::stopMoving() {
  stopAction(movingTag);
  gliding_ = false;
}

void ScrollView::moveTo(Vec2 to, double seconds) {
  stopMoving();
  to = within(to, furthest());
  if (seconds <= 0) return put(to, false);
  run(Action::tween(
          seconds,
          [this, to](Node&) -> Action::Tween {
            return [this, from = at_, to](Node&, double t) {
              // Asks for the edges at each step, since the content may change its size on the way.
              put(within(from + (to - from) * t, furthest()), false);
            };
          },
          Ease::out),
      movingTag);
}

void ScrollView::scrollTo(Vec2 offset, double seconds) {
  // The reverse of what `place` does.
  moveTo({-offset.x, offset.y - size().height + inner_->size().height}, seconds);
}

void ScrollView::scrollToPercent(double percent, double seconds) {
  Vec2 end = furthest(), to = at_;
  (way_ & vertical ? to.y : to.x) = (way_ & vertical ? end.y : end.x) * percent / 100;
  moveTo(to, seconds);
}

void ScrollView::scrollToNode(const Node& node, double seconds) {
  Rect box({}, node.size());
  const Node* outer = &node;
  // Carries the box up from parent to parent until it is in the inner node's coordinates.
  for (; outer && outer != inner_; outer = outer->parent()) box = outer->toParent().bounds(box);
  if (!outer) return reportProblem("\"" + node.name() + "\" does not scroll in \"" + name() + "\"");
  // What starts before the view or is longer than it is shown from its start; otherwise its end is
  // brought in. At 0 with room for 100, a node from 250 to 300 gives 200.
  auto shown = [](double at, double from, double to, double room) {
    return from < at || to - from > room ? from : std::max(at, to - room);
  };
  double top = inner_->size().height - box.top();
  moveTo({shown(at_.x, box.x, box.right(), size().width), shown(at_.y, top, top + box.height, size().height)},
         seconds);
}

// ---------------------------------------------------------------- by the player

bool ScrollView::scrollsAlong(bool horizontally) const {
  if (!(way_ & (horizontally ? horizontal : vertical))) return false;
  return bounces_ || (horizontally ? furthest().x : furthest().y) > 0;
}

void ScrollView::dragBegan() {
  speed_ = {};
  atEndTold_ = false;
  glide();  // once the finger has gone, it may have been caught past an edge
}

void ScrollView::dragMoved(Vec2 by) {
  Vec2 to = at_, end = furthest();
  // Only a step outwards from an edge or beyond is slowed: 10 points of the finger become 4.
  auto drag = [](double& at, double by, double furthest) {
    bool outwards = (at <= 0 && by < 0) || (at >= furthest && by > 0);
    at += outwards ? by * pastEdge : by;
  };
  if (way_ & horizontal) drag(to.x, -by.x, end.x);
  if (way_ & vertical) drag(to.y, by.y, end.y);
  put(bounces_ ? to : within(to, end), true);
}

void ScrollView::dragEnded(Vec2 velocity) {
  speed_ = {way_ & horizontal ? -velocity.x : 0, way_ & vertical ? velocity.y : 0};
  glide();
}

bool ScrollView::wheel(Vec2 by) {
  if (way_ == horizontal && by.x == 0) by = {-by.y, 0};  // most wheels turn one way only
  Vec2 way{way_ & horizontal ? by.x * wheelLine : 0, way_ & vertical ? -by.y * wheelLine : 0};
  // At an edge it can't go further, so the wheel is reported as unused.
  if (within(at_ + way, furthest()) == at_) return false;
  speed_ += way * friction;  // comes to rest that far away
  glide();
  return true;
}

void ScrollView::glide() {
  gliding_ = true;
  run(Action([this]() -> Action::Run { return [this](Node&, double& seconds) { return glideOn(seconds); }; }),
      movingTag);
}

bool ScrollView::glideOn(double seconds) {
  if (engine().touches.holds(*this)) return false;
  Vec2 to = at_, end = furthest();
  // In small steps, so that it meets the edge where it is, however long the time.
  constexpr double step = 1.0 / Clock::stepsPerSecond;
  // At least one step, and the rest is rounded: a time of 2.4 steps makes 2, one of 2.6 makes 3.
  // It rests only without speed and within the edges.
  do {
    glideStep(to.x, speed_.x, end.x, step);
    glideStep(to.y, speed_.y, end.y, step);
    if (!bounces_) to = within(to, end);
    gliding_ = !(speed_ == Vec2{} && within(to, end) == to);
  } while (gliding_ && (seconds -= step) > step / 2);
  // One `put` for all steps, so that the events come once per call.
  put(to, true);
  return !gliding_;
}

// ---------------------------------------------------------------- layouts

void ScrollView::load(const Attributes& attributes) {
  auto way = attributes.text("way", way_ == horizontal ? "horizontal" : "vertical");
  setWay(way == "both" ? both : way == "horizontal" ? horizontal : vertical);
  bounces_ = attributes.flag("bounces", true);
  innerSize_ = attributes.size("inner");
  Node::load(attributes);
  setClips(attributes.flag("clips", true));
  setTouchable(attributes.flag("touch", true));
  fitInner();
}
