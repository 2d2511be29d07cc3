/*
 * Checks how techMgr combines the rows of the tech tables with what the server tells of finished
 * and running research. initTechTypeDatas builds the tree of one type in user.techTypeDatas, while
 * user.techServerDatas holds the server's side. The tests build the tree again after a
 * CITY_TECH_INIT, but CITY_TECH_UPLEVEL and CITY_TECH_FINISH change a tree that already stands.
 * The alliance's techs follow the same pattern with records of their own in user.familyTechDatas.
 */
#include "model/techMgr.h"

#include "tests/model/ModelTest.h"

namespace {

class TechTest : public ModelTest {
 protected:
  TechTest() {
    // A needtekId is "techid:level": row 21 waits for level 2 of tech 500. Rows 31 (another
    // country) and 41 and 42 (another type) are there to be left out of the college tree.
    rows("tech_update", R"([
      {"id": 11, "techid": 500, "level": 1, "type": "college", "countryId": 1, "time1": 100, "time2": 20},
      {"id": 12, "techid": 500, "level": 2, "type": "college", "countryId": 1},
      {"id": 13, "techid": 500, "level": 3, "type": "college", "countryId": 1},
      {"id": 21, "techid": 600, "level": 1, "type": "college", "countryId": 1, "needtekId": "500:2"},
      {"id": 31, "techid": 700, "level": 1, "type": "college", "countryId": 2},
      {"id": 41, "techid": 21001, "level": 1, "type": "center", "countryId": 1},
      {"id": 42, "techid": 21001, "level": 2, "type": "center", "countryId": 1}])");
    rows("tech_family", R"([{"id": 1, "techid": 50, "level": 1}, {"id": 2, "techid": 50, "level": 2},
      {"id": 5, "techid": 60, "level": 1, "needtekId": "50:2"}, {"id": 7, "techid": 70, "level": 1}])");
  }

  // Writes each tech as "row id:lockStatus". The row id tells the level in force, so a change from
  // 11 to 12 means that tech 500 went from level 1 to level 2.
  std::string tree() {
    std::string all;
    for (const auto& [id, tech] : user.techTypeDatas)
      all += std::to_string(id) + ":" + std::to_string(tech->lockStatus) + " ";
    return all;
  }
};

}  // namespace

TEST_F(TechTest, theTreeShowsTheLevelInForce) {
  techMgr::initTechTypeDatas("college");
  EXPECT_EQ(tree(), "11:3 21:1 ");  // unlocked, locked
  // This writes to the same records: 11 goes from 3 to 1, so the status read depends on whether
  // the views were fetched before.
  techMgr::getTechViewsByType("college");
  EXPECT_EQ(tree(), "11:1 21:1 ");

  receive(MsgType::CITY_TECH_INIT,
          R"({"old": [12], "teching": [{"techDefId": 13, "countdown": 9000, "index": 40}]})");
  techMgr::initTechTypeDatas("college");
  // Level 2 is done and level 3 is running, so tech 500 stays at row 12 with status 4. Its level 2
  // also fulfils "500:2", which takes row 21 from 1 to 3.
  EXPECT_EQ(tree(), "12:4 21:3 ");
  // The countdown was sent for row 13 but is kept at row 12, the one the tree shows.
  EXPECT_EQ(user.techTypeDatas[12]->countdown.left(), 9000);
  // By plot, the row being researched is found: 13 with level 3, not the 12 of the tree.
  EXPECT_EQ(techMgr::getResearchTechDef(40)["level"].toInt(), 3);

  // Level 2 is only being researched.
  receive(MsgType::CITY_TECH_INIT, R"({"teching": [{"techDefId": 12, "countdown": 9000, "index": 40}]})");
  techMgr::initTechTypeDatas("college");
  // Level 2 does not count before it is finished, so row 21 stays locked.
  EXPECT_EQ(tree(), "11:4 21:1 ");
}

TEST_F(TechTest, researchEndsInTheNextLevel) {
  receive(MsgType::CITY_TECH_INIT, R"({"old": [12]})");
  techMgr::initTechTypeDatas("college");
  receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 13, "countdown": 9000, "index": 40})");
  EXPECT_EQ(tree(), "12:4 21:3 ");
  receive(MsgType::CITY_TECH_FINISH, R"({"defId": 13})");
  // The tree's entry moves from key 12 to key 13; the old level must not stay beside the new one.
  EXPECT_EQ(tree(), "13:2 21:3 ");
  // The finished level takes the place of the one before it, so one tech keeps one record.
  EXPECT_EQ(user.techServerDatas.size(), 1u);
  EXPECT_TRUE(techMgr::isTechReached(500, 3));
  EXPECT_FALSE(techMgr::getResearchingTech(40));
}

TEST_F(TechTest, theCulturesOwnResearchStandsInNoTree) {
  receive(MsgType::CITY_TECH_INIT, R"({"old": [41]})");
  receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 42, "countdown": 9000, "index": 40})");
  receive(MsgType::CITY_TECH_FINISH, R"({"defId": 42})");
  // No tree was built, and the handlers must not put an entry into it for a tech that has none
  // there.
  EXPECT_EQ(tree(), "");
  EXPECT_FALSE(user.techServerDatas[41]);
  EXPECT_EQ(user.techServerDatas[42]->lockStatus, TECH_FINISH);
}

