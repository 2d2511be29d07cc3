/*
 * Finds, lists and reads files by relative names along an ordered list of folders, and replaces
 * files by writing a new one beside them and renaming it. Names given to find and read pass
 * through pathInside first.
 */
#include "engine/files/Files.h"

#include <unistd.h>

#include <fstream>
#include <set>
#include <sstream>

namespace fs = std::filesystem;

std::optional<fs::path> pathInside(std::string_view name) {
  fs::path relative(name);
  if (name.empty() || relative.is_absolute()) return {};
  // Looks at the steps before normalising, so "a/../b" is refused too, although it would stay
  // inside.
  for (const auto& step : relative)
    if (step == "..") return {};
  return relative.lexically_normal();
}

std::string replaceFile(const fs::path& path, std::string_view content) {
  // Not synced: that would hold up the frame for as long as the disk likes.
  fs::path beside = path;
  // The process number keeps two running games from writing to the same file: "save" becomes
  // "save.123.new". In the same folder, the rename can replace the old file in one go.
  beside += "." + std::to_string(getpid()) + ".new";
  std::error_code error, ignored;
  std::ofstream out(beside, std::ios::binary);
  // Set before any content is written, so that others can't read it in between.
  fs::permissions(beside, fs::perms::owner_read | fs::perms::owner_write, error);
  out.write(content.data(), std::streamsize(content.size()));
  out.close();
  if (out && !error) fs::rename(beside, path, error);
  if (out && !error) return "";
  fs::remove(beside, ignored);
  return path.string() + " can't be written" + (error ? ": " + error.message() : "");
}

Files::Files(fs::path writable) : writable_(std::move(writable)) {
  std::error_code ignored;
  fs::create_directories(writable_, ignored);
}

void Files::addSearchPath(fs::path folder, bool inFront) {
  // A folder that is already listed moves to its new place instead of standing there twice.
  std::erase(searchPaths_, folder);
  searchPaths_.insert(inFront ? searchPaths_.begin() : searchPaths_.end(), std::move(folder));
}

std::optional<fs::path> Files::find(std::string_view name) const {
  const auto relative = pathInside(name);
  if (!relative) return {};
  for (const auto& folder : searchPaths_) {
    std::error_code ignored;
    if (fs::is_regular_file(folder / *relative, ignored)) return folder / *relative;
  }
  return {};
}

std::vector<std::string> Files::list(std::string_view folder, std::string_view ending) const {
  // The set sorts the names and merges those that several search paths have.
  std::set<std::string> names;
  for (const auto& path : searchPaths_) {
    std::error_code none;
    for (const auto& entry : fs::recursive_directory_iterator(path / folder, none))
      if (entry.is_regular_file(none) && entry.path().extension() == ending)
        names.insert(entry.path().lexically_relative(path).generic_string());
  }
  return {names.begin(), names.end()};
}

std::optional<std::string> Files::read(std::string_view name) const {
  auto path = find(name);
  if (!path) return {};
  std::ifstream in(*path, std::ios::binary);
  std::ostringstream content;
  content << in.rdbuf();
  // Tests the input and not the output stream, because an empty file makes the latter fail.
  if (!in) return {};
  return std::move(content).str();
}
