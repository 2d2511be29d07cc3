/*
 * Checks how workers are shared out, first as bare arithmetic on the limits and then through the
 * pop-over for one building and the list for the whole city. The fixture sets up a small city with
 * two idle workers. The windows turn sliders and buttons into orders, and the tests read the last
 * order sent. The totals change when the server's messages arrive, so the tests play the server's
 * part after an order.
 */
#include <fmt/format.h>

#include "city/workers/allotPopOver.h"
#include "common/winMgr.h"
#include "model/economy.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/text.h"
#include "tests/city/CityStage.h"

namespace {

using Refusal = WorkerLimits::Refusal;

// The upper limit is the smaller of .most and the workers present plus the idle ones: 10 + 5
// allows 15, so 16 is refused and 15 is the nearest. With 50 idle the building's own 20 is what
// stops 21.
TEST(WorkerLimits, onlyIdleWorkersCanBeAdded) {
  struct Case {
    WorkerLimits limits;
    int64_t idle, wanted;
    Refusal refusal;
    std::optional<int64_t> nearest;
  };
  const WorkerLimits mill{.least = 1, .most = 20, .present = 10};
  const Case cases[] = {
      {mill, 5, 15, Refusal::none, 15},
      {mill, 5, 16, Refusal::notIdle, 15},
      {mill, 50, 21, Refusal::tooMany, 20},
      {mill, 5, 0, Refusal::tooFew, 1},
      {mill, 0, 1, Refusal::none, 1},
      {mill, 0, 11, Refusal::notIdle, 10},
      {mill, -2, 9, Refusal::none, 9},
      {mill, -2, 11, Refusal::notIdle, 10},
      {{.least = 3, .most = 9}, 2, 3, Refusal::notIdle, {}},
  };
  // The last three rows are the edge cases. An idle count of -2 is treated as 0: 9 of the present
  // 10 may stay, though 10 - 2 would allow only 8. In the last row two idle workers cannot reach
  // the least of three, so there is no nearest number at all.
  for (const Case& c : cases) {
    EXPECT_EQ(c.limits.refusal(c.wanted, c.idle), c.refusal) << c.idle << " " << c.wanted;
    EXPECT_EQ(c.limits.nearest(c.wanted, c.idle), c.nearest) << c.idle << " " << c.wanted;
  }
}

/// A farm (2 to 8 workers at level 9), a barrack, an academy and two houses.
class WorkersTest : public CityTest {
 protected:
  static constexpr int64_t farm = 20001, barrack = 3001, academy = 4004;

  WorkersTest() {
    enterCity(R"([{"index": 4001, "defId": 10109}, {"index": 20001, "defId": 10309, "farmer": 3},
                  {"index": 3001, "defId": 10810, "farmer": 4}, {"index": 4004, "defId": 11309, "farmer": 2},
                  {"index": 10001, "defId": 10205}, {"index": 10002, "defId": 10202}])");
    // Two are idle. The plots above account for 3 + 4 + 2 = 9 workers, but the number at work is
    // the server's own figure and is not added up from them.
    setWorkers(20, 18);
  }
  void setWorkers(int all, int atWork) {
    receive(MsgType::CITY_UPDATE, fmt::format(R"({{"farmer": {}, "workFarmer": {}}})", all, atWork));
  }
  // Only for plots that do open the pop-over, since the result is dereferenced unchecked. The test
  // with a house calls openWorkers itself for that reason.
  allotPopOver& open(int64_t plot) {
    openWorkers(plot);
    stage.wait(0.5);
    return *winMgr::getWindow<allotPopOver>();
  }
  /// What was ordered last: plot, workers, and whether they build.
  std::vector<int64_t> ordered() {
    const Value list = sent.empty() ? Value() : sent.back().c["blist"];
    std::vector<int64_t> numbers;
    for (const Value& entry : list.items())
      for (const char* field : {"bid", "num", "build"}) numbers.push_back(entry[field].toInt());
    return numbers;
  }
  /// Of what the pop-over shows, "0:03:20".
  double secondsLeft() {
    const std::string time = stage.text("Text_time");
    const auto parts = me::splitStr(time, ':');
    return Value(parts[1]).toNumber() * 60 + Value(parts[2]).toNumber();
  }
  std::string total(WorkerJob job) { return stage.text(fmt::format("allotItem_{}/num", int(job))); }
};

