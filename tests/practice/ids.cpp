// Tables and the practice server name things by their ids. Whatever is named must be there.
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "folders.h"
#include "practice/Activity.h"
#include "practice/Land.h"
#include "practice/features/Shops.h"
#include "practice/tables.h"

namespace {

/// Columns that name something else than items, "101:20", and where it stands; "": only numbers.
const std::map<std::string, std::string> notItems{{"npc", "cfg_soldier"},  {"capNpc", "cfg_soldier"},
                                                  {"show", "cfg_soldier"}, {"needtekId", ""},  // by `techid`
                                                  {"perAward", ""},        {"data", ""},
                                                  {"itemType", ""}};

/// Ids of pairs, "9001:500,101|2"; none if it is another kind of text.
std::vector<int64_t> idsIn(const Value& cell) {
  // The whole text must consist of pairs, so "9001:500,101|2" gives 9001 and 101, while "9001" or
  // a sentence gives nothing. Being static, the expression is built once.
  static const std::regex pairs(R"(\d+[:|]\d+([,;&]\d+[:|]\d+)*)");
  std::vector<int64_t> ids;
  if (cell.kind() == Value::Kind::list) {
    // Entries of another length than two are passed over: [[101, 5], [7]] gives 101.
    for (const Value& pair : cell.items())
      if (pair.size() == 2) ids.push_back(pair[0].toInt());
  } else if (const std::string text = cell.toText(); std::regex_match(text, pairs)) {
    for (const auto& [id, count] : contentsOf(text)) ids.push_back(id);
  }
  return ids;
}

/// In a message: lists below such names hold pairs of an item and a number.
void findItems(const Value& content, std::set<int64_t>& found) {
  static const std::set<std::string_view> names{"items", "item",     "reward", "rewards",
                                                "rw",    "award",    "source", "target",
                                                "fRwd",  "gotItems", "itemId", "itemDefId"};
  // The descent comes before the look at the name, so that {"list": [{"reward": "101:20"}]} still
  // yields 101 although "list" is not among the names.
  for (const Value& entry : content.items()) findItems(entry, found);
  for (const auto& [name, value] : content.fields()) {
    findItems(value, found);
    if (!names.contains(name)) continue;
    // These two may hold a bare number, which idsIn passes over as it is no pair.
    if (name == "itemId" || name == "itemDefId") found.insert(value.toInt());
    for (const int64_t id : idsIn(value)) found.insert(id);
  }
}

}  // namespace

TEST(ids, ofTablesAreKnown) {
  // A set, so that a table with files in both folders is checked once.
  std::set<std::string> kinds;
  for (const std::filesystem::path folder : {RESOURCE_DIR, GENERATED_RESOURCE_DIR})
    for (const auto& entry : std::filesystem::directory_iterator(folder / "config"))
      kinds.insert(entry.path().stem().string());
  for (const char* other : {"cn", "linegame"}) kinds.erase(other);
  for (const std::string& kind : kinds)
    for (const Value& one : rows(kind).items())
      for (const auto& [column, value] : one.fields()) {
        constexpr int64_t pack = 100;
        // The text in "useEffect" is read as pairs of items where "useType" is 100; in other rows
        // the column is left alone.
        if (column == "useEffect" && one["useType"].toInt() != pack) continue;
        // A column that is not listed names items of "etc", one like "npc" is looked up in
        // "cfg_soldier", and one with an empty place is not checked. An id of 0 stands for nothing
        // and passes.
        const auto other = notItems.find(std::string(column));
        const std::string where = other == notItems.end() ? "etc" : other->second;
        if (where.empty()) continue;
        for (const int64_t id : idsIn(value))
          EXPECT_TRUE(!id || row(where, id))
              << kind << ' ' << one["id"].toInt() << ' ' << column << ": " << id;
      }
  constexpr int64_t fromItems = 3;
  // Types up to 3 must name an item with a price in diamonds above 0; higher types pass without
  // one.
  for (const Value& buff : rows("city_buff").items())
    EXPECT_TRUE(buff["type"].toInt() > fromItems ||
                row("etc", buff["item"].toInt())["diamondPrice"].toInt() > 0)
        << buff["name"].text();
  // "gainType" is a row of numbers with one character between them. For "3,12" the loop reads 3,
  // skips the comma, reads 12 and ends, as nothing is left to skip. An empty text fails to read at
  // once, which passes.
  for (const Value& item : rows("etc").items())
    for (std::istringstream ways(item["gainType"].toText()); ways;) {
      int64_t way = 0;
      EXPECT_TRUE(!(ways >> way) || row("item_from", way)) << item["id"].toInt();
      ways.ignore();
    }
}

