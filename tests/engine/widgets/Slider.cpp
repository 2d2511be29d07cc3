/*
 * Checks a slider and a check box through touches on a stage. The fixture records what the
 * slider's callbacks tell, and at() gives the screen point of the thumb for a percentage, so a
 * drag can be written in percent. Values set by code are not told; those set by the player are.
 */
#include "engine/ui/Slider.h"

#include "engine/ui/CheckBox.h"
#include "tests/EngineStage.h"

struct SliderTest : testing::Test {
  EngineStage stage;
  Slider& slider = stage.engine.scene().make<Slider>();
  std::vector<double> heard;
  int released = 0;

  SliderTest() {
    slider.setSize({200, 40});
    slider.onChanged([this](double percent) { heard.push_back(percent); });
    slider.onReleased([this] { released++; });
  }
  Touches& touches() { return stage.engine.touches; }
  Vec2 at(double percent) { return slider.toScreen(slider.thumbAt(percent)); }
};

TEST_F(SliderTest, onlyThePlayersMovesAreHeardAndFractionsAreKept) {
  slider.setPercent(100.0 / 7);
  EXPECT_EQ(slider.percent(), 100.0 / 7);
  // The sum is NaN, which has to become 0 and not stay in the slider.
  slider.setPercent(0.0 / std::numeric_limits<double>::min() - NAN);
  EXPECT_EQ(slider.percent(), 0);
  EXPECT_TRUE(heard.empty());
  touches().began(0, at(0));
  touches().moved(0, at(33.25));
  // A move to the same place is not told again, and 400 is clamped to 100, so two values are
  // heard.
  touches().moved(0, at(33.25));
  touches().moved(0, at(400));
  EXPECT_EQ(released, 0);
  touches().ended(0, at(400));
  ASSERT_EQ(heard.size(), 2u);
  EXPECT_NEAR(heard[0], 33.25, 1e-9);
  EXPECT_EQ(heard[1], 100);
  EXPECT_EQ(released, 1);
}

TEST_F(SliderTest, codeMayPutItBackDuringADragAndEndTheDrag) {
  slider.onChanged([this](double percent) {
    heard.push_back(percent);
    // Set from within the handler, this must not call the handler again.
    slider.setPercent(20);
  });
  touches().began(0, at(0));
  touches().moved(0, at(50));
  EXPECT_EQ(slider.percent(), 20);
  touches().moved(0, at(60));
  // After this the finger still moves and lifts, but neither is told.
  slider.endDrag();
  touches().moved(0, at(90));
  touches().ended(0, at(90));
  EXPECT_EQ(heard.size(), 2u);
  EXPECT_EQ(released, 0);
}

TEST_F(SliderTest, aCloneLooksTheSameAndTellsNobody) {
  slider.setPercent(40);
  auto& twin = static_cast<Slider&>(stage.engine.scene().add(slider.clone()));
  EXPECT_EQ(twin.percent(), 40);
  // The twin lies over the slider and was added later, so it takes the touch.
  touches().began(0, twin.toScreen(twin.thumbAt(80)));
  touches().ended(0, twin.toScreen(twin.thumbAt(80)));
  EXPECT_NEAR(twin.percent(), 80, 1e-9);
  EXPECT_TRUE(heard.empty());
  EXPECT_EQ(slider.percent(), 40);
}

TEST(CheckBox, theTapTicksItBeforeHandlersHearOfIt) {
  EngineStage stage;
  auto& box = stage.engine.scene().make<CheckBox>();
  box.setSize({40, 40});
  std::string heard;
  box.onChanged([&](bool on) { heard += on ? "on " : "off "; });
  box.onClick([&] { heard += box.checked() ? "click+ " : "click- "; });
  stage.engine.touches.onAnyClick = [&](Node&) { heard += "any "; };
  box.setChecked(true);
  EXPECT_EQ(heard, "");
  stage.tap(box.toScreen({20, 20}));
  stage.tap(box.toScreen({20, 20}));
  // The hook for any click comes first, then the tick changes, then the click handler sees the new
  // state.
  EXPECT_EQ(heard, "any off click- any on click+ ");
  box.setEnabled(false);
  stage.tap(box.toScreen({20, 20}));
  EXPECT_TRUE(box.checked());
}
