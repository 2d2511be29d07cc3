// Whatever a server sends, the client goes on.
#include <random>

#include "tests/model/ModelTest.h"

namespace {

constexpr MsgType types[] = {
#define MESSAGE(name, number) MsgType::name,
#define COMMAND(name, number, ...) MsgType::name,
#include "protocol/messages.def"
};

/// Keys that many messages have, so that a part of the nonsense is looked at.
constexpr const char* keys[] = {
    "list",  "id",       "uid",        "defId",   "index",     "type",  "status", "value",    "num",
    "x",     "y",        "items",      "content", "countdown", "level", "farmer", "language", "army",
    "count", "time",     "process",    "exp",     "v",         "opt",   "bid",    "name",     "data",
    "c",     "rewarder", "activityId", "typeId",  "gls",       "needs", "synHave"};

Value nonsense(std::mt19937& random, int depth = 0) {
  switch (random() % (depth < 3 ? 9 : 7)) {
    case 0:
      return {};
    case 1:
      return true;
    case 2:
      return int64_t(random() % 120);
    case 3:
      return INT64_MAX;
    case 4:
      return INT64_MIN;
    case 5:
      return -1e300;
    case 6:
      return random() % 2 ? "tid90001@" : "9001:5,:,";
    case 7: {
      Value list = Value::list();
      for (size_t n = random() % 4; n > 0; --n) list.push(nonsense(random, depth + 1));
      return list;
    }
    default: {
      Value table = Value::table();
      for (const char* key : keys)
        if (random() % 3) table.set(key, nonsense(random, depth + 1));
      return table;
    }
  }
}

}  // namespace

TEST_F(ModelTest, nonsenseNeitherCrashesNorStopsGoodMessages) {
  std::mt19937 random(1);
  for (int round = 0; round < 20; ++round)
    for (MsgType type : types) {
      SCOPED_TRACE(msgName(type));
      model.dispatchMsg({type, nonsense(random, random() % 2 ? 0 : 1)},
                        random() % 4 ? SERVER_MAIN : SERVER_CROSS);
    }
  wait(2);
  takeProblems();  // kinds without a file yet
  receive(MsgType::ROLE_OUT_INFO, R"({"food": 12})");
  EXPECT_EQ(user.foodPer, 12);
}
