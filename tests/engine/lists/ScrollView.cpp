/*
 * Drives ScrollView, ListView and PageView with fingers, the wheel and calls from code, and checks
 * where they come to rest. The offset is the content's lower left corner within the view, with y
 * pointing up, so it runs from the view's size minus the content's up to 0. Events go in through
 * the engine's touches, and time passes through the stage's wait and skip, which let glides and
 * springs run between the checks.
 */
#include "engine/ui/ScrollView.h"

#include "engine/ui/ListView.h"
#include "engine/ui/PageView.h"
#include "tests/EngineStage.h"

namespace {

/// Moves a finger there in ten frames and lets it go at once, or after it has rested.
void drag(EngineStage& stage, Vec2 from, Vec2 by, bool rest = true) {
  stage.engine.touches.began(0, from);
  for (int i = 1; i <= 10; i++) {
    stage.engine.touches.moved(0, from + by * (i / 10.0));
    stage.wait(1.0 / 60);
  }
  // Resting before the release takes away the speed, so the view doesn't glide on.
  if (rest) stage.wait(0.5);
  stage.engine.touches.ended(0, from + by);
}

/// 200 x 300 at the scene's lower left, with content of 200 x 1000.
ScrollView& tall(EngineStage& stage) {
  auto& view = stage.engine.scene().make<ScrollView>();
  view.setAnchor({0, 0});
  view.setSize({200, 300});
  view.setInnerSize({0, 1000});
  return view;
}

// The caller hands the node over to add, which takes ownership.
std::unique_ptr<Node> box(double width, double height) {
  auto node = std::make_unique<Node>();
  node->setSize({width, height});
  return node;
}

}  // namespace

TEST(ScrollView, startsAtTheTopAndStaysWithinItsEdges) {
  EngineStage stage;
  auto& view = tall(stage);
  // The top is in view when the lower end hangs out by 300 - 1000 = -700.
  EXPECT_EQ(view.offset(), Vec2(0, -700));
  // What is asked for is held between -700 and 0.
  for (auto [asked, got] : {std::pair{-100.0, -100.0}, {50.0, 0.0}, {-5000.0, -700.0}}) {
    view.scrollTo({0, asked});
    EXPECT_EQ(view.offset(), Vec2(0, got));
  }
  view.scrollToPercent(100);
  EXPECT_TRUE(view.atEnd());
  view.setInnerSize({0, 120});  // short content rests at the top
  // Content shorter than the view is held at its top: 300 - 120 = 180.
  EXPECT_EQ(view.offset(), Vec2(0, 180));
}

TEST(ScrollView, followsTheFingerAndCancelsTheTap) {
  EngineStage stage;
  auto& view = tall(stage);
  int clicks = 0, scrolls = 0;
  auto& button = view.add(box(200, 1000));
  button.setPins({});
  button.onClick([&] { clicks++; });
  view.onScroll([&] { scrolls++; });
  drag(stage, {100, 50}, {0, 200});
  stage.wait(2);
  // The finger moves 200 up from -700, so -500 is the goal.
  EXPECT_NEAR(view.offset().y, -500, 13);  // all but the way to the threshold
  EXPECT_GT(scrolls, 0);
  // The button covers the whole content, so the drag began on it, yet no click may come of that.
  EXPECT_EQ(clicks, 0);
  stage.tap({100, 50});
  EXPECT_EQ(clicks, 1);
}

TEST(ScrollView, glidesOnAndSpringsBack) {
  EngineStage stage;
  auto& view = tall(stage);
  int ends = 0;
  view.onEnd([&] { ends++; });
  drag(stage, {100, 50}, {0, 100}, false);
  double released = view.offset().y;
  stage.wait(3);
  // Let go while moving, it must travel at least 50 further on its own, though not as far as the
  // end.
  EXPECT_GT(view.offset().y, released + 50);
  EXPECT_EQ(ends, 0);
  drag(stage, {100, 50}, {0, 240}, false);
  // The first flick carries it towards the end, and this slow drag pulls it beyond 0.
  drag(stage, {100, 50}, {0, 240});
  EXPECT_GT(view.offset().y, 0);  // pulled past the end
  stage.skip(1);
  EXPECT_EQ(view.offset().y, 0);
  EXPECT_GE(ends, 1);
}

TEST(ScrollView, aFingerThatOnlyTouchesStopsItAndLetsItSpringBack) {
  EngineStage stage;
  auto& view = tall(stage);
  drag(stage, {100, 250}, {0, -200});  // down, past the top
  stage.wait(0.1);
  EXPECT_LT(view.offset().y, -700);
  stage.engine.touches.began(0, {100, 50});
  stage.wait(1);
  // A resting finger holds the view where it was caught, past its edge, for the whole second. The
  // spring starts at the release.
  EXPECT_LT(view.offset().y, -700);
  stage.engine.touches.ended(0, {100, 50});
  stage.wait(1);
  EXPECT_EQ(view.offset().y, -700);
}

TEST(ScrollView, movesByCodeWithoutEvents) {
  EngineStage stage;
  auto& view = tall(stage);
  // Scrolling started by code must not call the handler.
  view.onScroll([] { ADD_FAILURE(); });
  auto& row = view.add(box(200, 50));
  row.setAnchor({0, 0});
  row.setPosition({0, 400});
  view.scrollToNode(row, 0.5);
  stage.wait(0.25);
  // Halfway through the 0.5 seconds the view has to be between start and goal, which shows that it
  // moves and doesn't jump.
  EXPECT_GT(view.offset().y, -699);
  EXPECT_LT(view.offset().y, -400);
  stage.wait(0.5);
  EXPECT_EQ(view.offset().y, -400);  // the row is the lowest in view
}

