// The game's time, which moves in logic steps of 1/60 s.
#pragma once

#include <cstdint>

class Clock {
 public:
  static constexpr int stepsPerSecond = 60;

  /// Follows the machine.
  Clock();
  /// Stands still until it is wound: for tests.
  explicit Clock(int64_t startMs) : startMs_(startMs) {}

  /// Milliseconds since 1970: calendar time at the start, and steady from then on, through sleep and whatever
  /// somebody sets the machine's clock to. 60 steps are exactly 1000.
  int64_t ms() const { return startMs_ + steps_ * 1000 / stepsPerSecond; }

  /// Takes the next step that is due and returns its length in seconds, 0 when there is none yet. After a
  /// long gap one step covers it all. The frame loop: while (double seconds = clock.advance())
  /// update(seconds);
  double advance();

  /// Moves on at once, in whole steps; the next `advance` returns this time as one step.
  void wind(double seconds);

  /// Time that a busy machine has missed is lost instead of covered by one long step: for scripts, which must
  /// see all that happens.
  bool losesMissedTime = false;

 private:
  int64_t startMs_;
  int64_t steps_ = 0;
  int64_t wound_ = 0;          // steps that `advance` has yet to return
  int64_t machineStart_ = -1;  // ns; never read where the clock stands still
  int64_t machineSteps_ = 0;   // how many of the steps came from the machine
};
