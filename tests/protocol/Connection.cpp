/*
 * Runs a Connection against a small game server on the loopback address and checks which events it
 * reports when the link drops, is refused or falls silent. The server reacts to what it hears:
 * CITY_TAX_INFO makes it hang up, and its flags decide whether it lets players in and answers
 * ROLE_INFO. The fixture gathers the events, and expect() compares and clears them. Both sides are
 * driven together by runUntil and runOn, so a test sends first and then runs them.
 */
#include "protocol/Connection.h"

#include <gtest/gtest.h>

#include "practice/Listener.h"
#include "protocol/build.h"
#include "tests/engine/net/network.h"

using namespace std::chrono_literals;

namespace {

const Value login = Value::table({{"sid", 1}, {"token", "secret"}});

/// Lets a player in, and hangs up when asked for the tax.
struct GameServer {
  struct Player : Listener::Peer {
    explicit Player(GameServer& server) : server(server) {}
    void onMessage(std::string_view text) override {
      const Message message = readMessage(text).value();
      server.heard.push_back(msgName(message.t));
      // With answers off, ROLE_INFO matches no branch: it is noted in heard but gets no reply.
      // AUTH_SIGN_RELOGIN has no branch at all.
      if (message.t == MsgType::ROLE_INFO && server.answers)
        send(toJson(makeMsg(MsgType::ROLE_INFO)));
      else if (message.t == MsgType::AUTH_SIGN_LOGIN && message.c == login)
        send(toJson(makeMsg(MsgType::AUTH_ENTRY_GAME)));
      else if (message.t == MsgType::CITY_TAX_INFO)
        close();
    }
    GameServer& server;
  };

  int port() const { return listener.port(); }
  void poll() { listener.poll(); }

  bool isOpen = true, answers = true;
  int refused = 0;
  std::vector<std::string> heard;
  // Declared last, so it is destroyed first, while the fields its callback uses still exist. The
  // callback keeps this, so a GameServer must stay where it was built.
  Listener listener{{}, [this](const Listener::Request&) -> std::unique_ptr<Listener::Peer> {
                      if (isOpen) return std::make_unique<Player>(*this);
                      ++refused;
                      return nullptr;
                    }};
};

struct ConnectionTest : testing::Test {
  // The server leaves every relogin unanswered, so the default patience has to outlast the tests
  // that reconnect.
  explicit ConnectionTest(std::chrono::milliseconds patience = 20s) : connection(20ms, patience) {}

  GameServer server;
  Connection connection;
  std::vector<NetEvent> events;

  void SetUp() override {
    connection.addStateListener(ownerless([this](NetEvent event) { events.push_back(event); }));
  }
  void connect() { connection.connect("ws://127.0.0.1:" + std::to_string(server.port()) + "/"); }

  void signIn() {
    connect();
    expect({NET_EVT_CONNECTED});
    connection.send(build::AUTH_SIGN_LOGIN(login));
    bool isIn = false;
    // Added after the send without missing the reply, as the server has yet to be polled.
    const auto key = connection.addMsgListener(
        ownerless([&](const Message& m) { isIn = m.t == MsgType::AUTH_ENTRY_GAME; }));
    ASSERT_TRUE(runUntil([&] { return isIn; }, connection, server));
    connection.removeMsgListener(key);
    server.heard.clear();
  }

