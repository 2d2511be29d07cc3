// Files by name, looked up along search paths; the first one that has it wins.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A name from outside as a path below a folder; nothing when it leads out of it (absolute, or with "..").
std::optional<std::filesystem::path> pathInside(std::string_view name);

/// Writes a file that only its user can read. It is replaced as a whole or not at all, also when the game
/// ends on the way or runs twice. Returns what went wrong; empty when all went well.
std::string replaceFile(const std::filesystem::path& path, std::string_view content);

class Files {
 public:
  /// `writable` is the folder for everything that the game stores; it is made when missing.
  explicit Files(std::filesystem::path writable);

  const std::filesystem::path& writable() const { return writable_; }
  void addSearchPath(std::filesystem::path folder, bool inFront = false);
  const std::vector<std::filesystem::path>& searchPaths() const { return searchPaths_; }
  void setSearchPaths(std::vector<std::filesystem::path> folders) { searchPaths_ = std::move(folders); }

  /// The file of that name ("config/item.json"), if any search path has it. Names that lead out of a search
  /// path (absolute, or with "..") find nothing.
  std::optional<std::filesystem::path> find(std::string_view name) const;
  /// The names of the files in a folder and below ("text/en/city.txt"), in order, whichever search path has
  /// them.
  std::vector<std::string> list(std::string_view folder, std::string_view ending) const;
  /// Its content; nothing when it is not there or can't be read.
  std::optional<std::string> read(std::string_view name) const;

 private:
  std::filesystem::path writable_;
  std::vector<std::filesystem::path> searchPaths_;
};
