/*
 * Finds texts by id, reading the files only when the first one is asked for. `setLanguage` and
 * `refresh` just empty the maps; the next `find` fills them again. The table of numbers is read
 * first, because `idOf` uses it both for the ids in the files and for those asked for.
 */
#include "engine/ui/Texts.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "engine/files/Files.h"

void Texts::setLanguage(std::string language) {
  if (language == language_) return;
  language_ = std::move(language);
  refresh();
}

// References that `find` gave out point into this map and end here.
void Texts::refresh() {
  read_ = false;
  texts_.clear();
  idsOfNumbers_.clear();
}

std::string_view Texts::idOf(std::string_view idOrNumber) const {
  const auto found = idsOfNumbers_.find(idOrNumber);
  return found == idsOfNumbers_.end() ? idOrNumber : found->second;
}

// Each line is "id = text"; "\n" in it breaks the line, "#" begins a comment.
void Texts::read(const std::filesystem::path& folder, const std::filesystem::path& file, Lines& lines) const {
  std::ifstream in(file);
  std::string line;
  for (int number = 1; std::getline(in, line); number++) {
    if (line.empty() || line[0] == '#') continue;
    const auto wrong = [&](std::string_view what) {
      reportProblem(fmt::format("{}:{}: {}", file.lexically_relative(folder).string(), number, what));
    };
    size_t equals = line.find(" = ");
    if (equals == std::string::npos) {
      wrong("expected \"id = text\"");
      continue;
    }
    std::string text = line.substr(equals + 3);
    for (size_t at = 0; (at = text.find("\\n", at)) != std::string::npos; at++) text.replace(at, 2, "\n");
    // The first line for an id stays and a later one is reported. A line under a number and one
    // under its id count as the same.
    if (!lines.emplace(idOf(line.substr(0, equals)), std::move(text)).second)
      wrong(line.substr(0, equals) + " has a text already");
  }
}

void Texts::read(const std::string& language) {
  for (const auto& folder : files_.searchPaths()) {
    std::error_code none;
    std::vector<std::filesystem::path> found;
    // With the error code, a search path that lacks this folder gives an empty range instead of an
    // exception.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "text" / language, none))
      if (entry.is_regular_file(none)) found.push_back(entry.path());
    // Directories come in no fixed order; sorted, the same one of two duplicates wins everywhere.
    std::sort(found.begin(), found.end());
    Lines texts;
    for (const auto& path : found) read(folder, path, texts);
    texts_.merge(texts);  // the first search path wins
  }
}

void Texts::read() {
  // Gathered aside so that `idOf` does not translate the numbers of one search path by the table
  // of another.
  Lines all;
  for (const auto& folder : files_.searchPaths()) {
    Lines numbers;
    read(folder, folder / "text/numbers.txt", numbers);
    all.merge(numbers);
  }
  idsOfNumbers_ = std::move(all);
  read(language_);
  // `merge` keeps what is there, so English only fills gaps.
  if (language_ != "en") read("en");
}

const std::string& Texts::find(std::string_view id) {
  if (!std::exchange(read_, true)) read();
  id = idOf(id);
  auto text = texts_.find(id);
  if (text == texts_.end()) {
    reportProblem(fmt::format("there is no text {}", id));
    text = texts_.emplace(id, id).first;  // once is enough
  }
  return text->second;
}

std::string Texts::written(std::string_view text) {
  return text.starts_with('@') ? find(text.substr(1)) : std::string(text);
}

std::string Texts::resolve(std::string_view text) {
  // Needs at least one digit: "tid" and "tidy" stay as they are. The whole word, prefix included,
  // is looked up.
  bool isId =
      text.size() > 3 && text.starts_with("tid") && std::all_of(text.begin() + 3, text.end(), ::isdigit);
  return isId ? find(text) : std::string(text);
}

TextId::operator const std::string&() const {
  // A reference is returned, so the empty text has to outlive the call.
  static const std::string none;
  return empty() ? none : engine().texts.get(*this);
}
