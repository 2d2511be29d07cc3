// Server time and countdowns.
#pragma once

#include <cstdint>

#include "protocol/Value.h"

namespace me {

/// The time of the server that the player is on, in milliseconds since 1970.
int64_t nowMs();

}  // namespace me

/// What a countdown runs towards. It never counts by itself, so that it stays right when the phone sleeps,
/// when somebody sets a clock and when the player changes servers.
class Deadline {
 public:
  Deadline() = default;  // none: over, without ever having been told
  /// So many milliseconds from now, as messages tell it.
  explicit Deadline(double ms);
  explicit Deadline(const Value& ms) : Deadline(ms ? Deadline(ms.toNumber()) : Deadline()) {}
  static Deadline seconds(const Value& s) { return s ? Deadline(s.toNumber() * 1000) : Deadline(); }
  /// At a moment of the server's time.
  static Deadline at(double serverMs) { return Deadline(serverMs - double(me::nowMs())); }

  /// Milliseconds left; 0 once it is over.
  int64_t left() const;
  bool isKnown() const { return end_ != 0; }

 private:
  int64_t end_ = 0;
};
