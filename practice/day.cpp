/*
 * Rebuilds what a game's servers send, partly from stored JSON lines and partly by arithmetic.
 * read turns a file into steps with their messages. richAccount takes the messages of
 * account.jsonl and appends generated ones, for which small functions of an index fill long lists
 * through listOfMany. dayOfPlay gives the steps of day.jsonl, and messagesOf picks one step, or
 * the account, by name. Nothing is random or cached: a call reads its file again and gets the same
 * messages.
 */
#include "practice/day.h"

#include <fmt/format.h>

#include <array>
#include <fstream>
#include <stdexcept>

#include "folders.h"
#include "tables/places.h"

namespace {

std::vector<DayStep> read(const std::string& name) {
  const std::string path = PRACTICE_DIR + "/data/day/" + name;
  std::ifstream file(path);
  // Starts with one nameless step, so that steps.back() exists for messages that stand before any
  // step line. richAccount uses just this element and dayOfPlay removes it, so both count on it
  // being there.
  std::vector<DayStep> steps(1);
  int number = 0;
  for (std::string line; std::getline(file, line);) {
    std::string error;
    const Value entry = parseJson(line, &error);
    ++number;
    if (entry.has("step")) {
      steps.push_back({entry["step"].toText(), entry["cross"].toBool(), {}});
      continue;
    }
    // One line may hold several messages, which all join the latest step. An unknown name doesn't
    // end the loop, but the error it leaves makes the line throw below, with its number counted
    // from 1.
    for (const auto& [type, content] : entry.fields()) {
      const auto known = msgNamed(type);
      if (!known) error = fmt::format("there is no message {}", type);
      if (known) steps.back().messages.push_back({*known, content});
    }
    if (!error.empty()) throw std::runtime_error(fmt::format("{}:{}: {}", path, number, error));
  }
  if (number == 0) throw std::runtime_error(path + " is missing");
  return steps;
}

/// A list of what `make` gives for 0, 1, 2 ...
template <class F>
Value listOfMany(int count, F make) {
  Value list = Value::list();
  for (int i = 0; i < count; ++i) list.push(make(i));
  return list;
}

constexpr std::array names = {"Maren", "Tovar", "Isolde", "Kenji", "Itzel",
                              "Bram",  "Sanna", "Odo",    "Liv",   "Radek"};
std::string numberedName(int i) {
  // Ten names, then the same ten with the next number: 0 gives Maren1, 10 gives Maren2 and 23
  // gives Kenji3. i mustn't be negative.
  return fmt::format("{}{}", names[size_t(i) % names.size()], i / int(names.size()) + 1);
}

Value ally(int i) {
  const std::string name = numberedName(i);
  // The first ally is the player, uid 1, as in lord and tile. The places form rows of twenty, five
  // tiles apart: member 23 stands at x 575, y 460.
  return Value::table({{"uid", i == 0 ? 1 : 100 + i},
                       {"name", i == 0 ? "Aldric" : name.c_str()},
                       {"level", 10 + i % 20},
                       {"power", 900000 - 7000 * i},
                       {"degree", i < 4 ? std::array{3, 1, 2, 2}[size_t(i)] : 4},
                       {"contribution", 50 * (100 - i)},
                       {"lastlogout", i % 3 ? 0 : 1'699'990'000'000},
                       {"x", 560 + i % 20 * 5},
                       {"y", 440 + i / 20 * 20}});
}

Value mail(int i) {
  constexpr int personal = 1, system = 2, fight = 3;
  // Four mails make a round: one personal, one system, two fights. Of these two, Aldric attacks in
  // the even one and defends in the odd one. A fight's content is a table, the others' a list.
  const int type = std::array{personal, system, fight, fight}[size_t(i) % 4];
  const std::string name = numberedName(i);
  Value content = Value::list({"The harvest was good this year. Here is your share."});
  if (type == personal) content = Value::list({fmt::format("{} asks whether you still trade stone.", name)});
  if (type == fight)
    content = Value::table({{"x", 600 + i % 30},
                            {"y", 480 + i % 17},
                            {"nm", "Meadow"},
                            {"rType", 1 + i % 2},
                            {"win", i % 3 ? 1 : 0},
                            {"loseArmy", 1},
                            {"attacker", i % 2 ? name.c_str() : "Aldric"},
                            {"defender", i % 2 ? "Aldric" : name.c_str()},
                            {"alv", 20},
                            {"dlv", 18}});
  return Value::table({{"uid", 1000 + i},
                       {"roleUid", 100 + i % 100},
                       {"type", type},
                       {"status", i < 12 ? 0 : -1},
                       {"time", 1'699'990'000 - 900 * i},
                       {"source", type == system ? "The Steward" : name.c_str()},
                       {"title", type == system ? "Your share" : ""},
                       {"content", content}});
}

/// The land around the city: empty tiles, cities of allies and strangers, beasts and finds.
Value tile(int i) {
  constexpr int width = 50, home = 20 * width + 25;
  Value point = Value::table({{"x", 587 + i % width}, {"y", 468 + i / width}, {"type", 0}});
  // The order of the tests decides where they overlap. 247 fits the city rule and the one for
  // eventId, and becomes a city; 121 would be the player's land by the last rule, but 121 % 9 is
  // 4, so it gets an eventId.
  if (i == home || i % 40 == 7) {
    point.set("type", POINT_CITY);
    // For 2,000 tiles i / 40 runs from 0 to 49 here, so these uids are 101 to 150: the same as
    // those of the 50 lords who follow the player in the list sent along.
    point.set("uid", i == home ? 1 : 101 + i / 40);
    point.set("state", i == home ? OCC_STATE_OWN : i % 80 == 7 ? OCC_STATE_ALLIED : OCC_STATE_HOSTILE);
  } else if (i % 9 == 4) {
    point.set("eventId", 1 + i % 5);
    point.set("etime", 3'600'000);
  } else if (i % 25 == 3) {
    point.set("bossId", 1 + i % 4);
    point.set("bossTime", 1'800'000);
    point.set("bossHp", 5000);
  } else if (i % 60 == 1) {
    point.set("uid", 1);
    point.set("state", OCC_STATE_OWN);
  }
  return point;
}

/// The first is the player.
Value lord(int i) {
  return Value::table({{"uid", i ? 100 + i : 1},
                       {"name", i ? numberedName(i) : "Aldric"},
                       {"centerId", i ? 10105 + i % 20 : 10118},
                       {"familyName", i % 2 ? "Silver Tide" : "Oaken Shield"},
                       {"shorName", i % 2 ? "TIDE" : "OAK"},
                       {"cityDefense", 5000},
                       {"cityMaxDefense", 5000}});
}

/// What the panel of an activity is sent. Most have a list of goals with rewards.
Message activity(int64_t id) {
  const auto goal = [](int i) {
    return Value::table(
        {{"id", i + 1},
         {"defId", i + 1},
         {"status", i % 3},
         {"num", 100 * (i + 1)},
         {"items", Value::list({Value::list({9008, 20 * (i + 1)}), Value::list({103, i + 1})})}});
  };
  return {MsgType::ACTIVITY_INIT_VIEW, Value::table({{"activityId", id},
                                                     {"countdown", 86'400},
                                                     {"countDown", 86'400},
                                                     {"list", listOfMany(12, goal)}})};
}

}  // namespace

std::vector<Message> richAccount() {
  std::vector<Message> messages = std::move(read("account.jsonl").front().messages);
  const auto say = [&](MsgType type, const char* list, Value entries, Value more = {}) {
    Value content = more ? more : Value::table();
    content.set(list, std::move(entries));
    messages.push_back({type, content});
  };
  say(MsgType::MSG_FAMILY_INIT_MEMBER_LIST, "list", listOfMany(100, ally));
  say(MsgType::ROLE_MAIL_INFO, "list", listOfMany(200, mail));
  say(MsgType::WORLD_MAP_VIEW, "plist", listOfMany(2000, tile),
      Value::table({{"list", listOfMany(51, lord)}}));

  constexpr std::array activities = {1,  2,  3,  5,  6,  7,  9,  10, 11, 12, 13, 14, 15, 16, 18,
                                     20, 21, 22, 23, 24, 26, 27, 28, 34, 35, 43, 45, 57, 69, 100};
  say(MsgType::ACTIVITY_LIST, "list", listOfMany(int(activities.size()), [&](int i) {
        return Value::table({{"id", activities[size_t(i)]}, {"gp", 1 + i % 2}});
      }));
  for (int id : activities) messages.push_back(activity(id));
  return messages;
}

std::vector<DayStep> dayOfPlay() {
  auto steps = read("day.jsonl");
  steps.erase(steps.begin());  // before the first
  return steps;
}

std::vector<Message> messagesOf(std::string_view step) {
  if (step == "the account") return richAccount();
  // The vector being looped over lives until the loop ends and belongs to nobody else, so its
  // messages can be moved out. Of two steps with one name the first counts.
  for (DayStep& known : dayOfPlay())
    if (known.name == step) return std::move(known.messages);
  return {};
}
