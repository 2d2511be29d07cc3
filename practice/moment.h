// What holds while the server carries something out, be it an order or what comes due by itself: the time,
// luck, and how it goes.
#pragma once

#include <algorithm>
#include <compare>
#include <cstdint>
#include <functional>
#include <optional>
#include <random>
#include <set>
#include <string>

/// Milliseconds of the server's clock. It stands still while an order or a job is carried out, and is set to
/// each one's time, also when the server recalls them.
int64_t serverNow();
void setServerNow(int64_t now);
inline constexpr int64_t minute = 60'000, hour = 60 * minute, day = 24 * hour;
/// The days are numbered, and newDay begins each.
inline int64_t today() { return serverNow() / day; }
/// The first one was a Thursday.
inline bool isMonday(int64_t date = today()) { return date % 7 == 4; }
/// When the next one begins.
inline int64_t tomorrow() { return (today() + 1) * day; }
/// 0 once it is over.
inline int64_t leftUntil(int64_t time) { return std::max<int64_t>(time - serverNow(), 0); }
/// As clients are told: the last one counts, or they would ask what follows before it is over.
inline int64_t inSeconds(int64_t left) { return (left + 999) / 1000; }

/// All chance of the server that differs from day to day: it follows from the order's time and number.
std::mt19937& serverChance();

/// How the order that is carried out goes. One that the server recalls went that way before: what was granted
/// is granted again, though it may have become dearer since.
struct Verdict {
  bool refused = false;
  std::optional<bool> granted = {};  // before
};
Verdict& verdict();

/// An order, or what comes due. Each comes again at its time and in the same order when the server recalls
/// it, so that what has crashed it can be left out.
struct Moment {
  int64_t time = 0, number = 0;  // at that time; 0: none
  auto operator<=>(const Moment&) const = default;
};
struct Steps {
  Moment last = {}, running = {};
  bool isNew = false;  // an order that is nowhere written down yet
  std::set<Moment> leftOut = {};
  std::set<std::string> problems = {};  // that did not crash it
};
Steps& steps();
/// The next step. An exception ends this one alone.
void carryOut(const std::function<void()>& step);
