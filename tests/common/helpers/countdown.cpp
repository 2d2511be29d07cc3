/*
 * Checks that a countdown writes the time left into a text, fills a bar and calls its end once,
 * and that a text has one countdown at a time.
 */
#include "common/blocks/countdown.h"

#include "tests/Stage.h"

TEST(countdown, showsWhatIsLeftAndEndsOnce) {
  Stage stage;
  auto& text = stage.engine.scene().make<Text>();
  auto& bar = stage.engine.scene().make<Bar>("bar_gold.png");
  int ends = 0;
  countDown(text, Deadline(90'000), {.bar = bar, .wholeSeconds = 120, .onEnd = [&] { ends++; }});
  // 90 of 120 seconds are left, so 30 have passed and the bar stands at 25. Parts of a second
  // round up: 89.5 still shows 0:01:30.
  for (auto [wait, shown, percent] :
       {std::tuple{0.0, "0:01:30", 25}, {0.5, "0:01:30", 25}, {0.5, "0:01:29", 26}, {29.0, "0:01:00", 50}}) {
    stage.wait(wait);
    EXPECT_EQ(text.text(), shown);
    EXPECT_NEAR(bar.percent(), percent, 0.5);
  }
  stage.skip(3600);  // the phone slept
  stage.wait(1);
  EXPECT_EQ(text.text(), "0:00:00");
  EXPECT_EQ(bar.percent(), 100);
  EXPECT_EQ(ends, 1);
}

TEST(countdown, anotherOneOnTheSameTextTakesItsPlace) {
  Stage stage;
  auto& text = stage.engine.scene().make<Text>();
  std::string log;
  auto say = [&](const char* what) { return [&log, what] { log += what; }; };
  countDown(text, Deadline(2'000), {.onEnd = say("first ")});
  // Its deadline is already over, yet the end comes on a later step. That end starts a third
  // countdown on the same text.
  countDown(text, Deadline(),
            {.text = [](double seconds) { return std::to_string(int(seconds)) + " left"; },
             .onEnd =
                 [&] {
                   log += text.text() + ", ";
                   countDown(text, Deadline(3'000), {.text = me::formatActTimeLeft, .onEnd = say("last ")});
                 }});
  EXPECT_EQ(log, "") << "whoever starts it is not ready yet";
  stage.wait(10);
  EXPECT_EQ(log, "0 left, last ");

  countDown(text, Deadline(5'000), {.onEnd = say("never")});
  stopCountdown(text);
  text.setText("idle");
  stage.wait(10);
  EXPECT_EQ(text.text() + log, "idle0 left, last ");
}
