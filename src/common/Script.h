#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "common/Hand.h"
#include "engine/net/Http.h"

/// Plays the client by itself, a line at a time. What is not possible yet is tried again for a minute:
///
///   wait msgBox/btn_ok          until it is shown; or a number of seconds
///   tap msgBox/btn_ok
///   type account TEXT           into a field, ended with return
///   drag list 0 300             by so many points
///   slide slider_worker 35.5    to a percentage
///   expect title TEXT           what can be read there contains the text
///   gone msgBox                 it is not shown any more
///   shot name                   the screen as a picture
///   skip 3600                   the game's clock leaps ahead
///   open showcase               a screen that only scripts can open
///   server heard PING           an order to the practice server; practice/PracticeServer.h lists them
///   restart                     ends the client and begins anew, with what it has stored
class Script {
 public:
  /// `shots` is the folder for pictures. Throws a std::runtime_error that names a file that can't be read.
  Script(const std::string& file, std::string shots);

  /// What `open` can open.
  std::map<std::string, std::function<void()>, std::less<>> screens;

  /// Once a frame; false at the end of the script, or once something has failed.
  bool step();
  /// What went wrong, with file and line; empty if nothing did.
  const std::string& failure() const { return failure_; }
  /// Called by the frame loop between drawing and showing a frame, when pictures can be taken.
  void drawn();

 private:
  std::string run(const std::string& line);
  std::string order(std::string_view what, std::string_view with);

  std::string file_, shots_, failure_, shot_;
  std::vector<std::string> lines_;
  size_t at_ = 0;
  double waited_ = 0, since_ = -1;
  HttpRequest request_;
  std::optional<bool> ordered_;  // whether the practice server has answered
  Hand hand_;
};
