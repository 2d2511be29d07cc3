// What the server tells of a time is what comes: asked again later, a countdown has fallen by as much.
#include <fstream>
#include <regex>

#include "practice/Activity.h"
#include "tests/practice/PracticeTest.h"

namespace {

/// By where they stand: "SHOP_INIT/list/3/countdown".
using Times = std::map<std::string, int64_t>;

// Walks down whatever has entries of its own and notes the leaves. Entries without a name, as in
// lists, are numbered by their own counter, so the path of a value stays the same from one answer
// to the next as long as the order does.
void collect(const Value& content, const std::string& path, Times& times) {
  // The whole name has to match. "endTime" does, while "sysTime" is kept out by the lookahead: a
  // clock rises where a countdown falls.
  static const std::regex isTime("time|(?!sys)[a-z]*Time|.*[cC]ount([dD]own|[tT]ime)|leftTm|(end|close)Date");
  int64_t i = 0;
  for (const auto& [key, value] : content.fields()) {
    const std::string name(key), at = path + "/" + (name.empty() ? std::to_string(i++) : name);
    // An empty table has no size either and ends up as a leaf. Zeros are left out, since what has
    // run out cannot fall.
    if (value.size())
      collect(value, at, times);
    else if (std::regex_match(name, isTime) && value.toInt())
      times[at] = value.toInt();
  }
}

/// Whatever scripts ask for that only shows something.
std::vector<Message> questions() {
  static const std::regex asks(".*(INIT|INFO|LIST|VIEW|DETAIL|RANK).*");
  std::vector<Message> all;
  std::ifstream in(std::filesystem::path(PRACTICE_DIR).replace_filename("tests/practice/orders.txt"));
  // Each line holds the name of a message and, after it, its content as JSON.
  for (std::string name, content; in >> name && std::getline(in, content);)
    if (std::regex_match(name, asks)) all.push_back({msgNamed(name).value(), parseJson(content)});
  return all;
}

}  // namespace

TEST_F(PracticeTest, countdownsFallAsTimePasses) {
  signIn();
  constexpr int64_t seconds = 100;
  std::vector<Message> all = questions();
  for (const RunningActivity& one : runningActivities()) all.push_back(build::ACTIVITY_INIT_VIEW(one.id));
  for (int64_t id = 1; id <= 20; ++id) all.push_back(build::SHOP_INIT(id));
  all.insert(all.end(), {build::PVP_INFO(0, false), build::RUNE_SEARCH_RIGHT_INIT(3),
                         build::CROSS_SEVER_PROMOTION_LIST()});
  // Asks everything once. The PONG comes after the answers to the question before it, so what has
  // been received by then belongs to that question, whose text becomes part of the key.
  const auto tell = [&] {
    Times times;
    for (const Message& question : all) {
      received.clear();
      connection.send(question);
      connection.send(build::PING(1));
      hear(MsgType::PONG);
      for (const Message& answer : received)
        collect(answer.c, toJson(question) + " " + std::string(msgName(answer.t)), times);
    }
    return times;
  };
  tell();  // some things begin when they are first looked at
  const Times before = tell();
  server.order("pass", std::to_string(seconds));
  const Times after = tell();
  for (const auto& [path, was] : before) {
    const auto now = after.find(path);
    const bool isLength = path.ends_with("MSG_GUARD_PATROL_INIT/countdown");  // of the next one
    // What has ended meanwhile is told no more, and there is nothing to compare.
    if (now == after.end() || isLength) continue;
    // Above this a number is a point in time and may stay as it is. Below it has to fall, in
    // seconds or milliseconds: 3600 to 3500, or 3,600,000 to 3,500,000, give or take five seconds.
    constexpr int64_t aMoment = 1'000'000'000;
    const int64_t fallen = was - now->second;
    const bool falls = std::abs(fallen - seconds) < 5 || std::abs(fallen - 1000 * seconds) < 5000;
    EXPECT_TRUE(falls || (fallen == 0 && was > aMoment)) << path << ": " << was << ", then " << now->second;
  }
}

TEST_F(PracticeTest, theArenaKeepsItsTimetable) {
  signIn();
  Value events;  // as they were told last
  const auto passTo = [&](const Value& time) {
    received.clear();
    // Times are in milliseconds, the order takes seconds. The division cuts off, so one is added
    // to arrive after the time: 2500 left makes 3 seconds.
    server.order("pass", std::to_string((time.toInt() - serverNow()) / 1000 + 1));
    connection.send(build::PING(1));
    hear(MsgType::PONG);  // after what was told meanwhile
    for (const Message& told : received)
      if (told.t == MsgType::CROSS_SEVER_PROMOTION_LIST) events = told.c["list"];
    return ask(build::PVP_INFO(0, false));
  };
  const Value stages = ask(build::PVP_INFO(0, false))["stages"];
  constexpr int64_t humans = 2, showing = 8;
  EXPECT_TRUE(ask(build::PVP_SIGN_UP(humans))["inReg"].toBool());
  for (const Value& stage : stages.items()) {
    const Value now = passTo(stage["start"]);
    EXPECT_EQ(now["status"], stage["status"]);
    EXPECT_EQ(now["stages"], stages);
  }
  EXPECT_EQ(passTo(stages[stages.size() - 1]["close"])["status"].toInt(), showing);
  EXPECT_EQ(events[1]["status"].toInt(), 0) << "its fights can be looked at until the next one begins";
  EXPECT_EQ(ask(build::PVP_INFO(humans, true))["vs"]["reports"],
            ask(build::PVP_INFO(humans, false))["vs"]["reports"]);
  // A match counts its stage from 1, the list of stages from 0.
  for (const Value& match : ask(build::PVP_DETAIL_SCHEDULE(humans, false))["list"].items())
    EXPECT_EQ(match["time"], stages[match["nid"].toInt() - 1]["start"]);
  EXPECT_EQ(passTo(serverNow() + 10 * minute)["status"], stages[0]["status"]);  // the next one
  EXPECT_GT(events[1]["time"].toInt(), 0) << "the arena is over";
}
