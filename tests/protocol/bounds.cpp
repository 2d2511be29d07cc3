/*
 * Checks misfit(), which returns an empty text for a message that a client could send and a
 * complaint for one that it could not. The first test writes contents as raw JSON, the second
 * takes them from the build functions, so a change to a command's fields or ranges has to satisfy
 * both.
 */
#include "protocol/bounds.h"

#include <gtest/gtest.h>

#include "protocol/build.h"

TEST(bounds, whatNoClientSendsDoesNotFit) {
  const auto told = [](const char* command, const char* content) {
    return Message{msgNamed(command).value(), parseJson(content)};
  };
  // Over a million letters, too long for a chat. The string needs a name because lies keeps only a
  // pointer to its characters.
  const std::string chat = R"({"text": ")" + std::string(1 << 20, 'x') + R"("})";
  // 4611686018427387904 is 2^62: it still fits an int64_t, so the range check has to refuse it,
  // not the reader. Unknown fields such as price are refused too, and the ids 101 and "101" count
  // as the same unit given twice.
  const std::pair<const char*, const char*> lies[] = {
      {"SHOP_BUY", R"({"shopId": 1, "defId": 1, "buyAmount": 4611686018427387904})"},
      {"SHOP_BUY", R"({"shopId": 1, "defId": 1, "buyAmount": -1})"},
      {"SHOP_BUY", R"({"shopId": 1, "defId": 1, "buyAmount": "many"})"},
      {"SHOP_BUY", R"({"shopId": 1, "defId": 1, "buyAmount": [1]})"},
      {"SHOP_BUY", R"({"shopId": 1, "defId": 1, "buyAmount": 1, "price": 0})"},
      {"SHOP_BUY", R"([1, 2])"},
      {"WORLD_CHAT_INFO", chat.c_str()},
      {"WORLD_CHAT_INFO", R"({"text": "\u0001"})"},
      {"WORLD_CHAT_INFO", R"({"text": "Hello", "voice": {"voiceid": {"a": 1}}})"},
      {"PVP_DETAIL_SCHEDULE", R"({"id": 4, "history": false})"},
      {"PVP_DETAIL_SCHEDULE", R"({"history": false})"},
      {"PVP_FORMATION_EXCHANGE", R"({"ida": 7, "idb": 0})"},
      {"MSG_GUARD_ARMY_DP", R"({"auto": false, "army": [{"id": 101, "num": 5}, {"id": 101, "num": 6}]})"},
      {"MSG_GUARD_ARMY_DP", R"({"auto": false, "army": [{"id": 101, "num": 5}, {"id": "101", "num": 6}]})"},
      {"MSG_GUARD_ARMY_DP", R"({"auto": false, "army": [{"id": 101, "num": -5}]})"},
      {"MSG_GUARD_ARMY_DP", R"({"auto": false, "army": {"a": {"id": 101, "num": 5}}})"},
      {"MSG_SHIP_REFIT_BREAK", R"({"batch": true, "qualities": [1, 1]})"},
      {"ROLE_BOOK_ITEM_ADD", R"({"land": 1, "digs": 9})"},  // only servers say so
  };
  for (const auto& [command, content] : lies)
    EXPECT_NE(misfit(told(command, content)), "")
        << command << ' ' << std::string_view(content).substr(0, 99);
  EXPECT_NE(misfit({MsgType(1)}), "");
}

TEST(bounds, whatClientsSendFits) {
  const auto some = [](int id, int num) { return Value::table({{"id", id}, {"num", num}}); };
  // Covers the edges that must pass: -1 as an id, an argument left out, a line break in a chat and
  // INT64_MAX as a price. The same bid may come twice in MSG_BOOK_TECH_UP_LEVL, unlike the ids of
  // an army.
  for (const Message& order : std::initializer_list<Message>{
           build::ROLE_INFO(-1), build::PING(1'800'000'000'000), build::RUNE_RESOLVE({}, 5),
           build::MSG_GUARD_ARMY_DP(true, Value::list({some(101, 5), some(102, 5)})),
           build::WORLD_MAP_SPY(1, 2), build::MSG_CITY_HONOUR_TECH_UP_LEVEL(11, "959"),
           build::WORLD_CHAT_INFO("Hello\nthere", "a1", 7), build::RUNE_COMPOUND(102, "11:12:13"),
           build::ROLE_MAIL_GET(-1, 2),
           build::MSG_BOOK_TECH_UP_LEVL(102, Value::list({Value::table({{"bid", 431}, {"num", 2}}),
                                                          Value::table({{"bid", 431}, {"num", 1}})})),
           build::MSG_RED_POINT_REMOVE("barbarian_boss"), build::MAP_MARK_KING(-1, -1, ""),
           build::FAMILY_SET_RESTRI(30, 9'999'999'999),
           build::MSG_TRANS_CROSS_AUCTION_PRICE(1, INT64_MAX, false)})
    EXPECT_EQ(misfit(order), "") << msgName(order.t) << ' ' << toJson(order.c);
}
