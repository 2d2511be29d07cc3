#include "engine/ui/Texts.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <vector>

#include "engine/core/report.h"
#include "engine/files/Files.h"

void Texts::setLanguage(std::string language) {
  if (language == language_) return;
  language_ = std::move(language);
  refresh();
}

void Texts::refresh() {
  read_ = false;
  texts_.clear();
}

// Each line is "id = text"; "\n" in it breaks the line, "#" begins a comment.
void Texts::read(const std::string& language) {
  for (const auto& folder : files_.searchPaths()) {
    std::error_code none;
    std::vector<std::filesystem::path> found;
    for (const auto& entry : std::filesystem::directory_iterator(folder / "text" / language, none))
      found.push_back(entry.path());
    std::sort(found.begin(), found.end());
    for (const auto& path : found) {
      std::ifstream in(path);
      std::string line;
      for (int number = 1; std::getline(in, line); number++) {
        if (line.empty() || line[0] == '#') continue;
        size_t equals = line.find(" = ");
        if (equals == std::string::npos) {
          reportProblem(fmt::format("text/{}/{}:{}: expected \"id = text\"", language,
                                    path.filename().string(), number));
          continue;
        }
        std::string text = line.substr(equals + 3);
        for (size_t at = 0; (at = text.find("\\n", at)) != std::string::npos; at++) text.replace(at, 2, "\n");
        texts_.emplace(line.substr(0, equals), std::move(text));  // the first search path wins
      }
    }
  }
}

const std::string& Texts::get(const std::string& id) {
  if (!std::exchange(read_, true)) {
    read(language_);
    if (language_ != "en") read("en");
  }
  auto it = texts_.find(id);
  return it == texts_.end() ? id : it->second;
}

std::string Texts::resolve(std::string_view text) {
  bool isId =
      text.size() > 3 && text.starts_with("tid") && std::all_of(text.begin() + 3, text.end(), ::isdigit);
  return isId ? get(std::string(text)) : std::string(text);
}
