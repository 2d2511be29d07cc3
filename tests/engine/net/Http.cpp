/*
 * Checks the HTTP client against a real server on the loopback address and against rude ones that
 * stay silent, break off or never stop. A request starts at once, but its callback runs from
 * poll(), so client and servers must be polled by turns on the one thread. The request handle
 * decides over the callback: dropping or replacing it ends the request unheard, while detach()
 * lets it go on without a handle. Downloads are judged by what lies in a temporary folder during
 * and after them.
 */
#include "engine/net/Http.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/net/url.h"
#include "practice/Listener.h"
#include "tests/TempFolder.h"
#include "tests/engine/net/network.h"

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace {

struct HttpTest : testing::Test {
  Listener server{[](const Listener::Request& request) -> Listener::Reply {
    if (request.path == "/say") return {.body = request.query.at("text")};
    if (request.path == "/post") return {.body = request.method + " " + request.body};
    if (request.path == "/large") return {.body = std::string(3'000'000, 'x')};
    return {404, "text/html", "<h1>no such page</h1>"};
  }};
  Http http;
  TempFolder temp;
  fs::path folder = temp.path;

  // Port 0 stands for the fixture's own server.
  std::string url(const std::string& target, int port = 0) {
    return "http://127.0.0.1:" + std::to_string(port ? port : server.port()) + target;
  }

  static std::string read(const fs::path& file) {
    std::ifstream in(file);
    return {std::istreambuf_iterator<char>(in), {}};
  }

  /// The one reply of a request.
  template <class Start, class... Others>
  HttpReply replyTo(Start start, Others&... others) {
    // The handle is kept until the end, since dropping it would cancel the request. After the
    // first reply everything runs on for a while, so that a second one would be caught by the
    // count.
    std::vector<HttpReply> replies;
    const HttpRequest request = start([&](const HttpReply& reply) { replies.push_back(reply); });
    EXPECT_TRUE(replies.empty()) << "answered before poll()";
    EXPECT_TRUE(runUntil([&] { return !replies.empty(); }, http, server, others...));
    runOn(http, server, others...);
    EXPECT_EQ(replies.size(), 1);
    return replies.empty() ? HttpReply{} : replies.front();
  }
};

TEST_F(HttpTest, repliesArrive) {
  const std::string text = "名字 & #1+1=2%";
  const auto said = replyTo([&](auto done) { return http.get(url("/say?text=" + urlEncode(text)), done); });
  EXPECT_TRUE(said);
  EXPECT_EQ(said.status, 200);
  EXPECT_EQ(said.body, text);

  const auto posted =
      replyTo([&](auto done) { return http.post(url("/post"), "{\"a\":1}", "application/json", done); });
  EXPECT_EQ(posted.body, "POST {\"a\":1}");
}

TEST_F(HttpTest, everyFailureIsReportedOnce) {
  RudeServer silent(""), garbage("hello"), cutOff("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf of"),
      endless("HTTP/1.1 200 OK\r\n\r\n", std::string(10'000, 'x')),
      toFile("HTTP/1.1 302 Found\r\nLocation: file:///etc/hostname\r\nContent-Length: 0\r\n\r\n");
  // The server is gone at the end of the block, so nobody listens on its port any more.
  int closedPort = 0;
  { closedPort = RudeServer("").port(); }

  struct Case {
    std::string url;
    int status;
  };
  // A status of 0 means that no valid answer began. The others got a status and failed later: 7 of
  // 100 promised bytes, a body without end that runs into the limit of 1'000'000, and a redirect
  // to a file, which is not followed.
  for (const auto& [address, status] : std::vector<Case>{{url("/nothing"), 404},
                                                         {url("/", closedPort), 0},
                                                         {url("/", silent.port()), 0},
                                                         {url("/", garbage.port()), 0},
                                                         {url("/", cutOff.port()), 200},
                                                         {url("/", endless.port()), 200},
                                                         {url("/", toFile.port()), 302},
                                                         {"file:///etc/hostname", 0},
                                                         {"no address", 0},
                                                         {"", 0}}) {
    const auto reply = replyTo(
        [&](auto done) {
          // Cases that get a status have 5 s, as the machine may be slow. The others need no such
          // patience, and the silent server ends by this limit alone.
          return http.get(address, done, {status ? 5s : 100ms, 1'000'000});
        },
        silent, garbage, cutOff, endless, toFile);
    EXPECT_FALSE(reply) << address;
    EXPECT_FALSE(reply.error.empty());
    EXPECT_EQ(reply.status, status) << address;
  }
}

TEST_F(HttpTest, aDownloadAppearsWhenItIsComplete) {
  const fs::path file = folder / "deep" / "patch.zip";
  int64_t shown = 0;
  // The file has its final name by the last call, when received equals total, and not before. The
  // folder "deep" does not exist at the start, so the download has to create it.
  const auto progress = [&](int64_t received, int64_t total) {
    EXPECT_GT(received, shown);
    EXPECT_EQ(total, 3'000'000);
    EXPECT_EQ(fs::exists(file), received == total);
    shown = received;
  };
  EXPECT_TRUE(replyTo([&](auto done) { return http.download(url("/large"), file, done, progress); }));
  EXPECT_EQ(shown, 3'000'000);
  EXPECT_EQ(fs::file_size(file), 3'000'000);

  // A later one replaces it only if it succeeds.
  RudeServer cutOff("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf of");
  EXPECT_FALSE(
      replyTo([&](auto done) { return http.download(url("/", cutOff.port()), file, done); }, cutOff));
  EXPECT_EQ(fs::file_size(file), 3'000'000);
  EXPECT_TRUE(replyTo([&](auto done) { return http.download(url("/say?text=new"), file, done); }));
  EXPECT_EQ(read(file), "new");
  // One entry in the folder: no partial file is left beside the finished one.
  EXPECT_EQ(std::distance(fs::directory_iterator(file.parent_path()), {}), 1);
}

TEST_F(HttpTest, aFailedDownloadLeavesNothing) {
  RudeServer silent("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf of", "");
  EXPECT_EQ(replyTo([&](auto done) { return http.download(url("/nothing"), folder / "a", done); }).status,
            404);
  // The page has 3'000'000 bytes, three times what is allowed here.
  EXPECT_FALSE(replyTo([&](auto done) {
    return http.download(url("/large"), folder / "a", done, {}, {1s, 1'000'000});
  }));
  {
    // One poll is enough for something to lie in the folder; the end of the block drops the
    // handle, which has to remove it again.
    const HttpRequest dropped = http.download(url("/large"), folder / "a", [](auto&) { FAIL(); });
    http.poll();
    EXPECT_FALSE(fs::is_empty(folder));
  }
  EXPECT_TRUE(fs::is_empty(folder));

  // Bytes keep coming, yet the time limit of 10 ms ends it. The size limit can't be the cause, as
  // 1 << 30 is more than the 1'000'000'000 promised.
  RudeServer dripping("HTTP/1.1 200 OK\r\nContent-Length: 1000000000\r\n\r\n", "x");
  EXPECT_EQ(replyTo(
                [&](auto done) {
                  return http.download(url("/", dripping.port()), folder / "a", done, {}, {10ms, 1 << 30});
                },
                dripping)
                .error,
            "no answer in time");

  // A plain file stands where the download needs a folder, so this fails on the disk and not on
  // the network.
  std::ofstream(folder / "file") << "no folder";
  const auto reply =
      replyTo([&](auto done) { return http.download(url("/large"), folder / "file" / "a", done); });
  EXPECT_TRUE(reply.cannotWrite);
}

TEST_F(HttpTest, oneFileIsDownloadedOnceAtATime) {
  bool ended = false;
  // Still under way when the second request asks for the same path; the second fails and must not
  // disturb it. The first may already end while the second is polled, hence the flag.
  const HttpRequest first = http.download(url("/say?text=first"), folder / "a", [&](auto&) { ended = true; });
  EXPECT_FALSE(
      replyTo([&](auto done) { return http.download(url("/say?text=second"), folder / "a", done); }));
  EXPECT_TRUE(runUntil([&] { return ended; }, http, server));
  EXPECT_EQ(read(folder / "a"), "first");
}

TEST_F(HttpTest, nobodyIsCalledAfterTheEnd) {
  const auto never = [](const HttpReply&) { FAIL(); };
  auto window = std::make_unique<Living>();
  // Detached, the request has no handle to stop it; the callback is silenced by the end of its
  // owner.
  http.get(url("/say?text=a"), window->own(never)).detach();
  window = nullptr;
  { const HttpRequest dropped = http.get(url("/say?text=b"), never); }
  HttpRequest replaced = http.get(url("/say?text=c"), never);
  bool answered = false;
  replaced = http.get(url("/say?text=d"), [&](auto&) { answered = true; });
  EXPECT_TRUE(runUntil([&] { return answered; }, http, server));
  runOn(http, server);
}

TEST_F(HttpTest, callbacksMayDoAnything) {
  auto client = std::make_unique<Http>();
  HttpRequest second, third;
  bool ended = false;
  // This callback drops one request and starts another; the next one destroys the client in the
  // middle of its own poll(). The handles outlive the client here and must cope with that.
  const HttpRequest first = client->get(url("/say?text=a"), [&](auto&) {
    third = {};
    second = client->get(url("/say?text=b"), [&](auto&) {
      client = nullptr;
      ended = true;
    });
  });
  third = client->get(url("/large"), [](auto&) { FAIL(); });
  // ended is asked first, because client is null from then on. For the same reason the client is
  // polled here and not handed to runUntil.
  EXPECT_TRUE(runUntil([&] { return ended || (client->poll(), false); }, server));
}

}  // namespace
