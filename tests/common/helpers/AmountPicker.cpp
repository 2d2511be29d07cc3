/*
 * Checks that a count, its slider, its text field and its buttons agree, whichever of them the
 * player uses. The tests open a window on a fresh stage, set a range, then tap, slide or type and
 * compare what is held, shown and heard. The callback reports what the player changes and stays
 * quiet about changes made by code.
 */
#include "common/blocks/AmountPicker.h"

#include "common/blocks/selectNumberView.h"
#include "engine/ui/Slider.h"
#include "tests/Stage.h"

namespace {

class pickers final : public View {
 public:
  using View::View;
  std::string heard;
  AmountPicker up{*this, {.slider = "slider_worker", .field = "editBoxNum"}, [this](int64_t count) {
                    heard += std::to_string(count) + " ";
                  }};
  Slider& slider = widget<Slider>("slider_worker");
};
class downPicker final : public View {
 public:
  using View::View;
  AmountPicker down{*this, {.slider = "slider_worker", .rounding = AmountPicker::Rounding::down}};
};

}  // namespace

TEST(AmountPicker, touchingTheSliderWithoutMovingItKeepsTheCount) {
  Stage stage;
  auto& view = stage.open<pickers>("vaa.csb");
  // The counts advance by a fiftieth of the range, but at least by 1: 3 tries 1, 2 and 3, while
  // 1000 tries 1, 21, 41 and so on. In the largest ranges many counts share one place on the
  // slider, so a count worked out anew from the touch could differ.
  for (int64_t most : {3l, 7l, 1000l, 999'983l, 3'000'000'019l, 99'999'999'977l}) {
    view.up.setRange(1, most);
    for (int64_t count = 1; count <= most; count += std::max<int64_t>(1, most / 50)) {
      view.up.set(count);
      stage.tap(view.slider.toScreen(view.slider.thumbAt(view.slider.percent())));
      EXPECT_EQ(view.up.count(), count) << "of " << most;
    }
  }
  EXPECT_EQ(view.heard, "");
}

TEST(AmountPicker, keepsWithinARangeThatChanges) {
  Stage stage;
  auto& view = stage.open<pickers>("vaa.csb");
  struct Case {
    int64_t least, most, count;
    bool minus, plus;
  };
  view.up.setRange(0, 50);
  view.up.set(20);
  // Each range meets the count that the one before left: 20 is raised to 25, then lowered to 10
  // and to 3. An empty range, 5 to 4, gives 0 with both buttons off.
  for (const Case& now : {Case{0, 30, 20, true, true},
                          {25, 30, 25, false, true},
                          {5, 10, 10, true, false},
                          {3, 3, 3, false, false},
                          {5, 4, 0, false, false},
                          {0, 0, 0, false, false},
                          {2, 9, 2, false, true}}) {
    view.up.setRange(now.least, now.most);
    EXPECT_EQ(view.up.count(), now.count);
    EXPECT_EQ(stage.text("editBoxNum"), std::to_string(now.count));
    EXPECT_EQ(view.widget("btn_reduce").enabled(), now.minus);
    EXPECT_EQ(view.widget("btn_add").enabled(), now.plus);
  }
  stage.tap("btn_add");
  // The range is still 2 to 9, so 10 and 1 are refused without a call.
  stage.type("editBoxNum", "9");
  stage.type("editBoxNum", "10");
  stage.type("editBoxNum", "1");
  EXPECT_EQ(view.heard, "3 9 ");
}

TEST(AmountPicker, roundsTheWayThatTheWindowWants) {
  Stage stage;
  auto& view = stage.open<downPicker>("vaa.csb");
  view.down.setRange(1, 10);
  // 39 percent of 10 is 3.9 and gives 3; 0 percent is lifted to the least count, 1.
  for (auto [percent, count] : {std::pair{39, 3}, {41, 4}, {0, 1}, {100, 10}}) {
    stage.slide("slider_worker", percent);
    EXPECT_EQ(view.down.count(), count);
  }
}

TEST(selectNumberView, picksFromOneUpToTheMaximum) {
  Stage stage;
  auto& view = stage.open<selectNumberView>("vaa.csb");
  std::string chosen;
  auto buttons = [&] {
    std::string on;
    for (auto name : {"btn_reduce", "btn_add", "btn_ok"}) on += view.widget(name).enabled() ? '+' : '-';
    return on;
  };
  auto& slider = view.widget<Slider>("slider_worker");
  // A maximum below 1 leaves nothing to choose, so even btn_ok is off. 7.9 counts as 7, and 1 of 7
  // puts the slider at 100 / 7 percent.
  for (auto [max, count, label, on, percent] : {std::tuple{0.0, "0", "0", "---", 0.0},
                                                {-3.0, "0", "0", "---", 0.0},
                                                {1.0, "1", "/1", "--+", 100.0},
                                                {7.9, "1", "/7", "-++", 100 / 7.0},
                                                {10.0, "1", "/10", "-++", 10.0}}) {
    view.setMax(max);
    EXPECT_EQ(stage.text("editBoxNum"), count);
    EXPECT_EQ(stage.text("max_label"), label);
    EXPECT_EQ(buttons(), on);
    EXPECT_DOUBLE_EQ(slider.percent(), percent);
  }
  for (auto [percent, count] : {std::pair{0, "1"}, {15, "2"}, {100, "10"}}) {
    stage.slide("slider_worker", percent);
    EXPECT_EQ(stage.text("editBoxNum"), count);
    // The slider stays where the finger left it: 15 percent gives 2, yet it doesn't jump to 20.
    EXPECT_NEAR(slider.percent(), percent, 0.01);
  }
  // What is outside 1 to 10, or empty, brings back the last good count, here 4.
  for (auto [typed, count] : {std::pair{"4", "4"}, {"0", "4"}, {"11", "4"}, {"", "4"}, {"2", "2"}}) {
    stage.type("editBoxNum", typed);
    EXPECT_EQ(stage.text("editBoxNum"), count);
    EXPECT_DOUBLE_EQ(slider.percent(), std::atof(count) * 10);
  }
  stage.tap("btn_reduce");
  EXPECT_EQ(slider.percent(), 0);
  stage.tap("btn_add");
  stage.tap("btn_ok");  // nobody has asked
  EXPECT_TRUE(stage.shows("selectNumberView"));
  view.setCallback(ownerless([&](int64_t count) {
    chosen = std::to_string(count) + (stage.shows("selectNumberView") ? " first" : " late");
  }));
  stage.tap("btn_ok");
  // The callback runs while the window is still open; the window closes after it.
  EXPECT_EQ(chosen, "2 first");
  EXPECT_FALSE(stage.shows("selectNumberView"));
}
