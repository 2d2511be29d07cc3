#include "practice/Journal.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "engine/core/report.h"
#include "practice/moment.h"

uint64_t Journal::end() {
  if (file_ < 0) return written_;
  if (ftruncate(file_, off_t(written_))) sayLine("practice: the journal keeps some blanks at its end");
  close(std::exchange(file_, -1));
  return written_;
}

void Journal::open(const std::filesystem::path& path, int64_t now,
                   const std::function<void(const Line&)>& each) {
  std::ifstream in(path, std::ios::binary);
  Line line;
  // No order is later than the next one: else a digit of its time is wrong. The last one may be somewhat
  // ahead of a clock that has been set back.
  const auto say = [&](int64_t next) {
    line.time = std::min(line.time, next);
    if (!line.who.empty()) each(line);
  };
  for (std::string text; std::getline(in, text) && !in.eof(); written_ = uint64_t(in.tellg())) {
    Line next;
    std::istringstream words(text);
    std::getline(words >> next.time >> next.who >> std::ws, next.what);
    if (next.who.empty()) continue;  // damaged
    next.refused = next.what.starts_with("! ");
    if (next.refused) next.what.erase(0, 2);
    say(next.time);
    line = std::move(next);
  }
  say(now + 7 * day);
  file_ = ::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
  if (file_ < 0 || ftruncate(file_, off_t(written_)))  // its last line may have been cut off
    throw std::runtime_error("can't write to " + path.string());
  reserved_ = written_;
}

bool Journal::hasRoom(size_t length) {
  constexpr size_t more = 4096, ahead = 1 << 16;  // for links that end, and what a web request adds
  if (file_ < 0) return true;
  const uint64_t needed = written_ + unwritten_.size() + length + more;
  const bool wasFull = std::exchange(isFull_, false);
  if (needed > reserved_) {
    isFull_ = !write(std::string(needed + ahead - reserved_, ' '), reserved_);
    if (!isFull_) reserved_ = needed + ahead;
    if (isFull_ && !wasFull)
      sayLine("practice: the disk is full; orders are refused until there is room again");
    if (isFull_ && ftruncate(file_, off_t(reserved_))) return false;  // others need what is left
  }
  return !isFull_;
}

void Journal::add(const Line& line) {
  if (file_ < 0) return;
  unwritten_ += fmt::format("{} {}{} {}\n", line.time, line.who, line.refused ? " !" : "", line.what);
  if (!write(unwritten_, written_)) return;  // the next one tries again
  written_ += unwritten_.size();
  reserved_ = std::max(reserved_, written_);  // nobody asks for room before a start
  unwritten_.clear();
}

bool Journal::write(std::string_view text, uint64_t at) const {
  while (!text.empty()) {
    const ssize_t count = pwrite(file_, text.data(), text.size(), off_t(at));
    if (count <= 0) return false;
    text.remove_prefix(size_t(count));
    at += uint64_t(count);
  }
  return true;
}
