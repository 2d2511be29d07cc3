/*
 * Exercises the tree of nodes: finding by name, drawing order, removal, copying, layout and the
 * conversion of points. Most tests add named nodes to the stage's scene, change them and read the
 * result at once, or after stepping the stage where actions and timers are involved. The two
 * layout tests build a tree outside the scene and resize its root. Boxes are measured from the
 * bottom left, with y pointing up.
 */
#include "engine/core/Node.h"

#include "tests/EngineStage.h"

static std::unique_ptr<Node> named(std::string name, Size size = {100, 100}) {
  auto node = std::make_unique<Node>();
  node->setName(std::move(name));
  node->setSize(size);
  return node;
}

struct NodeTest : testing::Test {
  EngineStage stage;
  Node& scene = stage.engine.scene();
};

TEST_F(NodeTest, theNearestNodeOfANameIsFoundAndTemplatesAndWindowsAreLeftOut) {
  Node& panel = scene.add(named("panel"));
  Node& deep = panel.add(named("inner")).add(named("title"));
  panel.add(named("title")).setTemplate(true);
  Node& window = panel.add(named("window"));
  window.setWindow(true);
  window.add(named("title"));
  // deep is a level further down than the two other titles, but one of those is a template and the
  // other lies inside a window, so both are passed over.
  EXPECT_EQ(panel.find("title"), &deep);
  Node& near = panel.add(named("title"));
  EXPECT_EQ(panel.find("title"), &near);
  // The search covers what is below a node, not the node itself.
  EXPECT_EQ(panel.find("panel"), nullptr);
  EXPECT_TRUE(panel.findTemplate("title")->isTemplate());
}

TEST_F(NodeTest, siblingsAreOrderedByZThenByArrivalAndSettingZMovesToTheFront) {
  Node &a = scene.add(named("a"), 1), &b = scene.add(named("b"), 1), &c = scene.add(named("c"), 0);
  auto last = [&] { return scene.drawOrder().back(); };
  EXPECT_EQ(last(), &b);
  // a has this z already. Setting it again counts as a new arrival, which puts a in front of b.
  a.setZ(1);
  EXPECT_EQ(last(), &a);
  // Too large for 32 bits, so a z cut short on the way would fail here.
  c.setZ(int64_t(1) << 40);
  EXPECT_EQ(last(), &c);
  EXPECT_EQ(scene.find("a"), &a);
}

TEST_F(NodeTest, nothingReachesARemovedNode) {
  Node& node = scene.add(named("node"));
  Weak<Node> handle = node;
  int calls = 0;
  // An action, a timer and an owned callback are three ways to reach the node later, and its
  // removal must cut them all.
  node.run(Action::sequence({Action::delay(0.1), Action::call([&] { calls++; })}));
  stage.engine.timers.after(
      0.1, [&] { calls++; }, node);
  auto owned = node.own([&] { calls++; });
  node.onClick([&] {
    node.remove();
    // remove empties the weak handles, but the memory stays until the frame ends, so a click
    // handler can finish its work.
    node.setName("still safe to touch until the frame ends");
  });
  stage.tap(node.toScreen({50, 50}));
  EXPECT_FALSE(handle);
  EXPECT_FALSE(Weak<Node>(node));
  owned();
  stage.wait(1);
  EXPECT_EQ(calls, 0);
}

TEST_F(NodeTest, aDetachedNodeKeepsItsActionsAndGoesOnWhenItIsAddedAgain) {
  Node& node = scene.add(named("node"));
  int calls = 0;
  node.run(Action::sequence({Action::delay(0.5), Action::call([&] { calls++; })}));
  stage.wait(0.3);
  // out now owns the node, and the reference stays valid. The 5 s outside the scene do not count:
  // 0.3 s before and 0.25 s after pass the 0.5 s delay.
  auto out = node.detach();
  stage.wait(5);
  EXPECT_EQ(calls, 0);
  scene.add(std::move(out));
  stage.wait(0.25);
  EXPECT_EQ(calls, 1);
}

TEST_F(NodeTest, controllersHearOfEnterOnceAndOfExit) {
  struct Listener : Controller {
    Listener(Node& node, std::string& log) : Controller(node), log(log) {}
    void onEnter() override { log += "enter "; }
    void onExit() override { log += "exit "; }
    std::string& log;
  };
  std::string log;
  auto node = named("node");
  // Attached while the node is outside the scene, so onEnter waits until it is added.
  node->attach(std::make_unique<Listener>(*node, log));
  EXPECT_EQ(log, "");
  Node& added = scene.add(std::move(node));
  EXPECT_EQ(log, "enter ");
  added.remove();
  EXPECT_EQ(log, "enter exit ");
}

