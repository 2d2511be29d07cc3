/*
 * Sends made-up fingers through an engine and checks which nodes hear of them, in which order, and
 * what ends as a click. The boxes write into one shared log, so comparing a single string covers
 * both the receivers and their order. Tests call stage.tap for a whole tap, or began, moved and
 * ended with a finger's number where something has to happen in between. They clear the log before
 * a step whose result is compared on its own.
 */
#include "engine/core/Touches.h"

#include "tests/EngineStage.h"

namespace {

struct TouchesTest : testing::Test {
  // Comes first because the references below are bound to its engine, and members are built in the
  // order they are declared.
  EngineStage stage;
  Touches& touches = stage.engine.touches;
  Node& scene = stage.engine.scene();
  std::string log;

  /// A box that notes its touches: "a+" began, "a." moved, "a-" ended, "ax" cancelled, "a!" clicked.
  Node& box(Node& parent, std::string name, Rect area) {
    Node& node = parent.make<Node>();
    node.setAnchor({0, 0});
    node.setSize({area.width, area.height});
    node.setPosition({area.x, area.y});
    // The number of the phase picks the mark, so the four characters must stand in the order of
    // the enumeration.
    node.onTouch([this, name](const TouchEvent& event) { log += name + "+.-x"[int(event.phase)]; });
    node.onClick([this, name] { log += name + "!"; });
    return node;
  }
};

// Scroller(true) takes sideways drags, Scroller(false) those up and down, as `along` is true for
// the horizontal axis. It adds up the steps it is given, for comparison with the finger's way.
struct Scroller : Node {
  explicit Scroller(bool horizontal) : horizontal(horizontal) {}
  bool scrollsAlong(bool along) const override { return along == horizontal; }
  void dragMoved(Vec2 by) override { moved += by; }
  void dragEnded(Vec2 v) override { speed = v; }
  bool horizontal;
  Vec2 moved, speed;
};

}  // namespace

TEST_F(TouchesTest, theFrontSwallowsTheTapUnlessToldOtherwise) {
  box(scene, "a", {0, 0, 100, 100});
  Node& front = box(scene, "b", {0, 0, 100, 100});
  stage.tap({50, 50});
  EXPECT_EQ(log, "b+b.b-b!");
  log.clear();
  front.setSwallows(false);
  stage.tap({50, 50});
  // Each phase goes from front to back, and b's click comes before a's end.
  EXPECT_EQ(log, "b+a+b.a.b-b!a-a!");
  log.clear();
  front.setSwallows(true);
  front.setEnabled(false);
  stage.tap({50, 50});
  EXPECT_EQ(log, "") << "disabled, and still in the way";
  front.setVisible(false);
  stage.tap({50, 50});
  EXPECT_EQ(log, "a+a.a-a!");
}

TEST_F(TouchesTest, whatFloatsComesFirst) {
  Node& layer = scene.make<Node>();
  Node& behind = box(layer, "a", {0, 0, 100, 100});
  Node& button = box(behind, "f", {0, 0, 50, 50});
  box(layer, "b", {0, 0, 100, 100});
  // Floating does not help yet: f stays under b until the layer around both of them lifts what
  // floats.
  button.setFloats(true);
  stage.tap({25, 25});
  EXPECT_EQ(log, "b+b.b-b!");
  log.clear();
  layer.setLifts(true);
  stage.tap({25, 25});
  stage.tap({75, 75});
  EXPECT_EQ(log, "f+f.f-f!b+b.b-b!");
}

TEST_F(TouchesTest, aClickMustEndInsideAndClippedPartsTakeNone) {
  Node& window = scene.make<Node>();
  window.setAnchor({0, 0});
  window.setSize({50, 100});
  window.setClips(true);
  box(window, "a", {0, 0, 100, 100});
  // x = 75 lies in the box, which is 100 wide, but beyond the 50 that the window lets through.
  stage.tap({75, 50});
  EXPECT_EQ(log, "");
  touches.began(0, {25, 50});
  // The end at a new place is told as a move first, hence "a." before "a-"; y = 150 is outside, so
  // no click follows.
  touches.ended(0, {25, 150});
  EXPECT_EQ(log, "a+a.a-");
}

TEST_F(TouchesTest, whoStopsSwallowingDuringATouchLetsThoseBelowBeginFirst) {
  box(scene, "a", {0, 0, 100, 100});
  Node& front = box(scene, "b", {0, 0, 100, 100});
  touches.began(0, {50, 50});
  touches.moved(0, {52, 50});
  front.setSwallows(false);
  // Now a is reached as well, but it has missed the beginning: it gets "a+" before this move's
  // "a.".
  touches.moved(0, {53, 50});
  touches.ended(0, {53, 50});
  EXPECT_EQ(log, "b+b.b.a+a.b.a.b-b!a-a!");
}

