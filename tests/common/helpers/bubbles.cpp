/*
 * Checks where bubbles with a tail appear on the screen and what makes them and a plain window
 * close. The placement tests show a text at a point, measure the box and the end of its tail in
 * screen coordinates, and compare both with the point. The measuring helper also fails the test if
 * the box leaves the screen, so each use of it checks that too.
 */
#include "common/blocks/descTips.h"
#include "common/mLayout.h"
#include "common/notices/mTips.h"
#include "engine/ui/Button.h"
#include "tests/Stage.h"

namespace {

constexpr Size screen{1280, 720};
const std::string sentence =
    "The castle walls keep barbarians and hungry wolves away from the granary, day and night.";

/// Where the bubble is on the screen; it must lie in it.
Rect bubble(Node& window) {
  Node& bg = *window.find("bg");
  // The corners are taken through the node's transform, so scaling and parents count. A box that
  // sticks out is cut by the intersection and no longer equals itself.
  const Rect box = bg.toScreen().bounds({{}, bg.size()});
  EXPECT_EQ(box.intersection({{}, screen}), box);
  return box;
}
Vec2 tip(Node& window) {
  Node& tail = *window.find("tail");
  // The middle of the tail's lower edge in its own coordinates; a turned or mirrored tail still
  // yields its end on the screen.
  return tail.toScreen({tail.size().width / 2, 0});
}

}  // namespace

TEST(descTips, pointsAtThePlaceFromWhereThereIsRoom) {
  Stage stage({}, 720);
  // Y grows upwards. At x = 1200 only 80 units are left on the right, so the bubble goes left; at
  // y = 700 only 20 are left above, so it goes below.
  for (auto [point, right, above] : {std::tuple{Vec2{640, 360}, true, true},
                                     {{1200, 360}, false, true},
                                     {{640, 700}, true, false},
                                     {{1200, 700}, false, false},
                                     {{30, 20}, true, true}}) {
    auto& view = stage.open<descTips>("yaa.csb");
    view.showText(sentence, point);
    const Rect box = bubble(view.node());
    EXPECT_EQ(box.centre().x > point.x, right) << point.x;
    EXPECT_EQ(box.y > point.y, above) << point.y;
    EXPECT_FALSE(box.contains(point));
    EXPECT_LT((tip(view.node()) - point).length(), 2);
    EXPECT_LE(box.width, 320 + 20);
    view.close();
  }
}

TEST(descTips, theNextTouchClosesItAndReachesWhatLiesBelow) {
  Stage stage({}, 720);
  auto& button = stage.engine.scene().make<Button>("button_gold.png");
  button.setPosition({1200, 700});
  int taps = 0;
  button.onClick([&] { taps++; });
  const std::string markup = "<txt0018,ffd34b>Rich&<txt0018,ffffff> and long enough for a line of its own&";
  for (const std::string& text : {sentence, markup}) {
    descTips& tips = showDescTips(button, text);
    stage.wait(0.5);
    EXPECT_LT(bubble(tips.node()).top(), button.box().y) << "no room above";
    EXPECT_LT(std::abs(tip(tips.node()).y - button.box().y), 2);
    // One tap has to do both: close the bubble and click the button under it, hence 2 clicks for 2
    // texts.
    stage.tap(button.position());
    EXPECT_FALSE(stage.shows("descTips"));
  }
  EXPECT_EQ(taps, 2);
}

TEST(descTips, closesByItselfWhenAsked) {
  Stage stage;
  stage.open<descTips>("yaa.csb").showText("soon", {200, 200}, 3);
  stage.wait(2.9);
  EXPECT_TRUE(stage.shows("descTips"));
  stage.wait(0.2);
  EXPECT_FALSE(stage.shows("descTips"));
}

TEST(mTips, liesOnTheSideThatIsWanted) {
  Stage stage;
  auto& view = stage.open<mTips>("yaa.csb");
  const Vec2 point{640, 360};
  for (auto [side, way] : {std::pair{mTips::Side::left, Vec2{-1, 0}},
                           {mTips::Side::right, {1, 0}},
                           {mTips::Side::top, {0, 1}},
                           {mTips::Side::bottom, {0, -1}}}) {
    // The same window is shown four times, so each call has to undo the side and size of the one
    // before.
    view.showText("short", point, side);
    const Rect box = bubble(view.node());
    const Vec2 by = box.centre() - point;
    // The sum is the distance of the box's centre from the point along the wanted way. More than
    // half the box's extent means that the point lies outside it, on the right side.
    EXPECT_GT(by.x * way.x + by.y * way.y, (way.x ? box.width : box.height) / 2);
    EXPECT_LT((tip(view.node()) - point).length(), 2);
    EXPECT_EQ(box.width, view.widget("Text_Desc").size().width + 20);
  }
  // A long text is wrapped instead of widening the box without limit, so the height grows.
  view.showText(sentence + " " + sentence, {620, 360}, mTips::Side::left);
  EXPECT_LE(bubble(view.node()).width, 550 + 20);
  EXPECT_GT(bubble(view.node()).height, 60);
}

TEST(mLayout, closesByItsBackground) {
  Stage stage;
  stage.open<mLayout>("zzlaaa.csb");
  stage.tap(Vec2{640, 360});
  EXPECT_TRUE(stage.shows("mLayout"));
  stage.tap(Vec2{10, 10});
  EXPECT_FALSE(stage.shows("mLayout"));
}
