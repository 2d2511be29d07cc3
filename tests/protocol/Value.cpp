/*
 * Checks Value, which holds nothing, a truth value, a number, a text, a list or a table, and the
 * JSON reader and writer built on it. Reading never fails: what is missing or of the wrong kind
 * gives nothing or the caller's fallback. Lists and tables are shared between copies of a Value,
 * so a write through one shows in the others until copy() separates them.
 */
#include "protocol/Value.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

TEST(Value, readsWhatItHoldsAndNothingElse) {
  const double infinite = std::numeric_limits<double>::infinity();
  struct Case {
    Value value;
    std::optional<double> number;
    int64_t whole;  // -1 where there is none
    bool truth;     // false where there is none
    std::string text;
  };
  // Fractions are cut towards zero (-2.75 gives -2) and 1e30 is held at INT64_MAX. The text
  // 9007199254740993 is 2^53 + 1, which a double cannot hold, so toInt has to read the digits
  // themselves rather than go through number().
  const Case cases[] = {
      {{}, {}, -1, false, "-"},
      {true, {}, -1, true, "true"},
      {0, 0, 0, false, "0"},
      {12, 12, 12, true, "12"},
      {12.0, 12, 12, true, "12"},
      {-2.75, -2.75, -2, true, "-2.75"},
      {0.1 + 0.2, 0.1 + 0.2, 0, true, "0.3"},
      {1e30, 1e30, INT64_MAX, true, "1e+30"},
      {infinite, {}, -1, false, "inf"},
      {std::nan(""), {}, -1, false, "nan"},
      {"12", 12, 12, true, "12"},
      {" +1.5 ", 1.5, 1, true, " +1.5 "},
      {"9007199254740993", 9007199254740993.0, 9007199254740993, true, "9007199254740993"},
      {"true", {}, -1, true, "true"},
      {"12 men", {}, -1, false, "12 men"},
      {"", {}, -1, false, ""},
      {"nan", {}, -1, false, "nan"},
      {Value::list({1}), {}, -1, false, "-"},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(toJson(c.value));
    EXPECT_EQ(c.value.number(), c.number);
    EXPECT_EQ(c.value.toInt(-1), c.whole);
    EXPECT_EQ(c.value.toBool(), c.truth);
    EXPECT_EQ(c.value.toText("-"), c.text);
  }
}

TEST(Value, whatIsMissingReadsAsNothing) {
  const Value v = Value::table({{"a", Value::list({1, Value::table({{"b", 2}})})}});
  EXPECT_EQ(v["a"][1]["b"].toInt(), 2);
  // A table also takes a position: its first field is "a", whose first entry is 1.
  EXPECT_EQ(v[0][0].toInt(), 1);
  // Tries an unknown name, positions past either end, a name on a list, a path that goes on after
  // a gap, and a position in a number.
  for (const Value* missing :
       {&v["x"], &v["a"][2], &v["a"][-1], &v["a"]["b"], &v["x"]["y"][3], &v["a"][0][0]})
    EXPECT_TRUE(missing->isNothing());
  // Reading v["x"] above must not have created the field.
  EXPECT_FALSE(v.has("x"));
  for (const Value& item : v["x"].items()) FAIL() << toJson(item);
}

TEST(Value, copiesShareTheirTable) {
  Value row = Value::table({{"id", 1}});
  Value same = row, apart = row.copy();
  same.set("name", "wall");
  EXPECT_EQ(row["name"].text(), "wall");
  EXPECT_FALSE(apart.has("name"));
}

TEST(Value, takesOverOnlyWhatTheOtherOneHas) {
  Value known = parseJson(R"({"id": 7, "count": 2})");
  // id is asked for but absent from the other table, so it stays 7; name is there but not asked
  // for, so it is left behind.
  known.take(parseJson(R"({"count": 3, "name": "wall"})"), {"id", "count"});
  EXPECT_EQ(toJson(known), R"({"id":7,"count":3})");
}

TEST(Value, entriesOfListsAreReplacedForAllWhoShareThem) {
  Value list = Value::list({1, 2}), same = list, table = Value::table({{"a", 1}});
  // A position has to exist already: writing past the end does not grow the list, and writing by
  // position adds nothing to a table.
  same.set(1, "b");
  same.set(2, "beyond the end");
  table.set(0, 2);
  EXPECT_EQ(toJson(Value::list({list, table})), R"([[1,"b"],{"a":1}])");
}

TEST(Value, writingMakesATableOrListOfNothingOnly) {
  Value table, list, number = 5;
  table.set("a", 1);
  list.push(1);
  number.set("a", 1);
  number.push(1);
  table.push(2);
  EXPECT_EQ(toJson(Value::list({table, list, number})), R"([{"a":1},[1],5])");
}

