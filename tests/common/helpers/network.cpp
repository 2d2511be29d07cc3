/*
 * Checks web requests against a small server in the same process, the completion of server
 * addresses, the window shown when the connection is lost, and a few helpers for language and
 * random numbers.
 */
#include "common/network.h"

#include <thread>

#include "common/me.h"
#include "model/Ask.h"
#include "practice/Listener.h"
#include "protocol/Connection.h"
#include "tests/Stage.h"

TEST(httpGetJson, isAnsweredOnceWithJsonOrAFailure) {
  Stage stage;
  Listener server([](const Listener::Request& request) -> Listener::Reply {
    if (request.path == "/json") return {.body = R"({"rs":1})"};
    if (request.path == "/text") return {.body = "<html>"};
    // The body is good JSON, so only the status can make this one fail.
    return {.status = 500, .body = R"({"rs":1})"};
  });
  const std::string address = me::prepareServerUrl(" 127.0.0.1:" + std::to_string(server.port()) + "\n");
  for (auto [path, wanted] : {std::pair{"/json", "1"}, {"/text", "failed"}, {"/error", "failed"}}) {
    std::string heard;
    auto request =
        me::httpGetJson(address + path, ownerless([&](const Value& reply) { heard += reply["rs"].toText(); }),
                        ownerless([&] { heard += "failed"; }));
    // Server and client share this thread, so both are polled in turn until something is heard,
    // for at most 5000 rounds.
    for (int i = 0; i < 5000 && heard.empty(); i++) {
      server.poll(std::chrono::milliseconds(1));
      stage.engine.http.poll();
    }
    EXPECT_EQ(heard, wanted) << path;
  }
}

TEST(prepareServerUrl, leavesWholeAddressesAlone) {
  for (auto [given, url] : {std::pair{"https://a.example/x", "https://a.example/x"},
                            {"a.example:80/", "http://a.example:80/"},
                            {" ", ""},
                            {"", ""}})
    EXPECT_EQ(me::prepareServerUrl(given), url);
}

TEST(netInterrupt, letsThePlayerTryAgainOrSignIn) {
  Stage stage;
  me::hideNetInterrupt();
  gameConn().report(NET_EVT_RECONNECTING);
  gameConn().report(NET_EVT_INTERRUPTED);
  host().ask(Ask::showNetInterrupt);
  host().ask(Ask::hideNetInterrupt);
  EXPECT_FALSE(stage.shows("netInterrupt"));
  me::showNetInterrupt();
  // The window has to outlast a change of scene, since the connection may break during one.
  stage.engine.runScene(std::make_unique<Node>());
  stage.wait(0.5);
  stage.tap("netInterrupt/btn_ok");
  EXPECT_TRUE(stage.shows("waitMask"));
  gameConn().report(NET_EVT_INTERRUPTED);
  stage.wait(0.5);
  stage.tap("netInterrupt/btn_cancel");
  stage.wait(2);
  EXPECT_TRUE(stage.client.again());
}

TEST(me, theLanguageLastsAndRandomNumbersStayInTheirRange) {
  Stage stage;
  me::setLanguage("cn");
  EXPECT_EQ(stage.engine.texts.language(), "cn");
  // A second Settings object reads the file, which shows that the choice was stored and not just
  // kept in memory.
  EXPECT_EQ(Settings(stage.engine.files, "settings.json").text("gameLanguage"), "cn");
  std::set<int64_t> seen;
  // Both ends belong to the range. The chance that 200 draws miss one of the four numbers is
  // negligible.
  for (int i = 0; i < 200; i++) seen.insert(me::randomInt(4));
  EXPECT_EQ(seen, (std::set<int64_t>{1, 2, 3, 4}));
  EXPECT_EQ(me::randomInt(0), 1);
}
