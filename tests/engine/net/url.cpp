/*
 * Checks that encoding and decoding a URL value undo each other.
 */
#include "engine/net/url.h"

#include <gtest/gtest.h>

TEST(url, valuesSurviveAQuery) {
  EXPECT_EQ(urlEncode("a b&c=\xe5\x90\x8d+%-._~"), "a%20b%26c%3D%E5%90%8D%2B%25-.%5F%7E");
  for (std::string value : {"", "plain", "50%", "%zz", "a+b c\r\n", "名字#?/"})
    EXPECT_EQ(urlDecode(urlEncode(value)), value);
}

TEST(url, pathsKeepTheirShape) {
  EXPECT_EQ(urlEncodePath("a b/c_1/城?#%.png"), "a%20b/c_1/%E5%9F%8E%3F%23%25.png");
}

// A lone % stays: %%41 gives %A, while + becomes a space.
TEST(url, whatIsNoCodeStaysAsItIs) { EXPECT_EQ(urlDecode("a+b%4g%%41%4"), "a b%4g%A%4"); }
