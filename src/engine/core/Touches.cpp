/*
 * Turns raw finger positions into touches, clicks and drags on a tree of nodes. began collects the
 * touchable nodes under the finger, front to back, and tells them one by one until one swallows
 * the touch. moved and finish then speak only to those already told, and a drag may take the
 * finger away from them. Handlers can remove nodes or end touches at any moment, so targets are
 * weak handles and fingers are shared pointers held during the calls.
 */
#include "engine/core/Touches.h"

#include <utility>

#include "engine/core/Engine.h"

// True only if the node and all its ancestors are enabled; the walk stops early at the first
// disabled one.
static bool listens(const Node* node) {
  while (node && node->enabled()) node = node->parent();
  return !node;
}

// Appends the touchable nodes under the point in front-to-back order: children with z of zero or
// more, the node itself, then children with negative z. A disabled node makes its whole subtree
// deaf, but its nodes are still listed, so they go on covering what lies below.
void Touches::collect(Node& node, Vec2 at, bool deaf, std::vector<Target>& under) const {
  if (!node.visible_ || node.template_) return;
  Vec2 local = node.toParent().inverse()(at);
  // Outside a clipping node its children are skipped too, even where they stick out.
  if (node.clips_ && !Rect({}, node.size_).contains(local)) return;
  deaf = deaf || !node.enabled();
  const auto first = std::ptrdiff_t(under.size());
  auto& order = node.drawOrder();
  auto firstInFront = std::find_if(order.begin(), order.end(), [](Node* child) { return child->z_ >= 0; });
  for (auto it = order.end(); it != firstInFront;) collect(**--it, local, deaf, under);
  if (node.touchable() && node.takes(local)) {
    // began stores its finger only after collecting, so holds sees other fingers here and not the
    // new one.
    bool busy = node.touch_->lockedUntil > engine().now() || (!node.touch_->many && holds(node));
    under.push_back({node, deaf || busy});
  }
  for (auto it = firstInFront; it != order.begin();) collect(**--it, local, deaf, under);
  if (!node.lifts_) return;
  // Within this node's own stretch of the list, targets that float, or lie in something that
  // floats below this node, come first; the stable partition keeps the order otherwise.
  std::stable_partition(under.begin() + first, under.end(), [&node](const Target& target) {
    const Node* at = target.node.get();
    while (at != &node && !at->floats_) at = at->parent_;
    return at != &node;
  });
}

/// The screen where there is none.
Node& Touches::windowAround(Node* node) const {
  while (node && !node->isWindow()) node = node->parent();
  return node ? *node : screen_;
}

/// It comes down where another one has just tapped, and on another window or on what has come since, like the
/// next row of a list: the player can't have seen that yet, and means what was there before.
bool Touches::isHasty(const Finger& finger, const Node* touched) const {
  constexpr double aGlance = 0.25, aFingertip = 40;
  // Only a tap counts as the one before: a finger that was decided as a drag makes nothing hasty.
  if (!last_ || last_->decided || engine().now() - last_->end >= aGlance ||
      (finger.at - last_->at).length() >= aFingertip)
    return false;
  return finger.window != last_->window || (touched && touched->arrival_ > last_->arrivals);
}

// A hasty finger is never stored, so its later moves and its end find no entry and are ignored.
void Touches::began(int id, Vec2 at) {
  // An id that comes down again without having ended cancels its old touch first, so no target is
  // left without an end.
  if (fingers_.contains(id)) finish(id, true);
  if (onAnyTouch) onAnyTouch(at);
  Node* touched = front(at);
  auto finger = std::make_shared<Finger>(Finger{id, at, at, windowAround(touched)});
  if (isHasty(*finger, touched)) return;
  std::erase_if(outside_, [](auto& node) { return !node; });
  // Walks a copy, because a handler may register another listener, and asks each handle again,
  // because an earlier handler may have ended the node.
  for (auto& node : std::vector(outside_))
    if (node && node->running() && !node->covers(at)) node->touchedOutside();

  // Collected only after the outside listeners have run, since they may change what lies under the
  // finger.
  collect(screen_, at, false, finger->under);
  fingers_[id] = finger;
  tellNext(*finger);
  // A finger on a gliding container stops it.
  for (size_t i = 0; i < finger->told; i++)
    for (Node* node = finger->under[i].node.get(); node; node = node->parent_)
      if (node->scrollsAlong(true) || node->scrollsAlong(false)) node->dragBegan();
}

