// Data files, comma-separated tables and the game's database.
#include <fstream>

#include "model/GameDatabase.h"
#include "model/dataFiles.h"
#include "tests/EngineStage.h"

namespace {

// Makes the stage's own folder a search path, so that a file written here is found by its bare
// name. Writing the same name again replaces the file.
struct SomeFiles : EngineStage {
  SomeFiles() { engine.files.addSearchPath(folder(), true); }
  void write(const char* name, std::string_view content) { std::ofstream(folder() / name) << content; }
};

}  // namespace

TEST(dataFiles, aBrokenOrMissingOneReadsAsNothing) {
  SomeFiles stage;
  stage.write("good.json", R"({"7":{"name":"Wood"}})");
  stage.write("bad.json", "{");
  EXPECT_EQ(me::readDataFile("good.json")["7"]["name"], "Wood");
  EXPECT_TRUE(me::readDataFile("bad.json").isNothing());
  EXPECT_TRUE(me::readDataFile("none.json").isNothing());
  // The broken file and the missing one are reported with one problem each, though both read as
  // nothing.
  EXPECT_EQ(stage.takeProblems().size(), 2u);
}

TEST(csvLoad, readsRowsById) {
  SomeFiles stage;
  // Covers both kinds of line end, an empty line, spaces trimmed even inside quotes, a comma
  // within quotes, and doubled quotes that stand for one.
  stage.write("table.csv",
              "id,name,text\r\n\r\n"
              "1,Wood,  plain text\n"
              "2,\"a, b\",\"say \"\"hi\"\"\"\n"
              "3,\"open,line without end\n"
              "4,,\"padded  \"\n"
              "5,short");
  const Value table = csvLoad("table.csv");
  EXPECT_EQ(toJson(table), R"({"1":{"id":"1","name":"Wood","text":"plain text"},)"
                           R"("2":{"id":"2","name":"a, b","text":"say \"hi\""},)"
                           R"("4":{"id":"4","name":"","text":"padded"},)"
                           R"("5":{"id":"5","name":"short"}})");
  stage.write("broken.csv", "name,id\nWood\n");
  // The line has no second field, thus no id to be stored under, and yields no row.
  EXPECT_EQ(csvLoad("broken.csv").size(), 0u);
  EXPECT_EQ(csvLoad("missing.csv").size(), 0u);
  EXPECT_EQ(stage.takeProblems().size(), 2u);
}

TEST(GameDatabase, readsTablesAndRunsStatements) {
  SomeFiles stage;
  EXPECT_EQ(GameDatabase().dbLoadTable("cfg_item").size(), 0u) << "there is no file yet";
  // An empty file is enough: the tables are created in it.
  stage.write("game.db", "");
  GameDatabase game;
  game.dbExec("CREATE TABLE cfg_item (id INTEGER, name TEXT, weight REAL)");
  // The question mark is filled with the given text as a value. Its quote and statement are stored
  // as they stand and not run, as the table read back below shows.
  game.dbExec("INSERT INTO cfg_item VALUES (9001, ?, 1.5), (9002, NULL, 2.5)",
              {std::string_view("'); DROP TABLE cfg_item;")});
  EXPECT_EQ(
      toJson(game.dbLoadTable("cfg_item")),
      R"({"9001":{"id":9001,"name":"'); DROP TABLE cfg_item;","weight":1.5},"9002":{"id":9002,"name":null,"weight":2.5}})");
  // A query gives a list in the order of the statement, whereas dbLoadTable gives a table keyed by
  // id.
  EXPECT_EQ(game.dbQuery("SELECT id FROM cfg_item ORDER BY id DESC")[0]["id"], 9002);
  EXPECT_TRUE(stage.takeProblems().empty());

  // One row without an id is enough for the whole table to load as nothing, with one problem
  // reported.
  game.dbExec("INSERT INTO cfg_item VALUES (NULL, 'nobody', 0)");
  for (auto name : {"cfg_item", "no_such_table", "cfg_item\" WHERE 1; --", ""}) {
    EXPECT_EQ(game.dbLoadTable(name).size(), 0u);
    EXPECT_EQ(stage.takeProblems().size(), 1u) << name;
  }
  game.dbClose();
  // A query after closing gives no rows and must not crash.
  EXPECT_EQ(game.dbQuery("SELECT 1").size(), 0u);
}
