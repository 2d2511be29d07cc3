#include "model/text.h"

#include <gtest/gtest.h>

TEST(text, splitsAtEverySeparator) {
  using Parts = std::vector<std::string_view>;
  EXPECT_EQ(me::splitStr("a:b", ':'), (Parts{"a", "b"}));
  EXPECT_EQ(me::splitStr(":a:", ':'), (Parts{"", "a", ""}));
  EXPECT_EQ(me::splitStr("a", ':'), Parts{"a"});
  EXPECT_EQ(me::splitStr("", ':'), Parts{});
}

TEST(text, thousandsAreSetApart) {
  for (auto [number, text] :
       {std::pair{0.4, "0"}, {999, "999"}, {1000, "1,000"}, {-1234567.9, "-1,234,567"}, {-100, "-100"}})
    EXPECT_EQ(me::formatThousands(number), text);
  EXPECT_EQ(me::formatThousands(1234567, "."), "1.234.567");
}
