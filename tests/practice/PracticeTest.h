// A client that talks with a practice server of its own.
#pragma once

#include <gtest/gtest.h>

#include "engine/net/Http.h"
#include "practice/PracticeServer.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "tests/engine/net/network.h"

struct PracticeTest : testing::Test {
  PracticeServer server;
  Http http;
  Connection connection;
  std::vector<Message> received;

  void SetUp() override {
    connection.addMsgListener([this](const Message& message) { received.push_back(message); });
  }

  /// The reply as JSON; its status as a number when there is none.
  Value get(const std::string& path) {
    Value answer;
    auto request = http.get(server.url() + path, [&](const HttpReply& reply) {
      answer = reply ? parseJson(reply.body) : Value();
      if (!answer) answer = reply.status;
    });
    EXPECT_TRUE(runUntil([&] { return !answer.isNothing(); }, http, server)) << path;
    return answer;
  }

  std::string answerTo(const Message& message) {
    received.clear();
    connection.send(message);
    EXPECT_TRUE(runUntil([&] { return !received.empty(); }, connection, server));
    return received.empty() ? "" : msgName(received[0].t);
  }

  /// The first message of that type from now on.
  Value hear(MsgType type) {
    const auto heard = [&] { return std::ranges::find(received, type, &Message::t); };
    EXPECT_TRUE(runUntil([&] { return heard() != received.end(); }, connection, server)) << msgName(type);
    return heard() == received.end() ? Value() : heard()->c;
  }

  void connect() {
    connection.connect("ws" + server.url().substr(4) + "/");
    EXPECT_TRUE(runUntil([&] { return connection.isConnected(); }, connection, server));
  }

  /// An old player with a grown city.
  void signIn() {
    const Value login = get("/login?account=player&pwd=player&sid=23")["cn"];
    connect();
    answerTo(build::AUTH_SIGN_LOGIN(login));
    answerTo(build::ROLE_INFO(0));
    hear(MsgType::ROLE_INFO);
  }
  /// What a command is answered with.
  Value ask(const Message& command) {
    received.clear();
    connection.send(command);
    return hear(command.t);
  }
};
