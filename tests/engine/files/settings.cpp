/*
 * Checks that Settings keeps its values in a JSON file across restarts, writes only changes and
 * survives broken files, failed writes and a second process. A restart is played by destroying one
 * Settings and making another on the same folder. The fixture collects what is reported through
 * onProblem, so tests can tell silent success from a reported failure.
 */
#include "engine/files/Settings.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "engine/core/report.h"
#include "tests/TempFolder.h"

namespace fs = std::filesystem;

namespace {
struct SettingsTest : testing::Test {
  SettingsTest() {
    onProblem([this](const std::string& problem) { problems.push_back(problem); });
  }
  // The handler holds this fixture's address, so it is taken away before the fixture goes.
  ~SettingsTest() override { onProblem({}); }
  void write(std::string_view content) { std::ofstream(path) << content; }

  TempFolder temp;
  Files files{temp.path};
  fs::path path = files.writable() / "settings.json";
  std::vector<std::string> problems;
};
}  // namespace

TEST_F(SettingsTest, everyKindOfValueIsThereAfterARestart) {
  const std::string odd = "quote \" line\n 城市 \x1f end";
  {
    Settings settings(files, "settings.json");
    settings.set("name", odd);
    // A string literal converts to bool more readily than to std::string, so this makes sure that
    // it is kept as text.
    settings.set("literal", "text");
    settings.set("count", 1234567890123);
    settings.set("small", 7);
    settings.set("on", true);
    settings.set("gone", true);
    // No flush follows: the destructor at the end of the block has to write the file.
    settings.remove("gone");
  }
  Settings settings(files, "settings.json");
  EXPECT_EQ(settings.text("name"), odd);
  EXPECT_EQ(settings.text("literal"), "text");
  EXPECT_EQ(settings.whole("count"), 1234567890123);
  EXPECT_EQ(settings.whole("small"), 7);
  EXPECT_TRUE(settings.flag("on"));
  EXPECT_FALSE(settings.has("gone"));
  EXPECT_EQ(settings.text("count", "another kind"), "another kind");
  EXPECT_TRUE(settings.flag("never set", true));
  EXPECT_TRUE(problems.empty());

  struct stat status;
  ASSERT_EQ(stat(path.c_str(), &status), 0);
  EXPECT_EQ(status.st_mode & 0777, 0600u);
}

TEST_F(SettingsTest, onlyAChangeIsWritten) {
  Settings settings(files, "settings.json");
  settings.flush();
  EXPECT_FALSE(fs::exists(path));
  settings.set("a", 1);
  EXPECT_FALSE(fs::exists(path));
  settings.flush();
  ASSERT_TRUE(fs::remove(path));
  // The same value again is no change. If it were written, the removed file would be back.
  settings.set("a", 1);
  settings.flush();
  EXPECT_FALSE(fs::exists(path));
}

TEST_F(SettingsTest, aBrokenFileIsNamedAndKeptAside) {
  // A million open brackets would exhaust the stack of a parser that recurses without a limit.
  const std::string deep = R"({"a": )" + std::string(1'000'000, '[');
  for (const std::string& broken : {std::string(R"({"a": 1, "b)"), std::string(), std::string("[1]"), deep}) {
    problems.clear();
    write(broken);
    Settings settings(files, "settings.json");
    EXPECT_EQ(settings.whole("a", 5), 5);
    ASSERT_EQ(problems.size(), 1u) << broken.substr(0, 10);
    EXPECT_NE(problems[0].find(path.string()), std::string::npos);
    // The copy has the full size of the broken file, so nothing the user had is lost.
    EXPECT_EQ(fs::file_size(path.string() + ".broken"), broken.size());
  }
}

TEST_F(SettingsTest, aValueOfNoKnownKindLosesOnlyItself) {
  write(R"({"a": 1, "b": [2], "c": "three"})");
  Settings settings(files, "settings.json");
  EXPECT_EQ(settings.whole("a"), 1);
  EXPECT_EQ(settings.text("c"), "three");
  EXPECT_EQ(problems.size(), 1u);
}

TEST_F(SettingsTest, aFailedWriteIsToldAndTriedAgain) {
  Settings settings(files, "settings.json");
  // A directory at the file's path makes the write fail.
  fs::create_directory(path);  // in the way
  settings.set("a", 1);
  settings.flush();
  EXPECT_EQ(problems.size(), 1u);
  fs::remove(path);
  // The failed attempt must leave no temporary file either. The next flush writes without a new
  // set, as the change is still pending.
  EXPECT_TRUE(fs::is_empty(temp.path));
  settings.flush();
  EXPECT_TRUE(fs::is_regular_file(path));
}

TEST_F(SettingsTest, twoGamesOnOneFolderNeverWriteIntoEachOther) {
  const pid_t other = fork();
  for (int i = 0; i < 300; i++) {
    Settings settings(files, "settings.json");
    // The two processes write texts of very different length, and each new Settings reads what
    // either has left, so a mixed file would be reported as a problem.
    settings.set("a", std::string(other ? 10 : 100'000, 'x'));
    settings.set("b", i);
  }
  // _exit skips the child's destructors and the rest of the test run, which belong to the parent.
  if (!other) _exit(problems.empty() ? 0 : 1);
  int status = -1;
  waitpid(other, &status, 0);
  EXPECT_EQ(status, 0);
  EXPECT_TRUE(problems.empty());
}