TEST_F(NodeTest, aCloneCopiesTheLookButNoHandlers) {
  Node& original = scene.add(named("row"));
  original.setTemplate(true);
  original.tag = 7;
  original.setOpacity(90);
  Node& part = original.add(named("part"), 3);
  int clicks = 0;
  original.onClick([&] { clicks++; });
  Node& twin = scene.add(original.clone());
  // A copy of a template is an ordinary node, ready to be shown.
  EXPECT_FALSE(twin.isTemplate());
  EXPECT_EQ(twin.tag, 7);
  EXPECT_EQ(twin.opacity(), 90);
  ASSERT_TRUE(twin.find("part"));
  EXPECT_EQ(twin.find("part")->z(), part.z());
  stage.tap(twin.toScreen({50, 50}));
  EXPECT_EQ(clicks, 0);
}

TEST_F(NodeTest, pinnedChildrenFollowTheSizeAndPlacedOnesStay) {
  auto root = named("root", {400, 300});
  struct Case {
    Pins pins;
    // The boxes expected in a root of 400 by 300 and then of 600 by 500. Without edges a child is
    // centred: (400 - 100) / 2 = 150. From the top, 300 - 20 - 100 = 180. Two opposite edges
    // stretch it: 400 - 10 - 20 = 370.
    Rect small, large;
  } cases[] = {
      {{}, {150, 100, 100, 100}, {250, 200, 100, 100}},
      {{.edges = Pins::left | Pins::top, .at = {10, 20, 0, 0}}, {10, 180, 100, 100}, {10, 380, 100, 100}},
      {{.edges = Pins::right | Pins::bottom, .at = {0, 0, 5, 6}}, {295, 6, 100, 100}, {495, 6, 100, 100}},
      {{.edges = Pins::left | Pins::right, .at = {10, 0, 20, 0}}, {10, 100, 370, 100}, {10, 200, 570, 100}},
      {{.widthPart = 0.5, .heightPart = 1}, {100, 0, 200, 300}, {150, 0, 300, 500}},
  };
  std::vector<Node*> children;
  for (auto& c : cases) {
    children.push_back(&root->add(named("child")));
    children.back()->setPins(c.pins);
  }
  // Has no pins, so a new size of the root must not move it.
  Node& placed = root->add(named("placed"));
  placed.setPosition({50, 60});
  for (size_t i = 0; i < children.size(); i++) EXPECT_EQ(children[i]->box(), cases[i].small) << i;
  root->setSize({600, 500});
  for (size_t i = 0; i < children.size(); i++) EXPECT_EQ(children[i]->box(), cases[i].large) << i;
  EXPECT_EQ(placed.position(), (Vec2{50, 60}));
}

TEST_F(NodeTest, onLowScreensWindowsBecomeLowerThenSmallerAndTheirPagesStayAsWide) {
  auto screen = named("screen", {1280, 960});
  const auto add = [](Node& parent, Size size, const Pins& pins) -> Node& {
    Node& node = parent.add(named("", size));
    node.setPins(pins);
    return node;
  };
  Node& layer = add(*screen, {}, {.widthPart = 1, .heightPart = 1});
  Node& window = add(layer, {1000, 680}, {.shrinks = true, .height = 680, .minHeight = 600});
  Node& room = add(window, {800, 0}, {.edges = Pins::top | Pins::bottom, .at = {0, 40, 0, 40}});
  Node& page = add(room, {800, 600}, {.shrinks = true, .height = 600, .minHeight = 560});
  // The window keeps 28 free. 648 - 28 = 620 is still above its least height of 600, so it just
  // gets lower. At 314 it stays at 600 and is scaled, with the free space, by 314 / 628 = 0.5.
  for (auto [height, lower, scale] : {std::tuple{960., 680., 1.}, {648., 620., 1.}, {314., 600., 0.5}}) {
    screen->setSize({1280, height});
    EXPECT_DOUBLE_EQ(window.size().height, lower);
    EXPECT_DOUBLE_EQ(window.scaleX(), scale);
    EXPECT_DOUBLE_EQ(page.box().width, 800);
    // The room leaves 40 above and below. At 620 the page gets 540, less than its minHeight of
    // 560, and must still fill the width of 800.
    EXPECT_DOUBLE_EQ(page.box().height, lower - 80);
  }
}

TEST_F(NodeTest, pointsGoToTheScreenAndBackThroughScaleAndRotation) {
  Node& outer = scene.add(named("outer", {200, 200}));
  outer.setPosition({300'000, -4000});
  outer.setRotation(90);
  // The negative factor mirrors the node, and the way back must undo that as well.
  outer.setScale(2, -1);
  Node& inner = outer.add(named("inner"));
  inner.setPosition({30, 40});
  Vec2 there = inner.toScreen({10, 20}), back = inner.fromScreen(there);
  EXPECT_NEAR(back.x, 10, 1e-6);
  EXPECT_NEAR(back.y, 20, 1e-6);
  outer.setScale(1);
  // With the anchor in the corner, the node's origin lies at its position, so the turned point can
  // be read off directly: 10 to the right becomes 10 down.
  outer.setAnchor({0, 0});
  Vec2 right = outer.toScreen({10, 0});  // clockwise: right turns to down
  EXPECT_NEAR(right.x, 300'000, 1e-6);
  EXPECT_NEAR(right.y, -4010, 1e-6);
}
