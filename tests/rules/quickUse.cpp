/*
 * Checks which items are picked to cover a need, and how items that serve more than one job are
 * then replaced by plain ones. Stacks are written as short texts: stacks() turns them into items,
 * chooseItems() picks, spareUniversalItems() exchanges, and written() turns the result back into a
 * text to compare.
 */
#include "rules/quickUse.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

/// "2x5000 10x1000" or, for more than one job, "1x60*".
UsedItems stacks(const std::string& text) {
  UsedItems items;
  std::istringstream words(text);
  for (std::string word; words >> word;) {
    // Each stack gets its place, from 1 on, as its uid.
    UsedItem item{.uid = int64_t(items.size()) + 1, .isUniversal = word.ends_with('*')};
    char x = 0;
    // x takes in the letter between the numbers, and reading the effect stops at a star.
    std::istringstream(word) >> item.count >> x >> item.effect;
    items.push_back(item);
  }
  return items;
}

// Prints how many are used, not how many are owned.
std::string written(const UsedItems& chosen) {
  std::ostringstream text;
  for (const UsedItem& item : chosen)
    text << (text.tellp() > 0 ? " " : "") << item.used << 'x' << item.effect << (item.isUniversal ? "*" : "");
  return text.str();
}

}  // namespace

TEST(quickUse, coversTheNeedWithLittleWaste) {
  // A shortfall is not accepted while items remain: for 2,500, two of 1000 would lack just 500, so
  // a third is taken. A need of 0 still takes the smallest item, and items without effect are left
  // alone.
  struct {
    const char* owned;
    double missing;
    const char* chosen;
  } cases[] = {
      {"10x1000 2x10000", 12'000, "1x10000 2x1000"},
      {"1x10000 5x1000", 9'600, "1x10000"},
      {"2x1000 1x5000", 2'300, "1x5000"},
      {"2x1000 1x5000", 2'000, "2x1000"},
      {"3x1000", 9'000, "3x1000"},  // all there is
      {"3x1000", 2'600, "3x1000"},
      {"3x1000", 2'500, "3x1000"},
      {"1x1000 1x5000", 0, "1x1000"},
      {"1x1000 1x1501", 1'001, "1x1501"},
      {"", 500, ""},
      {"4x0", 500, ""},
      {"1000000000x1", 999'999'999, "999999999x1"},
  };
  for (const auto& c : cases)
    EXPECT_EQ(written(chooseItems(stacks(c.owned), c.missing, 500)), c.chosen) << c.owned;
}

TEST(quickUse, keepsItemsThatServeEveryJob) {
  constexpr double margin = 300;
  // An exchange needs plain items of exactly the same effect: 12 * 300 replace one 3600, but 5 *
  // 300 are too few and the universal ones stay.
  struct {
    const char* owned;
    double seconds;
    const char* chosen;
  } cases[] = {
      {"1x3600* 1x3600", 3600, "1x3600"},        {"12x300 1x3600*", 3600, "12x300"},
      {"1x1800 3x1200 1x3600*", 3600, "3x1200"}, {"1x1800 1x1200 2x300 1x3600*", 3600, "1x1800 1x1200 2x300"},
      {"5x300 2x3600*", 7200, "2x3600*"},        {"12x300 2x3600*", 7200, "1x3600* 12x300"},
  };
  for (const auto& c : cases) {
    const UsedItems owned = stacks(c.owned), chosen = chooseItems(owned, c.seconds, margin);
    const UsedItems spared = spareUniversalItems(chosen, owned);
    EXPECT_EQ(written(spared), c.chosen) << c.owned;
    EXPECT_EQ(effectOf(spared), effectOf(chosen));
  }
}
