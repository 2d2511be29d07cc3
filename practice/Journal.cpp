#include "practice/Journal.h"

#include <fmt/format.h>

#include <sstream>
#include <system_error>

#include "engine/core/report.h"

void Journal::open(const std::filesystem::path& path, const std::function<void(const Line&)>& each) {
  std::ifstream in(path, std::ios::binary);
  for (std::string text; std::getline(in, text) && !in.eof(); written_ = std::uintmax_t(in.tellg())) {
    Line line;
    std::istringstream words(text);
    std::getline(words >> line.time >> line.who >> std::ws, line.what);
    if (line.who.empty()) continue;  // damaged
    line.refused = line.what.starts_with("! ");
    if (line.refused) line.what.erase(0, 2);
    each(line);
  }
  path_ = path;
  reopen();
}

/// Where there is no room, the line waits for the next one to try again.
void Journal::add(const Line& line) {
  if (path_.empty()) return;
  const bool hadRoom = unwritten_.empty();
  unwritten_ += fmt::format("{} {}{} {}\n", line.time, line.who, line.refused ? " !" : "", line.what);
  if (file_ << unwritten_ << std::flush) {
    written_ += unwritten_.size();
    unwritten_.clear();
    return;
  }
  if (hadRoom) sayLine("practice: the disk is full; what happens now is lost unless there is room again");
  reopen();
}

void Journal::reopen() {
  std::error_code ignored;
  file_.close();
  file_.clear();
  std::filesystem::resize_file(path_, written_, ignored);  // its last line may have been cut off
  file_.open(path_, std::ios::app | std::ios::binary);
}