// Goes on from the first target not yet told. The count rises before the handler runs, so a cancel
// from inside it reaches this target too.
void Touches::tellNext(Finger& finger) {
  while (finger.told < finger.under.size()) {
    Target& target = finger.under[finger.told++];
    Node* node = target.node.get();
    if (!node) continue;
    tell(finger, target, TouchPhase::began);
    if (node->swallows()) return;  // also when its handler has just removed it
  }
}

void Touches::tell(Finger& finger, Target& target, TouchPhase phase) {
  Node* node = target.node.get();
  if (!node || target.deaf) return;
  // Disabled meanwhile, as a question is once another finger has answered it.
  if (phase == TouchPhase::ended && !listens(node)) phase = TouchPhase::cancelled;
  // Ending and cancelling always release the pressed state; sliding off releases it as well, and
  // sliding back presses again.
  bool pressed = (phase == TouchPhase::began || phase == TouchPhase::moved) && node->covers(finger.at);
  if (pressed != std::exchange(target.pressed, pressed)) node->pressedChanged(pressed);
  const TouchEvent event{phase, finger.id, finger.start, finger.at};
  node->touched(event);
  if (target.node) node->touch_->event(event);
  // A click needs the finger to be lifted over the node. The handle is asked again after each
  // handler, as any of them may have ended the node.
  if (phase == TouchPhase::ended && target.node && node->takesClicks() && node->covers(finger.at)) {
    if (onAnyClick) onAnyClick(*node);
    if (target.node) node->clicked(finger.at);
  }
}

void Touches::moved(int id, Vec2 at) {
  auto it = fingers_.find(id);
  if (it == fingers_.end()) return;
  if (onAnyTouch) onAnyTouch(at);
  // This copy keeps the finger alive if a handler ends the touch meanwhile.
  auto finger = it->second;
  Vec2 by = at - std::exchange(finger->at, at);
  finger->sinceStep += by;
  // Decided before the container is moved, so it gets this move but not the earlier ones: after
  // two moves of 8 points it has been dragged by 8, not 16.
  if (!finger->decided && (at - finger->start).length() > dragThreshold) decideDrag(*finger);
  if (Node* container = finger->scrolling.get()) container->dragMoved(by);
  for (size_t i = 0; i < finger->told; i++) {
    tell(*finger, finger->under[i], TouchPhase::moved);
    // Whoever stops swallowing lets those below join in: they get their beginning first.
    Node* node = finger->under[i].node.get();
    // Only the last one told can have held the others back. Those added here raise told, so this
    // same loop also gives them the move.
    if (i + 1 == finger->told && node && !node->swallows()) tellNext(*finger);
  }
}

// Runs once per finger. Where no container is found the finger still counts as decided, and a
// later change of direction starts no drag. Equal distances count as vertical.
void Touches::decideDrag(Finger& finger) {
  finger.decided = true;
  Vec2 way = finger.at - finger.start;
  bool horizontal = std::abs(way.x) > std::abs(way.y);
  for (size_t i = 0; i < finger.told; i++) {
    Node* touched = finger.under[i].node.get();
    // A listening target that keeps drags ends the search before any container is looked for.
    if (touched && touched->touch_->keepsDrag && !finger.under[i].deaf) return;
    // A disabled container does not scroll, while a disabled button in it may be dragged along.
    for (Node* node = touched; node; node = node->parent_)
      if (node->scrollsAlong(horizontal) && listens(node)) {
        // A second finger neither moves it nor taps.
        const bool isTaken = std::ranges::any_of(
            fingers_, [&](const auto& other) { return other.second->scrolling.get() == node; });
        if (!isTaken) finger.scrolling = node;
        // Everything but the container loses this finger. Those already told hear a cancel; the
        // others are cleared silently, so that tellNext can't bring them in later.
        for (size_t other = 0; other < finger.under.size(); other++) {
          if (finger.under[other].node.get() == node) continue;
          if (other < finger.told) tell(finger, finger.under[other], TouchPhase::cancelled);
          finger.under[other].node = nullptr;
        }
        return;
      }
  }
}