TEST(ids, whatTheServerNamesHasAText) {
  const std::string numbers =
      contentOf(std::filesystem::path(RESOURCE_DIR) / "text/numbers.txt").value_or("");
  // Gives the text behind "12 = " at the beginning of a line, or the number itself if there is
  // none. The 4 added to its length are the line break before it and the three characters of " =
  // ".
  const auto textOf = [&](const std::string& number) {
    const size_t at = numbers.find("\n" + number + " = ");
    if (at == numbers.npos) return number;
    const size_t from = at + number.size() + 4;
    return numbers.substr(from, numbers.find('\n', from) - from);
  };
  // All English texts in one, with a line break before each file, so that its first line can be
  // found like any other.
  std::string texts;
  for (const std::filesystem::path folder : {RESOURCE_DIR, GENERATED_RESOURCE_DIR})
    for (const auto& entry : std::filesystem::directory_iterator(folder / "text/en"))
      texts += "\n" + contentOf(entry.path()).value_or("");
  const auto check = [&](std::string_view kind, const Value& one, std::string_view id = "id") {
    // The line breaks on both sides make this a search for a whole line: "Farm" is not found in a
    // line that ends with "Farmer".
    const std::string line =
        "\n" + textOf(nameOf(kind, one[id].toInt())) + " = " + one["name"].toText() + "\n";
    EXPECT_NE(texts.find(line), texts.npos) << line;
  };
  for (const char* kind : {"map_event_data", "fortdata", "boss_data", "map_rand_event_data",
                           "kingdom_officer", "kingdom_policy", "family_policy", "activity_list"})
    for (const Value& one : rows(kind).items()) check(kind, one);
  // These texts go by "techid", which check is told in place of its usual "id".
  for (const Value& one : rows("tech_family").items()) check("tech_family", one, "techid");
  for (const Value& one : rows("kingdom_donate").items()) check("etc", row("etc", one["id"].toInt()));
}

TEST(ids, aRedPointIsOnTheButtonThatLeadsToIt) {
  // A running activity without a row in "activity_list" is passed over; where there is a row, both
  // must name the same group.
  for (const RunningActivity& one : runningActivities())
    if (const Value& known = row("activity_list", one.id))
      EXPECT_EQ(known["group"].toInt(), one.group) << one.id;
}

TEST(ids, aWayToGetAnItemLeadsToIt) {
  World world(1);
  Lord lord(world, "tester", 1, Value::table({{"name", "Aldric"}}));
  // Filled from the shops' answers and from the table of voyages, then compared with what the
  // items claim.
  std::set<std::pair<int64_t, int64_t>> there;  // a way and an item
  for (const Value& from : rows("item_from").items()) {
    const int64_t way = from["id"].toInt();
    // The link is set anew for each way because it refers to `way`, which ends with the round. It
    // counts on the shop's answer coming while hear() still runs.
    lord.link = [&](const Message& message) {
      for (const Value& ware : message.c["list"].items()) there.emplace(way, ware["itemDefId"].toInt());
    };
    if (shopOf(way)) lord.hear({MsgType::SHOP_INIT, Value::table({{"shopId", shopOf(way)}})});
  }
  constexpr int64_t voyages = 4;
  for (const Value& voyage : rows("ship_expedition").items())
    for (const char* reward : {"reward", "extreward"})
      for (const int64_t id : idsIn(voyage[reward])) there.emplace(voyages, id);
  for (const Value& item : rows("etc").items())
    for (std::istringstream ways(item["gainType"].toText()); ways;) {
      int64_t way = 0;
      // Only shops and voyages can be looked into here. An item's other ways pass unchecked, as
      // does a text without a number.
      const bool isChecked = ways >> way && (way == voyages || shopOf(way));
      EXPECT_TRUE(!isChecked || there.contains({way, item["id"].toInt()}))
          << item["name"].toText() << ' ' << item["id"].toInt() << ": "
          << row("item_from", way)["desc"].toText();
      ways.ignore();
    }
}

TEST(ids, ofTheServersAnswersAreKnown) {
  World world(1);
  Lord lord(world, "tester", 1, Value::table({{"name", "Aldric"}, {"level", 12}, {"country", 1}}));
  std::set<int64_t> found;
  // Set before the sign-in, so that its messages are searched too, and kept for the activities and
  // shops asked for afterwards.
  lord.link = [&](const Message& message) { findItems(message.c, found); };
  lord.signIn();
  for (const RunningActivity& one : runningActivities())
    lord.hear({MsgType::ACTIVITY_INIT_VIEW, Value::table({{"id", one.id}})});
  for (int64_t shop = 1; shop < 40; ++shop) lord.hear({MsgType::SHOP_INIT, Value::table({{"shopId", shop}})});
  // The goods of offers are taken from the lord himself, whether or not a message has named them.
  for (const auto& [id, offer] : lord.offers)
    for (const auto& [good, count] : offer.goods) found.insert(good);
  // Without this the test would pass with few answers or none, since the loop below would have
  // nothing to check.
  EXPECT_GT(found.size(), 60u);
  for (const int64_t id : found) EXPECT_TRUE(!id || row("etc", id)) << id;
}
