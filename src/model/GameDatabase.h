#pragma once

#include <optional>
#include <string_view>

#include "engine/files/Database.h"
#include "protocol/Value.h"

/// The game's own tables in "game.db". Without that file every read is empty.
class GameDatabase {
 public:
  GameDatabase();

  /// All rows of a table by their id; each is a table by column. A row without an id spoils the whole table,
  /// which is reported.
  Value dbLoadTable(std::string_view name);
  /// The rows that a statement gives, as a list. Each "?" in it stands for one of the values: texts from
  /// outside are never put into the statement itself.
  Value dbQuery(std::string_view sql, const std::vector<Database::Cell>& values = {});
  void dbExec(std::string_view sql, const std::vector<Database::Cell>& values = {}) { dbQuery(sql, values); }
  void dbClose() { database_.reset(); }

 private:
  std::optional<Database> database_;
};
