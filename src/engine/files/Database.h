// A SQLite database file.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;

class Database {
 public:
  using Cell = std::variant<std::nullptr_t, int64_t, double, std::string_view>;
  struct Column {
    std::string_view name;
    Cell value;
  };
  /// Valid during the call only.
  using OnRow = std::function<void(std::span<const Column> row)>;

  /// A file that can't be opened shows in the result of every `run`.
  explicit Database(const std::filesystem::path& file);

  /// Runs one statement; each "?" in it stands for one of the values. Returns what went wrong, or an empty
  /// text.
  std::string run(std::string_view sql, const std::vector<Cell>& values = {}, const OnRow& onRow = {});

 private:
  std::shared_ptr<sqlite3> database_;
  std::string openError_;
};
