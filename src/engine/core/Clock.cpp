#include "engine/core/Clock.h"

#include <cmath>
#include <ctime>
#include <utility>

namespace {

int64_t read(clockid_t clock) {
  timespec t{};
  clock_gettime(clock, &t);
  return t.tv_sec * 1'000'000'000 + t.tv_nsec;
}

/// Goes on while the machine sleeps.
int64_t steadyNs() {
#ifdef CLOCK_BOOTTIME
  return read(CLOCK_BOOTTIME);
#else
  return read(CLOCK_MONOTONIC);
#endif
}

}  // namespace

Clock::Clock() : startMs_(read(CLOCK_REALTIME) / 1'000'000), machineStart_(steadyNs()) {}

double Clock::advance() {
  int64_t steps = std::exchange(wound_, 0);
  if (steps == 0 && machineStart_ >= 0) {
    int64_t due = (steadyNs() - machineStart_) / (1'000'000'000 / stepsPerSecond) - machineSteps_;
    if (losesMissedTime && due > stepsPerSecond) {
      machineSteps_ += due - 1;
      due = 1;
    }
    // Whoever is more than a second behind has slept, or would never catch up.
    steps = due > stepsPerSecond ? due : due > 0 ? 1 : 0;
    machineSteps_ += steps;
    steps_ += steps;
  }
  return double(steps) / stepsPerSecond;
}

void Clock::wind(double seconds) {
  int64_t steps = std::llround(seconds * stepsPerSecond);
  steps_ += steps;
  wound_ += steps;
}
