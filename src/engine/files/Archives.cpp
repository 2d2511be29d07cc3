/*
 * Unpacks zip archives with libzip in a coroutine that waits for the next frame when its share of
 * time is used up. unpack queues a task; poll steps the one in front until it ends and then
 * reports its error text. All entries are checked before the first is unpacked, and the files go
 * to a folder beside the target, from which they move over only after the last one was read and
 * written without an error.
 */
#include "engine/files/Archives.h"

#include <sys/stat.h>
#include <zip.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <fstream>
#include <map>
#include <stdexcept>

#include "engine/files/Files.h"

namespace fs = std::filesystem;
using SteadyClock = std::chrono::steady_clock;

namespace {

constexpr auto kUnpackingShare = std::chrono::milliseconds(3);

struct Close {
  void operator()(zip_t* archive) const { zip_discard(archive); }
  void operator()(zip_file_t* entry) const { zip_fclose(entry); }
};

struct Entry {
  zip_uint64_t index, size;
};
using Entries = std::map<fs::path, Entry>;

/// Beside the folder, so that files move over at once; gone at the end with what is still in it.
struct WaitingRoom {
  explicit WaitingRoom(const fs::path& folder) : path(folder) {
    // Extends the name instead of adding a step: "mods" becomes "mods.new" beside it. Leftovers of
    // an earlier run are cleared first.
    path += ".new";
    fs::remove_all(path);
    fs::create_directories(path);
  }
  ~WaitingRoom() {
    std::error_code ignored;
    fs::remove_all(path, ignored);
  }
  fs::path path;
};

[[noreturn]] void refuse(const std::string& why) { throw std::runtime_error(why); }

/// The files of an archive, if every single one may be unpacked.
Entries checkedEntries(zip_t* archive, uint64_t largest) {
  Entries entries;
  for (zip_uint64_t i = 0; i < zip_uint64_t(zip_get_num_entries(archive, 0)); ++i) {
    zip_stat_t info;
    zip_uint32_t attributes = 0;
    if (zip_stat_index(archive, i, 0, &info) ||
        zip_file_get_external_attributes(archive, i, 0, nullptr, &attributes))
      refuse("the archive is damaged");

    std::string name = info.name;
    std::ranges::replace(name, '\\', '/');  // as some tools write it
    // Comes after the backslashes are replaced, so that "..\x" is refused like "../x".
    const auto path = pathInside(name);
    if (!path) refuse("a name in the archive leads out of the folder: " + name);
    const auto kind = (attributes >> 16) & S_IFMT;  // 0 when made without Unix attributes
    if (kind != 0 && kind != S_IFREG && kind != S_IFDIR)
      refuse("the archive holds a link or device: " + name);
    // Folders need no entry of their own, as those above each file are made on the way; empty ones
    // are left out.
    if (name.ends_with('/')) continue;

    if (info.size > largest) refuse("the archive's content is too large");
    // From here on this is what remains: of 100, a file of 60 leaves 40, and one of 50 is then
    // refused. Comparing first keeps the unsigned number from wrapping.
    largest -= info.size;
    // The paths are normalised, so "a/./b" and "a/b" count as the same name.
    if (!entries.try_emplace(*path, i, info.size).second) refuse("the archive holds a name twice: " + name);
  }
  return entries;
}

void moveInto(const fs::path& folder, const fs::path& waiting, const Entries& entries) {
  // First everything that can fail, so that no half of the files moves.
  for (const auto& [path, entry] : entries) {
    fs::create_directories((folder / path).parent_path());
    if (fs::is_directory(folder / path)) refuse("a folder stands where a file should: " + path.string());
  }
  for (const auto& [path, entry] : entries) fs::rename(waiting / path, folder / path);
}

// The paths are taken by value because the coroutine outlives the call that starts it. The error
// refers into the Task, which therefore has to keep its address; the queue holds it by pointer.
Job unpackStepwise(fs::path archive, fs::path folder, uint64_t largest, std::string& error) {
  try {
    const std::unique_ptr<zip_t, Close> zip(zip_open(archive.c_str(), ZIP_RDONLY, nullptr));
    if (!zip) refuse("not a readable zip archive");
    const Entries entries = checkedEntries(zip.get(), largest);
    const WaitingRoom waiting(folder);

    std::array<char, 1 << 16> part;
    auto pause = SteadyClock::now() + kUnpackingShare;
    for (const auto& [path, entry] : entries) {
      fs::create_directories((waiting.path / path).parent_path());
      std::ofstream out(waiting.path / path, std::ios::binary);
      const std::unique_ptr<zip_file_t, Close> in(zip_fopen_index(zip.get(), entry.index, 0));
      if (!in) refuse("the archive is damaged or encrypted");
      for (zip_uint64_t size = 0;;) {
        if (SteadyClock::now() > pause) {
          co_await nextFrame;
          pause = SteadyClock::now() + kUnpackingShare;
        }
        const zip_int64_t count = zip_fread(in.get(), part.data(), part.size());
        if (count == 0) break;  // by now the sum has been checked as well
        // Holds the file to its declared size, on which the check against the largest content
        // relied.
        if (count < 0 || (size += zip_uint64_t(count)) > entry.size) refuse("the archive is damaged");
        out.write(part.data(), count);
      }
      // Closing writes out what is still buffered, so that the test below also sees a failure
      // there.
      out.close();
      if (!out) refuse("a file can't be written: " + path.string());
    }
    moveInto(folder, waiting.path, entries);
  } catch (const std::exception& problem) {
    error = problem.what();
  }
}

}  // namespace

void Archives::unpack(const fs::path& archive, const fs::path& folder, Done done) {
  auto task = std::make_unique<Task>(std::move(done));
  // "a/b/" names the same folder as "a/b".
  task->job =
      unpackStepwise(archive, folder.has_filename() ? folder : folder.parent_path(), largest_, task->error);
  tasks_.push_back(std::move(task));
}

void Archives::poll() {
  if (tasks_.empty() || tasks_.front()->job.step()) return;
  // The task leaves the queue before its callback runs, so the callback may itself call unpack.
  const auto task = std::move(tasks_.front());
  tasks_.pop_front();
  task->done(task->error);
}
