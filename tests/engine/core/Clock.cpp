/*
 * Checks that time, wound on by hand or passing on the machine, is handed out by advance once and
 * agrees with ms.
 */
#include "engine/core/Clock.h"

#include <gtest/gtest.h>
#include <unistd.h>

TEST(Clock, sixtyStepsAreExactlyOneSecond) {
  Clock clock(5000);
  for (int i = 0; i < 60; ++i) {
    clock.wind(1.0 / 60);
    EXPECT_DOUBLE_EQ(clock.advance(), 1.0 / 60);
    EXPECT_EQ(clock.advance(), 0);
  }
  EXPECT_EQ(clock.ms(), 6000);
}

TEST(Clock, aLongGapIsOneStep) {
  Clock clock(0);
  clock.wind(3600);
  EXPECT_EQ(clock.ms(), 3600'000);
  EXPECT_DOUBLE_EQ(clock.advance(), 3600);
  EXPECT_EQ(clock.advance(), 0);
}

TEST(Clock, followsTheMachine) {
  Clock clock;
  int64_t start = clock.ms();
  EXPECT_NEAR(double(start), double(time(nullptr)) * 1000, 2000);
  usleep(100'000);
  double passed = 0;
  while (double seconds = clock.advance()) passed += seconds;
  EXPECT_GE(passed, 0.08);
  // The time handed out in steps must match the milliseconds to within one.
  EXPECT_NEAR(double(clock.ms() - start), passed * 1000, 1);
}
