/*
 * Reads the package's tables through the engine's files, JSON in one piece and comma-separated
 * values line by line. csvLoad cuts the content into lines, csvFields cuts a line into fields, and
 * the first line that can be read names the columns for those after it. A file that is missing is
 * reported and gives an empty result.
 */
#include "model/dataFiles.h"

#include <fmt/format.h>

#include <optional>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/core/report.h"

Value me::readDataFile(std::string_view name) {
  std::string error = "is missing";
  const auto json = engine().files.read(name);
  // Without a file nothing is parsed, and `error` still says "is missing"; otherwise parseJson has
  // it for its own reason.
  Value content = json ? parseJson(*json, &error) : Value();
  if (content.isNothing()) reportProblem(fmt::format("{}: {}", name, error));
  return content;
}

/// Nothing for a line with a quote that stays open.
static std::optional<std::vector<std::string>> csvFields(std::string_view line) {
  constexpr std::string_view blanks = " \t";
  std::vector<std::string> fields;
  // The turn at line.size() counts too: "a," has a second, empty field behind its comma.
  for (size_t at = 0; at <= line.size(); ++at) {  // past the comma
    std::string field;
    const bool beginsQuoted = line.substr(at).starts_with('"');
    bool quoted = false;
    // One turn takes a quoted or an unquoted piece. "a""b" in quotes is two quoted pieces, a and
    // b; the second follows a closing quote at once, so a quote is put between them.
    while (at < line.size() && line[at] != ',') {
      const bool again = quoted && line[at] == '"';  // "" inside quotes
      quoted = line[at] == '"';
      const size_t from = at + quoted,
                   end = std::min(line.find_first_of(quoted ? "\"" : ",\"", from), line.size());
      if (quoted && end == line.size()) return {};
      if (again) field += '"';
      field += line.substr(from, end - from);
      at = end + quoted;
    }
    if (!beginsQuoted) field.erase(0, field.find_first_not_of(blanks));
    if (quoted) field.erase(field.find_last_not_of(blanks) + 1);
    fields.push_back(std::move(field));
  }
  return fields;
}

Value csvLoad(std::string_view file) {
  logLine(fmt::format("load {}", file));
  Value table = Value::table();
  const auto content = engine().files.read(file);
  if (!content) return reportProblem(fmt::format("{}: is missing", file)), table;

  std::vector<std::string> header;
  for (std::string_view rest = *content; !rest.empty();) {
    const size_t end = std::min(rest.find_first_of("\r\n"), rest.size());
    const auto fields = end > 0 ? csvFields(rest.substr(0, end)) : std::nullopt;
    rest.remove_prefix(std::min(end + 1, rest.size()));
    // Between "\r" and "\n" lies an empty line, which is skipped here like a line with an open
    // quote.
    if (!fields) continue;
    if (header.empty()) {
      header = *fields;
      continue;
    }
    Value row = Value::table();
    // A short row lacks its last columns, and fields beyond the header are dropped.
    for (size_t i = 0; i < std::min(header.size(), fields->size()); ++i) row.set(header[i], (*fields)[i]);
    if (!row.has("id")) return reportProblem(fmt::format("{}: csv skey = nil", file)), Value::table();
    table.set(row["id"].text(), row);
  }
  return table;
}
