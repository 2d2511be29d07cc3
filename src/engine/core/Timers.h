#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/lifetime.h"

class Node;

/// Names a running timer; empty, or that of one that has ended, is fine wherever a timer is asked for.
struct Timer {
  uint64_t id = 0;
  explicit operator bool() const { return id != 0; }
};

/// Functions called later or again and again. A timer that belongs to a node counts only while the node is on
/// the screen and ends with it.
class Timers {
 public:
  using Tick = Callback<void(double seconds, bool last)>;  // seconds since the last tick

  /// `times` ticks, one every `interval` seconds (0: every step); -1: until it is stopped.
  Timer every(double interval, int times, Tick tick, Node& owner) {
    return start(interval, times, std::move(tick), &owner, "");
  }
  Timer every(double interval, int times, Owned<void(double, bool)> tick, std::string name = "") {
    return start(interval, times, std::move(tick), nullptr, std::move(name));
  }
  Timer after(double seconds, Callback<void()> f, Node& owner);
  Timer after(double seconds, Owned<void()> f);
  /// Takes effect at once, also from inside a tick.
  void stop(Timer timer);
  void stopNamed(std::string_view name);

  /// After a long gap a timer ticks once.
  void step(double seconds);

 private:
  Timer start(double interval, int times, Tick tick, Node* owner, std::string name);

  struct Entry {
    uint64_t id;
    double interval;
    int times;
    Tick tick;
    Weak<Node> owner;
    bool owned;
    std::string name;
    double waited = 0, sinceTick = 0;
  };
  std::vector<Entry> entries_;
  uint64_t lastId_ = 0;
};
