// Nobody speaks for somebody else, neither now nor when the server recalls what it has heard.
#include <arpa/inet.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <fstream>
#include <iterator>

#include "tests/TempFolder.h"
#include "tests/practice/PracticeTest.h"

namespace {

struct Strangers : PracticeTest {
  Strangers() { server.recall(journal); }

  std::string written() const {
    std::ifstream in(journal);
    return {std::istreambuf_iterator<char>(in), {}};
  }
  /// Whether a server that begins anew still lets the player in, and calls his first lord as before.
  void expectNothingHasChanged() const {
    PracticeServer next;
    next.recall(journal);
    PracticePlayer player(next);
    EXPECT_EQ(player.get("/login?account=player&pwd=player&sid=23")["rs"].toInt(), 1);
    EXPECT_EQ(player.get("/role/infos?account=player")["cn"][0]["roleName"].text(), "Sigrun");
  }
  sockaddr_in addressOfServer() const {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(uint16_t(server.port())), .sin_addr = {}};
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
  }
  /// The first line of the answer to a request as it stands.
  std::string answerTo(const std::string& request) {
    const int link = socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address = addressOfServer();
    EXPECT_EQ(::connect(link, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    EXPECT_EQ(write(link, request.data(), request.size()), ssize_t(request.size()));
    char answer[13] = {};
    while (recv(link, answer, 12, MSG_DONTWAIT | MSG_PEEK) < 12) server.poll();
    recv(link, answer, 12, 0);
    close(link);
    return answer;
  }

  const TempFolder folder;
  const std::filesystem::path journal = folder.path / "journal";
};

}  // namespace

TEST_F(Strangers, nobodyOrdersWhoWasNotLetIn) {
  connect();
  const Value guess = Value::table({{"account", "player"}, {"sid", 7}, {"token", "guessed"}});
  EXPECT_EQ(PracticePlayer::answerTo(build::AUTH_SIGN_LOGIN(guess)), "AUTH_LOGIN");
  connection.send(build::LORD_RENAME("Thief"));
  PracticePlayer::answerTo(build::PING(1));
  EXPECT_EQ(written().find("Thief"), std::string::npos);
  expectNothingHasChanged();
}

TEST_F(Strangers, aNameOpensNoAccountThroughAnotherService) {
  for (const char* path : {"/google/changeAccount?sid=0&idToken=", "/sdkLogin?sid=7&token="}) {
    const Value opened = get(path + std::string("player"))["cn"];
    EXPECT_NE(opened["account"].text(), "player") << path;
    const std::string known = opened["account"].toText();
    EXPECT_NE(get(path + known)["cn"]["account"].text(), known) << path;  // knowing its name is not enough
    EXPECT_EQ(get(path + std::string("player"))["cn"]["account"].text(), known) << path;
    EXPECT_EQ(get(path + std::string())["rs"].toInt(), -1) << path;
  }
  EXPECT_EQ(get("/sdkLogin?sid=7&token=secret" + std::string(2000, 'x'))["rs"].toInt(), 1);
  EXPECT_EQ(get("/sdkLogin?sid=7&token=" + std::string(3000, 'x'))["rs"].toInt(), -1) << "others would wait";
  EXPECT_EQ(written().find("secret"), std::string::npos);
  expectNothingHasChanged();
}

TEST_F(Strangers, aNewPasswordShutsOutWhoKnewTheOldOne) {
  const Value login = get("/login?account=player&pwd=player&sid=23")["cn"];
  EXPECT_EQ(get("/updatepwd?account=player&pwd=player&newPwd=another")["rs"].toInt(), 1);
  connect();
  EXPECT_EQ(PracticePlayer::answerTo(build::AUTH_SIGN_LOGIN(login)), "AUTH_LOGIN");
  signIn("player", "23", "another");
  EXPECT_EQ(get("/updatepwd?account=player&pwd=another&newPwd=player")["rs"].toInt(), 1);
  connection.send(build::LORD_RENAME("Thief"));
  PracticePlayer::answerTo(build::PING(1));
  PracticePlayer owner(server);
  owner.signIn();
  EXPECT_EQ(owner.ask(build::ROLE_INFO(0))["name"].text(), "Aldric");
}

TEST_F(Strangers, whoeverSendsPasswordsKeepsNobodyWaiting) {
  signIn();
  for (const auto& [path, rs] :
       {std::pair{"/login?sid=23&account=player&pwd=guessed", 0}, {"/reg?pwd=guessed&account=newcomer", 1}}) {
    constexpr int most = 10;
    int answered = 0;
    std::vector<HttpRequest> all;
    for (int i = 0; i < most; ++i)
      all.push_back(http.get(server.url() + path + std::to_string(i), [&](const HttpReply& reply) {
        answered += parseJson(reply.body)["rs"] == Value(rs);
      }));
    EXPECT_TRUE(runUntil([&] { return answered > 0; }, http, server));
    received.clear();
    connection.send(build::PING(1));
    EXPECT_TRUE(runUntil([&] { return !received.empty(); }, connection, http, server));
    EXPECT_LT(answered, most) << path;
    EXPECT_TRUE(runUntil([&] { return answered == most; }, http, server));
  }
}

TEST_F(Strangers, nobodyOpensWorldsOfHisOwn) {
  for (const char* sid : {"24", "1000000", "-1", ""})
    EXPECT_EQ(get(std::string("/login?account=player&pwd=player&sid=") + sid)["cn"]["sid"].toInt(), 1) << sid;
}

TEST_F(Strangers, whoKnowsTheOrdersCantFindTheTokens) {
  PracticeServer same;
  const auto token = [](PracticePlayer&& player) {
    return player.get("/login?account=player&pwd=player&sid=7")["cn"]["token"].toText();
  };
  EXPECT_NE(token(PracticePlayer(server)), token(PracticePlayer(same)));
}

TEST_F(Strangers, anAddressWritesNoLinesOfItsOwn) {
  for (const char* path : {"/pelko-fanyi/", "/", "/practice/", "/role/infos"})
    get(path + std::string("%0A1%20/updatepwd%20%7B%22account%22:%22player%22,%22sealed%22:%22x%22%7D%0A"));
  EXPECT_EQ(written().find("updatepwd"), std::string::npos);
  expectNothingHasChanged();
}

TEST_F(Strangers, onlyScriptsGiveScriptsOrders) {
  EXPECT_EQ(get("/practice/hold"), Value(200));
  server.obeysScripts = false;
  for (const char* order : {"hold", "away", "mail?with=%7B%7D"})
    EXPECT_EQ(get(std::string("/practice/") + order), Value(404));
}

TEST_F(Strangers, pagesInABrowserAreNotAnswered) {
  const std::string host = "Host: 127.0.0.1:" + std::to_string(server.port()) + "\r\n";
  const std::string socket =
      "Connection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n"
      "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n";
  for (const auto& [fields, answer] : {std::pair{host, "HTTP/1.1 200"},
                                       {host + socket, "HTTP/1.1 101"},
                                       {host + "Origin: http://example.org\r\n", "HTTP/1.1 403"},
                                       {host + socket + "Origin: http://example.org\r\n", "HTTP/1.1 403"},
                                       {host + "Sec-Fetch-Site: cross-site\r\n", "HTTP/1.1 403"},
                                       {std::string("Host: example.org:80\r\n"), "HTTP/1.1 403"}})
    EXPECT_EQ(answerTo("GET /servers HTTP/1.1\r\n" + fields + "\r\n"), answer) << fields;
}

TEST_F(Strangers, whoeverSendsTooMuchIsHungUpOn) {
  const std::string flood(100'000, 'x');
  signIn();
  connection.send(build::WORLD_CHAT_INFO(flood));
  EXPECT_TRUE(runUntil([this] { return !connection.isConnected(); }, connection, server));
  PracticePlayer other(server);
  EXPECT_EQ(other.get("/login?account=" + flood), Value(0));
  EXPECT_EQ(other.get("/login?account=player&pwd=player&sid=23")["rs"].toInt(), 1);
}

TEST_F(Strangers, whoeverReadsNothingIsHungUpOn) {
  signIn();
  const std::string news = R"(WORLD_CHAT_INFO {"content": [")" + std::string(500'000, 'x') + R"("]})";
  for (int i = 0; i < 80; ++i) server.order("send", news), server.poll();
  EXPECT_TRUE(runUntil([this] { return !connection.isConnected(); }, connection, server));
}

/// Who plays goes on, and others get in as soon as some of them have gone.
TEST_F(Strangers, whoTakesAllConnectionsStopsNobody) {
  signIn();
  rlimit before{};
  getrlimit(RLIMIT_NOFILE, &before);
  const int free = dup(0);
  close(free);
  const rlimit few{rlim_t(free + 20), before.rlim_max};
  setrlimit(RLIMIT_NOFILE, &few);
  const sockaddr_in address = addressOfServer();
  std::vector<int> links;
  for (int link; (link = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0)) >= 0;) {
    ::connect(link, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    links.push_back(link);
  }
  EXPECT_EQ(PracticePlayer::answerTo(build::PING(1)), "PONG");
  for (const int link : links) close(link);
  setrlimit(RLIMIT_NOFILE, &before);
  EXPECT_TRUE(get("/servers"));
}

TEST_F(Strangers, namesAndPasswordsHaveBounds) {
  signIn();
  for (const std::string& name :
       {std::string(), std::string("Aldric "), std::string("A,10"), std::string("tid94600"),
        std::string("Ald\u200Bric"), std::string(100, 'x')})
    EXPECT_EQ(ask(build::LORD_RENAME(name))["alertId"].toInt(), 202) << name.size();
  const std::string change = "/updatepwd?account=player&pwd=player&newPwd=";
  for (const std::string& password : {std::string(), std::string(5000, 'x')})
    EXPECT_EQ(get(change + password)["rs"].toInt(), -3) << password.size();
}
