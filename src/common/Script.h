#pragma once

#include <filesystem>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "common/Hand.h"
#include "engine/net/Http.h"

/// Plays the client by itself, a line at a time. What is not possible yet is tried again for three minutes,
/// and nothing is touched before a player could: while it moves, is covered or disabled. What lies below
/// other controls is scrolled into the open. All seconds are the game's, which is slow where the machine is
/// busy.
///
///   wait msgBox/btn_ok          until it is shown; or a number of seconds
///   tap msgBox/btn_ok
///   type account TEXT           into a field, ended with return
///   drag list 0 300             by so many points, or onto another widget
///   slide slider_worker 35.5    to a percentage
///   expect title TEXT           what can be read there contains the text; words are English, so in other
///                               languages it is enough that anything can be read
///   gone msgBox                 it is not shown any more
///   shot name                   the screen as a picture
///   skip 3600                   the game's clock leaps ahead
///   open showcase               what ScriptScreens has by that name; some take more: open place 613 489
///   phone requestPayment JSON   what the phone's side answers from now on (Phone::answers); nothing without
///                               JSON
///   server heard PING           an order to the practice server; practice/PracticeServer.h lists them
///   unanswered SHOP_INIT        the script expects that the server does not answer these commands
///   restart                     ends the client and begins anew, with what it has stored
///   include parts/signIn.txt    the lines of another script, from beside this one
///
/// At the end it has failed if any other command went without an answer. Wherever it fails, it leaves
/// "failed.png".
class Script {
 public:
  /// `shots` is the folder for pictures. Throws a std::runtime_error that names a file that can't be read.
  Script(const std::string& file, std::string shots);
  ~Script();

  /// Once a frame; false at the end of the script, or once something has failed.
  bool step();
  /// What went wrong, with file and line; empty if nothing did.
  const std::string& failure() const { return failure_; }
  /// The next frame has to be drawn, for a picture.
  bool takesPicture() const { return !shot_.empty(); }
  /// Called by the frame loop between drawing and showing a frame, when pictures can be taken.
  void drawn();

 private:
  struct Line {
    std::string text, place;  // file and number
  };
  void read(const std::filesystem::path& file);
  std::string run(const std::string& line);
  std::string touch(const std::string& command, const std::string& path, std::string rest);
  std::string order(const std::string& what, std::string_view with);
  std::string askForUnanswered();

  std::string shots_, failure_, shot_;
  std::string problem_;  // the first that was reported; it fails the script at its end
  std::vector<Line> lines_;
  size_t at_ = 0;
  double waited_ = 0, since_ = -1;
  HttpRequest request_;
  bool asked_ = false;
  std::optional<std::string> answer_;            // of the practice server
  std::set<std::string, std::less<>> expected_;  // that they go without an answer
  bool touched_ = false, revealed_ = false;
  std::optional<Vec2> place_;  // where what is to be touched was a moment ago
  Hand hand_;
};