  void expect(const std::vector<NetEvent>& expected) {
    // An empty list ends this wait at once, so the run after it is what gives an unwanted event
    // time to show up.
    runUntil([&] { return events.size() >= expected.size(); }, connection, server);
    runOn(connection, server);
    EXPECT_EQ(events, expected);
    events.clear();
  }
};

TEST_F(ConnectionTest, signsInAgainWhenTheLinkDropsDuringPlay) {
  signIn();
  connection.send(build::CITY_TAX_INFO());
  expect({NET_EVT_RECONNECTING, NET_EVT_CONNECTED});
  EXPECT_EQ(server.heard, (std::vector<std::string>{"CITY_TAX_INFO", "AUTH_SIGN_RELOGIN"}));
  EXPECT_FALSE(connection.auto_reconnect);  // the player's state is not back yet

  connection.bShowNetInterrupt = true;  // the server has refused
  connection.send(build::CITY_TAX_INFO());
  // Waits for the hang-up itself, because expect({}) has no event to wait for.
  EXPECT_TRUE(runUntil([&] { return !connection.isConnected(); }, connection, server));
  expect({});
}

TEST_F(ConnectionTest, isInterruptedAfterThreeTriesUntilThePlayerTriesAgain) {
  signIn();
  server.isOpen = false;
  connection.send(build::CITY_TAX_INFO());
  expect({NET_EVT_RECONNECTING, NET_EVT_INTERRUPTED});
  EXPECT_EQ(server.refused, 3);
  EXPECT_TRUE(connection.bShowNetInterrupt);

  connection.reconnect();
  EXPECT_FALSE(connection.bShowNetInterrupt);
  expect({NET_EVT_INTERRUPTED});

  server.isOpen = true;
  connection.reconnect();
  expect({NET_EVT_CONNECTED});
  EXPECT_EQ(server.heard.back(), "AUTH_SIGN_RELOGIN");
}

struct ImpatientConnectionTest : ConnectionTest {
  ImpatientConnectionTest() : ConnectionTest(300ms) {}
};

TEST_F(ImpatientConnectionTest, isInterruptedWhenThePlayersStateDoesNotCome) {
  signIn();
  connection.send(build::ROLE_INFO(0));
  // 400ms outlasts the patience of 300ms, so an answer that failed to end the wait would show as
  // an interruption.
  const auto later = std::chrono::steady_clock::now() + 400ms;
  runUntil([&] { return std::chrono::steady_clock::now() > later; }, connection, server);
  EXPECT_TRUE(events.empty());

  server.answers = false;
  connection.send(build::ROLE_INFO(0));
  expect({NET_EVT_INTERRUPTED});
  EXPECT_FALSE(connection.isConnected());
  connection.reconnect();  // which nobody answers either
  expect({NET_EVT_CONNECTED, NET_EVT_INTERRUPTED});
}

// Until AUTH_ENTRY_GAME has come, a refusal or hang-up is reported as an error, with no
// RECONNECTING.
TEST_F(ConnectionTest, staysEndedOutsidePlay) {
  server.isOpen = false;
  connect();
  expect({NET_EVT_ERROR});
  connection.send(build::PING(0));  // dropped

  server.isOpen = true;
  connect();
  expect({NET_EVT_CONNECTED});
  connection.send(build::CITY_TAX_INFO());
  expect({NET_EVT_ERROR});

  signIn();
  connection.close();
  connection.reconnect();
  expect({});
  EXPECT_FALSE(connection.isConnected());
}

TEST_F(ConnectionTest, listenersMayGoComeAndCloseDuringADelivery) {
  std::string heard;
  // Set only once the third listener exists; the first one holds it by reference and so sees the
  // final key.
  uint64_t third = 0;
  connection.addMsgListener(ownerless([&](const Message&) {
    heard += "1";
    connection.removeMsgListener(third);
    connection.addMsgListener(ownerless([&](const Message&) { heard += "4"; }));
  }));
  connection.addMsgListener(ownerless([&](const Message&) {
    heard += "2";
    connection.close();
  }));
  third = connection.addMsgListener(ownerless([&](const Message&) { heard += "3"; }));

  connect();
  expect({NET_EVT_CONNECTED});
  connection.send(build::AUTH_SIGN_LOGIN(login));
  expect({});
  EXPECT_EQ(heard, "12");
  EXPECT_FALSE(connection.isConnected());
  // receive() reaches the listeners even though the connection is closed. The first delivery
  // removed "3" and left a "4", so this one adds "124" to "12"; the "4" added meanwhile is not
  // called yet.
  connection.receive(makeMsg(MsgType::PONG));
  EXPECT_EQ(heard, "12124");
}

}  // namespace
