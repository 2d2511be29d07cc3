/*
 * Puts nodes on a stage and judges by the number of quads in a freshly drawn frame how much of
 * them is shown. Touches on a shaped picture are checked by asking the node itself which points it
 * covers.
 */
#include <fstream>

#include "engine/ui/Image.h"
#include "engine/ui/Particles.h"
#include "engine/ui/RadialTimer.h"
#include "engine/ui/Shape.h"
#include "tests/EngineStage.h"

struct DrawnTest : testing::Test {
  EngineStage stage;
  template <class T>
  T& make() {
    auto& node = stage.engine.scene().make<T>();
    node.setPosition({640, 360});
    return node;
  }
  int quads() {
    stage.engine.draw(1280, 720);
    return stage.engine.canvas.count().quads;
  }
};

// 30 a second for 0.2 s make 6, and a life of 0.5 s holds their number at 15. At 0.3 s after the
// stop those with 0.2 s left remain, again 6; at 0.6 s all are gone.
TEST_F(DrawnTest, particlesAreAsManyAsLiveAndEndTheirFlightAfterAStop) {
  auto& particles = make<Particles>();
  particles.setLook({.picture = "glow.png", .perSecond = 30, .life = 0.5, .speed = 10});
  stage.wait(0.2);
  EXPECT_NEAR(quads(), 6, 1);
  stage.wait(5);
  EXPECT_NEAR(quads(), 15, 1);
  particles.stop();
  stage.wait(0.3);
  EXPECT_NEAR(quads(), 6, 1);
  stage.wait(0.3);
  EXPECT_EQ(quads(), 0);
}

TEST_F(DrawnTest, aRadialTimerShowsItsPart) {
  auto& timer = make<RadialTimer>();
  timer.setPicture("item_9001.png");
  EXPECT_EQ(quads(), 0);
  timer.setPercent(10);
  EXPECT_EQ(quads(), 1);
  timer.setPercent(100);
  EXPECT_EQ(quads(), 5);
}

// The picture is faint for x 0 to 80, solid to 120 and empty beyond. Half of its height is
// overhang, so the point at y 120 lies outside the size of 80 and is touched only once the image
// is shaped.
TEST_F(DrawnTest, aShapedImageTakesTouchesWhereItsPictureIs) {
  std::ofstream(stage.folder() / "tower.svg")
      << "<svg xmlns='http://www.w3.org/2000/svg' width='160' height='160'>"
         "<rect width='80' height='160' fill-opacity='0.3'/>"
         "<rect x='80' width='40' height='160'/></svg>";
  stage.engine.files.addSearchPath(stage.folder(), true);
  auto& tower = make<Image>();
  tower.setPicture("tower.svg");
  tower.setSize({160, 80});
  tower.setOverhang({.top = 80});  // its upper half
  const auto touches = [&](double x, double y) { return tower.covers(tower.toScreen({x, y})); };
  EXPECT_TRUE(touches(20, 40) && !touches(100, 120));
  tower.setShaped(true);
  EXPECT_TRUE(touches(100, 40) && touches(100, 120));
  EXPECT_FALSE(touches(20, 40) || touches(140, 40) || touches(100, 170)) << "shadow, nothing, above";
}

TEST_F(DrawnTest, shapesAreDrawnUntilTheyAreCleared) {
  auto& shape = make<Shape>();
  // Three points make two stretches of line, which with the rectangle give at least 3 quads.
  shape.addLine({{0, 0}, {50, 0}, {50, 50}}, 4, {});
  shape.addRect({0, 0, 10, 10}, {});
  EXPECT_GE(quads(), 3);
  shape.clear();
  EXPECT_EQ(quads(), 0);
}
