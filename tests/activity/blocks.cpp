/*
 * Tests the building blocks of the activity windows on bare layouts, without opening an activity.
 * The bar and the list are filled directly, tapped through the stage, and judged by the texts
 * shown and by the message a tap sends.
 */
#include "activity/blocks/ChestBar.h"
#include "activity/blocks/RankList.h"
#include "tests/Stage.h"

TEST(activityBlocks, stepsAreEquallyLong) {
  const std::vector<double> goals{10, 100, 1000};
  // Each goal takes an equal third of the bar, however far it is from the one before. 55 lies
  // halfway between 10 and 100, so it gives 1/3 + 1/6 = 0.5, and beyond the last goal the part
  // stays at 1.
  for (auto [value, part] :
       {std::pair{0.0, 0.0}, {5.0, 1 / 6.0}, {10.0, 1 / 3.0}, {55.0, 0.5}, {5000.0, 1.0}})
    EXPECT_NEAR(stepsReached(value, goals), part, 1e-9) << value;
  // Without goals there is nothing to divide by, and the result must be 0.
  EXPECT_EQ(stepsReached(5, {}), 0);
}

TEST(activityBlocks, chestsShowWhatIsInThemOrGiveIt) {
  Stage stage;
  auto& panel = stage.open<View>("chestBar");
  const Value items = parseJson("[[9008, 50]]");
  ChestBar(panel).show({{"10", ClaimState::claimed, items},
                        {"100", ClaimState::ready, items, {MsgType::ACTIVITY_UPDATE_DETAIL, "claimed"}},
                        {"1,000", ClaimState::locked, items}},
                       0.5);
  stage.shot("chestBar");
  stage.tap("chest[1]/box");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_UPDATE_DETAIL), R"("claimed")");
  // The locked chest opens a view of its contents, where the ready one above sent its message.
  stage.tap("chest[2]/box");
  EXPECT_EQ(stage.text("giftDetailCell/p_reward_num"), "50");
}

TEST(activityBlocks, rankingsLeadToTheOwnPlace) {
  Stage stage;
  RankList ranks(stage.open<View>("rankList"));
  std::vector<RankList::Entry> entries;
  for (int i = 1; i <= 50; ++i) entries.push_back({"Lord " + std::to_string(i), "1,000"});
  ranks.show(entries, 0);
  stage.tap("myRank");
  EXPECT_EQ(stage.text("myRank"), "Not ranked");
  ranks.show(entries, 40);
  stage.tap("myRank");
  stage.wait(1);
  // Places count from 1 and rows from 0, so place 40 is row 39.
  EXPECT_TRUE(stage.shows("rank[39]/Image_own"));
  stage.shot("rankList");
  ranks.show(entries, 150);  // the list does not reach so far
  stage.tap("myRank");
  stage.wait(1);
  EXPECT_TRUE(stage.shows("rank[49]"));
}
