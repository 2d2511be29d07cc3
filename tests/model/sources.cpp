// What the code, the layouts and the tables name is there: texts and columns.
#include <fmt/format.h>

#include <fstream>
#include <map>
#include <regex>
#include <set>

#include "tests/model/ModelTest.h"

namespace fs = std::filesystem;

namespace {

std::map<std::string, std::string> filesBelow(const fs::path& folder) {
  std::map<std::string, std::string> files;
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file()) continue;
    std::ifstream in(entry.path());
    files[entry.path().lexically_relative(folder)] = {std::istreambuf_iterator<char>(in), {}};
  }
  return files;
}

std::set<std::string> textIds(const std::string& file) {
  std::set<std::string> ids;
  std::istringstream in(file);
  for (std::string line; std::getline(in, line);)
    if (line[0] != '#' && line.find(" = ") != std::string::npos) ids.insert(line.substr(0, line.find(" = ")));
  return ids;
}

}  // namespace

TEST_F(ModelTest, everyTextStandsInBothLanguages) {
  const auto english = filesBelow(fs::path(RESOURCE_DIR) / "text/en"),
             chinese = filesBelow(fs::path(RESOURCE_DIR) / "text/cn");
  for (const auto& [name, file] : english) {
    ASSERT_TRUE(chinese.contains(name)) << "text/cn/" << name;
    EXPECT_EQ(textIds(file), textIds(chinese.at(name))) << name;
  }
  EXPECT_EQ(english.size(), chinese.size());
}

TEST_F(ModelTest, everyTextThatIsNamedExists) {
  const fs::path res = RESOURCE_DIR, made = GENERATED_RESOURCE_DIR;
  const std::regex id("\\btid\\d{5}\\b");
  std::map<std::string, std::string> named;  // each once, and where
  for (const auto& folder : {res.parent_path() / "src", res / "layouts", res / "config", made / "config"})
    for (const auto& [name, file] : filesBelow(folder))
      for (std::sregex_iterator at(file.begin(), file.end(), id), end; at != end; ++at)
        named.emplace(at->str(), name);
  EXPECT_GT(named.size(), 300u);
  for (const auto& [text, file] : named) {
    engine.texts.get(text);
    for (const std::string& problem : takeProblems()) ADD_FAILURE() << file << ": " << problem;
  }
}