TEST_F(TouchesTest, aDragGoesToTheInnermostContainerAlongItsAxisAndCancelsTheTap) {
  auto& outer = scene.make<Scroller>(true);
  auto& inner = outer.make<Scroller>(false);
  Node& item = box(inner, "a", {0, 0, 100, 100});
  touches.began(0, item.toScreen({50, 50}));
  touches.moved(0, item.toScreen({50, 52}));
  // 28 up against 2 sideways makes this a vertical drag, so inner takes it although outer lies
  // around it too, and the item's touch is cancelled.
  touches.moved(0, item.toScreen({52, 80}));
  stage.wait(0.1);
  touches.moved(0, item.toScreen({52, 90}));
  touches.ended(0, item.toScreen({52, 90}));
  EXPECT_EQ(log, "a+a.ax");
  // Counted from (50, 52), where the finger was before the drag was recognised: (2, 28) and then
  // (0, 10). The first 2 points are not made up for.
  EXPECT_EQ(inner.moved, (Vec2{2, 38}));
  EXPECT_EQ(outer.moved, Vec2{});

  log.clear();
  // The same item now holds on to its touch: 40 points sideways would suit outer, yet they end as
  // a click.
  item.setKeepsDrag(true);
  touches.began(0, item.toScreen({50, 50}));
  touches.moved(0, item.toScreen({90, 50}));
  touches.ended(0, item.toScreen({90, 50}));
  EXPECT_EQ(log, "a+a.a.a-a!");
  EXPECT_EQ(outer.moved, Vec2{});
}

TEST_F(TouchesTest, oneFingerAtATimeUnlessManyAreAskedFor) {
  Node& node = box(scene, "a", {0, 0, 100, 100});
  touches.began(0, {10, 10});
  touches.began(1, {20, 20});
  touches.ended(1, {20, 20});
  EXPECT_EQ(log, "a+");
  // Finger 0 is still down and would keep the node taken. The log is cleared afterwards, so that
  // the cancelling does not count.
  touches.cancelAll();
  log.clear();
  node.setManyTouches(true);
  touches.began(0, {10, 10});
  touches.began(1, {20, 20});
  EXPECT_EQ(log, "a+a+");
}

TEST_F(TouchesTest, lockAndTouchesOutside) {
  Node& node = box(scene, "a", {0, 0, 100, 100});
  node.lockClicks(0.5);
  stage.tap({50, 50});
  EXPECT_EQ(log, "");
  stage.wait(0.6);
  stage.tap({50, 50});
  EXPECT_EQ(log, "a+a.a-a!");

  log.clear();
  node.onTouchOutside([&] { log += "outside"; });
  stage.tap({500, 50});
  EXPECT_EQ(log, "outside");
}

TEST_F(TouchesTest, aHandlerMayRemoveItsNodeAndTheTouchStillReachesThoseBelow) {
  box(scene, "a", {0, 0, 100, 100});
  Node& tip = box(scene, "tip", {0, 0, 1000, 700});
  tip.setSwallows(false);
  // Takes the place of the handler that box() has set, which is why "tip" does not show up in the
  // log.
  tip.onTouch([&](const TouchEvent&) { tip.remove(); });
  stage.tap({50, 50});
  EXPECT_EQ(log, "a+a.a-a!");
}

TEST_F(TouchesTest, whatIsDisabledDuringATouchTakesNoTap) {
  Node& question = scene.make<Node>();
  box(question, "yes", {0, 0, 100, 100}).onClick([&] { question.setEnabled(false), log += "yes!"; });
  box(question, "no", {200, 0, 100, 100});
  touches.began(0, {50, 50});
  touches.began(1, {250, 50});
  log.clear();
  touches.ended(0, {50, 50});
  // "no" is disabled through its parent while finger 1 rests on it, so the end turns into a
  // cancel.
  touches.ended(1, {250, 50});
  EXPECT_EQ(log, "yes.yes-yes!no.nox");
}

TEST_F(TouchesTest, whatHasJustComeOrGoneIsNotWhatAQuickFingerMeans) {
  Node& button = box(scene, "a", {0, 0, 100, 100});
  // Weak, so that it tells whether the window still exists after its own click has removed it.
  Weak<Node> window;
  const auto open = [&] {
    window = box(scene, "w", {0, 0, 100, 100});
    window->setWindow(true);
    window->onClick([&] { window->remove(); });
  };
  button.onClick(open);
  const auto tapTwice = [&](double between) {
    log.clear();
    stage.tap({50, 50});
    stage.wait(between);
    stage.tap({55, 50});
    // Keeps the pairs apart, so that the first tap of the next one is not taken for a quick one.
    stage.wait(1);
  };
  tapTwice(0.1);
  EXPECT_TRUE(window) << "the second tap would have closed what the first has opened";
  tapTwice(0.1);
  EXPECT_FALSE(window) << "the second tap would have opened it again";
  tapTwice(0.5);
  EXPECT_FALSE(window) << "he has seen it";
}

/// A list moves up once the order of the first tap is carried out.
TEST_F(TouchesTest, theNextRowIsNotWhatAQuickFingerMeans) {
  Node* first = &box(scene, "a", {0, 0, 100, 100});
  box(scene, "b", {0, 100, 100, 100});
  stage.tap({50, 50});
  first->remove();
  box(scene, "c", {0, 0, 100, 100});
  log.clear();
  // c lies where a was tapped a moment ago, so this tap is dropped; b was there all along and
  // answers at once.
  stage.tap({50, 50});
  EXPECT_EQ(log, "");
  stage.tap({50, 150});
  EXPECT_EQ(log, "b+b.b-b!") << "elsewhere he sees what he taps";
  stage.wait(0.3);
  stage.tap({50, 50});
  EXPECT_EQ(log, "b+b.b-b!c+c.c-c!");
}
