// What the server remembers: a line for each order, with its time and who gave it.
//
//   1798801528300 from journal.1798801528300                 what everybody had at the beginning
//   1798801528301 start                                      it began, and no link lasted
//   1798801531436 /reg {"account":"freya","sealed":"$y$j9"}  a web request
//   1798801533759 1 {"t":265,"v":1,"c":{"id":1}}             a message on the first link
//   1798801536086 1 ! {"t":20004,"v":1,"c":{}}               one that was refused
//   1798801543286 1                                          the link ended
//   1798848000000 awake                                      it is still running on another day
//
// Blanks behind the last line hold room for the next ones, so that what has been carried out is always
// written down as well, even when the disk is full.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

class Journal {
 public:
  Journal() = default;
  ~Journal() { end(); }
  Journal(const Journal&) = delete;

  struct Line {
    int64_t time = 0;
    std::string who, what = {};
    bool refused = false;
  };
  /// Says what stands there, and writes there from now on. Before, nothing is remembered.
  void open(const std::filesystem::path& path, int64_t now, const std::function<void(const Line&)>& each);
  /// Whether an order of that length can be written down. Asked before it is carried out.
  bool hasRoom(size_t length);
  void add(const Line& line);
  /// Nothing more comes. Returns its length.
  uint64_t end();

 private:
  bool write(std::string_view text, uint64_t at) const;

  int file_ = -1;
  uint64_t written_ = 0;   // bytes of whole lines
  uint64_t reserved_ = 0;  // and with the room behind them
  std::string unwritten_;  // what didn't fit there after all
  bool isFull_ = false;
};