TEST_F(WorkersTest, theSliderGivesWayToWhatCanBeHad) {
  open(farm);
  EXPECT_EQ(stage.text("Text_EditBox"), "3");
  EXPECT_EQ(stage.text("Text_maxWorker"), "/8");
  // 3 of 8 workers are 37.5 %, shown without the fraction.
  EXPECT_EQ(stage.text("Text_xiaolv2"), "37%");

  stage.slide("Slider_worker", 50);
  EXPECT_EQ(stage.text("Text_EditBox"), "4");
  // The farm has room for 8, but its 3 workers and the 2 idle ones make 5, so both the slider and
  // the button stop there. At the other end they stop at 2, the farm's least.
  stage.slide("Slider_worker", 100);  // 2 are idle
  EXPECT_EQ(stage.text("Text_EditBox"), "5");
  stage.tap("btn_add");
  EXPECT_EQ(stage.text("Text_EditBox"), "5");
  stage.slide("Slider_worker", 0);
  EXPECT_EQ(stage.text("Text_EditBox"), "2");
  stage.tap("btn_reduce");
  EXPECT_EQ(stage.text("Text_EditBox"), "2");
  // Nothing is being built here, so this field shows what two workers yield and not a time.
  EXPECT_EQ(stage.text("Text_time"),
            me::formatThousands(double(getOutputByWorkers(2, buildingState().building[farm]->getDef()))));

  stage.tap("allotPopOver/btn_ok");
  EXPECT_EQ(ordered(), (std::vector<int64_t>{farm, 2, 0}));
  EXPECT_FALSE(winMgr::getWindow<allotPopOver>());
}

TEST_F(WorkersTest, nothingIsOrderedWithoutOk) {
  open(farm);
  stage.tap("btn_add");
  // A tap beside the pop-over closes it and drops the change made before.
  stage.tap(Vec2{20, 20});
  EXPECT_FALSE(winMgr::getWindow<allotPopOver>());
  EXPECT_FALSE(hasSent(MsgType::CITY_BUILDING_FARMERCHANGE));
  openWorkers(10001);  // nobody works in a house
  EXPECT_FALSE(winMgr::getWindow<allotPopOver>());
}

TEST_F(WorkersTest, moreBuildersFinishSooner) {
  receive(MsgType::CITY_BUILDING_UPLEVEL,
          R"({"index": 20001, "defId": 10310, "farmer": 3, "countdown": 600000})");
  const Value& def = buildingState().buildingDateLine[farm]->getDef();
  open(farm);
  EXPECT_NEAR(secondsLeft(), 600, 2);
  stage.tap("btn_add");
  stage.tap("btn_add");
  const double share = getBuildTimeByWorkers(5, def) / getBuildTimeByWorkers(3, def);
  // Makes sure that the check below can tell a difference: below 0.95 the time falls by more than
  // 30 of the 600 seconds, well outside the tolerance of 3.
  ASSERT_LT(share, 0.95);
  EXPECT_NEAR(secondsLeft(), 600 * share, 3);
  stage.tap("allotPopOver/btn_ok");
  EXPECT_EQ(ordered(), (std::vector<int64_t>{farm, 5, 1}));

  open(farm);
  // The work ends while the pop-over is open. It has nothing left to speed up and must close by
  // itself within the wait.
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 20001, "defId": 10310})");
  stage.wait(1.1);
  EXPECT_FALSE(winMgr::getWindow<allotPopOver>());
}

TEST_F(WorkersTest, trainingAndResearchShowTheirTime) {
  // The time is that of one soldier: 5 * 12,000 ms make the 60 seconds expected below. The
  // research gives its 90,000 ms as a whole.
  receive(MsgType::CITY_P_SOLDIER, R"({"buildIndex": 3001, "defId": 101, "num": 5, "time": 12000})");
  receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 150101, "index": 4004, "countdown": 90000})");
  for (auto [plot, seconds] : {std::pair{barrack, 60}, {academy, 90}}) {
    open(plot);
    EXPECT_NEAR(secondsLeft(), seconds, 3);
    stage.tap("btn_add");
    // One more worker must save more than the 3 seconds of tolerance, or the change could not be
    // told from the clock running on.
    EXPECT_LT(secondsLeft(), seconds - 3);
    stage.tap("allotPopOver/btn_ok");
  }
}

