/*
 * Draws the single guide over the scene or the overlay and decides what becomes of touches.
 * Dialogs, leading guides and hints all go through open(), which closes the guide before. A
 * pointing guide runs follow() again and again, which moves hole, hand and shade after the control
 * and notices windows over it; touched() relies on the covered_ that follow() left. leads_
 * separates the guide that blocks from the hint that lets touches through.
 */
#include "common/notices/guideView.h"

#include "common/Client.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "engine/anim/AnimNode.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"

void hintAt(Node& control) {
  const guideView* shown = guideView::current();
  if (!shown || !shown->leads_) guideView::pointAt(control, false);
}

void hintOnce(Node& control, std::string_view key) {
  constexpr double seconds = 5;
  const std::string told = std::string(key) + std::to_string(user().uid);
  // A hint that finds another guide in its way is not marked as told and gets its chance later.
  if (guideView::current() || !client().store.text(told).empty()) return;
  client().store.set(told, "1");
  client().store.flush();
  hintAt(control);
  // There is one now: even a hint that begins under a window stays until it has been seen.
  guideView& hint = *guideView::current();
  hint.after(seconds, [&hint] { hint.close(); });
}

guideView* guideView::current() {
  for (const Node* layer : {&engine().scene(), &engine().overlay()})
    for (guideView* view : viewsIn<guideView>(*layer)) return view;
  return nullptr;
}

guideView& guideView::open(Node& layer) {
  if (guideView* shown = current()) shown->close();
  auto view = makeView<guideView>();
  guideView& made = *view;
  layer.add(view.release(), me::Z_GUIDE);
  return made;
}

// ---------------------------------------------------------------- speaking

guideView& guideView::showDialog(int64_t dialogId, Owned<void()> onTap) {
  guideView& view = open(engine().scene());
  view.leads_ = true;
  view.setText("text", cfgStore().row(CfgType::GUIDE_TEXT, dialogId)["desc"].toText());
  view.widget<AnimNode>("headImg").play("idle", true);
  view.widget("more").run(Action::pulse(1.2, 0.5));
  view.widget("dialog").setVisible(true);
  view.rest(0.75);
  view.node().onClick([&view, onTap] {
    if (engine().now() < view.readyAt_) return;
    // Closed before onTap, because a guide opened there would already have closed this one.
    view.close();
    onTap();
  });
  return view;
}

// ---------------------------------------------------------------- pointing

guideView& guideView::showGuideView(Node& target, Owned<void(bool)> onTap) {
  guideView& view = pointAt(target, true);
  view.onTap_ = std::move(onTap);
  return view;
}

static bool isIn(const Node* node, const Node& outer) {
  while (node && node != &outer) node = node->parent();
  return node;
}

guideView& guideView::pointAt(Node& target, bool leads) {
  // Questions lie above the scene.
  Node& overlay = engine().overlay();
  guideView& view = open(isIn(&target, overlay) ? overlay : engine().scene());
  view.target_ = target;
  view.leads_ = leads;
  view.widget("pointer").setVisible(true);
  view.widget("shade").setVisible(leads);
  view.rest(0.3);
  view.node().setSwallows(leads);
  view.node().setManyTouches(leads);  // no finger slips past another one
  view.node().setKeepsDrag(leads);    // the control can't be dragged away
  view.node().onTouch([&view](const TouchEvent& touch) { view.touched(touch); });

  constexpr double away = 14, seconds = 0.4;
  view.widget("hand").run(Action::forever(Action::sequence(
      {Action::moveBy(seconds, {0, -away}, Ease::inOut), Action::moveBy(seconds, {0, away}, Ease::inOut)})));
  view.widget("ring").run(
      Action::forever(Action::sequence({Action::fadeTo(seconds, 110), Action::fadeTo(seconds, 255)})));
  view.follow();
  view.every(0, [&view](double, bool) { view.follow(); });
  return view;
}

static bool isSeen(const Node* node) {
  while (node && node->visible()) node = node->parent();
  return !node;
}

