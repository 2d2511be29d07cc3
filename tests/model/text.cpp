/*
 * Checks the helpers that split texts, write numbers, durations and moments, and clean what a
 * player types. Most checks walk a list of pairs of input and expected text, chosen around the
 * limits where rounding, signs or units change. The test of moments changes the time zone of the
 * whole process and has to put it back.
 */
#include "model/text.h"

#include <ctime>

#include "tests/EngineStage.h"

TEST(text, splitsAtEverySeparator) {
  using Parts = std::vector<std::string_view>;
  EXPECT_EQ(me::splitStr("a:b", ':'), (Parts{"a", "b"}));
  // A separator at either end gives an empty part. An empty input gives no part at all rather than
  // one empty one.
  EXPECT_EQ(me::splitStr(":a:", ':'), (Parts{"", "a", ""}));
  EXPECT_EQ(me::splitStr("a", ':'), Parts{"a"});
  EXPECT_EQ(me::splitStr("", ':'), Parts{});
}

TEST(text, thousandsAreSetApart) {
  // Fractions are rounded down, not cut off: -1234567.1 becomes -1,234,568. The minus is no digit,
  // so -100 gets no comma.
  for (auto [number, text] : {std::pair{0.4, "0"},
                              {999, "999"},
                              {1000, "1,000"},
                              {1234.9, "1,234"},
                              {-1234567.1, "-1,234,568"},
                              {-100, "-100"}})
    EXPECT_EQ(me::formatThousands(number), text);
  EXPECT_EQ(me::formatThousands(1234567, "."), "1.234.567");
}

TEST(text, numbersAndDurations) {
  EngineStage stage;
  // Rounds to two decimals and drops zeros at the end, so 1999.999 becomes 2,000. Cutting off
  // instead would turn 0.29 into 0.28, as 0.29 * 100 lies just below 29 in a double. What rounds
  // to zero loses its minus, and a huge number is written with an exponent.
  for (auto [number, text] : {std::pair{0.0, "0"},
                              {1234567.0, "1,234,567"},
                              {-1234.0, "-1,234"},
                              {0.25, "0.25"},
                              {1999.999, "2,000"},
                              {4.5, "4.5"},
                              {0.29, "0.29"},
                              {3.05, "3.05"},
                              {-0.001, "0"},
                              {-0.5, "-0.5"},
                              {1e30, "1e+30"}})
    EXPECT_EQ(me::formatNumber(number), text);
  // Parts of a second are dropped and negative times show as zero. 183909 seconds are 51 hours, 5
  // minutes and 9 seconds: the first form lets the hours run past 24, the second splits off 2 days
  // and leaves 3 hours.
  for (auto [seconds, left, activity] : {std::tuple{0.0, "0:00:00", "0:00:00"},
                                         {3661.9, "1:01:01", "1:01:01"},
                                         {-5.0, "0:00:00", "0:00:00"},
                                         {86399.0, "23:59:59", "23:59:59"},
                                         {183909.0, "51:05:09", "2d 03:05:09"}}) {
    EXPECT_EQ(me::formatTimeLeft(seconds), left);
    EXPECT_EQ(me::formatActTimeLeft(seconds), activity);
  }
}

TEST(text, momentsInThePlayersTimeZone) {
  const char* before = std::getenv("TZ");
  // Copied because setenv may make the pointer from getenv invalid; later the pointer is only
  // compared with null.
  const std::string zone = before ? before : "";
  // In TZ the sign counts westwards, so -2 lies east. 22:05:09 becomes 00:05:09 of the next day,
  // which shows that the date moves too.
  setenv("TZ", "XYZ-2", 1);  // two hours east of Greenwich
  tzset();
  const double ms = 1'709'676'309'000;  // 5 March 2024, 22:05:09 in Greenwich
  EXPECT_EQ(me::formatDate(ms), "2024/03/06");
  EXPECT_EQ(me::formatDateTime(ms), "2024/03/06 00:05");
  // The two date functions take milliseconds, the two clock functions seconds.
  EXPECT_EQ(me::formatClockTime(ms / 1000), "00:05:09");
  EXPECT_EQ(me::formatScheduleTime(ms / 1000), "00:05");
  // A zone that was not set before must be unset again, since an empty one is not the same. tzset
  // then makes the C library read it anew for later tests.
  before ? setenv("TZ", zone.c_str(), 1) : unsetenv("TZ");
  tzset();
}

TEST(text, ranksAndTypedTexts) {
  EngineStage stage;
  // Ranks 0 and 5 lie outside the known ones and add nothing to the text.
  EXPECT_EQ(me::degreeName(1) + me::degreeName(4) + me::degreeName(0) + me::degreeName(5), "LeaderMember");
  // The wide space is trimmed like a plain one, and a line break inside the text stays. Control
  // characters and bytes that are not UTF-8 go before the trimming, so the space behind \x02 goes
  // too. The joiners within the family emoji must stay, or it would fall apart into single people.
  for (auto [typed, clean] : {std::pair{"", ""},
                              {" \n　 ", ""},
                              {"  Hi you \n", "Hi you"},
                              {"a\nb\x01\x7f\xff", "a\nb"},
                              {"\x02 x", "x"},
                              {"家 <b>&👨‍👩‍👧", "家 <b>&👨‍👩‍👧"}})
    EXPECT_EQ(me::cleanInputText(typed), clean);
}
