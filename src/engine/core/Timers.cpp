/*
 * Keeps a list of timers and runs those that have become due whenever step is called. start
 * appends an entry and hands out its id. Stopping only sets the ticks left to zero; step skips
 * such entries and removes them after its loop, so a tick may stop timers while the list is being
 * walked.
 */
#include "engine/core/Timers.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Node.h"

Timer Timers::start(double interval, int times, Tick tick, Node* owner, std::string name) {
  // A times of zero marks an ended entry, so it can't be started; the caller gets the empty Timer.
  if (times == 0) return {};
  entries_.push_back(
      {++lastId_, std::max(0.0, interval), times, std::move(tick), owner, owner != nullptr, std::move(name)});
  return {lastId_};
}

Timer Timers::after(double seconds, Callback<void()> f, Node& owner) {
  return every(
      seconds, 1, [f](double, bool) { f(); }, owner);
}

Timer Timers::after(double seconds, Owned<void()> f) {
  return every(seconds, 1, ownerless([f](double, bool) { f(); }));
}

void Timers::stop(Timer timer) {
  if (!timer) return;
  for (Entry& entry : entries_)
    if (entry.id == timer.id) entry.times = 0;
}

void Timers::stopNamed(std::string_view name) {
  for (Entry& entry : entries_)
    if (!name.empty() && entry.name == name) entry.times = 0;
}

void Timers::step(double seconds) {
  // Ticks may start timers (they wait for the next step) and stop any; entries move, so they are reached by
  // index.
  for (size_t i = 0, count = entries_.size(); i < count; i++) {
    Entry& entry = entries_[i];
    if (entry.times == 0) continue;
    if (entry.owned) {
      // While the owner is not running, neither sum grows: the timer pauses and later goes on
      // where it was.
      Node* owner = entry.owner.get();
      if (!owner) entry.times = 0;
      if (!owner || !owner->running()) continue;
    }
    entry.waited += seconds;
    entry.sinceTick += seconds;
    // Summed steps can fall just short: ten times 0.1 gives slightly less than 1.
    constexpr double rounding = 1e-9;
    if (entry.waited + rounding < entry.interval) continue;
    // Keeps the beat, but never makes up for ticks that were missed.
    entry.waited = entry.interval > 0 ? std::fmod(entry.waited + rounding, entry.interval) : 0;
    // With an interval of 1 and 3.5 seconds waited, the tick runs once and hears 3.5, while waited
    // keeps 0.5.
    double since = std::exchange(entry.sinceTick, 0);
    // A times of -1 stays as it is, so it never becomes the last tick.
    if (entry.times > 0) entry.times--;
    bool last = entry.times == 0;
    // The entry is brought up to date before the call and not used after it: a tick that starts a
    // timer may reallocate the vector.
    Tick tick = entry.tick;
    tick(since, last);
  }
  std::erase_if(entries_,
                [](const Entry& entry) { return entry.times == 0 || (entry.owned && !entry.owner); });
}
