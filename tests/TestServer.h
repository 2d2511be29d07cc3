#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string_view>
#include <vector>

#include "model/UserDataModel.h"
#include "protocol/Connection.h"
#include "protocol/bounds.h"
#include "tests/otherAnswers.h"

/// Both servers as a test plays them: it sees what the client sends, and answers.
class TestServer {
 public:
  TestServer() = default;
  TestServer(const TestServer&) = delete;

  void receive(MsgType type, std::string_view content = "{}", Connection& from = gameConn()) {
    std::string error;
    Value c = parseJson(content, &error);
    EXPECT_EQ(error, "");
    from.receive({type, asWanted(c)});
  }
  /// The link to the player's server breaks, and is mended once he is told how he stands.
  void mendLink(std::string_view lord = R"({"opt": -1})") {
    gameConn().report(NET_EVT_RECONNECTING);
    gameConn().report(NET_EVT_CONNECTED);
    receive(MsgType::AUTH_SIGN_RELOGIN, R"({"v": 0})");
    receive(MsgType::ROLE_INFO, lord);
  }
  bool hasSent(MsgType type) const { return std::ranges::count(sent, type, &Message::t) > 0; }
  /// What the newest command of that type carries, as JSON; empty if there is none.
  std::string lastSent(MsgType type) const {
    for (auto message = sent.rbegin(); message != sent.rend(); ++message)
      if (message->t == type) return toJson(message->c);
    return "";
  }

  std::vector<Message> sent;  // since it was last cleared
  bool talksSense = true;     // else it may be asked for nonsense

 protected:
  /// Once the client is there.
  void serve() {
    gameConn().onSend = crossConn().onSend = [this](const Message& message) {
      if (talksSense) EXPECT_EQ(misfit(message), "") << msgName(message.t) << ' ' << toJson(message.c);
      sent.push_back(message);
    };
  }
};
