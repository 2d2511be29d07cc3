/*
 * Tests the practice server from outside, over HTTP and a message connection, as a client would
 * use it. The fixture owns one server, and each wait polls both the client and that server, so
 * everything runs in one thread of control. answerTo() forgets what was received before it sends,
 * while hear() searches all that has come since, so several hear() calls after one command may be
 * in another order than the messages. The last two tests start further servers from a journal that
 * the first one wrote.
 */
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "practice/moment.h"
#include "tests/practice/PracticeTest.h"

// The order of the rows matters, as each request builds on the accounts left by those before. The
// same number differs by path: -1 is a name already taken for /reg, but an unknown one for /login.
// The last row passes only because the row above it has changed the password.
TEST_F(PracticeTest, accountsLastAndPasswordsCount) {
  for (auto [path, rs] : {std::pair{"/reg?account=newcomer&pwd=open%20sesame", 1},
                          {"/reg?account=newcomer&pwd=another", -1},
                          {"/reg?account=a%26b&pwd=another", -2},
                          {"/reg?account=somebody&pwd=short", -3},
                          {"/login?account=newcomer&pwd=open%20sesame&sid=3", 1},
                          {"/login?account=newcomer&pwd=open&sid=3", 0},
                          {"/login?account=nobody&pwd=open&sid=3", -1},
                          {"/updatepwd?account=newcomer&pwd=open%20sesame&newPwd=other", 1},
                          {"/login?account=newcomer&pwd=other&sid=3", 1}})
    EXPECT_EQ(get(path)["rs"], Value(rs)) << path;
}

TEST_F(PracticeTest, aNewPlayerChoosesACultureOnce) {
  const std::string login = "/login?account=player&pwd=player&sid=3";
  connect();
  EXPECT_EQ(answerTo(build::AUTH_SIGN_LOGIN(get(login)["cn"])), "AUTH_SELECT_COUNTRY");
  EXPECT_EQ(answerTo(build::AUTH_SELECT_COUNTRY(4, "null", 2)), "AUTH_ENTRY_GAME");
  EXPECT_EQ(received[0].c["value"].toInt(), 4);
  // A new connection with the same account: the culture is known by now, so the game is entered
  // without asking for it.
  connect();
  EXPECT_EQ(answerTo(build::AUTH_SIGN_LOGIN(get(login)["cn"])), "AUTH_ENTRY_GAME");
  EXPECT_EQ(received[0].c["value"].toInt(), 4);
  answerTo(build::ROLE_INFO(0));
  EXPECT_EQ(hear(MsgType::ROLE_INFO)["country"].toInt(), 4);
  hear(MsgType::TASK_BUTTON_STATUS);  // the last that a sign-in brings
  EXPECT_EQ(get("/role/infos?account=player")["cn"].size(), 4u);

  // A token that the server never gave out leads back to the login, and for a renewed sign-in to a
  // `v` other than 0.
  EXPECT_EQ(answerTo(build::AUTH_SIGN_LOGIN(Value::table({{"token", "guessed"}}))), "AUTH_LOGIN");
  EXPECT_EQ(answerTo(build::AUTH_SIGN_RELOGIN(Value::table({{"token", "guessed"}}))), "AUTH_SIGN_RELOGIN");
  EXPECT_NE(received[0].c["v"].toInt(), 0);
}

TEST_F(PracticeTest, handsOutItsFilesAndNoOthers) {
  // The file is no JSON object, but its text reads as the number 1.0.
  EXPECT_EQ(get("/files/patch/version.txt"), parseJson("1.0"));
  // %2E%2E is "..", a way out of the folder; then come a folder itself, a missing file and a path
  // outside /files. get() gives the status where no JSON comes back.
  for (auto path :
       {"/files/%2E%2E/data/players.json", "/files/patch", "/files/nothing", "/data/players.json"})
    EXPECT_EQ(get(path), Value(404)) << path;
}

TEST_F(PracticeTest, textsAreCheckedWordByWord) {
  // The name passes as it is. In the chat the five letters of one word become five stars, %2A,
  // while the line break, %0D%0A, survives.
  EXPECT_EQ(get("/ck/pelko-checker/checkNick?content=Aldric")["rs"].toInt(), 1);
  EXPECT_EQ(get("/ck/pelko-checker/checkChat?content=you+idiot%0D%0Ahello")["cn"].text(),
            "you%20%2A%2A%2A%2A%2A%0D%0Ahello");
}

TEST_F(PracticeTest, obeysOrders) {
  connect();
  EXPECT_FALSE(server.order("heard", "PING"));
  EXPECT_EQ(answerTo(build::PING(1)), "PONG");
  EXPECT_EQ(get("/practice/heard?with=PING"), Value(200));
  // Asking uses up what was heard: the request above found the PING, so it is gone now.
  EXPECT_FALSE(server.order("heard", "PING"));

  EXPECT_TRUE(server.order("send", R"(ROLE_NOTICE {"id": 12, "at": "$port"})"));
  // Two, because the PONG is still in the list.
  EXPECT_TRUE(runUntil([&] { return received.size() == 2; }, connection, server));
  EXPECT_GT(received.back().c["at"].toInt(), 0);
  EXPECT_TRUE(server.order("answer", R"(/checkUpdate {"rs": 0})"));
  EXPECT_EQ(get("/checkUpdate")["rs"].toInt(), 0);

  server.order("away");
  EXPECT_TRUE(runUntil([&] { return !connection.isConnected(); }, connection, server));
  // 0 is the status when no reply comes at all.
  EXPECT_EQ(get("/servers"), Value(0));
  server.order("back");
  EXPECT_EQ(get("/servers")["cn"].size(), 23u);
}

