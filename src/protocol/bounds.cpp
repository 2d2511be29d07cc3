#include "protocol/bounds.h"

#include <algorithm>
#include <cstdint>
#include <set>
#include <vector>

#include "protocol/fieldNames.h"

namespace {

using enum MsgType;

struct Field {
  std::string_view name;
  enum Kind { number, text, list, heaps, table } kind;  // heaps: a list that may name a thing several times
  int64_t least, most;                                  // the number, bytes of a text, entries of a list
  std::string_view parts = {};  // fields of the table, or of those in the list; without, it has numbers
  MsgType in = {};              // this command's own field alone
};

/// A name means the same in nearly all commands, and in their lists. What has no row is a number up to a
/// billion, or a truth value.
constexpr Field plain{{}, Field::number, 0, 1'000'000'000};
constexpr Field fields[] = {
    // ---- numbers
    {"ida", Field::number, 0, 2},
    {"idb", Field::number, 0, 2},
    {"minPower", Field::number, 0, 9'999'999'999},
    {"mapState", Field::number, 0, 1},
    {"plan", Field::number, 1, 8},
    {"time", Field::number, 0, 100'000'000'000'000},
    {"waitTime", Field::number, 0, 1440},
    {"x", Field::number, -100, 1300},
    {"y", Field::number, -100, 1300},
    {"id", Field::number, 0, 3, {}, ACTIVITY_DIGORE_JOIN},
    {"num", Field::number, -1, 1'000'000'000, {}, ACTIVITY_UPDATE_DETAIL},
    {"id", Field::number, 1, 5, {}, AUTH_SELECT_COUNTRY},
    {"index", Field::number, 0, 5, {}, BOOK_EQUIP},
    {"index", Field::number, 1, 5, {}, MSG_CHANGE_ARCH_HERO_EQUIP_PLAN},
    {"type", Field::number, -8, 10, {}, MSG_RUNE_FIND_GUARD},
    {"index", Field::number, -1, 10, {}, MSG_RUNE_XL_EXPECT},
    {"price", Field::number, 0, INT64_MAX, {}, MSG_TRANS_CROSS_AUCTION_PRICE},  // whoever bids types it
    {"id", Field::number, 1, 3, {}, PVP_DETAIL_SCHEDULE},
    {"id", Field::number, 0, 2, {}, PVP_FORMATION_SET},
    {"id", Field::number, 0, 3, {}, PVP_INFO},
    {"id", Field::number, 0, 3, {}, PVP_SIGN_UP},
    {"opt", Field::number, -1, 1, {}, ROLE_INFO},
    {"uid", Field::number, -1, 1'000'000'000, {}, ROLE_MAIL_GET},
    {"type", Field::number, 1, 12, {}, WORLD_FORT_CLEAR_TIME},
    {"type", Field::number, 1, 12, {}, WORLD_FORT_RECURIT_SOLDIER},
    {"type", Field::number, 1, 12, {}, WORLD_FORT_SOLDIER_BUY},
    {"type", Field::number, 1, 12, {}, WORLD_FORT_SOLDIER_UPDATA},

    // ---- texts
    {"account", Field::text, 0, 100},
    {"content", Field::text, 0, 5000},
    {"deviceid", Field::text, 0, 200},
    {"gid", Field::text, 0, 100},
    {"giftCode", Field::text, 0, 500},
    {"ids", Field::text, 0, 1000},
    {"kingWorlds", Field::text, 0, 5000},
    {"lock", Field::text, 0, 100},
    {"name", Field::text, 0, 200},
    {"notice", Field::text, 0, 5000},
    {"orderId", Field::text, 0, 500},
    {"ptype", Field::text, 0, 20},
    {"pwd", Field::text, 0, 100},
    {"text", Field::text, 0, 5000},
    {"title", Field::text, 0, 500},
    {"token", Field::text, 0, 10'000},
    {"voiceid", Field::text, 0, 100},
    {"want", Field::text, 0, 100},
    {"name", Field::text, 0, 1000, {}, FAMILY_MARK_ADD},
    {"target", Field::text, 0, 200, {}, KINGDOM_ADMIN_OFFICER},
    {"target", Field::text, 0, 200, {}, KINGDOM_GIVEN_ITEM},
    {"notice", Field::number, 0, 1, {}, MSG_CHECK_POPWIN},
    {"id", Field::text, 0, 50, {}, MSG_RED_POINT_REMOVE},
    {"title", Field::number, 0, 100, {}, UPDATE_ROLE_TITLE},

    // ---- lists and tables
    {"army", Field::list, 0, 100, "id, num"},
    {"blist", Field::list, 0, 200, "bid, num, build"},
    {"hero", Field::list, 0, 20, "id, loc"},
    {"items", Field::list, 0, 500, "id, num"},
    {"pos", Field::list, 0, 500, "x, y"},
    {"qualities", Field::list, 0, 20},
    {"rune", Field::list, 0, 20, "id, loc"},
    {"voice", Field::table, 0, 0, "voiceid, seconds"},
    {"blist", Field::heaps, 0, 200, "bid, num", MSG_BOOK_TECH_UP_LEVL},
};

const Field& fieldOf(std::string_view name, MsgType command) {
  const Field* found = &plain;
  for (const Field& one : fields)
    if (one.name == name && (one.in == command || (one.in == MsgType() && found == &plain))) found = &one;
  return *found;
}

constexpr std::string_view unknown = "UNKNOWN_DEFTYPE", badLength = "CHAR_LEN_ERROE";

std::string_view misfit(const Value& content, std::string_view names, MsgType command = {});

bool isNumber(const Value& value, const Field& field) {
  constexpr size_t digits = 20;
  if (value.kind() == Value::Kind::boolean) return true;
  const auto number = value ? value.number() : 0;
  return number && *number >= double(field.least) && *number <= double(field.most) &&
         value.text().size() <= digits;
}

/// A thing is named once, with its amount. It may stand there as a number or as a text.
bool isListOf(const Value& list, const Field& field) {
  if (std::ssize(list.items()) > field.most || (list.size() && list.kind() != Value::Kind::list))
    return false;
  std::set<std::vector<int64_t>> things;
  for (const Value& one : list.items()) {
    std::vector<int64_t> thing;
    if (field.parts.empty()) {
      if (!isNumber(one, plain)) return false;
      thing = {one.toInt()};
    } else if (!misfit(one, field.parts).empty()) {
      return false;
    }
    for (std::string_view parts = field.parts; !parts.empty();)
      if (const auto name = takeName(parts); name != "num") thing.push_back(one[name].toInt());
    if (!things.insert(thing).second && field.kind != Field::heaps) return false;
  }
  return true;
}

/// Nobody types it, and it takes six times the room in what others are told.
bool isControl(char c) { return c >= 0 && c < ' ' && c != '\n' && c != '\r' && c != '\t'; }

std::string_view misfit(const Value& value, const Field& field) {
  switch (field.kind) {
    case Field::number:
      return isNumber(value, field) ? "" : unknown;
    case Field::text:
      if ((value && value.kind() != Value::Kind::text) || std::ranges::any_of(value.text(), isControl))
        return unknown;
      return std::ssize(value.text()) > field.most ? badLength : "";
    case Field::list:
    case Field::heaps:
      return isListOf(value, field) ? "" : unknown;
    case Field::table:
      return misfit(value, field.parts);
  }
  return unknown;
}

/// What is missing counts as 0, or as an empty text or list.
std::string_view misfit(const Value& content, std::string_view names, MsgType command) {
  size_t known = 0;
  while (!names.empty()) {
    const std::string_view name = takeName(names);
    const Value& value = content[name];
    if (const auto why = misfit(value, fieldOf(name, command)); !why.empty()) return why;
    known += bool(value);
  }
  return known == content.size() ? "" : unknown;
}

}  // namespace

std::string_view misfit(const Message& command) {
  const CommandFields* known = findCommand(command.t);
  return known ? misfit(command.c, known->fields, command.t) : unknown;
}
