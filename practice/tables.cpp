/*
 * Reads tables of rows from JSON files when they are first asked for, and finds rows, names and
 * gem prices in them. rows and row, and through row also constant and gemsFor, go through table,
 * which keeps each kind that it has read, so later changes to the files have no effect while the
 * server runs. The remaining functions read files and number lists or put Values together.
 */
#include "practice/tables.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <map>
#include <stdexcept>
#include <unordered_map>

#include "folders.h"
#include "tables/formulas.h"
#include "tables/placeNames.h"

namespace {

struct Table {
  Value rows = Value::list();
  std::unordered_map<int64_t, Value> byId;
};

// Lets the map be searched by a string_view without making a std::string for each look-up.
struct Hash : std::hash<std::string_view> {
  using is_transparent = void;
};

// The reference stays good when further kinds are read, as an unordered_map does not move its
// elements.
const Table& table(std::string_view kind) {
  static std::unordered_map<std::string, Table, Hash, std::equal_to<>> tables;
  if (const auto known = tables.find(kind); known != tables.end()) return known->second;
  Table fresh;
  auto& [rows, byId] = fresh;
  auto read = [&](const std::filesystem::path& path) {
    const Value content = dataFrom(path);
    // The first row with an id wins, and a later one gets into neither rows nor byId. So
    // RESOURCE_DIR goes before GENERATED_RESOURCE_DIR.
    for (const Value& one : content.items())
      if (byId.emplace(one["id"].toInt(), one).second) rows.push(one);
  };
  for (const std::filesystem::path folder : {RESOURCE_DIR, GENERATED_RESOURCE_DIR}) {
    const auto place = folder / "config" / kind;  // a file, or a folder with one of each feature
    std::error_code none;
    // Given an error code, the iterator is simply empty if there is no such folder, instead of
    // throwing.
    for (const auto& entry : std::filesystem::directory_iterator(place, none)) read(entry.path());
    if (const auto file = place.string() + ".json"; std::filesystem::exists(file)) read(file);
  }
  // Thrown before anything is kept, so that a kind without rows is looked for again the next time.
  if (!rows.size()) throw std::runtime_error("there is no table " + std::string(kind));
  return tables.emplace(kind, std::move(fresh)).first->second;
}

}  // namespace

std::optional<std::string> contentOf(const std::filesystem::path& file) {
  std::error_code none;
  if (!std::filesystem::is_regular_file(file, none)) return {};
  std::ifstream in(file, std::ios::binary);
  std::string content(std::filesystem::file_size(file), 0);
  return in.read(content.data(), std::streamsize(content.size())) ? std::optional(content) : std::nullopt;
}

Value dataFrom(const std::filesystem::path& path) {
  std::string error;
  Value content = parseJson(contentOf(path).value_or(""), &error);
  if (!content) throw std::runtime_error(path.string() + ": " + error);
  return content;
}

Value with(Value table, std::initializer_list<Value::Field> more) {
  for (const auto& [name, value] : more) table.set(name, value);
  return table;
}

Value withAll(Value table, const Value& more) {
  for (const auto& [name, value] : more.fields()) table.set(name, value);
  return table;
}

// Drops the oldest from the front: with 100 in the list, one more pushes out the first.
void addLatest(Value& list, const Value& one) {
  constexpr size_t most = 100;
  list.push(one);
  if (list.size() <= most) return;
  const auto latest = list.items().last(most);
  list = Value::list({latest.begin(), latest.end()});
}

const Value& rows(std::string_view kind) { return table(kind).rows; }

const Value& row(std::string_view kind, int64_t id) {
  // Static, because the function returns a reference that must outlive the call.
  static const Value none;
  const auto& byId = table(kind).byId;
  const auto found = byId.find(id);
  return found == byId.end() ? none : found->second;
}

// Adds the id to where the names of that kind begin: 12 of "boss_data" gives "tid94712". A kind
// that is not listed makes at throw.
std::string nameOf(std::string_view kind, int64_t id) {
  static const std::map<std::string_view, int64_t> firsts{{"map_event_data", firstPlaceName},
                                                          {"fortdata", firstPlaceName},
                                                          {"netbattle_flag_fortdata", firstPlaceName},
                                                          {"netbattle_fortdata", firstPlaceName},
                                                          {"tech_family", firstAllianceTechName},
                                                          {"boss_data", 94'700},
                                                          {"map_rand_event_data", 94'900},
                                                          {"kingdom_officer", 95'000},
                                                          {"kingdom_policy", 95'100},
                                                          {"family_policy", 95'200},
                                                          {"etc", 96'000},  // what the kingdom takes
                                                          {"activity_list", firstActivityName}};
  return "tid" + std::to_string(firsts.at(kind) + id);
}

const Value& constant(int64_t id) { return row("cfg_const", id)["data"]; }

int64_t gemsFor(int64_t priceKind, double amount) {
  // The small deduction keeps an error of floating point from costing a gem: 3.0000000001 is
  // rounded up to 3, not 4. An amount below zero costs nothing.
  return int64_t(std::ceil(gemsForOne(constant(priceKind), amount) * std::max(amount, 0.0) - 1e-6));
}

// After each number one character is skipped, whichever it is, so the example in the header gives
// 9001, 500, 104 and 2. Two separators in a row end the reading, and what was found so far is
// returned.
std::vector<int64_t> numbersOf(const Value& list) {
  std::vector<int64_t> numbers;
  const std::string text = list.toText();
  for (const char *at = text.data(), *end = at + text.size(); at < end; ++at) {
    int64_t number = 0;
    const auto [rest, error] = std::from_chars(at, end, number);
    if (error != std::errc()) break;
    numbers.push_back(number);
    at = rest;
  }
  return numbers;
}
