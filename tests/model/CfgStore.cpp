/*
 * Checks how JSON files become the tables of the store: read at the first lookup, kept in memory,
 * overlaid with translations, merged from several files and indexed by other keys. The tests write
 * their files with rows() before they first ask for a kind, because a kind that has been read does
 * not look at its file again. Lookups that find nothing give an empty value, which the tests read
 * as false.
 */
#include "model/CfgStore.h"

#include "tests/model/ModelTest.h"

TEST_F(ModelTest, rowsAreReadOnceAndShared) {
  rows("etc", R"([{"id": 9001, "name": "Food"}, {"id": 9002, "name": "Wood"}])");
  Value food = cfgStore().row(CfgType::ETC, 9001);
  EXPECT_EQ(food["name"].text(), "Food");
  // The file is emptied after the first read, yet the lookups below still find both rows.
  rows("etc", "[]");
  // The value shares its row with the store, so what is set here shows in the next lookup, which
  // also takes the id as text.
  food.set("icon", 7);
  EXPECT_EQ(cfgStore().row(CfgType::ETC, "9001")["icon"].toInt(), 7);
  EXPECT_FALSE(cfgStore().row(CfgType::ETC, 1));
  EXPECT_FALSE(cfgStore().row(CfgType(12345), 1));  // texts of the server name kinds by number
  std::string names;
  for (const Value& row : cfgStore()[CfgType::ETC].items()) names += row["name"].text();
  EXPECT_EQ(names, "FoodWood");
}

TEST_F(ModelTest, rowsSpeakThePlayersLanguage) {
  rows("etc", R"([{"id": 1, "name": "Food", "icon": "7"}, {"id": 2, "name": "Wood"}])");
  // A translation is keyed by id and holds only the columns it replaces: row 1 gets a new name and
  // keeps its icon, row 2 stays as it is.
  rows("cn/etc", R"({"1": {"name": "粮食"}})");
  engine.texts.setLanguage("cn");
  EXPECT_EQ(toJson(cfgStore()[CfgType::ETC]),
            R"({"1":{"id":1,"name":"粮食","icon":"7"},"2":{"id":2,"name":"Wood"}})");
}

TEST_F(ModelTest, featuresMayHaveRowsOfOneKindInFilesOfTheirOwn) {
  rows("city_skin/lord", R"([{"id": 1, "name": "Marble"}])");
  rows("city_skin/shop", R"([{"id": 2, "name": "Ice"}])");
  rows("cn/city_skin/shop", R"({"2": {"name": "冰"}})");
  engine.files.setSearchPaths({folder()});  // the game has one file for them
  engine.texts.setLanguage("cn");
  EXPECT_EQ(toJson(cfgStore()[CfgType::CITY_SKIN]),
            R"({"1":{"id":1,"name":"Marble"},"2":{"id":2,"name":"冰"}})");
}

TEST_F(ModelTest, someKindsAreFoundByOtherKeys) {
  rows("buff_name", R"([{"id": 1, "type": "food"}])");
  EXPECT_TRUE(cfgStore().row(CfgType::BUFF_NAME, "food"));
  EXPECT_FALSE(cfgStore().row(CfgType::BUFF_NAME, 1));

  rows("building", R"([
    {"id": 1, "type": "center", "countryId": 1, "level": 2, "info": "a", "ext": "house:3,food:2"},
    {"id": 2, "type": "house", "countryId": 1, "level": 2, "info": "b", "ext": "house:3"}])");
  // The keys are country, type and level, in this order, and the result is the info column.
  EXPECT_EQ(cfgStore().row(CfgType::BUILDING_INFO_CFG, 1, "house", 2).text(), "b");
  // The text "house:3,food:2" is split into a table in which food is 2.
  EXPECT_EQ(cfgStore().row(CfgType::BUILDING, 1)["extValue"]["food"].toInt(), 2);
  EXPECT_FALSE(cfgStore().row(CfgType::BUILDING, 2).has("extValue"));

  rows("building_shop", R"([{"id": 5, "countryId": 1, "shopType": 3, "buildingId": 2}])");
  // The index joins the row of the building under "def": buildingId 2 leads to the house.
  EXPECT_EQ(cfgStore().row(CfgType::BUILDING_SHOP_TYPE, 1, 3, 2)["def"]["type"].text(), "house");

  rows("vip_info", R"([{"id": 1, "viplevel": 1}, {"id": 2, "viplevel": 2}, {"id": 3, "viplevel": 2}])");
  // Two rows share level 2, so a level leads to a list of rows.
  EXPECT_EQ(cfgStore().row(CfgType::VIP_LEVEL, 2).size(), 2u);
  // Loading the source once more must not put its rows into the index twice.
  cfgStore().load(CfgType::VIP_INFO);
  EXPECT_EQ(cfgStore().row(CfgType::VIP_LEVEL, 2).size(), 2u);

  rows("holeland", R"([{"id": 1, "level": 25, "reward1": "9001:5", "reward2": "1:2,3:4"},
                       {"id": 2, "level": 30, "reward1": "9001:5", "reward2": ""}])");
  EXPECT_EQ(toJson(cfgStore().row(CfgType::HOLELAND, 1)["highgift"]), R"([["1","2"],["3","4"]])");
  // The index is keyed by level and holds the row whose reward2 is empty: 30, but not 25.
  EXPECT_FALSE(cfgStore().row(CfgType::HOLELAND_SPGIFT, 25));
  EXPECT_TRUE(cfgStore().row(CfgType::HOLELAND_SPGIFT, 30));
}

TEST_F(ModelTest, aBrokenFileIsAProblemAndReadsAsNothing) {
  rows("etc", "[{");
  EXPECT_FALSE(cfgStore().row(CfgType::ETC, 1));
  EXPECT_EQ(takeProblems().size(), 1u);
}
