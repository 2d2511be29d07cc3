/*
 * Checks the panel that lists buildings and what can be done with them, first as the rows that
 * overviewRows returns and then as the panel that is drawn and tapped. Messages change a building,
 * and the next call of overviewRows or the open panel has to tell of it. The panel's tests open it
 * with toggle, and they follow how it closes: by a choice, by a tap elsewhere or with the city.
 */
#include "city/buildOverview.h"

#include "model/records/tasks.h"
#include "model/state/tasks.h"
#include "tests/city/CityStage.h"

namespace {

class OverviewTest : public CityTest {
 protected:
  static constexpr int64_t centre = 4001, barrack = 3001, wonder = 8001, academy = 4004, castle = 4002,
                           gate = 5001;

  // Puts a row into one text to compare: the name of its status, then its count, then "!" if there
  // is work for the player. Taxes collected twice out of three times give "2/3!". An empty text
  // means that the building is listed with nothing to report, which differs from "not listed".
  static std::string statusAt(int64_t plot) {
    for (const OverviewRow& row : overviewRows())
      if (row.plot == plot) return std::string(row.status.name()) + row.count + (row.isWork ? "!" : "");
    return "not listed";
  }
  bool isOpen() { return city().part<buildOverview>().isOpen(); }
  void toggle() {
    stage.tap("buildOverview/outerBtn");
    stage.wait(0.3);
  }
};

TEST_F(OverviewTest, eachRowTellsWhetherThePlayerCanAct) {
  enterCity(
      R"([{"index": 4001, "defId": 10109}, {"index": 3001, "defId": 10810}, {"index": 5001, "defId": 10605},
                {"index": 8001, "defId": 11905}, {"index": 4004, "defId": 11309},
                {"index": 4002, "defId": 11809}])");
  EXPECT_EQ(statusAt(barrack), "!");
  EXPECT_EQ(statusAt(gate), "");
  EXPECT_EQ(statusAt(academy), "!");
  EXPECT_EQ(statusAt(castle), "!");
  EXPECT_EQ(statusAt(wonder), "not listed");  // it has no soldiers yet
  EXPECT_EQ(statusAt(centre), "not listed");

  // The centre gets a row only once the tax button is unlocked; until then it is left out.
  change(taskState()).newBtnIDs.insert(BTN_ID_TAX);
  EXPECT_EQ(statusAt(centre), "");
  receive(MsgType::CITY_TAX_INFO, R"({"newFreeCount": 1, "newPayCount": 1, "maxCount": 3})");
  EXPECT_EQ(statusAt(centre), "2/3!");
  // Free and paid collections count together: 1 + 2 reaches the maximum of 3, so the "!" goes and
  // the day is done.
  receive(MsgType::CITY_TAX_INFO, R"({"newFreeCount": 1, "newPayCount": 2, "maxCount": 3})");
  EXPECT_EQ(statusAt(centre), "doneForToday3/3");

  receive(MsgType::CITY_P_SOLDIER, R"({"buildIndex": 3001, "defId": 101, "num": 5, "time": 12000})");
  EXPECT_EQ(statusAt(barrack), "training");
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 4004, "defId": 11310, "countdown": 60000})");
  EXPECT_EQ(statusAt(academy), "upgrading");
}

TEST_F(OverviewTest, sectionsWithoutRowsAreLeftOut) {
  enterCity(R"([{"index": 3001, "defId": 10810}, {"index": 3002, "defId": 10901}])");
  const std::vector<OverviewRow> rows = overviewRows();
  // One header and two buildings. The test stops here if the number is wrong, because the lines
  // below would read past the end of the list.
  ASSERT_EQ(rows.size(), 3);
  EXPECT_EQ(rows[0].kind, OverviewRow::header);
  EXPECT_EQ(rows[2].place, 1);
}

TEST_F(OverviewTest, aTapLeadsToTheBuildingAndClosesThePanel) {
  enterCity(R"([{"index": 4001, "defId": 10109}, {"index": 3001, "defId": 10810}])");
  toggle();
  EXPECT_TRUE(isOpen());
  // The centre has no row while taxes are locked, so this cell belongs to the barrack. That is why
  // the view of its soldiers is asked for at the end.
  stage.tap("buildOverview/Panel/cell");
  stage.wait(3);
  EXPECT_FALSE(isOpen());
  EXPECT_TRUE(hasSent(MsgType::CITY_P_SOLDIER_VIEW));
}

TEST_F(OverviewTest, itClosesByATapElsewhereAndWithTheCity) {
  enterCity(R"([{"index": 3001, "defId": 10810}])");
  stage.wait(3);
  EXPECT_TRUE(stage.shows("buildOverview/redpoint1"));
  toggle();
  stage.tap(Vec2{700, 300});
  stage.wait(0.3);
  EXPECT_FALSE(isOpen());
  // Opened a second time, because the tap elsewhere has closed it and the city's own way of
  // closing it is still to be tried.
  toggle();
  EXPECT_TRUE(isOpen());
  hideCity();
  stage.wait(0.3);
  EXPECT_FALSE(isOpen());
}

TEST_F(OverviewTest, anUpgradeEndsInTheOpenPanel) {
  enterCity(R"([{"index": 4004, "defId": 11309}])");
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 4004, "defId": 11310, "countdown": 60000})");
  toggle();
  EXPECT_EQ(stage.text("Panel/cell/statusTxt"), "Upgrading");
  // The panel is not opened again, so the row has to change from its status to its button in
  // place.
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 4004, "defId": 11310})");
  EXPECT_TRUE(stage.shows("Panel/cell/optBtn"));
}

TEST_F(OverviewTest, whatEndsByItselfIsNoticed) {
  enterCity(R"([{"index": 3007, "defId": 12001}])");
  receive(MsgType::RUNE_SEARCH_RIGHT_INIT, R"({"id": 1, "free": 3, "freeNum": 1, "freeTime": 5})");
  toggle();
  EXPECT_EQ(stage.text("Panel/cell/timeTxt"), "0:00:05");
  // Six seconds outlast the freeTime of five, and no message arrives meanwhile. The row has to go
  // from the countdown to 1 of 3 free searches on its own.
  stage.wait(6);
  EXPECT_EQ(stage.text("Panel/cell/timeTxt"), "1/3");
  EXPECT_TRUE(stage.shows("Panel/cell/optBtn"));
}

}  // namespace
