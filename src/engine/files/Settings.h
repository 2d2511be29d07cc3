// What the client remembers between runs: texts, whole numbers and switches by key, in one file of the
// writable folder that only its user can read.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <variant>

#include "engine/files/Files.h"

class Settings {
 public:
  using Entry = std::variant<bool, int64_t, std::string>;

  /// A file that can't be read is reported and kept beside under the ending ".broken"; the defaults hold
  /// then.
  Settings(const Files& files, std::string_view fileName);
  Settings(const Settings&) = delete;
  /// Saves what was not flushed.
  ~Settings();

  /// The value of that key; the default when there is none or when it is of another kind.
  std::string text(std::string_view key, std::string_view otherwise = "") const;
  int64_t whole(std::string_view key, int64_t otherwise = 0) const;
  bool flag(std::string_view key, bool otherwise = false) const;
  bool has(std::string_view key) const { return entries_.contains(key); }

  /// In memory only, until the next flush.
  void set(std::string_view key, Entry value);
  void remove(std::string_view key);

  /// Writes the file if anything changed since the last time; it is replaced as a whole or not at all.
  void flush();

 private:
  void load();

  std::filesystem::path path_;
  std::map<std::string, Entry, std::less<>> entries_;
  bool changed_ = false;
};
