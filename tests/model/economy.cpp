/*
 * Checks prices, job times, rune attributes and altar levels against results worked out by hand. A
 * test loads small config tables with rows and fills user first, because the functions under test
 * read both.
 */
#include "model/economy.h"

#include "tests/model/ModelTest.h"

// A bracket includes its upper bound, so 60 costs 2 and 61 costs 1. Past the last bound, 7200
// keeps the last price.
TEST_F(ModelTest, gemsCostByBracket) {
  rows("cfg_const", R"([{"id": 2, "data": "60:2,3600:1"}])");
  for (auto [amount, price] : {std::pair{-1, 0}, {0, 0}, {30, 2}, {60, 2}, {61, 1}, {7200, 1}})
    EXPECT_EQ(getGemPrice(PRICE_JOB_TIME, amount), price) << amount;
  EXPECT_EQ(getGemPrice(11, 30), 2);
  EXPECT_EQ(getGemPrice(99, 30), 0);
}

TEST_F(ModelTest, finishingAtOnceCostsTheTimeAndWhatIsMissing) {
  rows(
      "cfg_const",
      R"([{"id": 1, "data": "1000000:1"}, {"id": 3, "data": "1000000:1"}, {"id": 4, "data": "1000000:0.5"}])");
  user.food = 100;
  user.propertyValue = Value::table({{"BuildTime", 0.25}, {"StrongholdBuildSpeed", 0.75}, {"FreeTime", 300}});
  // Time costs 1000 / 1.25 = 800, less 300 of FreeTime. The missing 300 - 100 = 200 food adds 100
  // at 0.5 each.
  EXPECT_DOUBLE_EQ(getFinishNowGems({.stock = {300}, .time = 1000, .index = 1}), 800 - 300 + 100);
  // With true, FreeTime is not taken off. The 100 food covers a stock of 90.
  EXPECT_DOUBLE_EQ(getFinishNowGems({.stock = {90}, .time = 1000, .index = 1}, true), 800);
  EXPECT_DOUBLE_EQ(getFinishNowGems({.time = 1000, .index = 1, .tech = 0}), 700);
  EXPECT_DOUBLE_EQ(getFinishNowGems({.time = 1980, .index = 1, .tech = 2}, true), 1000);  // capped
  // 60 / 1.25 is below FreeTime, so the time part stops at 0 and only the food is paid.
  EXPECT_DOUBLE_EQ(getFinishNowGems({.stock = {300}, .time = 60, .index = 1}), 100);
  EXPECT_DOUBLE_EQ(getFinishNowGems({.time = 1000, .index = 3}), 1000);
}

TEST_F(ModelTest, workersShortenTimesAndRaiseOutput) {
  rows("lord_info", R"([{"key": "BuildTime", "isPercent": 1}, {"key": "TechTime", "isPercent": 0}])");
  rows("building", R"([{"id": 5, "type": "college", "infarmer": 2, "inmaxfarmer": 6}])");
  rows("tech_update", "[]");
  user.propertyValue = Value::table({{"BuildTime", 1}, {"TechTime", 1}});
  // An empty range of workers, 3 to 3, gives the first value instead of dividing by zero.
  EXPECT_EQ(lerpByWorkers(7, 3, 3, 50, 10), 50);
  const Value row = parseJson(R"({"farmer": 1, "maxfarmer": 5, "time": 100, "time2": 60,
                                  "infarmer": 0, "inmaxfarmer": 4, "out1": 10, "out2": 21})");
  // Three workers are midway from 1 to 5, so the time is 80, which a BuildTime of 1 halves.
  EXPECT_EQ(getBuildTimeByWorkers(3, row), 40);
  // 18.6 loses its fraction.
  EXPECT_EQ(getOutputByWorkers(2, row), 18);  // 1.2 * 15.5

  const Value tech = parseJson(R"({"id": 9, "time1": 100, "time2": 20})");
  EXPECT_EQ(getTechTimeByWorkers(tech, 4), 100);  // no building researches it
  receive(MsgType::CITY_BUILDING_INIT, R"({"list": [{"index": 30, "defId": 5}]})");
  // The order ties tech 9 to the college at index 30, whose range of 2 to 6 puts 4 workers midway
  // from 100 to 20.
  receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 9, "index": 30})");
  EXPECT_EQ(getTechTimeByWorkers(tech, 4), 60);
  EXPECT_EQ(getTechTimeByWorkers(tech, 4, "tower"), 100);
}

// Level 1 gives the low end of a range and level 30 the high end. Rune 3 and the empty rune 4 add
// nothing, and the order follows the list passed in.
TEST_F(ModelTest, runesGrowThroughTheirRange) {
  rows("rune_property",
       R"([{"id": 1, "type": 1, "property": "Atk:0.01|0.05"}, {"id": 2, "type": 2, "property": "Carry:10|40"},
                            {"id": 3, "type": 3, "property": "Atk:1|2"}, {"id": 4, "type": 1, "property": ""}])");
  auto texts = [](int64_t level) {
    std::string all;
    for (const RuneAptAttr& attr : getRuneAptAttrs(level, Value::list({2, 4, 3, 1})))
      all += attr.k + " " + attr.v + attr.unit + " ";
    return all;
  };
  EXPECT_EQ(texts(1), "Carry 10 Atk 1.00% ");
  EXPECT_EQ(texts(30), "Carry 40 Atk 5.00% ");
}

TEST_F(ModelTest, altarsAllowLevels) {
  rows("building", R"([{"id": 1, "type": "altar", "ext": "a:2,rune:15"}, {"id": 2, "type": "house"}])");
  EXPECT_EQ(getAltarBuildingRows().size(), 1u);
  EXPECT_EQ(getAltarExtLevel(1).toInt(), 15);
  EXPECT_FALSE(getAltarExtLevel(7));
}
