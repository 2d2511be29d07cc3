// What the code and the tables name is there: columns and texts.
#include <fmt/format.h>

#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <vector>

#include "model/dataFiles.h"
#include "tests/model/ModelTest.h"

namespace fs = std::filesystem;

namespace {

// Reads whole files into memory, keyed by their path relative to the folder, which is the name
// that failures print.
std::map<std::string, std::string> filesBelow(const fs::path& folder) {
  std::map<std::string, std::string> files;
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file()) continue;
    std::ifstream in(entry.path());
    files[entry.path().lexically_relative(folder)] = {std::istreambuf_iterator<char>(in), {}};
  }
  return files;
}

/// What the code reads of rows, such as row(CfgType::ETC, id)["name"], and getDef()["name"] of any kind.
struct Read {
  std::string kind, id, column, file;  // a kind of "" is any, an id of "" what the code finds out
};
// Searches the plain text of a source, without parsing it. From row(CfgType::ETC, 7)["name"] it
// takes kind "ETC", id "7" and column "name".
std::vector<Read> columnsRead(const std::string& name, const std::string& source) {
  std::vector<Read> found;
  const auto columnAt = [&](size_t at) -> std::string {
    // Only a bracket and quote directly at this place name a column. Anything else gives "", and
    // the caller then checks just the table and the row.
    if (source.compare(at, 2, "[\"") != 0) return "";
    return source.substr(at + 2, source.find('"', at + 2) - at - 2);
  };
  const std::string byKind = "row(CfgType::";
  for (size_t at = 0; (at = source.find(byKind, at)) != source.npos;) {
    at += byKind.size();
    const size_t comma = source.find(',', at);
    // The search starts inside the parenthesis of row( and ends at the one closing it, so an id
    // that is itself a call, such as f(x), does not end it too early.
    size_t end = comma;
    for (int depth = 1; depth > 0 && ++end < source.size();)
      depth += source[end] == '(' ? 1 : source[end] == ')' ? -1 : 0;
    // Skips the comma and the space behind it. An id that is not all digits is known only at run
    // time and is dropped.
    std::string id = source.substr(comma + 2, end - comma - 2);
    if (id.find_first_not_of("0123456789") != id.npos) id = "";
    found.push_back({source.substr(at, comma - at), id, columnAt(end + 1), name});
  }
  // With the bracket and quote in the search text, "def" does not also match "def_". Adding
  // any.size() moves on to the bracket, where columnAt reads and from where the next search goes
  // on.
  for (const std::string any : {"getDef()", "def", "def_"})
    for (size_t at = 0; (at = source.find(any + "[\"", at)) != source.npos;)
      found.push_back({"", "", columnAt(at += any.size()), name});
  return found;
}

}  // namespace

TEST_F(ModelTest, everyColumnThatIsReadExists) {
  // An index has no table of its own: its name leads to the kind it is built from, and reads
  // through it are checked against that kind's columns.
  const std::map<std::string, CfgType> kinds = {
#define KIND(name, number) {#name, CfgType::name},
#define INDEX(name, number, source) {#name, CfgType::source},
#include "model/kinds.def"
  };
  std::map<CfgType, std::set<std::string, std::less<>>> columns;
  std::set<std::string, std::less<>> all;
  for (const std::string& file : engine.files.list("config", ".json")) {
    // 7 is the length of "config/". The kind ends at the next slash or dot, so config/etc.json and
    // config/etc/1.json would both belong to ETC.
    std::string kind = file.substr(7, file.find_first_of("/.", 7) - 7);
    std::ranges::transform(kind, kind.begin(), [](char letter) { return char(std::toupper(letter)); });
    if (!kinds.contains(kind)) continue;
    // As they are written, and with what the store adds.
    for (const Value& rows : {me::readDataFile(file), cfgStore()[kinds.at(kind)]})
      for (const Value& row : rows.items())
        for (const auto& [column, cell] : row.fields()) {
          columns[kinds.at(kind)].emplace(column);
          all.emplace(column);
        }
  }
  size_t reads = 0;
  for (const auto& [name, source] : filesBelow(fs::path(RESOURCE_DIR).parent_path() / "src"))
    for (const Read& read : columnsRead(name, source)) {
      ++reads;
      if (read.kind.empty()) {
        // Here the source does not show which table the row comes from, so any table having the
        // column will do.
        EXPECT_TRUE(all.contains(read.column)) << name << ": no table has a column " << read.column;
        continue;
      }
      if (!kinds.contains(read.kind)) continue;  // an example in a comment
      const CfgType kind = kinds.at(read.kind);
      EXPECT_TRUE(columns.contains(kind)) << name << ": there is no table of " << read.kind;
      if (!read.id.empty()) {
        // An id written as digits in the code must have its row as well.
        EXPECT_TRUE(cfgStore().row(kind, read.id)) << name << ": " << read.kind << " " << read.id;
      }
      if (!read.column.empty()) {
        EXPECT_TRUE(columns[kind].contains(read.column))
            << name << ": " << read.kind << " has no " << read.column;
      }
    }
  // If the search ever stopped matching the way the code is written, the loop would check nothing
  // and still pass; this count prevents that.
  EXPECT_GT(reads, 100u);
}

TEST_F(ModelTest, everyTextOfATableExists) {
  const fs::path res = RESOURCE_DIR, made = GENERATED_RESOURCE_DIR;
  const std::regex id("\\btid\\d{5}\\b");
  std::map<std::string, std::string> named;  // each once, and where
  for (const auto& folder : {res / "config", made / "config"})
    for (const auto& [name, file] : filesBelow(folder))
      for (std::sregex_iterator at(file.begin(), file.end(), id), end; at != end; ++at)
        named.emplace(at->str(), name);
  EXPECT_GT(named.size(), 50u);
  for (const auto& [text, file] : named) {
    engine.texts.resolve(text);
    // Taking the problems after each text empties the list, so each failure is tied to the right
    // file.
    for (const std::string& problem : takeProblems()) ADD_FAILURE() << file << ": " << problem;
  }
}
