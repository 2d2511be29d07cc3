/*
 * Runs single SQL statements on an existing SQLite file. The constructor keeps the reason when
 * opening fails, and run returns it without touching the database. Otherwise run prepares the
 * statement, binds the values, and steps through the rows, handing each to the callback.
 */
#include "engine/files/Database.h"

#include <sqlite3.h>

Database::Database(const std::filesystem::path& file) {
  sqlite3* database = nullptr;
  // Without the flag for creating it, a missing file is an error.
  const bool failed = sqlite3_open_v2(file.c_str(), &database, SQLITE_OPEN_READWRITE, nullptr);
  // SQLite usually hands out a connection even when opening fails; it has to be closed and holds
  // the message.
  database_.reset(database, sqlite3_close);
  if (failed) openError_ = sqlite3_errmsg(database);
}

// Null is left unbound, which SQLite reads as NULL. Text isn't copied, so it has to outlive the
// statement.
static void bind(sqlite3_stmt* statement, int place, const Database::Cell& value) {
  if (auto* whole = std::get_if<int64_t>(&value))
    sqlite3_bind_int64(statement, place, *whole);
  else if (auto* number = std::get_if<double>(&value))
    sqlite3_bind_double(statement, place, *number);
  else if (auto* text = std::get_if<std::string_view>(&value))
    sqlite3_bind_text64(statement, place, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8);
}

static Database::Cell read(sqlite3_stmt* statement, int column) {
  switch (sqlite3_column_type(statement, column)) {
    case SQLITE_NULL:
      return nullptr;
    case SQLITE_INTEGER:
      return int64_t(sqlite3_column_int64(statement, column));
    case SQLITE_FLOAT:
      return sqlite3_column_double(statement, column);
    // Text and blobs alike, as a view of SQLite's own memory that the next step invalidates.
    default: {
      const auto* data = static_cast<const char*>(sqlite3_column_blob(statement, column));
      return std::string_view(data, size_t(sqlite3_column_bytes(statement, column)));
    }
  }
}

std::string Database::run(std::string_view sql, const std::vector<Cell>& values, const OnRow& onRow) {
  if (!openError_.empty()) return openError_;
  sqlite3_stmt* prepared = nullptr;
  if (sqlite3_prepare_v2(database_.get(), sql.data(), int(sql.size()), &prepared, nullptr))
    return sqlite3_errmsg(database_.get());
  // Finalizes on every way out, also when the callback throws.
  const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> statement(prepared, sqlite3_finalize);
  for (size_t i = 0; i < values.size(); ++i) bind(prepared, int(i) + 1, values[i]);

  std::vector<Column> row(size_t(sqlite3_column_count(prepared)));
  int state = SQLITE_DONE;
  while ((state = sqlite3_step(prepared)) == SQLITE_ROW) {
    for (size_t i = 0; i < row.size(); ++i)
      row[i] = {sqlite3_column_name(prepared, int(i)), read(prepared, int(i))};
    if (onRow) onRow(row);
  }
  return state == SQLITE_DONE ? "" : sqlite3_errmsg(database_.get());
}
