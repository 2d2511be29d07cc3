/*
 * Draws the guide over the scene, either as a dialog or as a pointer with a hole around a control.
 * open() replaces whatever guide is up, and show() sets the part, the tap action and a short rest
 * in which touches are ignored. A forced pointer darkens the surroundings and holds back touches
 * outside the hole; a hint lets them through and closes on the first one that ends.
 */
#include "task/guideView.h"

#include "common/me.h"
#include "common/notices/feedback.h"
#include "engine/anim/AnimNode.h"
#include "model/CfgStore.h"
#include "task/task.h"

// Finds the view by its class name among the scene's direct children, so it has to be added there
// under that name.
guideView* guideView::current() {
  for (auto& child : engine().scene().children())
    if (child->name() == className<guideView>())
      return dynamic_cast<guideView*>(child->controllers().front().get());
  return nullptr;
}

guideView& guideView::open() {
  if (guideView* shown = current()) shown->close();
  guideHelper::removeWaitLayer();
  auto view = makeView<guideView>();
  guideView& made = *view;
  engine().scene().add(view.release(), me::Z_GUIDE);
  return made;
}

void guideView::show(std::string_view part, double restSeconds, Callback<void()> onTap) {
  widget(part).setVisible(true);
  step_ = guideHelper::getGuideIndex();
  readyAt_ = engine().now() + restSeconds;
  onTap_ = std::move(onTap);
}

// ---------------------------------------------------------------- speaking

void guideView::showDialog(int64_t dialogId, Callback<void()> onTap) {
  const std::string text = cfgStore().row(CfgType::GUIDE_TEXT, dialogId)["desc"].toText();
  // A dialog without text counts as tapped, so the guide goes on instead of stopping at an empty
  // box.
  if (text.empty()) return onTap();
  guideView& view = open();
  view.setText("text", text);
  view.widget<AnimNode>("headImg").play("idle", true);
  view.widget("more").run(Action::pulse(1.2, 0.5));
  view.show("dialog", 0.75, std::move(onTap));
  view.node().onClick([&view] {
    if (engine().now() >= view.readyAt_) view.onTap_();
  });
}

// ---------------------------------------------------------------- pointing

guideView& guideView::showGuideView(Node& target, bool forced, Callback<void()> onTap) {
  guideView& view = open();
  view.target_ = target;
  view.show("pointer", 0.3, std::move(onTap));
  if (forced) {
    view.widget("shade").setVisible(true);
    view.node().setManyTouches(true);  // no finger slips past another one
    view.node().setKeepsDrag(true);    // the control can't be dragged away
  } else {
    view.node().setSwallows(false);
  }
  view.node().onTouch([&view, forced](const TouchEvent& touch) {
    if (engine().now() >= view.readyAt_) forced ? view.pointerTouched(touch) : view.hintTouched(touch);
  });

  constexpr double away = 14, seconds = 0.4;
  view.widget("hand").run(Action::forever(Action::sequence(
      {Action::moveBy(seconds, {0, -away}, Ease::inOut), Action::moveBy(seconds, {0, away}, Ease::inOut)})));
  view.widget("ring").run(
      Action::forever(Action::sequence({Action::fadeTo(seconds, 110), Action::fadeTo(seconds, 255)})));
  view.follow();
  // Runs again and again, as the control may scroll or move while it is pointed at.
  view.every(0, [&view](double, bool) { view.follow(); });
  return view;
}

void guideView::follow() {
  if (!target_) return;
  constexpr double margin = 6;
  // The control's box goes to screen coordinates and from there into this view's own, so scaling
  // and scrolling of its parents are included.
  const Rect box = (node().toScreen().inverse() * target_->toScreen()).bounds({{}, target_->size()});
  const Rect hole{box.x - margin, box.y - margin, box.width + 2 * margin, box.height + 2 * margin};
  // Stores the new hole and compares it with the old one in one go; an unmoved control costs no
  // new layout.
  if (hole == std::exchange(hole_, hole)) return;
  const Vec2 middle = hole.centre();
  widget("ring").setSize({hole.width, hole.height});
  widget("ring").setPosition(middle);

  // The hand comes from where there is room for it, and leaves the caption free.
  constexpr double room = 150, tilt = 20;
  // Y grows upwards, so a middle under 150 is near the lower edge: the hand then comes from above,
  // turned by 200 degrees instead of -20. Near the right edge the angle is mirrored.
  const bool fromAbove = middle.y < room;
  const bool fromTheLeft = node().size().width - middle.x < room;
  Node& finger = widget("finger");
  finger.setPosition(middle + Vec2{0, hole.height * (fromAbove ? 0.25 : -0.25)});
  finger.setRotation((fromAbove ? 180 + tilt : -tilt) * (fromTheLeft ? -1 : 1));
  dimAround(hole);
}

/// Around the hole all is covered by four plain areas.
void guideView::dimAround(const Rect& hole) {
  const Size screen = node().size();
  const auto place = [&](std::string_view name, const Rect& area) {
    Node& part = widget(name);
    // A hole that reaches past the edge gives a negative size, which becomes 0: with hole.x at -20
    // the left area vanishes.
    part.setSize({std::max(area.width, 0.0), std::max(area.height, 0.0)});
    part.setPosition(area.centre());
  };
  place("hole", hole);
  // On a screen of 1000 by 600 with a hole at (100, 200) of 50 by 40, this is 200 high, the one
  // above starts at 240 and is 360 high, and left and right are 100 and 850 wide.
  place("below", {0, 0, screen.width, hole.y});
  place("above", {0, hole.top(), screen.width, screen.height - hole.top()});
  place("left", {0, hole.y, hole.x, hole.height});
  place("right", {hole.right(), hole.y, screen.width - hole.right(), hole.height});
}

// True if a tap could no longer reach the control: it is gone, not running or not touchable, it or
// a parent is hidden or disabled, or the hole's centre is off the screen.
bool guideView::isStuck() const {
  if (!target_ || !target_->running() || !target_->touchable()) return true;
  for (const Node* at = target_.get(); at; at = at->parent())
    if (!at->visible() || !at->enabled()) return true;
  return !Rect({}, node().size()).contains(hole_.centre());
}

void guideView::pointerTouched(const TouchEvent& touch) {
  if (touch.phase != TouchPhase::began) return;
  constexpr double patience = 10;
  const bool inside = hole_.contains(node().fromScreen(touch.at));
  // Ten seconds after a tap in the hole that led nowhere, a touch outside ends the guide. Before
  // any such tap, touches outside just bring the tip.
  const bool isInVain = !inside && pressedAt_ > 0 && engine().now() - pressedAt_ > patience;
  if (isInVain || isStuck()) return guideHelper::endGuide();
  // Set while the touch begins, so that a touch inside the hole passes through to the control
  // below.
  node().setSwallows(!inside);
  if (!inside) return showTip(engine().texts.get("tid90646"));
  // Noted before onTap_(), which may close this view.
  pressedAt_ = engine().now();
  onTap_();
}

void guideView::hintTouched(const TouchEvent& touch) {
  if (touch.phase != TouchPhase::ended) return;
  // Copied, because close() may take the view and its onTap_ with it.
  const auto onTap = onTap_;
  close();
  onTap();
}
