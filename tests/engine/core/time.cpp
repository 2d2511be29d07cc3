// Timers, actions and jobs.
#include <thread>

#include "tests/EngineStage.h"

struct TimeTest : testing::Test {
  EngineStage stage;
  Timers& timers = stage.engine.timers;
  Node& node = stage.engine.scene().make<Node>();
};

TEST_F(TimeTest, aTimerTicksAsOftenAsAskedAndSaysWhichIsTheLast) {
  std::string log;
  // Three rounds, the third with `last` set; the remaining seven seconds must add nothing.
  timers.every(1, 3, ownerless([&](double seconds, bool last) { log += last ? "last" : "tick "; }));
  stage.wait(10);
  EXPECT_EQ(log, "tick tick last");
}

TEST_F(TimeTest, afterALongGapATimerTicksOnce) {
  int ticks = 0;
  double seconds = 0;
  // A count of -1 goes on without end. The ticks missed in the gap are dropped, and the one that
  // comes is told the whole time since the one before.
  timers.every(1, -1, ownerless([&](double since, bool) { ticks++, seconds = since; }));
  stage.skip(3600);
  EXPECT_EQ(ticks, 1);
  EXPECT_NEAR(seconds, 3600, 0.01);
  stage.wait(2);
  EXPECT_EQ(ticks, 3);
}

TEST_F(TimeTest, aFrameEndsThoughItsStepsTakeLongerThanTheyLast) {
  stage.engine.clock = Clock();  // the machine's own time
  int steps = 0;
  // All 200 steps would sleep for 4 seconds. The frame has to break off before 20 of them, which
  // is 0.4 seconds, but must do at least one.
  timers.every(0, 200, ownerless([&](double, bool) {
                 steps++, std::this_thread::sleep_for(std::chrono::milliseconds(20));
               }));
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  stage.engine.update();
  EXPECT_GT(steps, 0);
  EXPECT_LT(steps, 20);
}

TEST_F(TimeTest, timersStopThemselvesAndEachOtherAtOnce) {
  int ticks = 0;
  Timer self, other;
  // All three are due in the same frame. The first stops the others before their turn; if that
  // worked from the next frame on, each would add 100. `self` and `other` are captured by
  // reference, as they get their values after this lambda is made.
  self = timers.every(0.1, -1, ownerless([&](double, bool) {
                        ticks++, timers.stop(self), timers.stop(other), timers.stopNamed("third");
                      }));
  other = timers.every(0.1, -1, ownerless([&](double, bool) { ticks += 100; }));
  timers.every(0.1, -1, ownerless([&](double, bool) { ticks += 100; }), "third");
  stage.wait(1);
  EXPECT_EQ(ticks, 1);
  // A timer that was never started may be stopped too.
  timers.stop({});
}

TEST_F(TimeTest, aSequencePassesOnTheTimeThatIsLeft) {
  double at = 0;
  node.run(Action::sequence({Action::moveBy(0.5, {100, 0}), Action::moveTo(0.5, {7, 7}),
                             Action::call([&] { at = stage.engine.now(); })}));
  double start = stage.engine.now();
  // One leap over the end of the first move: 0.5 of it go there and 0.25 to the second, which is
  // then half done. If the rest were lost, the call would come at about 1.25 instead of 1.
  stage.skip(0.75);
  EXPECT_NE(node.position(), (Vec2{7, 7}));
  stage.wait(0.25);
  EXPECT_EQ(node.position(), (Vec2{7, 7}));
  EXPECT_NEAR(at - start, 1, 0.02);
}

TEST_F(TimeTest, parallelLastsAsLongAsItsLongestAndRepeatRepeats) {
  int rounds = 0;
  // A round lasts 0.2 seconds, as the fade outlasts the delay, so two are over after 0.5.
  node.run(Action::repeat(3, Action::sequence({Action::parallel({Action::delay(0.1), Action::fadeTo(0.2, 0)}),
                                               Action::call([&] { rounds++; })})));
  stage.wait(0.5);
  EXPECT_EQ(rounds, 2);
  stage.wait(5);
  EXPECT_EQ(rounds, 3);
  EXPECT_FALSE(node.acting());
}

TEST_F(TimeTest, anEndlessActionThatTakesNoTimeDoesNotHang) {
  int rounds = 0;
  node.run(Action::forever(Action::call([&] { rounds++; })));
  stage.wait(0.1);
  // One round a frame, which fits 0.1 seconds at 60 frames a second.
  EXPECT_EQ(rounds, 6);
}

TEST_F(TimeTest, anEndlessActionDoesNotMakeUpForAMonthAsleep) {
  int rounds = 0;
  node.run(Action::forever(Action::sequence({Action::delay(0.1), Action::call([&] { rounds++; })})));
  // 30 days would be 25,920,000 rounds of 0.1 seconds. At most 100 are made up for, and the 1.05
  // seconds below add 11 at most.
  stage.skip(30 * 86400);
  EXPECT_LE(rounds, 100);
  stage.wait(1.05);
  EXPECT_LE(rounds, 111);
}

TEST_F(TimeTest, pulseBlinkAndShakeLeaveTheNodeAsTheyFoundIt) {
  // The negative height is a mirrored node; an action that put back a plain scale would turn it
  // over.
  node.setScale(0.8, -0.8);
  node.setRotation(12);
  for (const Action& action : {Action::pulse(), Action::shake(), Action::blink(1, 3)}) {
    node.run(action);
    stage.wait(0.1);
    node.stopActions();
    EXPECT_EQ(node.scaleX(), 0.8);
    EXPECT_EQ(node.scaleY(), -0.8);
    EXPECT_EQ(node.rotation(), 12);
    EXPECT_EQ(node.opacity(), 255);
    node.run(action);
    stage.wait(0.1);
    // Hidden by someone else in the middle of the action: stopping must not show it again.
    node.setVisible(false);
    node.stopActions();
    EXPECT_FALSE(node.visible());
    node.setVisible(true);
  }
}

TEST_F(TimeTest, anActionOfTheSameTagReplacesTheOneThatRuns) {
  int calls = 0;
  for (int i = 0; i < 2; i++)
    node.run(Action::sequence({Action::delay(0.1), Action::call([&] { calls++; })}), 5);
  stage.wait(1);
  EXPECT_EQ(calls, 1);
}

TEST_F(TimeTest, aJobDoesOneStepAFrame) {
  int steps = 0;
  // Takes `steps` as a parameter because a coroutine keeps its parameters, but not what its lambda
  // has captured.
  auto make = [](int& steps) -> Job {
    for (int i = 0; i < 3; i++) {
      steps++;
      co_await nextFrame;
    }
  };
  Job job = make(steps);
  EXPECT_EQ(steps, 0);
  EXPECT_TRUE(job.step());
  EXPECT_EQ(steps, 1);
  // The last call runs off the end of the loop and returns false without a further step.
  while (job.step()) {
  }
  EXPECT_EQ(steps, 3);
  EXPECT_FALSE(Job().step());
}
