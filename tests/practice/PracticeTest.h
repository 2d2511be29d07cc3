// Clients that talk with a practice server of their own.
#pragma once

#include <gtest/gtest.h>

#include "engine/core/report.h"
#include "engine/net/Http.h"
#include "practice/PracticeServer.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "tests/engine/net/network.h"

/// Somebody who plays there, or on a server that runs by itself.
struct PracticePlayer {
  explicit PracticePlayer(PracticeServer& home) : PracticePlayer("", &home) {}
  explicit PracticePlayer(std::string url, PracticeServer* home = nullptr) : home_{std::move(url), home} {
    connection.addMsgListener(ownerless([this](const Message& message) { received.push_back(message); }));
    onProblem([](const std::string& problem) { ADD_FAILURE() << problem; });
  }

  Http http;
  Connection connection;
  std::vector<Message> received;

  /// The reply as JSON; its status as a number when there is none.
  Value get(const std::string& path) {
    Value answer;
    auto request = http.get(home_.url() + path, [&](const HttpReply& reply) {
      answer = reply ? parseJson(reply.body) : Value();
      if (!answer) answer = reply.status;
    });
    EXPECT_TRUE(runUntil([&] { return !answer.isNothing(); }, http, home_)) << path;
    return answer;
  }

  std::string answerTo(const Message& message) {
    received.clear();
    connection.send(message);
    EXPECT_TRUE(runUntil([&] { return !received.empty(); }, connection, home_));
    return received.empty() ? "" : msgName(received[0].t);
  }

  /// The first of these that comes, whatever else happens meanwhile.
  MsgType firstOf(std::initializer_list<MsgType> answers, const Message& message) {
    received.clear();
    connection.send(message);
    const auto heard = [&] { return std::ranges::find_first_of(received, answers, {}, &Message::t); };
    EXPECT_TRUE(runUntil([&] { return heard() != received.end(); }, connection, home_));
    return heard() == received.end() ? MsgType() : heard()->t;
  }

  /// The first message of that type from now on.
  Value hear(MsgType type) {
    const auto heard = [&] { return std::ranges::find(received, type, &Message::t); };
    EXPECT_TRUE(runUntil([&] { return heard() != received.end(); }, connection, home_)) << msgName(type);
    return heard() == received.end() ? Value() : heard()->c;
  }

  void connect() {
    connection.connect("ws" + home_.url().substr(4) + "/");
    EXPECT_TRUE(runUntil([&] { return connection.isConnected(); }, connection, home_));
  }

  /// An old player with a grown city.
  void signIn(const std::string& account = "player", const std::string& sid = "23",
              const std::string& password = "") {
    const Value login = get("/login?account=" + account + "&pwd=" + (password.empty() ? account : password) +
                            "&sid=" + sid)["cn"];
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

 private:
  struct {
    std::string address;
    PracticeServer* server;
    std::string url() const { return server ? server->url() : address; }
    void poll() {
      if (server) server->poll();
    }
  } home_;
};

struct PracticeTest : testing::Test, PracticePlayer {
  PracticeTest() : PracticePlayer(server) { server.standsStill = true; }

  PracticeServer server;
};