static const Node* windowOf(const Node* node) {
  while (node && !node->isWindow()) node = node->parent();
  return node;
}

/// Whether a window has opened over the control.
bool guideView::isCovered() {
  const Vec2 middle = target_->toScreen({target_->size().width / 2, target_->size().height / 2});
  // Hidden for the question, or the guide would find itself in front.
  node().setVisible(false);
  const Node* front = engine().touches.front(middle);
  node().setVisible(true);
  // Both are null for two nodes outside of windows, which then counts as not covered.
  return front && windowOf(front) != windowOf(target_.get());
}

void guideView::follow() {
  if (!target_) return leads_ ? void() : close();
  covered_ = isCovered();
  // A hint may start beneath a window and waits there; once it was seen, the next cover closes it.
  wasSeen_ = wasSeen_ || !covered_;
  if (covered_ && wasSeen_ && !leads_) return close();
  widget("pointer").setVisible(!covered_);
  if (leads_) node().setSwallows(!covered_);

  constexpr double margin = 6;
  const Rect box = (node().toScreen().inverse() * target_->toScreen()).bounds({{}, target_->size()});
  const Rect hole{box.x - margin, box.y - margin, box.width + 2 * margin, box.height + 2 * margin};
  // exchange() keeps the new hole and gives back the old one, so a control at rest costs no new
  // layout.
  if (hole == std::exchange(hole_, hole)) return;
  const Vec2 middle = hole.centre();
  widget("ring").setSize({hole.width, hole.height});
  widget("ring").setPosition(middle);

  // The hand comes from where there is room for it, and leaves what stands on and above buttons free.
  constexpr double room = 150, tilt = 20;
  // A hole 212 wide and 62 high with its middle at y 60 is low and wide: the hand comes from the
  // right, 0.36 * 212 = 76 points from the middle and turned by -70. If less than 75 points are
  // free on the right, it comes from the left with both signs reversed.
  const bool low = middle.y < room, fromTheSide = low && hole.width > 2 * hole.height;
  const double reach = fromTheSide ? hole.right() + room / 2 : middle.x + room;
  const double side = reach > node().size().width ? -1 : 1;  // from the right, where it has room there
  Node& finger = widget("finger");
  finger.setPosition(middle + (fromTheSide ? Vec2{side * hole.width * 0.36, 0}
                                           : Vec2{0, hole.height * (low ? 0.25 : -0.25)}));
  finger.setRotation(side * (fromTheSide ? tilt - 90 : low ? 180 + tilt : -tilt));
  dimAround(hole);
}

/// Around the hole all is covered by four plain areas.
void guideView::dimAround(const Rect& hole) {
  const Size screen = node().size();
  const auto place = [&](std::string_view name, const Rect& area) {
    Node& part = widget(name);
    // A hole that reaches past an edge would give an area of negative size.
    part.setSize({std::max(area.width, 0.0), std::max(area.height, 0.0)});
    part.setPosition(area.centre());
  };
  place("hole", hole);
  // Below and above take the full width, left and right just the hole's height, so no two areas
  // overlap and darken twice.
  place("below", {0, 0, screen.width, hole.y});
  place("above", {0, hole.top(), screen.width, screen.height - hole.top()});
  place("left", {0, hole.y, hole.x, hole.height});
  place("right", {hole.right(), hole.y, screen.width - hole.right(), hole.height});
}

void guideView::touched(const TouchEvent& touch) {
  if (engine().now() < readyAt_) return;
  if (!leads_) {
    if (touch.phase == TouchPhase::ended) close();
    return;
  }
  if (touch.phase != TouchPhase::began) return;
  // The map may just have opened over the city, with a button of its own in that place.
  if (target_ && !isSeen(target_.get())) return node().setSwallows(true);
  if (covered_) return;
  const bool hit = target_ && target_->covers(touch.at);
  // A hit lets this very touch through to the control; the next follow() makes the guide swallow
  // again.
  node().setSwallows(!hit);
  if (!hit) showTip("tapWhereHandPoints"_text);
  // Last, because the listener may close the guide.
  onTap_(hit);
}