// Small tables are searched in order, large ones through an index.
TEST(Value, tablesOfEverySizeKeepTheirOrderAndFindTheirRows) {
  for (const int size : {3, 16, 17, 1000}) {
    Value v;
    // 7 has no factor in common with any of the sizes, so each row is set exactly once, out of
    // order for the larger ones. A size divisible by 7 would repeat rows and break the count
    // below.
    for (int i = 0; i < size; ++i) v.set("row" + std::to_string(i * 7 % size), i);
    v.set("row2", "changed");
    // row0 was set first. Removing it and setting it again must move it to the end, while row2
    // keeps its place when overwritten.
    v.remove("row0");
    v.remove("none");
    v.set("row0", "last");
    ASSERT_EQ(v.size(), size_t(size));
    EXPECT_EQ(v["row2"].text(), "changed");
    EXPECT_EQ(v[size - 1].text(), "last");
    // Compares addresses: a lookup has to find the stored entry itself, not an equal one.
    for (const auto& [key, value] : v.fields()) EXPECT_EQ(&v[key], &value);
    EXPECT_FALSE(v.has("row" + std::to_string(size)));
  }
}

TEST(Value, equalMeansEqualContent) {
  // The order of fields does not matter, and 1 equals 1.0.
  const Value a = parseJson(R"({"x":1,"y":[1,{"z":"t"}]})"), b = parseJson(R"({"y":[1.0,{"z":"t"}],"x":1})");
  EXPECT_EQ(a, b);
  EXPECT_NE(a, parseJson(R"({"x":1,"y":[1,{"z":"u"}]})"));
  EXPECT_NE(Value("1"), Value(1));
  EXPECT_NE(Value::list(), Value::table());
  EXPECT_NE(Value(), Value(false));
}

TEST(Json, comesBackAsItWas) {
  for (const auto* text : {"null", "true", "-5", "0.25", "9223372036854775807", R"("a\"\\\n城")", "[]", "{}",
                           R"({"b":[1,[2,{"a":null}]],"a":""})"})
    EXPECT_EQ(toJson(parseJson(text)), text);
  // JSON has no NaN or infinity, so both are written as null; 1e308 * 10 overflows to infinity.
  EXPECT_EQ(toJson(Value::list({std::nan(""), 1e308 * 10, 3.0, 1e300})), "[null,null,3,1e300]");
}

TEST(Json, takesOddTexts) {
  EXPECT_EQ(parseJson("\xEF\xBB\xBF{\"a\":1}")["a"].toInt(), 1);                  // byte order mark
  EXPECT_EQ(parseJson(R"({"a":1,"b":2,"a":3})"), parseJson(R"({"a":3,"b":2})"));  // the last of two counts
  EXPECT_EQ(parseJson("\"\xff\xc3\"").text(), "\xff\xc3");
  // Stray bytes survive reading but not writing: \xff and the two bytes of the unfinished
  // character each become one U+FFFD.
  EXPECT_EQ(toJson("\uFFFD城\xff\xe5\x9f"), "\"\uFFFD城\uFFFD\uFFFD\uFFFD\"");
  EXPECT_EQ(parseJson(R"("a\u0000b")").text().size(), 3u);
}

// Rows that follow each other share the names of their fields as far as they agree.
TEST(Json, readsEveryRowAsIfItStoodAlone) {
  const std::vector<std::string> rows = {R"({"a":1,"b":2,"c":3})",
                                         R"({"a":4,"b":5,"c":6})",
                                         R"({"a":7,"b":8})",
                                         R"({"a":1,"b":2,"c":3,"d":4})",
                                         R"({"a":1,"c":2,"b":3})",
                                         "{}",
                                         R"({"b":{"a":[{"b":1},{"b":2}]},"a":1})",
                                         R"({"b":{"a":[]},"a":{}})"};
  std::string together;
  // Puts every row directly after every other and after itself, so each way of agreeing or
  // differing with the row before occurs.
  for (const auto& first : rows)
    for (const auto& second : rows) together += "," + first + "," + second;
  Value all = parseJson("[" + together.substr(1) + "]");
  EXPECT_EQ(toJson(all), "[" + together.substr(1) + "]");

  // The list begins with rows 0, 0, 0, 1. Removing a field from one and adding one to another must
  // leave all[3] alone, although they were read with the same names.
  Value changed = all[0], longer = all[2];
  changed.remove("b");
  longer.set("d", 9);
  EXPECT_EQ(toJson(changed), R"({"a":1,"c":3})");
  EXPECT_EQ(toJson(longer), R"({"a":1,"b":2,"c":3,"d":9})");
  EXPECT_EQ(toJson(all[3]), rows[1]);
  // A repeated name keeps its first place and takes its last value.
  EXPECT_EQ(toJson(parseJson(R"([{"a":1,"b":2},{"a":1,"a":2,"b":3,"a":4}])")[1]), R"({"a":4,"b":3})");
}

TEST(Json, saysWhereATextIsBroken) {
  for (const auto& [text, place] : {std::pair{"", "line 1, column 1: "},
                                    {"{\"a\":1,\n \"b\" 2}", "line 2, column 6: "},
                                    {"[1] 2", "line 1, column 5: "},
                                    {"[1e999]", "line 1, column 2: "}}) {
    std::string error;
    EXPECT_TRUE(parseJson(text, &error).isNothing());
    // Keeps the text up to the first colon and space, so only the place is compared, not the
    // wording.
    EXPECT_EQ(error.substr(0, error.find(": ") + 2), place) << error;
  }
  std::string error;
  // Nesting has a limit, so a million open brackets end in an error like any other broken text.
  EXPECT_TRUE(parseJson(std::string(1'000'000, '['), &error).isNothing());
  EXPECT_TRUE(error.ends_with("Too many lists and tables in each other.")) << error;
}
