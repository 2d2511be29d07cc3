/*
 * Checks the WebSocket client against a listener whose peers echo what they hear. The client's
 * callbacks write into one list of events, and expect() compares that list after both sides have
 * been polled. connect() and send() just start work; what comes of it is told during poll(). An
 * end made by the other side is told as closed, a connection that never came about as failed, and
 * the code's own close() not at all.
 */
#include "engine/net/WebSocket.h"

#include <gtest/gtest.h>

#include "engine/net/TextLink.h"
#include "practice/Listener.h"
#include "tests/engine/net/network.h"

using namespace std::chrono_literals;

namespace {

struct Heard {
  int peers = 0;
  std::string last;
};

/// Repeats what it hears, in the order of arrival, until it hears "bye".
struct Echo : Listener::Peer {
  // The count rises and falls with the life of the peers, so a test can see when the server has
  // let go of a connection.
  explicit Echo(Heard& heard) : heard(heard) { ++heard.peers; }
  ~Echo() override { --heard.peers; }
  void onMessage(std::string_view text) override {
    heard.last = text;
    if (text == "bye")
      close();
    else if (text.starts_with("repeat "))
      send(std::string(std::stoul(std::string(text.substr(7))), 'x'));
    else
      send(std::string(text));
  }
  Heard& heard;
};

struct WebSocketTest : testing::Test {
  // Declared before the server and so destroyed after it: the peers count themselves out in heard
  // when they go.
  Heard heard;
  Listener server{{}, [this](const Listener::Request& request) -> std::unique_ptr<Listener::Peer> {
                    // Without a peer the connection is refused, which the client reports as
                    // failed.
                    if (request.path != "/game") return nullptr;
                    return std::make_unique<Echo>(heard);
                  }};
  WebSocket socket{{.message = 10'000}};
  std::vector<std::string> events;

  void SetUp() override {
    socket.onConnected = [this] { events.push_back("connected"); };
    socket.onMessage = [this](std::string_view text) { events.emplace_back(text); };
    socket.onClosed = [this](const std::string& reason) { events.push_back("closed"); };
    socket.onFailed = [this](const std::string& reason) { events.push_back("failed"); };
  }

  std::string url(int port = 0, const std::string& path = "/game") {
    return "ws://127.0.0.1:" + std::to_string(port ? port : server.port()) + path;
  }

  void expectPeers(int count) {
    EXPECT_TRUE(runUntil([&] { return heard.peers == count; }, socket, server));
  }

  // The extra run lets surplus events show up. With an empty list there is no waiting, just that
  // run, which proves silence. The list is cleared for the next step.
  template <class... Others>
  void expect(const std::vector<std::string>& expected, Others&... others) {
    runUntil([&] { return events.size() >= expected.size(); }, socket, server, others...);
    runOn(socket, server, others...);
    EXPECT_EQ(events, expected);
    events.clear();
  }
};

TEST_F(WebSocketTest, aThousandMessagesComeBackInOrder) {
  EXPECT_FALSE(socket.send("too early"));
  socket.connect(url());
  EXPECT_TRUE(events.empty());
  expect({"connected"});
  EXPECT_TRUE(socket.isConnected());

  std::vector<std::string> sent;
  // Nothing is polled in this loop, so all 1000 messages have to wait in order. The longest has 10
  // + 999 = 1009 bytes, well below the limit of 10'000.
  for (int i = 0; i < 1000; ++i) {
    sent.push_back("消息 " + std::to_string(i) + std::string(size_t(i), '.'));
    EXPECT_TRUE(socket.send(sent.back()));
  }
  EXPECT_TRUE(events.empty());
  expect(sent);
}

TEST_F(WebSocketTest, itOpensAgainAfterEveryEnd) {
  socket.connect(url());
  expect({"connected"});
  socket.send("bye");
  expect({"closed"});
  EXPECT_FALSE(socket.isConnected());
  expectPeers(0);

  socket.connect(url());
  expect({"connected"});
  socket.send("repeat 10001");  // more than is allowed
  expect({"closed"});

  socket.connect(url());
  socket.connect(url());  // the newest counts
  expect({"connected"});
  expectPeers(1);
  // close() comes right after send(), with no poll between them, yet the message must still
  // arrive.
  socket.send("last words");
  socket.close();
  EXPECT_FALSE(socket.isConnected());
  expectPeers(0);
  EXPECT_EQ(heard.last, "last words");
  expect({});
}

TEST_F(WebSocketTest, whatCannotBeOpenedFails) {
  RudeServer garbage("hello\r\n\r\n");
  int closedPort = 0;
  { closedPort = RudeServer("").port(); }
  for (const std::string& address :
       {url(closedPort), url(garbage.port()), url(0, "/other"), std::string("ws://"),
        std::string("http://127.0.0.1/"), std::string("ws://no such host/"), std::string()}) {
    SCOPED_TRACE(address);
    socket.connect(address);
    EXPECT_TRUE(events.empty());
    expect({"failed"}, garbage);
  }

  RudeServer silent("");
  // The server takes the connection but never answers the handshake, so the limit of 50 ms has to
  // end it.
  WebSocket hasty({.connect = 50ms});
  bool failed = false;
  hasty.onFailed = [&](auto&) { failed = true; };
  hasty.connect(url(silent.port()));
  EXPECT_TRUE(runUntil([&] { return failed; }, hasty, silent));
}

TEST_F(WebSocketTest, aTextMayComeInABinaryFrame) {
  boost::asio::io_context io;
  boost::asio::ip::tcp::acceptor acceptor(io, {boost::asio::ip::address_v4::loopback(), 0});
  const auto peer = std::make_shared<TextLink>(TextLink::Socket(io), 1000);
  acceptor.async_accept(peer->stream.next_layer(), [&](auto) {
    peer->stream.async_accept([&](auto) {
      // Set before send(), so that "{}" leaves as a binary frame; the client has to pass it on
      // like a text.
      peer->stream.binary(true);
      peer->begin();
      peer->send("{}");
    });
  });
  socket.connect(url(acceptor.local_endpoint().port()));
  expect({"connected", "{}"}, io);
}

TEST_F(WebSocketTest, callbacksMayReconnectOrEndIt) {
  auto mine = std::make_unique<WebSocket>();
  int opened = 0;
  mine->onConnected = [&] {
    if (++opened == 1) return mine->connect(url());
    for (int i = 0; i < 100; ++i) mine->send("hello");  // many answers wait when the first one ends it
  };
  mine->onMessage = [&](std::string_view) { mine = nullptr; };
  mine->connect(url());
  EXPECT_TRUE(runUntil([&] { return opened == 2; }, *mine, server));
  // Just the server runs here, so that its echoes pile up. The one poll() after it finds them
  // waiting, and the first destroys the socket while the rest must reach nobody.
  runOn(server);
  mine->poll();
  EXPECT_FALSE(mine);
  expectPeers(0);
}

}  // namespace
