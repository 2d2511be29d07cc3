// The words that lessons are written in.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "common/Events.h"
#include "engine/core/lifetime.h"
#include "protocol/Message.h"

class Node;

namespace guideHelper {

/// What a step waits for, or what a lesson begins with.
struct Event {
  enum Kind { tap, shown, gone, message, told } kind = tap;
  std::string name;  // of a widget, as scripts write it ("msgBox/btn_ok")
  MsgType type{};
  Callback<bool(const Value& content)> fits = {};
  const NewsOf<>* news = nullptr;

  /// Whether a message or event of that content is meant.
  bool isMet(const Value& content) const { return !fits || fits(content); }
  /// The same for what can be seen.
  bool isMet() const;
};
inline Event tapped(std::string widget = "") { return {Event::tap, std::move(widget)}; }
inline Event shown(std::string widget) { return {Event::shown, std::move(widget)}; }
inline Event gone(std::string widget) { return {Event::gone, std::move(widget)}; }
inline Event heard(MsgType type, Callback<bool(const Value&)> fits = {}) {
  return {Event::message, "", type, std::move(fits)};
}
inline Event told(const NewsOf<>& news) { return {.kind = Event::told, .news = &news}; }
/// A ButtonId.
Event opened(int64_t function);
/// A new building stands.
Event built(std::string_view type);

/// What the hand points at.
struct Target {
  Callback<Node*()> find = {};  // null while it can't be seen
  bool isInWindow = false;
  bool isOnGround = false;  // of the city, which has to turn to it

  Target() = default;
  /// A widget, as scripts write it.
  Target(const char* path);
  Target(Callback<Node*()> find, bool isInWindow, bool isOnGround)
      : find(std::move(find)), isInWindow(isInWindow), isOnGround(isOnGround) {}
};
/// The first of them that can be seen.
Target either(std::vector<Target> all);
Target building(std::string_view type);
/// Where something is being built that can be finished for free.
Target freeHelp(std::string_view type);
/// The button of the open build shop that orders one; without a type, what the shop was opened for.
Target offer(std::string_view type = "");

// ---- what steps reach
/// So many buildings of a type stand or are being built.
Callback<bool()> has(std::string_view type, int64_t count);
/// One has that level, or is on the way to it.
Callback<bool()> hasLevel(std::string_view type, int64_t level);

struct Step {
  int64_t says = 0;  // a row of GUIDE_TEXT
  Target at = {};
  Event until = {};
  double pause = 0;
  int64_t kept = 0;
  bool isOptional = false;
  Callback<void()> first = {};
  Callback<bool()> goal = {};

  /// Shown after so many seconds.
  Step after(double seconds) const { return with(&Step::pause, seconds); }
  /// Where a player begins who comes back from now on.
  Step keep(int64_t index) const { return with(&Step::kept, index); }
  /// Left out where there is nothing to point at.
  Step ifThere() const { return with(&Step::isOptional, true); }
  /// Done before anything is shown.
  Step with(Callback<void()> f) const { return with(&Step::first, std::move(f)); }
  /// What the steps up to this one are there for. Where it is so, however it came about, they are left out.
  Step reaches(Callback<bool()> state) const { return with(&Step::goal, std::move(state)); }

 private:
  template <class T>
  Step with(T Step::*part, T value) const {
    Step step = *this;
    step.*part = std::move(value);
    return step;
  }
};
/// The adviser speaks, until a tap.
inline Step say(int64_t text) { return {.says = text}; }
/// The hand points at something until the player has done what it is there for.
inline Step tap(Target at, Event until = tapped()) {
  return {.at = std::move(at), .until = std::move(until)};
}
/// The player is left alone.
inline Step wait(Event until) { return {.until = std::move(until)}; }

struct Lesson {
  int64_t first;         // the index of its first step; the others follow
  Event begins = {};     // by itself: only a player comes to it who had begun it before
  bool (*needs)() = {};  // waits until it is so; none: it begins at once
  void (*go)() = {};     // what brings that about
  bool isKept = true;    // a player who comes back meanwhile begins anew
  std::vector<Step> steps;
  void (*ends)() = {};
};
const std::vector<Lesson>& lessons();

/// Sets the player free where a lesson makes no sense. None follows until the next start.
void endGuide();

}  // namespace guideHelper