TEST_F(TechTest, researchMayBeGivenUp) {
  receive(MsgType::CITY_TECH_INIT,
          R"({"old": [11], "teching": [{"techDefId": 21, "countdown": 9000, "index": 40}]})");
  techMgr::initTechTypeDatas("college");
  // Research is given up by the plot it runs on, not by its tech.
  techMgr::removeResearchAt(40);
  EXPECT_FALSE(user.techServerDatas[21]);
  // Row 21 falls back to 1 and not to 3, since tech 500 has only reached level 1 and "500:2" is
  // not fulfilled.
  EXPECT_EQ(tree(), "11:2 21:1 ");
}

TEST_F(TechTest, researchTakesTheWorkersOfTheOpenBuilding) {
  rows("building",
       R"([{"id": 5, "infarmer": 2, "inmaxfarmer": 6}, {"id": 6, "infarmer": 2, "inmaxfarmer": 2}])");
  receive(MsgType::CITY_BUILDING_INIT,
          R"({"list": [{"index": 40, "defId": 5, "farmer": 4}, {"index": 41, "defId": 6, "farmer": 4}]})");
  const Value& row = model.cfgStore.row(CfgType::TECH_UPDATE, 11);
  // Plot 40 has 4 farmers, between the 2 and 6 of building 5, and shortens the time from 100 to
  // 60. On plot 41 both limits are 2, so the farmers beyond them save nothing, and plot 42 has no
  // building: both keep the 100 of time1.
  for (auto [plot, time] : {std::pair{40, 60}, {41, 100}, {42, 100}}) {
    // getResearchTime takes only the row; the building comes from this shared field, which must be
    // set first.
    user.curToftid = plot;
    EXPECT_EQ(techMgr::getResearchTime(row), time) << plot;
  }
}

TEST_F(TechTest, theAlliancesTreeOpensWithItsLevels) {
  // These records are keyed by techid, whereas the trees of the city are keyed by row id.
  auto status = [&](int64_t techid) { return user.familyTechDatas[techid]->lockStatus; };
  techMgr::initFamilyTechDatas();
  EXPECT_EQ(status(50), TECH_UNLOCKED);
  EXPECT_EQ(status(60), TECH_UNUSED);

  receive(MsgType::FAMILY_TECH, R"({"list": [{"id": 1, "active": 1, "point": 3}, {"id": 7, "active": 0}]})");
  // An entry with "active" 0 is not the same as no entry: tech 70 gets a status of its own.
  EXPECT_EQ(status(70), TECH_GIVEN);
  EXPECT_TRUE(techMgr::isFamilyTechReached(50, 1));
  receive(MsgType::FAMILY_TECH_UPDATING, R"({"list": [{"id": 2, "countdown": 5000}]})");
  // Row 2 is level 2 of tech 50, so its countdown lands in the record of 50.
  EXPECT_EQ(status(50), TECH_TECHING_UNSED);
  EXPECT_EQ(user.familyTechDatas[50]->countdown.left(), 5000);
  receive(MsgType::FAMILY_FINISH_UPDATING, R"({"id": 2, "point": 8})");
  EXPECT_EQ(status(50), TECH_USED);
  // Finishing row 2 brings tech 50 to level 2, which is the "50:2" that tech 60 was waiting for.
  EXPECT_EQ(status(60), TECH_UNLOCKED);
  EXPECT_TRUE(techMgr::isFamilyTechRequiredBy(50, 60));
  EXPECT_EQ(techMgr::getFamilyTechNeedIds(60), std::vector<int64_t>{1});
}

TEST_F(TechTest, levelsOfHonourAndBooksChangeInTheirLists) {
  // Both changes arrive before their lists do. They must do no harm and leave nothing behind that
  // would show in the results below.
  receive(MsgType::MSG_CITY_HONOUR_TECH_UP_LEVEL, R"({"beforeDefId": 5, "defId": 6, "lv": 2})");
  receive(MsgType::MSG_BOOK_TECH_UP_LEVL, R"({"id": 3, "techId": 31, "exp": 9})");
  receive(MsgType::MSG_CITY_HONOUR_TECH, R"({"rankList": [{"techList": [{"defId": 4}, {"defId": "5"}]}]})");
  receive(MsgType::MSG_CITY_HONOUR_TECH_UP_LEVEL, R"({"beforeDefId": 5, "defId": 6, "lv": 2})");
  // The entry is found by beforeDefId although its defId is the text "5". The new entry takes its
  // place in the list, without beforeDefId.
  EXPECT_EQ(toJson(user.hornor_tech), R"({"rankList":[{"techList":[{"defId":4},{"defId":6,"lv":2}]}]})");
  receive(MsgType::MSG_BOOK_TECH_MENU, R"({"list": [{"id": 3, "techId": 30, "exp": 0}]})");
  receive(MsgType::MSG_BOOK_TECH_UP_LEVL, R"({"id": 3, "techId": 31, "exp": 9})");
  EXPECT_EQ(toJson(user.arch_tech_book), R"([{"id":3,"techId":31,"exp":9}])");
}
