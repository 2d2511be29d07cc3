#include "common/Script.h"

#include <fmt/format.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "common/Client.h"
#include "engine/core/report.h"
#include "engine/net/url.h"

static double realSeconds() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

Script::Script(const std::string& file, std::string shots) : file_(file), shots_(std::move(shots)) {
  std::ifstream in(file);
  if (!in) throw std::runtime_error("can't read the script " + file);
  for (std::string line; std::getline(in, line);) lines_.push_back(line);
  std::filesystem::create_directories(shots_);
}

bool Script::step() {
  constexpr double patience = 60;  // machines that run scripts may be slow
  while (at_ < lines_.size() && failure_.empty() && shot_.empty() && !client().left()) {
    const std::string& line = lines_[at_];
    if (line.empty() || line[0] == '#') {
      at_++;
      continue;
    }
    if (since_ < 0) since_ = realSeconds();
    waited_ = realSeconds() - since_;
    std::string problem = run(line);
    // A touch that something else took is not made again.
    if (!problem.empty() && !problem.ends_with("covers it") && waited_ < patience) return true;
    if (problem == "wait") problem = "waited in vain";
    if (!problem.empty()) failure_ = fmt::format("{}:{}: {}: {}", file_, at_ + 1, line, problem);
    since_ = -1;
    at_++;
  }
  return at_ < lines_.size() && failure_.empty();
}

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
  const bool touches = command == "tap" || command == "type" || command == "slide" || command == "drag";
  if (touches && (hand_.shows("waitMask") || hand_.shows("waitMaskOwn"))) return "wait";  // as a player would
  if (command == "tap") return hand_.tap(rest);
  if (command == "wait") {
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
  if (command == "skip") {
    hand_.skip(number(rest));
    return "";
  }
  if (command == "open") {
    auto screen = screens.find(rest);
    if (screen == screens.end()) return "no such screen";
    screen->second();
    return "";
  }
  std::string path = cut(rest);
  if (command == "server") return order(path, rest);
  if (command == "type") return hand_.type(path, rest);
  if (command == "slide") return hand_.slide(path, number(rest));
  if (command == "drag") {
    double x = number(cut(rest));
    return hand_.drag(path, {x, number(rest)});
  }
  if (command == "expect") {
    std::string text = hand_.text(path);
    return text.find(rest) != text.npos ? "" : fmt::format("it says \"{}\"", text);
  }
  return "no such command";
} catch (const std::invalid_argument& problem) {
  return problem.what();
}

std::string Script::order(std::string_view what, std::string_view with) {
  if (!ordered_) {
    ordered_ = false;
    const std::string url = client().options.accountServerUrl + "/practice/" + std::string(what);
    request_ = engine().http.get(url + "?with=" + urlEncode(with), [this](const HttpReply& reply) {
      if (reply)
        ordered_ = true;
      else
        ordered_.reset();  // not yet: asked again
    });
  }
  if (!ordered_.value_or(false)) return "wait";
  ordered_.reset();
  return "";
}

void Script::drawn() {
  if (shot_.empty()) return;
  std::string path = fmt::format("{}/{}.png", shots_, std::exchange(shot_, ""));
  if (!engine().canvas.savePng(path))
    failure_ = "can't write " + path;
  else
    logLine("picture " + path);
}
