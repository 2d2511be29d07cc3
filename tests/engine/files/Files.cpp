/*
 * Checks how Files looks names up along its search paths, what fileMd5 returns and how Database
 * runs statements. The fixture's write puts real files into a temporary folder and returns their
 * paths for the code under test. Failures show as plain values here: no content, an empty sum or a
 * non-empty error text.
 */
#include "engine/files/Files.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/files/Database.h"
#include "engine/files/md5.h"
#include "tests/TempFolder.h"

namespace fs = std::filesystem;

namespace {

struct FilesTest : testing::Test {
  TempFolder temp;
  fs::path folder = temp.path;

  fs::path write(const std::string& name, const std::string& content) {
    fs::create_directories((folder / name).parent_path());
    // The stream is a temporary, so it is closed and its content written before the path is
    // returned.
    std::ofstream(folder / name) << content;
    return folder / name;
  }
};

TEST_F(FilesTest, theFirstSearchPathWins) {
  write("shipped/config/a", "old");
  write("patched/config/a", "new");
  write("shipped/b", "b");
  write("secret", "secret");
  Files files(folder / "writable");
  EXPECT_FALSE(files.read("config/a"));
  files.addSearchPath(folder / "shipped");
  EXPECT_EQ(files.read("config/a"), "old");
  // With true the new path goes ahead of those added before, so "new" hides "old", while b is
  // still found in shipped.
  files.addSearchPath(folder / "patched", true);
  EXPECT_EQ(files.read("config/a"), "new");
  EXPECT_EQ(files.read("b"), "b");
  // An empty name, a folder, two ways of climbing out and an absolute path. The file secret does
  // exist, so it is its place that keeps it from being found.
  for (const std::string& name : {std::string(), std::string("config"), std::string("../secret"),
                                  std::string("config/../../secret"), (folder / "secret").string()})
    EXPECT_FALSE(files.find(name)) << name;
}

// MD5 appends one byte and an 8-byte length: 55 + 9 = 64 just fills a block, while 56 bytes need a
// second one.
TEST_F(FilesTest, md5Sums) {
  // The lengths around a block's end, and more than is read at a time.
  for (const auto& [length, sum] :
       std::map<size_t, std::string>{{0, "d41d8cd98f00b204e9800998ecf8427e"},
                                     {1, "0cc175b9c0f1b6a831c399e269772661"},
                                     {55, "ef1772b6dff9a122358552954ad0df65"},
                                     {56, "3b0c8ac703f828b04c6c197006d17218"},
                                     {64, "014842d480b571495a4a0363793f7367"},
                                     {65472, "145c3028b8f8423c96255d72b249627b"},
                                     {200000, "561b1994f6baacd6e5eaf4baaa12849f"}})
    EXPECT_EQ(fileMd5(write("sum", std::string(length, 'a'))), sum) << length;
  EXPECT_EQ(fileMd5(folder / "missing"), "");
  EXPECT_EQ(fileMd5(folder), "");
}

TEST_F(FilesTest, databaseRows) {
  Database missing(folder / "missing.db");
  // A database that can't be opened tells so when a statement is run, not when it is constructed.
  EXPECT_NE(missing.run("SELECT 1"), "");
  Database noDatabase(write("text", std::string(1000, 'x')));
  EXPECT_NE(noDatabase.run("SELECT * FROM item"), "");

  Database database(write("game.db", ""));
  EXPECT_EQ(database.run("CREATE TABLE item (id INTEGER, name TEXT, share REAL, note TEXT)"), "");
  // The text with the quote is bound, not pasted into the statement, so it must come back
  // unchanged and the table must survive.
  EXPECT_EQ(database.run("INSERT INTO item VALUES (?, ?, ?, ?)",
                         {int64_t(7), "'; DROP TABLE item; --", 0.5, nullptr}),
            "");
  EXPECT_EQ(database.run("INSERT INTO item VALUES (8, '', 1, 'x')"), "");
  int rows = 0;
  EXPECT_EQ(database.run("SELECT * FROM item WHERE id < ?", {int64_t(8)},
                         [&](std::span<const Database::Column> row) {
                           ++rows;
                           ASSERT_EQ(row.size(), 4);
                           EXPECT_EQ(row[1].name, "name");
                           EXPECT_EQ(std::get<int64_t>(row[0].value), 7);
                           EXPECT_EQ(std::get<std::string_view>(row[1].value), "'; DROP TABLE item; --");
                           EXPECT_EQ(std::get<double>(row[2].value), 0.5);
                           // std::get throws if the value holds another kind, so this also checks
                           // that NULL arrives as nullptr.
                           EXPECT_EQ(std::get<std::nullptr_t>(row[3].value), nullptr);
                         }),
            "");
  // Without this count the checks in the callback could pass by not being run. The row with id 8
  // is filtered out.
  EXPECT_EQ(rows, 1);
  EXPECT_NE(database.run("SELECT nonsense FROM item"), "");
}

}  // namespace
