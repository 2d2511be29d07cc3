// What the server remembers: a line for each order, with its time and who gave it.
//
//   1798801528301 start                                      it began, and no link lasted
//   1798801531436 /reg {"account":"freya","sealed":"$y$j9"}  a web request
//   1798801533759 1 {"t":265,"v":1,"c":{"id":1}}             a message on the first link
//   1798801536086 1 ! {"t":20004,"v":1,"c":{}}               one that was refused
//   1798801543286 1                                          the link ended
#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>

class Journal {
 public:
  struct Line {
    int64_t time = 0;
    std::string who, what = {};
    bool refused = false;
  };
  /// Says what stands there, and writes there from now on. Before, nothing is remembered.
  void open(const std::filesystem::path& path, const std::function<void(const Line&)>& each);
  void add(const Line& line);

 private:
  void reopen();

  std::filesystem::path path_;
  std::ofstream file_;
  std::uintmax_t written_ = 0;  // bytes of whole lines
  std::string unwritten_;       // what the disk has no room for
};
