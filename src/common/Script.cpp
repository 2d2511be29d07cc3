/*
 * Works through a script's lines, driven by step() once a frame. run() carries out the present
 * line and gives back an empty string when it is done, "wait" or a complaint when it is not;
 * step() then tries the same line again in a later frame until its patience ends. Orders to the
 * practice server fit into this by answering "wait" while the request is under way. A picture
 * holds the script up until drawn() has written it. The added last line asks the server which
 * commands went unanswered and settles the result.
 */
#include "common/Script.h"

#include <fmt/format.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "common/Client.h"
#include "common/ScriptScreens.h"
#include "engine/core/report.h"
#include "engine/net/url.h"

Script::Script(const std::string& file, std::string shots) : shots_(std::move(shots)) {
  read(file);
  // An ordinary line, so that the closing question to the server can be repeated over frames like
  // any other command.
  lines_.push_back({"end", file});
  std::filesystem::create_directories(shots_);
  onProblem([this](const std::string& problem) {
    if (problem_.empty()) problem_ = problem;
  });
}

// The handler holds `this`, so it must not outlive the script.
Script::~Script() { onProblem({}); }

// An included script's lines land where the include stands, with their own file and number for
// failure messages. Its path is relative to the including file.
void Script::read(const std::filesystem::path& file) {
  constexpr std::string_view include = "include ";
  std::ifstream in(file);
  if (!in) throw std::runtime_error("can't read the script " + file.string());
  int number = 0;
  for (std::string line; std::getline(in, line);) {
    ++number;
    if (line.starts_with(include))
      read(file.parent_path() / line.substr(include.size()));
    else if (!line.empty() && line[0] != '#')
      lines_.push_back({line, fmt::format("{}:{}", file.string(), number)});
  }
}

bool Script::step() {
  constexpr double patience = 180;   // on a busy machine a new start takes a while
  if (client().left()) since_ = -1;  // the next one's clock is ahead by what this one has lost
  // Lines that succeed at once follow each other within one frame. A requested picture ends the
  // loop, so that it shows the state before the next line acts; so does a client that is leaving.
  while (at_ < lines_.size() && failure_.empty() && shot_.empty() && !client().left()) {
    const Line& line = lines_[at_];
    if (since_ < 0) since_ = engine().now();
    waited_ = engine().now() - since_;
    std::string problem = run(line.text);
    const bool once = std::exchange(touched_, false);  // what something else took is not made again
    if (!problem.empty() && !once && waited_ < patience) return true;
    if (problem == "wait") problem = "waited in vain";
    if (!problem.empty()) {
      failure_ = fmt::format("{}: {}: {}", line.place, line.text, problem);
      shot_ = "failed";
    }
    // What was noted for this line must not count for the next: its start time, the last place of
    // its target and whether that was revealed.
    since_ = -1;
    place_.reset();
    revealed_ = false;
    at_++;
  }
  return at_ < lines_.size() && failure_.empty();
}

// The whole text has to be a number: "35.5" is, but "12x" stops at 2 of 3 characters and throws.
// When stod throws, `end` stays 0 and leads to the same error, which run() turns into a complaint.
static double number(const std::string& text) {
  size_t end = 0;
  double value = 0;
  try {
    value = std::stod(text, &end);
  } catch (const std::exception&) {
  }
  if (text.empty() || end != text.size())
    throw std::invalid_argument(fmt::format("\"{}\" is no number", text));
  return value;
}

