/*
 * Checks how soldiers are picked for a march: by a preference, by the load to carry, from a saved
 * team or row by row. The fixture supplies four kinds whose speed, load and training time differ,
 * so that each order of picking gives other counts.
 */
#include "rules/ArmyChoice.h"

#include "tests/model/ModelTest.h"

class ArmyChoiceTest : public ModelTest {
 protected:
  ArmyChoiceTest() {
    rows("cfg_soldier", R"([
        {"id": 101, "bigType": 1, "soldierType": 1, "speed": 8, "carry": 10, "fight": 4, "traintime": 10},
        {"id": 102, "bigType": 1, "soldierType": 2, "speed": 8, "carry": 20, "fight": 6, "traintime": 30},
        {"id": 201, "bigType": 2, "soldierType": 2, "speed": 14, "carry": 5, "fight": 5, "traintime": 20},
        {"id": 501, "bigType": 99, "speed": 1, "carry": 0, "fight": 9, "traintime": 90}])");
  }
  static ArmyChoice army(std::map<int64_t, int64_t> owned) {
    ById<soldierNumData> soldiers;
    for (auto [id, num] : owned) soldiers.put(id, std::make_shared<soldierNumData>(id, num));
    return ArmyChoice(soldiers);
  }
  static std::map<int64_t, int64_t> chosen(const ArmyChoice& army) {
    std::map<int64_t, int64_t> counts;
    // Rows with nobody chosen are left out, so the expected maps name only kinds that march.
    for (const auto& row : army.rows)
      if (row.chosen) counts[row.defId] = row.chosen;
    return counts;
  }
};
using Counts = std::map<int64_t, int64_t>;

TEST_F(ArmyChoiceTest, isFilledAsThePlayerLikes) {
  ArmyChoice all = army({{101, 50}, {102, 30}, {201, 30}, {501, 1000}});
  // FILL_EVEN shares by what is owned: 100 of 110 gives 45.45, 27.27 and 27.27, and the one left
  // after rounding down goes to 101, making 46. The thousand of 501 count neither in that sum nor
  // in any result.
  const std::tuple<int64_t, int64_t, Counts> cases[] = {
      {FILL_COSTLY, 40, {{102, 30}, {201, 10}}},
      {FILL_FAST, 40, {{201, 30}, {101, 10}}},
      {FILL_CARRY, 40, {{102, 30}, {101, 10}}},
      {FILL_EVEN, 100, {{101, 46}, {102, 27}, {201, 27}}},
      {FILL_EVEN, 500, {{101, 50}, {102, 30}, {201, 30}}},
      {FILL_INFANTRY, 90, {{102, 30}, {101, 50}, {201, 10}}},
      {FILL_CAVALRY, 40, {{201, 30}, {102, 10}}},
      {FILL_FORT, 60, {{101, 50}, {102, 10}}},
      {FILL_NONE, 40, {}},
      {FILL_EVEN, -1, {}},
  };
  for (const auto& [mode, limit, expected] : cases) {
    all.fill(mode, limit);
    EXPECT_EQ(chosen(all), expected) << mode << " " << limit;
  }
  ArmyChoice nobody;
  nobody.fill(FILL_EVEN, 100);
  EXPECT_EQ(nobody.total(), 0);
}

TEST_F(ArmyChoiceTest, carriesNoMoreThanItMust) {
  ArmyChoice all = army({{101, 50}, {102, 30}, {201, 30}});
  // Thirty of 102 carry 600 and ten of 101 the other 100. For 701 eleven would do, but the third
  // argument brings one more.
  all.fillToCarry(700, 1000);
  EXPECT_EQ(chosen(all), (Counts{{102, 30}, {101, 10}}));
  all.fillToCarry(701, 1000, 1);
  EXPECT_EQ(chosen(all), (Counts{{102, 30}, {101, 12}}));
  all.fillToCarry(1e9, 1000, 1);  // never more than there are
  EXPECT_EQ(chosen(all), (Counts{{101, 50}, {102, 30}, {201, 30}}));
  all.fillToCarry(700, 35);
  EXPECT_EQ(all.total(), 35);
}

TEST_F(ArmyChoiceTest, takesASavedTeamAsFarAsItGoes) {
  ArmyChoice all = army({{101, 3000}, {102, 900}, {201, 5}});
  EXPECT_EQ(all.fillFrom({{101, 1000}, {102, 500}}, 2000), std::vector<int64_t>{});
  EXPECT_EQ(chosen(all), (Counts{{101, 1000}, {102, 500}}));

  // 3,000 where 2,000 may go: two thirds of each, and nobody's place stays empty.
  EXPECT_EQ(all.fillFrom({{101, 1999}, {102, 1001}}, 2000), std::vector<int64_t>{});
  // The exact shares are 1332.67 and 667.33; rounded down they leave one place, which goes to 102.
  EXPECT_EQ(chosen(all), (Counts{{101, 1332}, {102, 668}}));

  EXPECT_EQ(all.fillFrom({{102, 500}, {201, 50}, {999, 1}}, 2000), (std::vector<int64_t>{201, 999}));
  EXPECT_EQ(chosen(all), (Counts{{102, 500}, {201, 5}}));
  EXPECT_EQ(all.rows.back().defId, 101);  // those who stay at home come last
}

TEST_F(ArmyChoiceTest, changesAreCutToTheLimit) {
  ArmyChoice all = army({{101, 50}, {102, 30}});
  auto& row = all.rows[0];
  EXPECT_TRUE(all.choose(row, 20, 40));
  // Only 20 of the 40 places are free, so the wish for 30 is cut and reported as false.
  EXPECT_FALSE(all.choose(all.rows[1], 30, 40));
  EXPECT_EQ(all.rows[1].chosen, 20);
  EXPECT_FALSE(all.choose(row, 20, 10));  // a smaller room than what the other rows hold
  EXPECT_EQ(row.chosen, 0);
  EXPECT_TRUE(all.choose(row, -5, 40));
  // What is owned is applied before the limit: 999 would not fit beside the 20 already chosen, yet
  // the answer is true.
  EXPECT_TRUE(all.choose(row, 999, 1000));
  EXPECT_EQ(row.chosen, row.num);
}
