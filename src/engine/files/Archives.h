// Unpacks zip archives while the game goes on: a little in every poll(), one archive after the other.
#pragma once

#include <cstdint>
#include <deque>
#include <filesystem>
#include <memory>
#include <string>

#include "engine/core/Job.h"
#include "engine/core/lifetime.h"

class Archives {
 public:
  /// Called once, in poll(), with what went wrong; empty when the files are in place.
  using Done = Owned<void(const std::string& error)>;

  /// Archives with more than `largest` bytes of content are refused.
  explicit Archives(uint64_t largest = uint64_t(2) << 30) : largest_(largest) {}

  /// Adds the archive's files to the folder, in place of those with the same names. They appear all together
  /// at the end, and none does if the archive is damaged or holds a link or a name that leads out of the
  /// folder.
  void unpack(const std::filesystem::path& archive, const std::filesystem::path& folder, Done done);

  void poll();

 private:
  struct Task {
    Done done;
    std::string error;
    Job job;
  };

  uint64_t largest_;
  std::deque<std::unique_ptr<Task>> tasks_;
};