TEST_F(PracticeTest, whoeverWasThereSignsInAnewOnceTheMachineHasSlept) {
  signIn();
  server.standsStill = false;
  bool slept = false;  // while the server waits for orders, as it does nearly all the time
  // Changes the clock by 20 hours at the first message and, thanks to std::exchange, never again.
  server.told = [&slept](std::string_view) {
    if (!std::exchange(slept, true)) setServerNow(serverNow() - 20 * hour);
  };
  connection.send(build::PING(1));
  // A missing `v` would read as -1 and fail, so 0 has to be really sent.
  EXPECT_EQ(hear(MsgType::AUTH_SIGN_RELOGIN)["v"].toInt(-1), 0);
}

TEST_F(PracticeTest, aRichAccountIsPlayedOverTheLink) {
  connect();
  // An unknown scene is refused and leaves the server able to play the next ones.
  EXPECT_FALSE(server.order("play", "nothing of that kind"));
  EXPECT_TRUE(server.order("play", "the account"));
  EXPECT_TRUE(server.order("play", "a rally gathers"));
  EXPECT_TRUE(runUntil([&] { return !received.empty() && received.back().t == MsgType::WORLD_TEAM_INFO; },
                       connection, server));
  // The client never signed in; the scene alone has brought it into the game.
  EXPECT_EQ(received.front().t, MsgType::AUTH_ENTRY_GAME);
}

TEST_F(PracticeTest, aCityGrowsAndIsRemembered) {
  const Value login = get("/login?account=player&pwd=player&sid=23")["cn"];
  connect();
  answerTo(build::AUTH_SIGN_LOGIN(login));
  answerTo(build::ROLE_INFO(0));
  const Value before = hear(MsgType::ROLE_INFO);
  const int64_t food = before["food"].toInt();
  constexpr int plot = 10018, house = 2;  // of his culture
  answerTo(build::CITY_BUILDING_STRUCT(house, plot, 1, 1));
  EXPECT_LT(hear(MsgType::ROLE_RESOURCE_UPDATE)["food"].toInt(), food);
  EXPECT_EQ(hear(MsgType::CITY_BUILDING_STRUCT)["index"].toInt(), plot);
  const int64_t defId = hear(MsgType::CITY_BUILDING_STRUCT_FINISH)["defId"].toInt();
  // Asks again, so that the numbers below come from what the server keeps and not from the
  // messages about the building.
  answerTo(build::ROLE_INFO(0));
  EXPECT_EQ(hear(MsgType::ROLE_INFO)["farmer"].toInt(), before["farmer"].toInt() + 6);  // who live in it
  const Value list = hear(MsgType::CITY_BUILDING_INIT)["list"];
  // Exactly one entry: the house is neither lost nor listed twice.
  EXPECT_EQ(std::ranges::count_if(list.items(),
                                  [&](const Value& one) {
                                    return one["index"].toInt() == plot && one["defId"].toInt() == defId;
                                  }),
            1);
}

TEST_F(PracticeTest, aNewServerRecallsWhatTheLastOneHasHeard) {
  // The process id keeps test runs at the same time from sharing a journal.
  const auto journal = std::filesystem::temp_directory_path() / ("journal-" + std::to_string(getpid()));
  server.recall(journal);
  signIn();
  ask(build::LORD_RENAME("Freydis"));
  // Half a line without an end, as a server leaves it that stops while writing. The whole lines
  // before it must still count.
  std::ofstream(journal, std::ios::app) << "1798786708437 1 {\"t\":20";  // it has been killed

  PracticeServer next;
  next.recall(journal);
  std::filesystem::remove(journal);
  Value roles;
  // Not through get(), which asks and polls the first server; here it is the new one that has to
  // answer.
  const auto request = http.get(next.url() + "/role/infos?account=player",
                                [&](const HttpReply& reply) { roles = parseJson(reply.body)["cn"]; });
  EXPECT_TRUE(runUntil([&] { return !roles.isNothing(); }, http, next));
  EXPECT_NE(toJson(roles).find("Freydis"), std::string::npos) << toJson(roles);
}

/// Three days go by for the neighbours before somebody asks, each time that a server recalls them.
TEST_F(PracticeTest, neighboursHaveLivedTheSameLifeWhoeverRecallsIt) {
  const auto journal = std::filesystem::temp_directory_path() / ("days-" + std::to_string(getpid()));
  server.recall(journal);
  signIn();
  answerTo(build::FAMILY_APPLY_NAME("Winter Wolves"));
  constexpr int64_t days = 3 * 24 * 3'600'000;
  std::ostringstream older;
  std::ifstream in(journal);
  int64_t last = 0;
  // Each line begins with its time in milliseconds. Only that is moved back by three days,
  // 259,200,000, and the rest is copied as it stands. At the end of the file the failed read
  // leaves `last` at the time of the last line.
  for (std::string line; in >> last && std::getline(in, line);) older << last - days << line << '\n';
  // One more command, a second before the original end and so almost three days after the moved
  // lines. The neighbours have to live through that gap before it is answered.
  older << last - 1000 << " 1 " << toJson(build::WORLD_RANK_LIST(1)) << '\n';
  std::string lives[2];
  for (std::string& life : lives) {
    // Written anew for each server, so that both start from the same text whatever the one before
    // has added.
    std::ofstream(journal) << older.str();
    PracticeServer next;
    // Each message replaces the one before, so the answer to the ranking, the last command,
    // remains.
    next.told = [&life](std::string_view message) { life = message; };
    next.recall(journal);
    EXPECT_GE(parseJson(life)["c"]["list"].size(), 20u) << life;
  }
  std::filesystem::remove(journal);
  EXPECT_EQ(lives[0], lives[1]);
}
