/*
 * Checks the rules for warships: their power, the caps on their levels, the chance of extra
 * rewards on voyages, the experience of technologies and the order of parts. The fixture loads
 * small tables for one type of ship. Ships are made straight from JSON, while technologies and
 * parts in the bag come through messages.
 */
#include "rules/ships.h"

#include "tests/model/ModelTest.h"

namespace {

struct ShipRules : ModelTest {
  ShipRules() {
    // Level 3 needs an item, which makes it the cap in these tests; its exp of 60 is what a ship
    // of level 2 must have gathered to stand before it.
    rows("ship_data", R"([
        {"id": 11, "type": 1, "lv": 1, "nextid": 12, "needItem": "9:5", "fight": 100},
        {"id": 12, "type": 1, "lv": 2, "nextid": 13, "exp": 50, "fight": 200},
        {"id": 13, "type": 1, "lv": 3, "nextid": 14, "exp": 60, "needItem": "9:8", "fight": 300},
        {"id": 14, "type": 1, "lv": 4, "nextid": 0, "exp": 70, "fight": 400}])");
    // The second skill is listed first, so skillsOf() has to sort by order to begin with 20.
    rows(
        "ship_skill",
        R"([{"id": 21, "type": 1, "lv": 1, "order": 2, "fight": 30}, {"id": 20, "type": 1, "lv": 1, "order": 1}])");
    rows("ship_tech", R"([
        {"id": 1, "type": 1, "order": 1, "level": 0, "nextid": 2, "fight": 7},
        {"id": 2, "type": 1, "order": 1, "level": 1, "nextid": 3, "needItem": 100, "fight": 50},
        {"id": 3, "type": 1, "order": 1, "level": 2, "needItem": 200}])");
  }
  static shipData ship(std::string_view content) { return shipData(parseJson(content)); }
};

TEST_F(ShipRules, powerIsThatOfHullCrewAndTechnology) {
  receive(MsgType::MSG_WARSHIP_INIT, R"({"list": []})");
  // The hull of row 12, its one skill, and level 0 of the technology, which counts although the
  // message lists nothing.
  EXPECT_EQ(shipPower(ship(R"({"type": 1, "defId": 12, "skills": [{"defId": 21}]})")), 200 + 30 + 7);
  EXPECT_EQ(skillsOf(1).front()["id"].toInt(), 20);
}

TEST_F(ShipRules, capsHoldShipsBackUntilTheyAreBroken) {
  // At 59 of 60 the ship is not held yet, and with overfull set the cap is already behind it. From
  // level 1 the cap is seen ahead, but cannot be broken from there.
  const struct {
    const char* ship;
    bool isAtCap;
    int64_t next;  // level behind the cap; 0: none
  } cases[] = {{R"({"defId": 11, "exp": 50})", false, 3},
               {R"({"defId": 12, "exp": 59})", false, 3},
               {R"({"defId": 12, "exp": 60})", true, 3},
               {R"({"defId": 12, "exp": 60, "overfull": 2})", false, 0},
               {R"({"defId": 14, "overfull": 2})", false, 0}};
  for (const auto& [entry, isHeld, next] : cases) {
    EXPECT_EQ(isAtCap(ship(entry)), isHeld) << entry;
    EXPECT_EQ(nextBreakthrough(ship(entry))["lv"].toInt(), next) << entry;
  }
  const Value behind = nextBreakthrough(ship(cases[0].ship));
  EXPECT_FALSE(canBreakThrough(ship(cases[0].ship), behind)) << "a level below the cap";
  EXPECT_TRUE(canBreakThrough(ship(cases[2].ship), behind));
}

TEST_F(ShipRules, strongAndFittingShipsBringMore) {
  // Probabilities are hundredths of a percent. A ship as strong as asked adds 50: 20 + 10 + 50 is
  // 80, and without the fitting type 70. With a quarter of the strength it adds 12.5, and the sum
  // stops at 100.
  const struct {
    const char* voyage;
    double chance;
  } cases[] = {{R"({"type": 1, "probability": 2000, "extprobability": 1000, "fight": 200})", 80},
               {R"({"type": 2, "probability": 2000, "extprobability": 1000, "fight": 200})", 70},
               {R"({"type": 2, "probability": 2000, "fight": 800})", 32.5},
               {R"({"type": 1, "probability": 9000, "fight": 100})", 100}};
  for (const auto& [voyage, chance] : cases)
    EXPECT_DOUBLE_EQ(extraRewardChance(ship(R"({"type": 1, "defId": 12})"), parseJson(voyage)), chance)
        << voyage;
}

TEST_F(ShipRules, experienceGoesThroughLevels) {
  // Experience counts within a level, and the next row says how much that level takes: from 30 of
  // 100 to 10 in the next is 70 + 10, and one level further 200 more. A step back gains 0.
  const auto tech = [](int64_t id, int64_t exp) {
    return warshipTechData{cfgStore().row(CfgType::SHIP_TECH, id), exp};
  };
  EXPECT_EQ(gainedExperience(tech(1, 30), tech(1, 40)), 10);
  EXPECT_EQ(gainedExperience(tech(1, 30), tech(2, 10)), 80);
  EXPECT_EQ(gainedExperience(tech(1, 30), tech(3, 10)), 280);
  EXPECT_EQ(gainedExperience(tech(3, 0), tech(1, 40)), 0);
}

TEST_F(ShipRules, usedPartsComeFirst) {
  rows(
      "ship_refix_skill",
      R"([{"id": 1, "type": 1, "level": 1, "quality": 5}, {"id": 2, "type": 1, "level": 2, "quality": 5}, {"id": 3, "type": 2}])");
  receive(MsgType::MSG_SHIP_REFIT_BAG,
          R"({"shipArmours": [{"id": 7, "defid": 1}, {"id": 8, "defid": 1, "location": 4},
      {"id": 9, "defid": 3}, {"id": 10, "defid": 2}, {"id": 11, "defid": 2, "location": 1}]})");
  std::vector<int64_t> ids;
  for (const ShipPart& part : shipParts(1)) ids.push_back(part.id);
  // Parts with a location come first; 9 is missing because it is of another type.
  EXPECT_EQ(ids, (std::vector<int64_t>{11, 8, 7, 10}));
  // 7 and 10 both lie unused and have quality 5, but differ in level; only one counts as spare.
  EXPECT_EQ(spareParts(5), 1);
}

}  // namespace
