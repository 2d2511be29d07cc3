// Makes the game's longer tables: `config FOLDER`.
#include <algorithm>
#include <cctype>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <vector>

#include "config/Table.h"

namespace {

// Must be set before any maker runs, since tables write themselves below it as they are destroyed.
std::filesystem::path folder;
bool good = true;
std::set<Text> untranslated;
Text englishTexts, chineseTexts;

// Tables objects in other files register before main(), in no fixed order between files. Kept
// inside a function, the list is made at its first use, so it is there for whichever comes first.
auto& makers() {
  static std::vector<void (*)()> all;
  return all;
}

// Holds views, not copies, so phrases must be literals or live as long as the program.
auto& chinesePhrases() {
  static std::map<std::string_view, std::string_view> all;
  return all;
}

constexpr std::string_view readByPlayers[] = {
    "name",         "desc",          "describe",      "tips",      "nextlvdes", "title",
    "leveltxt",     "landClassdesc", "showtxt",       "beforetxt", "gole",      "data",
    "skillname",    "skilldesc",     "suctips",       "failtips",  "daytxt",    "herolvtxt",
    "herobookname", "content",       "conditionDesc", "glassDesc", "nameTid",   "typeDesc"};

/// The longest phrases that begin at a word are replaced, and the blanks around them go.
Text inChinese(std::string_view english) {
  // The cast matters: the texts hold UTF-8, and isalpha() is undefined for negative values.
  const auto isLetter = [&](size_t at) { return at < english.size() && std::isalpha(uint8_t(english[at])); };
  const auto& phrases = chinesePhrases();
  Text text;
  for (size_t at = 0; at < english.size();) {
    // A phrase may begin only where no letter comes before. From there the end moves back from the
    // end of the text until it cuts no word and the phrase is known, so "Research Speed-up" wins
    // over "Research".
    size_t end = at == 0 || !isLetter(at - 1) ? english.size() : at;
    while (end > at && (isLetter(end) || !phrases.contains(english.substr(at, end - at)))) end--;
    if (end == at) {
      // Only a stop or colon before a blank or the closing quote ends a phrase; the point in "0.5"
      // stays.
      const bool ends = at + 1 < english.size() && (english[at + 1] == ' ' || english[at + 1] == '"');
      if (ends && (english[at] == '.' || english[at] == ':')) {
        text += english[at] == '.' ? "。" : "：";
        at += english[at + 1] == ' ' ? 2 : 1;
      } else {
        text += english[at++];
      }
      continue;
    }
    if (text.ends_with(' ')) text.pop_back();
    text += phrases.at(english.substr(at, end - at));
    at = end + (end < english.size() && english[end] == ' ');
  }
  return text;
}

/// Letters that stay in Chinese are "VIP", and "10K" or "2M".
bool isChinese(std::string_view text) {
  for (size_t at = 0; at < text.size();) {
    size_t end = at;
    while (end < text.size() && std::isalpha(uint8_t(text[end]))) end++;
    const auto word = text.substr(at, end - at);
    if (!word.empty() && word != "VIP" && word != "K" && word != "M") return false;
    at = end + 1;
  }
  return true;
}

// A folder that can't be made is not reported here, as writing the file then fails and is caught
// by the flush. The run goes on with the other files, but ends with 1.
void write(const std::filesystem::path& file, const Text& text) {
  std::error_code none;
  std::filesystem::create_directories(file.parent_path(), none);
  std::ofstream out(file);
  out << text;
  if (out.flush()) return;
  std::fprintf(stderr, "%s can't be written\n", file.c_str());
  good = false;
}

}  // namespace

void makeText(int64_t number, const Text& english) {
  const Text id = "tid" + std::to_string(number) + " = ";
  englishTexts += id + english + "\n";
  chineseTexts += id + inChinese(english) + "\n";
}

void makeFile(const Text& file, const Text& content) { write(folder / file, content); }

Tables::Tables(std::initializer_list<void (*)()> added) {
  makers().insert(makers().end(), added.begin(), added.end());
}

// If a phrase is given twice, the first one to arrive stays.
Chinese::Chinese(std::initializer_list<std::pair<std::string_view, std::string_view>> phrases) {
  for (const auto& phrase : phrases) chinesePhrases().insert(phrase);
}

// Closes the list that the first row() opened, so a table needs at least one row. The Chinese file
// is made only if some text was translated.
Table::~Table() {
  write(folder / file_, rows_ + "\n]\n");
  if (!chinese_.empty()) write(folder / "cn" / file_, chinese_ + "\n}\n");
}

// Only a table whose first cell is "id" is translated, because that value is the key in the
// Chinese file. There must be at least one cell.
void Table::row(std::initializer_list<std::pair<const char*, Cell>> cells) {
  const bool hasId = std::string_view(cells.begin()->first) == "id";
  rows_ += rows_.empty() ? "[\n" : ",\n";
  const char* before = "  {";
  Text texts;
  for (const auto& [name, cell] : cells) {
    const Text field = Text("\"") + name + "\": ";
    rows_ += std::exchange(before, ", ") + field + cell.json;
    if (!hasId || !std::ranges::count(readByPlayers, std::string_view(name))) continue;
    const Text chinese = inChinese(cell.json);
    // Latin letters that are left over mean a phrase is missing. The set keeps each complaint
    // once, and main() prints them all at the end.
    if (!isChinese(chinese)) untranslated.insert(file_ + ": " + chinese);
    if (chinese == cell.json) continue;
    texts += (texts.empty() ? "" : ", ") + field + chinese;
  }
  rows_ += '}';
  if (!texts.empty())
    chinese_ +=
        (chinese_.empty() ? "{\n  \"" : ",\n  \"") + cells.begin()->second.json + "\": {" + texts + "}";
}

// Returns 2 for wrong arguments, and 1 if a file failed or a phrase has no Chinese, though the
// files are written all the same. The name lists come after the makers, because makeText() only
// gathers its lines until then.
int main(int count, char** arguments) {
  if (count != 2) {
    std::fprintf(stderr, "usage: config FOLDER\n");
    return 2;
  }
  folder = arguments[1];
  for (auto make : makers()) make();
  makeFile("../text/en/names.txt", englishTexts);
  makeFile("../text/cn/names.txt", chineseTexts);
  for (const Text& text : untranslated) std::fprintf(stderr, "no Chinese for %s\n", text.c_str());
  return good && untranslated.empty() ? 0 : 1;
}
