/*
 * Opens game.db once, at construction, and turns the results of statements into Values. dbQuery()
 * makes a table by column name of each row, and dbLoadTable() builds on it to key a whole table by
 * id. Failures are reported, not returned, so a caller cannot tell them from an empty result.
 */
#include "model/GameDatabase.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/report.h"

GameDatabase::GameDatabase() {
  const Files& files = engine().files;
  // A file on the search paths wins over the one in the writable folder.
  if (const auto file = files.find("game.db"))
    database_.emplace(*file);
  else if (const auto updated = files.writable() / "res/game.db"; std::filesystem::exists(updated))
    database_.emplace(updated);
}

static Value valueOf(const Database::Cell& cell) {
  return std::visit([](const auto& value) { return Value(value); }, cell);
}

Value GameDatabase::dbQuery(std::string_view sql, const std::vector<Database::Cell>& values) {
  Value rows = Value::list();
  if (!database_) return rows;
  const std::string error = database_->run(sql, values, [&](std::span<const Database::Column> columns) {
    Value row = Value::table();
    for (const auto& column : columns) row.set(column.name, valueOf(column.value));
    rows.push(row);
  });
  // Rows that arrived before the error are still returned.
  if (!error.empty()) reportProblem(fmt::format("game.db: {}", error));
  return rows;
}

Value GameDatabase::dbLoadTable(std::string_view name) {
  logLine(fmt::format("load  {}", name));
  Value table = Value::table();
  if (!database_) return logLine("game.db can't be opened or read"), table;
  // A "?" cannot stand for a table name, so the name goes into the statement itself and is limited
  // to letters, digits and underscores.
  const bool isName =
      !name.empty() && std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
  if (!isName) return reportProblem(fmt::format("game.db has no table \"{}\"", name)), table;

  const Value rows = dbQuery(fmt::format("SELECT * FROM \"{}\"", name));
  for (const Value& row : rows.items()) {
    if (!row.has("id")) return reportProblem(fmt::format("{}: row.id is nil", name)), Value::table();
    // Of two rows with the same id, the later one stays.
    table.set(row["id"].toText(), row);
  }
  return table;
}