std::string Script::run(const std::string& line) try {
  auto cut = [](std::string& rest) {
    std::string word = rest.substr(0, rest.find(' '));
    rest.erase(0, word.size() + 1);
    return word;
  };
  std::string rest = line, command = cut(rest);
  if (command == "end") return askForUnanswered();
  if (command == "wait") {
    // A leading digit means seconds, so a widget whose path begins with one can't be waited for.
    bool seconds = !rest.empty() && std::isdigit(static_cast<unsigned char>(rest[0]));
    return (seconds ? waited_ >= number(rest) : hand_.shows(rest)) ? "" : "wait";
  }
  if (command == "gone") return hand_.shows(rest) ? "wait" : "";
  if (command == "shot") {
    shot_ = rest;
    return "";
  }
  if (command == "restart") {
    client().leave(true);
    return "";
  }
  if (command == "unanswered") {
    while (!rest.empty()) expected_.insert(cut(rest));
    return "";
  }
  if (command == "skip") {
    hand_.skip(number(rest));
    return "";
  }
  if (command == "open") {
    const std::string screen = cut(rest);
    return ScriptScreens::open(screen, rest) ? "" : "no such screen";
  }
  std::string path = cut(rest);
  if (command == "server") return order(path, rest);
  if (command == "phone") {
    auto& answers = client().phone.answers;
    rest.empty() ? void(answers.erase(path)) : void(answers[path] = rest);
    return "";
  }
  if (command == "tap" || command == "type" || command == "slide" || command == "drag")
    return touch(command, path, rest);
  if (command == "expect") {
    std::string text = hand_.text(path);
    // In another language "expect title Shop" passes after two seconds with whatever text is
    // there, while "expect ulevel 12" has no letters and must match everywhere.
    const bool isWord = std::ranges::any_of(rest, [](unsigned char sign) { return std::isalpha(sign); });
    const bool isOther = isWord && engine().texts.language() != "en" && !text.empty();
    constexpr double forNames = 2;  // which are the same in every language, but may still have to come
    const bool fits = text.find(rest) != text.npos || (isOther && waited_ >= forNames);
    return fits ? "" : fmt::format("it says \"{}\"", text);
  }
  return "no such command";
} catch (const std::invalid_argument& problem) {
  return problem.what();
}

// Gives way step by step. For 1.5 seconds, or while the target isn't shown, an obstacle is just
// reported. Then the target is revealed once, unless the guide is up, and at the next try it is
// touched even if the obstacle remains.
std::string Script::touch(const std::string& command, const std::string& path, std::string rest) {
  if (hand_.shows("waitMask")) return "wait";
  // Some things never stand still, and what covers others may let a touch through.
  constexpr double longEnough = 1.5;
  const std::string problem = hand_.whyNot(path);
  if (!problem.empty() && (waited_ < longEnough || !hand_.shows(path))) return problem;
  if (!problem.empty() && !hand_.shows("guideView") && !std::exchange(revealed_, true)) {
    hand_.reveal(path);
    return problem;
  }
  const Vec2 place = hand_.centre(path);
  // The first try has no earlier place to compare with, so at least two tries must find the target
  // at the same spot, unless 1.5 seconds have passed.
  if (std::exchange(place_, place) != place && waited_ < longEnough) return "wait";
  // Set before the act, so that step() takes a complaint from it as final rather than touching
  // twice.
  touched_ = true;
  if (command == "tap") return hand_.tap(path);
  if (command == "type") return hand_.type(path, rest);
  if (command == "slide") return hand_.slide(path, number(rest));
  if (hand_.shows(rest)) return hand_.drag(path, hand_.centre(rest) - hand_.centre(path));
  // "0 300" splits into 0 and 300. Without a space the second part is empty, and number() rejects
  // it.
  const size_t space = std::min(rest.find(' '), rest.size());
  return hand_.drag(path,
                    {number(rest.substr(0, space)), number(rest.substr(std::min(space + 1, rest.size())))});
}

/// Gives "wait" until the server has answered; `answer_` holds the answer then.
std::string Script::order(const std::string& what, std::string_view with) {
  // Later tries of the line find `asked_` set and send nothing more. A failed reply clears it, so
  // the next try asks again.
  if (!asked_) {
    asked_ = true;
    answer_.reset();
    const std::string url = client().options.accountServerUrl + "/practice/" + what;
    request_ = engine().http.get(url + "?with=" + urlEncode(with), [this](const HttpReply& reply) {
      if (reply)
        answer_ = reply.body;
      else
        asked_ = false;  // not yet: asked again
    });
  }
  if (!answer_) return "wait";
  // Frees the way for the next order; `answer_` stays for the caller.
  asked_ = false;
  return "";
}

std::string Script::askForUnanswered() {
  if (std::string problem = order("unanswered", ""); !problem.empty()) return problem;
  std::string missing;
  std::istringstream names(*answer_);
  for (std::string name; names >> name;)
    if (!expected_.contains(name)) missing += " " + name;
  // If the server names A and B and only A was expected, this says "no answer to B". Otherwise the
  // first reported problem decides, and if there was none the script has succeeded.
  failure_ = missing.empty() ? problem_ : "no answer to" + missing;
  return "";
}

void Script::drawn() {
  if (shot_.empty()) return;
  // Clearing the name lets step() go on.
  std::string path = fmt::format("{}/{}.png", shots_, std::exchange(shot_, ""));
  if (!engine().canvas.savePng(path))
    failure_ = "can't write " + path;
  else
    sayLine("picture " + path);
}
