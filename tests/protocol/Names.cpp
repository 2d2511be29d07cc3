/*
 * Checks that a misspelt or unknown field is reported with its path, both when a listener reads it
 * and when a content is compared with the names of its type.
 */
#include "protocol/Names.h"

#include <gtest/gtest.h>

#include "engine/core/report.h"
#include "protocol/Connection.h"

TEST(Names, whoeverAsksForOneThatIsNotThereIsReported) {
  std::vector<std::string> problems;
  onProblem([&](const std::string& problem) { problems.push_back(problem); });
  Connection connection;
  connection.addMsgListener([](const Message& message) {
    const Value& rune = message.c["list"][0];
    EXPECT_EQ(rune["star"].toInt(), 3);
    // A known field that is merely absent reads as 0 without a report.
    EXPECT_EQ(rune["fight"].toInt(), 0);  // left out
    EXPECT_EQ(rune["fihgt"].toInt(), 0);
    EXPECT_EQ(message.c.copy()["lsit"].size(), 0);
  });
  const Value said = parseJson(R"({"list": [{"star": 3}]})");
  connection.receive({MsgType::RUNE_UPDATE, said});
  EXPECT_FALSE(said.has("anything"));  // only what is received knows its names
  namesOf(MsgType::MSG_STATISTICS).expectThoseOf(parseJson(R"({"BuildTime": 5, "heros": [1, 2]})"));
  namesOf(MsgType::RUNE_UPDATE).expectThoseOf(parseJson(R"({"list": [{"star": 3, "strength": 1}]})"));
  // Takes off the handler, which refers to the local problems.
  onProblem({});
  EXPECT_EQ(problems,
            (std::vector<std::string>{"RUNE_UPDATE/list has no field fihgt", "RUNE_UPDATE has no field lsit",
                                      "RUNE_UPDATE/list has no field strength"}));
}