TEST_F(WorkersTest, theListFollowsTheServer) {
  openAllotment();
  stage.wait(0.5);
  EXPECT_EQ(stage.text("free_num"), "2");
  EXPECT_EQ(stage.text("farmer_num_use"), "18");
  for (auto [job, workers] :
       {std::pair{JOB_FARMER, "3"}, {JOB_MILITARY, "4"}, {JOB_TECH, "2"}, {JOB_BUILDER, "0"}})
    EXPECT_EQ(total(job), workers) << job;

  // The order asks for the farm's full 8 although only two workers are idle. The server grants 5,
  // and the list shows what was granted and not what was asked.
  stage.tap("allotItem_1/Button_AllotMax");
  EXPECT_EQ(ordered(), (std::vector<int64_t>{farm, 8, 0}));
  receive(MsgType::CITY_BUILDING_FARMERCHANGE, R"({"list": [{"index": 20001, "build": 0, "farmer": 5}]})");
  setWorkers(20, 20);
  EXPECT_EQ(total(JOB_FARMER), "5");
  EXPECT_EQ(stage.text("free_num"), "0");
  // With nobody left to add, the button offers the way back down, to the farm's least of 2.
  EXPECT_TRUE(stage.shows("allotItem_1/Button_AllotMin"));
  stage.tap("allotItem_1/Button_AllotMin");
  EXPECT_EQ(ordered(), (std::vector<int64_t>{farm, 2, 0}));
}

TEST_F(WorkersTest, buildersLeaveTheListWithTheirSite) {
  // While the farm is a building site its four workers count as builders; the end of the work
  // takes them off that total at once, with the list still open.
  receive(MsgType::CITY_BUILDING_UPLEVEL,
          R"({"index": 20001, "defId": 10305, "countdown": 90000, "farmer": 4})");
  openAllotment();
  stage.wait(0.5);
  EXPECT_EQ(total(JOB_BUILDER), "4");
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 20001, "defId": 10305})");
  EXPECT_EQ(total(JOB_BUILDER), "0");
}

TEST_F(WorkersTest, moreComeWithNewHousesOrBetterOnes) {
  for (const int houses : {1, 13}) {  // the town centre allows 13
    // The count is set directly and no houses are added. With 1 of 13 the button leads to the shop
    // for another house; at the limit it leads to an existing one. Of the two houses, at levels 5
    // and 2, that is the one at plot 10002.
    change(buildingState()).buildingTypeNum.set("house", houses);
    openAllotment();
    stage.wait(0.5);
    stage.tap("Button_add");
    stage.wait(3);
    EXPECT_FALSE(winMgr::getWindow("allotLayer"));
    EXPECT_TRUE(winMgr::getWindow(houses == 1 ? "buildShopView" : "buildingOptMenuLayer"));
    if (houses == 13) EXPECT_EQ(stage.text("buildName"), "House Lv.2") << "the lowest";
    winMgr::removeAllWindows();
  }
}

TEST_F(WorkersTest, spotsCountWhereTheyAreWorked) {
  receive(MsgType::CITY_RAND_RESOURCE_UPDATE, R"({"list": [{"defId": 1, "place": 9001, "work": 1},
                                                           {"defId": 2, "place": 9002, "work": 2},
                                                           {"defId": 3, "place": 9003, "work": 3}]})");
  openAllotment();
  stage.wait(0.5);
  EXPECT_EQ(total(JOB_COLLECTER), "4");
  EXPECT_EQ(stage.text("caiji_farmer_num"), "4");
  // Spots have a total in the list, but a tap on their row opens no pop-over as a building's
  // would.
  stage.tap("allotItem_4/allotItem");
  EXPECT_FALSE(winMgr::getWindow<allotPopOver>());
}

}  // namespace
