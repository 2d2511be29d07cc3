/*
 * Checks how marches on the map are read: where an army is by the clock, who may give it orders,
 * and whether a repeated message still means the same march. The marches arrive through receive()
 * and are read back from troopData by id, so a new message with the same id changes what is found
 * there. Only alongWay() is tested on plain points.
 */
#include "rules/march/marchWay.h"

#include <fmt/format.h>

#include "model/WorldMapData.h"
#include "model/records/map.h"
#include "protocol/codes.h"
#include "rules/march/marchKinds.h"
#include "tests/change.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, anArmyIsWhereTheClockSays) {
  // 75 of 100 seconds are left, so a quarter is done. The share follows from the clock at the
  // moment of asking and stops at 1; a march without duration counts as arrived.
  receive(MsgType::WORLD_ARMY_DP, R"({"list": [
      {"id": 7, "status": 43, "ox": 1, "oy": 1, "x": 5, "y": 1, "list": [{"x": 3, "y": 1}], "time": 100000, "countdown": 75000}]})");
  const auto march = worldMapData().troopData[7];
  EXPECT_EQ(wayOf(*march), (std::vector<Tile>{{1, 1}, {3, 1}, {5, 1}}));
  EXPECT_DOUBLE_EQ(progressOf(*march), 0.25);
  skip(50);  // also while nobody looks, or the phone sleeps
  EXPECT_DOUBLE_EQ(progressOf(*march), 0.75);
  skip(500);
  EXPECT_DOUBLE_EQ(progressOf(*march), 1);
  change(*march).time = 0;
  EXPECT_EQ(progressOf(*march), 1);

  // The legs are 30 and 10 long, 40 together: 0.875 of that is 35, which is 5 into the second leg.
  // The end belongs to the last leg, not to one after it.
  const Vec2 way[] = {{0, 0}, {30, 0}, {30, 10}};
  for (auto [part, at, leg] :
       {std::tuple{0.0, Vec2{0, 0}, 0u}, {0.5, {20, 0}, 0u}, {0.875, {30, 5}, 1u}, {1.0, {30, 10}, 1u}}) {
    EXPECT_EQ(alongWay(way, part).at, at) << part;
    EXPECT_EQ(alongWay(way, part).leg, leg) << part;
  }
  EXPECT_EQ(alongWay({}, 0.5).at, Vec2());
}

TEST_F(ModelTest, everyKindOfMarchHasItsOrder) {
  // The leader part is pasted into the JSON, so an empty text leaves the field out. For a joined
  // rally a missing leader counts like 1, and an unknown status may be ordered.
  const auto may = [&](int64_t status, std::string_view leader) {
    receive(MsgType::WORLD_ARMY_DP,
            R"({"list": [{"id": 7, "status": )" + std::to_string(status) + std::string(leader) + "}]}");
    return mayOrder(*worldMapData().troopData[7]);
  };
  EXPECT_TRUE(may(TROOP_STATE_ATTACK, ""));
  EXPECT_FALSE(may(TROOP_STATE_RALLY_JOINED, R"(, "leader": 0)"));
  EXPECT_TRUE(may(TROOP_STATE_RALLY_JOINED, R"(, "leader": 1)"));
  EXPECT_TRUE(may(TROOP_STATE_RALLY_JOINED, ""));
  EXPECT_FALSE(may(TROOP_STATE_RALLY_MARCH, ""));
  EXPECT_TRUE(may(-55, ""));
}

TEST_F(ModelTest, aMarchThatIsToldOfAgainIsTheSame) {
  const auto march = [&](int64_t id, int64_t status, int64_t countdown) {
    receive(MsgType::WORLD_ARMY_DP,
            fmt::format(R"({{"list": [{{"id": {}, "status": {}, "x": 5, "time": 90000, "countdown": {}}}]}})",
                        id, status, countdown));
    // Returns a copy, because the next message for this id may change the stored march.
    return *worldMapData().troopData[id];
  };
  const worldTroopData first = march(7, 43, 60'000);
  skip(20);
  // After 20 seconds 40 should be left; half a second off is tolerated, 20 seconds are not.
  EXPECT_TRUE(isSameWay(first, march(7, 43, 39'500)));
  EXPECT_FALSE(isSameWay(first, march(7, 43, 20'000)));  // somebody has hurried it
  EXPECT_FALSE(isSameWay(first, march(7, 40, 40'000)));
}