void Touches::ended(int id, Vec2 at) {
  // The last position is handled as a move first: a long final jump can still become a drag, and
  // then there is no click.
  moved(id, at);
  finish(id, false);
}

void Touches::finish(int id, bool cancelled) {
  auto it = fingers_.find(id);
  if (it == fingers_.end()) return;
  auto finger = last_ = it->second;
  finger->end = engine().now();
  // Removed before any handler runs, so that holds no longer counts this finger and a nested call
  // can't finish it twice.
  fingers_.erase(it);
  if (Node* container = finger->scrolling.get()) {
    container->dragEnded(cancelled ? Vec2{} : finger->speed);
  }
  for (size_t i = 0; i < finger->told; i++)
    tell(*finger, finger->under[i], cancelled ? TouchPhase::cancelled : TouchPhase::ended);
  // Taken after the handlers, so that what the tap itself has brought doesn't count as having come
  // since.
  finger->arrivals = Node::arrivals_;
}

// Takes the first finger anew each time, as handlers may change the map.
void Touches::cancelAll() {
  while (!fingers_.empty()) finish(fingers_.begin()->first, true);
}

// Smooths the speed: 60 percent from this step, 40 from before. A finger that starts to move 100
// points a second reads 60, then 84, then 93.6. The division is why steps without time are
// skipped.
void Touches::step(double seconds) {
  if (seconds <= 0) return;
  for (auto& [id, finger] : fingers_)
    finger->speed = finger->speed * 0.4 + std::exchange(finger->sinceStep, {}) * (0.6 / seconds);
}

// Offers the wheel to each target and its ancestors, front to back, until one takes it or a
// swallowing target blocks the rest.
void Touches::wheel(Vec2 at, Vec2 by) {
  std::vector<Target> under;
  collect(screen_, at, false, under);
  for (Target& target : under) {
    for (Node* node = target.node.get(); node; node = node->parent_)
      if (listens(node) && node->wheel(by)) return;
    if (target.node && target.node->swallows()) return;
  }
}

static bool isIn(const Node* inner, const Node& node) {
  while (inner && inner != &node) inner = inner->parent();
  return inner != nullptr;
}

bool Touches::reaches(const Node& node, Vec2 at) const {
  std::vector<Target> under;
  collect(screen_, at, false, under);
  for (const Target& target : under) {
    // Deafness is checked before swallowing: a deaf node in front doesn't count as reached, yet
    // can still block those behind it.
    if (!target.deaf && isIn(target.node.get(), node)) return true;
    if (target.node->swallows()) return false;
  }
  return false;
}

// Deaf nodes count here, so a disabled button in front is returned, not what it covers.
Node* Touches::front(Vec2 at) const {
  std::vector<Target> under;
  collect(screen_, at, false, under);
  return under.empty() ? nullptr : under.front().node.get();
}

// After a drag has begun the other targets are cleared, so the container has to be asked for
// separately.
bool Touches::holds(const Node& node) const {
  auto holds = [&](const Node* touched) { return isIn(touched, node); };
  for (auto& [id, finger] : fingers_) {
    if (holds(finger->scrolling.get())) return true;
    for (size_t i = 0; i < finger->told; i++)
      if (holds(finger->under[i].node.get())) return true;
  }
  return false;
}

void Touches::listenOutside(Node& node) {
  if (std::find(outside_.begin(), outside_.end(), Weak(node)) == outside_.end()) outside_.emplace_back(node);
}
