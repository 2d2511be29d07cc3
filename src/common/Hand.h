#pragma once

#include <string>
#include <string_view>

#include "engine/core/Engine.h"

/// Uses the client as a player would: it taps, drags and types on widgets that can be seen and reached.
/// Scripts and tests play with it. What fails says why; an empty text means that all is well.
class Hand {
 public:
  /// A widget by its name, or by names from the outside in ("msgBox/btn_ok"); the frontmost window that has
  /// it wins. "rank_item[3]" is the one with the tag 3: the fourth row of a table.
  Node* find(std::string_view path);
  /// Whether it is there and nothing hides it.
  bool shows(std::string_view path);
  /// What can be read on the widget and in it.
  std::string text(std::string_view path);

  /// Why a player could not touch it now; empty if he could.
  std::string whyNot(std::string_view path);
  /// On the screen.
  Vec2 centre(std::string_view path);

  /// Scrolls what it lies in, or drags the city, so that it comes out from under the screen's controls.
  void reveal(std::string_view path);

  std::string tap(std::string_view path);
  std::string drag(std::string_view path, Vec2 by);
  /// Puts the text into a field in place of what stands there, and ends with return.
  std::string type(std::string_view path, std::string_view text);
  /// Pulls a slider to a percentage.
  std::string slide(std::string_view path, double percent);
  /// Lets the game's time pass, frame by frame.
  void wait(double seconds);
  /// Leaps ahead, as after a long sleep.
  void skip(double seconds);

 private:
  std::string touch(Node* node, std::string_view path, Vec2 from, Vec2 to);
};