TEST(ScrollView, theWheelLeavesWhatCantScrollToTheOuterOne) {
  EngineStage stage;
  auto& outer = tall(stage);
  auto& inner = outer.make<ScrollView>();
  inner.setAnchor({0, 0});
  inner.setPosition({0, 700});
  inner.setSize({200, 300});
  // Leaves the inner view 350 - 300 = 50 to scroll. The first notch uses that up, so the second
  // goes to the outer view and moves it by about 60, from -700 to -640.
  inner.setInnerSize({0, 350});
  for (int notch = 0; notch < 2; notch++) {
    stage.engine.touches.wheel({100, 100}, {0, -1});
    stage.wait(2);
  }
  EXPECT_TRUE(inner.atEnd());
  EXPECT_NEAR(outer.offset().y, -640, 5);
}

TEST(ScrollView, aDisabledOneStaysWhereItIs) {
  EngineStage stage;
  auto& view = tall(stage);
  auto& button = view.add(box(200, 1000));
  button.setPins({});
  button.setTouchable(true);
  // A disabled button must not keep the view beneath it from being dragged.
  button.setEnabled(false);
  drag(stage, {100, 50}, {0, 100});
  double there = view.offset().y;
  EXPECT_GT(there, -700);
  view.setEnabled(false);
  drag(stage, {100, 50}, {0, 100});
  stage.engine.touches.wheel({100, 50}, {0, -1});
  stage.wait(1);
  EXPECT_EQ(view.offset().y, there);
}

TEST(ScrollView, isHeldWhileAFingerDragsIt) {
  EngineStage stage;
  auto& view = tall(stage);
  stage.engine.touches.began(0, {100, 50});
  // 50 is far enough to turn the touch into a drag, so the view holds the finger until it is
  // lifted.
  stage.engine.touches.moved(0, {100, 100});
  EXPECT_TRUE(stage.engine.touches.holds(view));
  stage.engine.touches.ended(0, {100, 100});
  EXPECT_FALSE(stage.engine.touches.holds(view));
}

TEST(ListView, laysItsItemsOutAndKeepsThePlaceWhenOneGrows) {
  EngineStage stage;
  auto& list = stage.engine.scene().make<ListView>();
  list.setAnchor({0, 0});
  list.setSize({200, 300});
  list.setGap(10);
  auto& first = list.add(box(200, 100));
  EXPECT_EQ(first.toScreen({0, 0}), Vec2(0, 200));  // short content rests at the top
  auto& second = list.add(box(100, 190));
  // Below the first item and the gap, 300 - 100 - 10 - 190 = 0. Across, the narrower item is
  // centred: (200 - 100) / 2 = 50.
  EXPECT_EQ(second.toScreen({0, 0}), Vec2(50, 0));
  second.setSize({100, 290});
  // The item grows downwards by 100 and its top stays where it was, as does the first item.
  EXPECT_EQ(second.toScreen({0, 0}), Vec2(50, -100));
  list.scrollToNode(second);
  EXPECT_EQ(second.toScreen({0, 0}), Vec2(50, 0));
  first.remove();
  EXPECT_EQ(list.items().size(), 1u);
  list.removeChildren();
  EXPECT_EQ(list.items().size(), 0u);
  list.add(box(200, 40));
  // The list starts afresh at the top after being emptied: 300 - 40 = 260.
  EXPECT_EQ(list.items()[0]->toScreen({0, 0}), Vec2(0, 260));
}

TEST(PageView, turnsByDragOrCodeAndFillsPagesWhenTheyAreSeen) {
  EngineStage stage;
  auto& pages = stage.engine.scene().make<PageView>();
  pages.setAnchor({0, 0});
  pages.setSize({400, 300});
  pages.setTurnDistance(100);
  std::vector<int> filled, turned;
  pages.setPages(4, [&](Node& page, int index) {
    EXPECT_EQ(page.size(), Size(400, 300));
    filled.push_back(index);
  });
  pages.onTurn([&](int page) { turned.push_back(page); });
  // Pages are filled when they come into view, so just the first one is filled at the start.
  EXPECT_EQ(filled, std::vector{0});
  // 90 is short of the turn distance of 100, so the page springs back, while the 150 below turn
  // it.
  drag(stage, {300, 100}, {-90, 0});
  stage.wait(1);
  EXPECT_EQ(pages.page(), 0);
  drag(stage, {300, 100}, {-150, 0});
  stage.wait(1);
  EXPECT_EQ(pages.offset().x, -400);
  // Shorter than the turn distance, but let go in motion, which is enough to turn the page.
  drag(stage, {300, 100}, {-60, 0}, false);  // a flick
  stage.wait(1);
  EXPECT_EQ(turned, (std::vector{1, 2}));
  // There is no page 7, as the pages run from 0 to 3. No such page may be filled.
  pages.turnTo(7);
  pages.turnTo(3);
  stage.wait(1);
  EXPECT_EQ(pages.offset().x, -1200);
  EXPECT_EQ(filled, (std::vector{0, 1, 2, 3}));
  // Turns made by code are not reported, only those by finger.
  EXPECT_EQ(turned, (std::vector{1, 2}));
  stage.engine.touches.wheel({200, 100}, {0, 1});
  stage.wait(1);
  // Page 3 of pages 400 wide lies at -1200, and the wheel must not leave the view resting
  // elsewhere.
  EXPECT_EQ(pages.offset().x, -1200) << "between two pages";
  pages.setSize({500, 300});
  // The page in view stays the same when the width changes: 3 * 500 = 1500.
  EXPECT_EQ(pages.offset().x, -1500);
}
