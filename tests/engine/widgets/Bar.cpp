/*
 * Checks how a bar turns a part of a whole into percent.
 */
#include "engine/ui/Bar.h"

#include "tests/EngineStage.h"

TEST(Bar, aPartOfAWholeIsClampedAndNothingOfNothingIsEmpty) {
  EngineStage stage;
  Bar bar;
  struct {
    double part, whole, percent;
  } cases[] = {{1, 4, 25}, {9, 4, 100}, {-1, 4, 0}, {0, 0, 0}, {5, 0, 100}};
  // With a whole of 0, a part of 0 gives 0 and 5 gives 100.
  for (auto& c : cases) {
    bar.setFraction(c.part, c.whole);
    EXPECT_EQ(bar.percent(), c.percent) << c.part << " of " << c.whole;
  }
  bar.setPercent(12.5);
  EXPECT_EQ(bar.fraction(), 0.125);
}
