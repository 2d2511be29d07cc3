/*
 * Checks the numbers and names of the message types, the way between a Message and its JSON text,
 * and the content that the build functions put together. Most checks compare JSON text, so the
 * order of the fields counts as well as their values.
 */
#include "protocol/Message.h"

#include <gtest/gtest.h>

#include <set>

#include "protocol/build.h"

TEST(Message, everyTypeHasItsOwnNumberAndName) {
  std::set<int> numbers;
  std::vector<std::string> names;
  // Both macros turn an entry of messages.def into its enumerator, so the list follows that file
  // and a new message is covered without a change here.
  for (const MsgType type : {
#define MESSAGE(name, number) MsgType::name,
#define COMMAND(name, number, ...) MsgType::name,
#include "protocol/messages.def"
       }) {
    EXPECT_TRUE(numbers.insert(int(type)).second) << msgName(type);
    names.push_back(msgName(type));
    EXPECT_EQ(msgNamed(names.back()), type);
  }
  // The entries of messages.def have to stay sorted by name, whatever their numbers are.
  EXPECT_TRUE(std::ranges::is_sorted(names));
  EXPECT_EQ(int(MsgType::AUTH_SIGN_LOGIN), 259);
  // A number without a name is shown as its digits.
  EXPECT_EQ(msgName(MsgType(1)), "1");
  EXPECT_FALSE(msgNamed("NO_SUCH_MESSAGE"));
}

TEST(Message, copiesTheFieldsItIsMadeOf) {
  Value inner = Value::table({{"x", 1}}), fields = Value::table({{"inner", inner}});
  const Message message = makeMsg(MsgType::PONG, fields);
  // Only the outer table is copied: "late" does not reach the message, but the inner table is
  // still shared, so its x reads 2 there.
  fields.set("late", true);
  inner.set("x", 2);
  EXPECT_EQ(toJson(message),
            R"({"t":)" + std::to_string(int(MsgType::PONG)) + R"(,"v":1,"c":{"inner":{"x":2}}})");
  EXPECT_EQ(toJson(makeMsg(MsgType::PONG).c), "{}");
}

TEST(Message, isReadFromText) {
  const auto message = readMessage(R"({"t":259,"v":1,"c":{"uid":7}})");
  ASSERT_TRUE(message);
  EXPECT_EQ(message->t, MsgType::AUTH_SIGN_LOGIN);
  EXPECT_EQ(message->c["uid"].toInt(), 7);

  // Content that is left out, null, a list or a number still gives a message, with a table in its
  // place.
  for (const auto* content : {"", R"(,"c":null)", R"(,"c":[])", R"(,"c":5)"}) {
    const auto empty = readMessage(std::string(R"({"t":0)") + content + "}");
    ASSERT_TRUE(empty) << content;
    EXPECT_EQ(empty->t, MsgType(0));
    EXPECT_EQ(empty->c.kind(), Value::Kind::table) << content;
  }
  // 4294967555 is 2^32 + 259, which would pass for AUTH_SIGN_LOGIN if it were cut to 32 bits.
  for (const auto* text : {"", "hello", "[]", "null", R"({"c":{}})", R"({"t":-1})", R"({"t":4294967555})"}) {
    std::string error;
    EXPECT_FALSE(readMessage(text, &error)) << text;
    EXPECT_NE(error, "") << text;
  }
}

TEST(build, fillsTheContent) {
  const Value army = Value::table({{"1", 50}}), ids = Value::list({11, "12", 13});
  // Arguments left out mostly become a default such as 0 or {}, but some drop their field:
  // WORLD_ARMY_DP writes mazeHuntId only when the twelfth argument is given, and CITY_QUICK_ITEM
  // skips its two empty ones.
  const std::pair<Message, const char*> cases[] = {
      {build::ROLE_INFO(-1), R"({"opt":-1})"},
      {build::CITY_TAX_INFO(), "{}"},
      {build::CITY_P_SOLDIER(3, 10, 4001), R"({"sid":3,"num":10,"bid":4001,"quick":0})"},
      {build::CITY_QUICK_ITEM(7, {}, {}, ids), R"({"bid":7,"items":[11,"12",13]})"},
      {build::WORLD_ARMY_DP(1, 2, 3, 4, 42, army),
       R"({"ox":1,"oy":2,"x":3,"y":4,"status":42,"army":{"1":50},"shipType":0,"archtime":0,"petDefId":0,)"
       R"("waitTime":0,"teamId":0})"},
      {build::WORLD_ARMY_DP(1, 2, 3, 4, 42, army, 0, 0, 7, 0, 0, 9),
       R"({"ox":1,"oy":2,"x":3,"y":4,"status":42,"army":{"1":50},"shipType":0,"archtime":0,"petDefId":7,)"
       R"("waitTime":0,"teamId":0,"mazeHuntId":9})"},
      {build::WORLD_MAP_SPY(1, 2), R"({"x":1,"y":2,"army":{}})"},
      {build::ACTIVITY_UPDATE_DETAIL(5, 0, 0, 2), R"({"activityId":5,"defid":0,"typeid":0,"num":2})"},
      {build::MSG_GUARD_ARMY_DP(1, army), R"({"auto":1,"army":{"1":50}})"},
      {build::ACTIVITY_UPDATE_DETAIL(5), R"({"activityId":5,"defid":0,"typeid":0,"num":0})"},
      {build::ACTIVITY_DIGORE_DETAIL(5, 2), R"({"id":5,"index":2,"page":0})"},
      {build::AUTH_SELECT_COUNTRY({}, "device", 2), R"({"id":1,"deviceid":"device","sys":2})"},
      {build::WORLD_CHAT_INFO("hi"), R"({"text":"hi","voice":{}})"},
      {build::CROSS_CHAT_INFO("", "v1", 4), R"({"text":"","voice":{"voiceid":"v1","seconds":4}})"},
      {build::MSG_SAVE_ARMY_TEAM(army), R"({"1":50})"},
  };
  for (const auto& [message, content] : cases) EXPECT_EQ(toJson(message.c), content) << msgName(message.t);
  // The loop compares contents only, so the type is checked here.
  EXPECT_EQ(build::ROLE_INFO(0).t, MsgType::ROLE_INFO);
}
