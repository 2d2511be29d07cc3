// What players have is there again when the server begins anew, however it ended.
#include <fcntl.h>
#include <fmt/format.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cstring>
#include <fstream>
#include <list>
#include <random>
#include <sstream>

#include "engine/core/report.h"
#include "practice/Activity.h"
#include "practice/features/Runes.h"
#include "practice/features/activities/Tournament.h"
#include "practice/features/contests/Scores.h"
#include "tables/shops.h"
#include "tables/tasks.h"
#include "tests/TempFolder.h"
#include "tests/practice/PracticeTest.h"
#include "tests/practice/lies.h"

namespace {

namespace fs = std::filesystem;

/// For figures, and to look for differences: ORDERS=10000 build/quick/practice_tests
int ordersOr(int few) {
  // The number also seeds the chance in some tests, by ordersOr(1), so another ORDERS changes the
  // course as well as the length. The same number gives the same choices again. A text that is no
  // number counts as 0.
  const char* wanted = std::getenv("ORDERS");
  return wanted ? std::atoi(wanted) : few;
}

std::string contentOf(const fs::path& path) {
  // A file that can't be opened gives an empty text.
  std::ifstream in(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

/// The server as a program of its own, which can be killed.
class Program {
 public:
  // Starts the server as a child whose output comes through a pipe, and returns when it has said
  // its address. Whoever holds a Program can therefore connect at once. The folder outlives the
  // process, so another Program on the same folder finds what this one has written.
  explicit Program(fs::path folder, rlim_t largestFile = RLIM_INFINITY) : folder_(std::move(folder)) {
    // The server is expected in the same folder as the running test program.
    const std::string program = fs::read_symlink("/proc/self/exe").replace_filename("practice_server");
    std::array<int, 2> ends;
    // Both ends close by themselves when the child becomes the server. The copy that dup2 puts in
    // place of its output lacks that flag and stays open.
    EXPECT_EQ(pipe2(ends.data(), O_CLOEXEC), 0);
    process_ = fork();
    if (process_ == 0) {
      // An ignored signal stays ignored in the program that execl starts. Writing beyond the limit
      // then fails with an error that the server can answer, where the signal would have ended it.
      signal(SIGXFSZ, SIG_IGN);
      // Only the lower, soft limit is set. The hard one stays infinite, so that limitFiles can
      // raise it again later.
      const rlimit limit{largestFile, RLIM_INFINITY};
      setrlimit(RLIMIT_FSIZE, &limit);
      setenv("PRACTICE_SCRIPTS", "1", 1);
      dup2(ends[1], STDOUT_FILENO);
      execl(program.c_str(), program.c_str(), folder_.c_str(), nullptr);
      // Reached only if the server can't be started. _exit leaves out the cleaning up that belongs
      // to the test program, of which this child is still a copy.
      _exit(1);
    }
    // As long as the parent held this end open, reading would wait forever for a server that has
    // died without a word.
    close(ends[1]);
    answers_ = fdopen(ends[0], "r");
    hearUrl();
  }
  // SIGKILL gives the server no time to save anything, so what a later one knows must have been
  // written before. Waiting for its end makes sure that two servers don't work on the same folder
  // one after the other in a test.
  ~Program() {
    end(SIGKILL);
    waitpid(process_, nullptr, 0);
    fclose(answers_);
  }
  Program(const Program&) = delete;

  void end(int signal) const { kill(process_, signal); }
  // Waits for a line of output. Call it again after a crash, when the server says its address once
  // more.
  void hearUrl() {
    std::array<char, 100> line{};
    EXPECT_TRUE(fgets(line.data(), line.size(), answers_));
    url = std::string(line.data(), strcspn(line.data(), "\n"));
  }
  /// No more room for the journal, or enough again.
  void limitFiles(rlim_t largest) const {
    // This changes the limit of the running server. A file that has reached the size can't grow,
    // but can still be read.
    const rlimit limit{largest, RLIM_INFINITY};
    EXPECT_EQ(prlimit(process_, RLIMIT_FSIZE, &limit, nullptr), 0);
  }

  std::string url;

 private:
  fs::path folder_;
  pid_t process_;
  FILE* answers_;
};

/// The lord's name, as his account's list has it.
std::string nameOn(const std::string& url) {
  // Asks without signing in to the game, so that looking at the name adds no sign-in of the lord.
  return PracticePlayer(url).get("/role/infos?account=player")["cn"][0]["roleName"].toText();
}

/// The server was away for so long.
void age(const fs::path& journal, int64_t days) {
  // The journal is read to its end before the next line empties it for writing. Times are in
  // milliseconds: three days take 259200000 off, so "1800000000000 x" becomes "1799740800000 x".
  // The rest of each line keeps its leading blank. Do this only while no server is writing there.
  std::istringstream lines(contentOf(journal));
  std::ofstream older(journal);
  int64_t time = 0;
  for (std::string rest; lines >> time && std::getline(lines, rest);)
    older << time - days * day << rest << '\n';
}

/// Without what passes with the time, like a countdown: what both say.
Value lasting(const Value& one, const Value& other) {
  // Equal single values stay and different ones become empty, so {"a": 1, "left": 50} and {"a": 1,
  // "left": 40} keep "a" and lose the content of "left". Lists or tables of different size are
  // dropped as a whole, because their parts are matched by position.
  if (!one.size()) return one == other ? one : Value();
  if (one.size() != other.size()) return {};
  Value same = one.copy();
  size_t i = 0;
  for (const auto& [key, value] : one.fields()) {
    // "lastlogout" is emptied even when both agree, since a later sign-in would differ.
    const Value part = key == "lastlogout" ? Value() : lasting(value, other[i]);
    // Entries of a list have no key and are put back by their position.
    key.empty() ? same.set(i, part) : same.set(key, part);
    ++i;
  }
  return same;
}

// Leaves one change in the journal that nameOn can look for afterwards. Used on a Program that is
// killed right after it, it shows that the change was already kept.
void rename(const Program& server, const char* name) {
  PracticePlayer player(server.url);
  player.signIn("player", "7");
  player.ask(build::LORD_RENAME(name));
}

}  // namespace

// Three players give orders at random on two evenings, and all that the server says is noted. A
// third server then recalls the one journal of both evenings and must say the same in the same
// order.
TEST(lasting, everyMessageIsTheSameWhenItIsRecalled) {
  const TempFolder folder;
  const fs::path journal = folder.path / "journal";
  std::vector<std::string> told, recalled;
  const auto samples = sampleOrders();
  int port = 0;
  ASSERT_FALSE(samples.empty());
  std::mt19937 chance(ordersOr(1));
  Liar liar(chance());
  for (int evening = 0; evening < 2; ++evening) {  // the second one builds on what nobody heard again
    // Port 0 lets the system choose on the first evening. The later servers get the same port, so
    // that a message with the address in it would read the same.
    PracticeServer server(PRACTICE_DIR, port);
    // On the second evening this repeats the first one. The listener is set afterwards, so that
    // those messages are not noted twice.
    server.recall(journal);
    server.told = [&](std::string_view message) {
      if (readMessage(message)->t != MsgType::PONG) told.emplace_back(message);  // which nobody remembers
    };
    port = server.port();
    PracticePlayer first(server), second(server), third(server);
    const std::array players{&first, &second, &third};
    // The first two have accounts already and the third one registers. It is called again during
    // the evening, so signing in a second time is recalled as well.
    const auto signIn = [&](size_t player) {
      if (player < 2) return players[player]->signIn(player ? "friend" : "player");
      players[player]->get("/reg?account=newcomer&pwd=unguessed");
      const Value login = players[player]->get("/login?account=newcomer&pwd=unguessed&sid=23")["cn"];
      players[player]->connect();
      players[player]->answerTo(build::AUTH_SIGN_LOGIN(login));
      players[player]->answerTo(build::AUTH_SELECT_COUNTRY(1, "null", 1));
      players[player]->answerTo(build::ROLE_INFO(0));
    };
    for (size_t i = 0; i < players.size(); ++i) signIn(i);
    for (int i = 0, last = ordersOr(250); i < last; ++i) {
      const size_t player = chance() % players.size();
      // Two orders of three are samples, the third is one of the liar's. Refusals have to be
      // recalled as exactly as answers.
      players[player]->connection.send(chance() % 3 ? samples[chance() % samples.size()] : liar.lie());
      for (PracticePlayer* one : players) {
        one->connection.poll();
        for (const Message& message : one->received) liar.hear(message.c);
        one->received.clear();
      }
      server.poll();
      constexpr int seconds[] = {1, 20, 600, 7200, 90'000};
      // Every 50 orders the clock jumps by something between a second and 25 hours, so that
      // countdowns and new days fall among the orders.
      if (i % 50 == 0) first.get("/practice/pass?with=" + std::to_string(seconds[chance() % 5]));
      if (i % 100 == 0) signIn(player);
    }
    // An answer to the ping shows that the server has got through what this player sent before.
    // What it says while it is being taken down is not noted any more.
    for (PracticePlayer* one : players) one->answerTo(build::PING(1));
    server.told = {};
  }
  PracticeServer next(PRACTICE_DIR, port);
  // Here the listener comes before recall(), because what is said while recalling is what counts.
  next.told = [&](std::string_view message) { recalled.emplace_back(message); };
  next.recall(journal);
  // A password must not be readable in the journal, though the registration itself is recalled
  // from there.
  EXPECT_EQ(contentOf(journal).find("unguessed"), std::string::npos);
  // More may be recalled than was noted, such as what was said after the listener had gone. The
  // noted part must match from the first message on.
  ASSERT_GE(recalled.size(), told.size());
  for (size_t i = 0; i < told.size(); ++i) ASSERT_EQ(told[i], recalled[i]) << i << " of " << told.size();
}

// The old server is looked at twice, a minute apart, to learn what doesn't pass with the time. The
// new one must show all of that, and a further server that recalls the new journal must say the
// same as the new one.
TEST(lasting, aNewReleaseGivesEverybodyWhatHeHad) {
  const TempFolder folder;
  const fs::path journal = folder.path / "journal";
  const std::array names{"player", "friend", "newcomer"};
  const auto samples = sampleOrders();
  // Picks from the samples what merely asks, judged by the end of its name. Chats, names that
  // begin with PVP and one order about activities are left out in spite of such an end.
  const auto asks = [](const Message& order) {
    constexpr std::string_view ends[] = {"_INIT", "_LIST", "_INFO", "_VIEW",   "_DETAIL",
                                         "_RANK", "_LOG",  "_MENU", "_RECORD", "_HISTORY"};
    const std::string name = msgName(order.t);
    return name.find("CHAT_INFO") == name.npos && !name.starts_with("PVP") &&
           order.t != MsgType::ACTIVITY_UPDATE_DETAIL &&
           std::ranges::any_of(ends, [&](std::string_view end) { return name.ends_with(end); });
  };
  /// What his sign-in tells, by message, and whatever can be asked.
  const auto told = [&](PracticeServer& server, const std::string& account) {
    PracticePlayer player(server);
    player.signIn(account);
    for (const Message& question : std::initializer_list<Message>{
             build::ROLE_MAIL_INFO(2), build::ROLE_MAIL_INFO(3), build::MSG_ACHIEVENMENT_INIT(),
             build::WORLD_TASK_LIST(2), build::FAMILY_INIT()})
      player.connection.send(question);
    for (const Message& order : samples)
      if (asks(order)) player.connection.send(order);
    for (const RunningActivity& one : runningActivities())
      player.connection.send(build::ACTIVITY_INIT_VIEW(one.id));
    player.connection.send(build::PING(1));
    // All questions are sent at once. The ping goes last, so when it is answered the other answers
    // have been received.
    player.hear(MsgType::PONG);
    std::map<std::string, Value> messages;
    for (const Message& message : player.received) {
      const bool isPanel = message.t == MsgType::ACTIVITY_INIT_VIEW;
      // Messages of one name are gathered in a list. Panels of activities get a list for each
      // activity, so that a change in one panel doesn't make all others differ in length or place.
      messages[msgName(message.t) + (isPanel ? message.c["activityId"].toText() : "")].push(message.c);
    }
    return messages;
  };
  std::map<std::string, Value> before[3], later[3];
  {
    PracticeServer server;
    // The name of the release is "old" here and "new" below, so the later server finds what
    // another release has left.
    server.recall(journal, "old");
    // A list, because references to earlier players must stay valid while more are added.
    std::list<PracticePlayer> players;
    for (const char* name : names) {
      PracticePlayer& player = players.emplace_back(server);
      if (name != names[2]) {
        player.signIn(name);
        continue;
      }
      player.get("/reg?account=newcomer&pwd=newcomer");
      player.connect();
      player.answerTo(
          build::AUTH_SIGN_LOGIN(player.get("/login?account=newcomer&pwd=newcomer&sid=23")["cn"]));
      player.answerTo(build::AUTH_SELECT_COUNTRY(1, "null", 1));
      player.ask(build::ROLE_INFO(0));
    }
    std::mt19937 chance(ordersOr(1));
    for (int i = 0, last = ordersOr(400); i < last; ++i) {
      auto& player = *std::next(players.begin(), chance() % 3);
      player.connection.send(samples[chance() % samples.size()]);
      for (PracticePlayer& one : players) one.connection.poll(), one.received.clear();
      server.poll();
      // In seconds. Without ORDERS this happens 8 times in 400 orders, so 24000 seconds pass, or 6
      // hours and 40 minutes.
      if (i % 50 == 0) server.order("pass", "3000");
    }
    for (const char* name : names) told(server, name);  // some questions begin something
    players.clear();
    server.poll();
    server.order("pass", "300");  // neighbours watch nobody any more
    server.order("hold");         // nor do they anything else meanwhile
    // Both looks below come after leaving, at a server that still answers. They sign in again
    // themselves, and the same is later done to the new server.
    server.leave();
    for (size_t i = 0; i < 3; ++i) before[i] = told(server, names[i]);
    // A countdown shows another number after this minute, and lasting() empties it.
    server.order("pass", "60");
    for (size_t i = 0; i < 3; ++i) later[i] = told(server, names[i]);
  }
  std::vector<std::string> heard, again;
  const auto listen = [](PracticeServer& server, std::vector<std::string>& all) {
    server.told = [&all](std::string_view message) {
      if (readMessage(message)->t != MsgType::PONG) all.emplace_back(message);
    };
  };
  PracticeServer server;
  listen(server, heard);
  server.recall(journal, "new");
  // The old server was held before it was looked at, so this one has to be held too before the
  // players sign in.
  PracticePlayer(server).get("/practice/hold");
  for (size_t i = 0; i < 3; ++i) {
    auto after = told(server, names[i]);
    for (const auto& [name, content] : before[i]) {
      // First what both looks at the old server agree on, then what of that the new one still
      // says. Nothing may get lost in the second step. A countdown that was emptied in the first
      // step stays empty in the second, whatever the new server says.
      const Value lasts = lasting(content, later[i][name]);
      EXPECT_EQ(toJson(lasts), toJson(lasting(lasts, after[name]))) << names[i] << " " << name;
    }
  }
  PracticeServer next(PRACTICE_DIR, server.port());
  // The listener comes before recall() on both servers, so the comparison covers what is said
  // while recalling as well as the sign-ins after it.
  listen(next, again);
  next.recall(journal, "new");
  EXPECT_EQ(heard, again);
}

TEST(lasting, whatOlderReleasesKeptAsMessagesIsStillHis) {
  // Here the changes are kept as pairs of a message's name and its content, not under "role" and
  // "features" as in the tests below. The look with "until" at -1 has no end and must count as
  // his.
  const Value left = parseJson(R"({"lords": [{"uid": 1, "changed": [
      ["AUTH_ENTRY_GAME", {"value": 4}],
      ["ROLE_INFO", {"name": "Freydis", "country": 4, "gem": 77, "updateName": 0, "buy": [2]}],
      ["looks", {"11": {"strengthen": 210, "until": -1}}]]}]})");
  World world(1);
  Lord lord(world, "freydis", 1);
  world.restore(left);
  EXPECT_EQ(lord.name, "Freydis");
  EXPECT_TRUE(lord.hasBegun() && !lord.updateName && lord.buy.contains(2) && lord.looks.at(11).isHis());
  EXPECT_EQ(lord.owned(GEMS), 77);
  // Nothing above speaks of food, so this comes from the new lord and not from what was left.
  EXPECT_EQ(lord.owned(FOOD), 2000);
}

// Gives the last message of the type, or an empty value if there was none. The link is taken off
// again because it refers to `told`, which ends here.
static Value toldAtSignIn(Lord& lord, MsgType type) {
  Value told;
  lord.link = [&](const Message& message) {
    if (message.t == type) told = message.c;
  };
  lord.signIn();
  lord.link = {};
  return told;
}

/// Releases sell other goods in the places of the old ones.
TEST(lasting, nobodyIsSaidToHaveBoughtWhatStandsInThePlaceOfHisGoods) {
  // The old purchases are kept as a place and a number, with nothing to tell which goods they
  // were. As other goods may now stand in places 19 and 20, these numbers must not be charged to
  // them.
  const Value left = parseJson(R"({"lords": [{"uid": 1, "plays": true, "role": {"country": 1},
      "features": {"N12_GLOBAL__N_15ShopsE": {"bought": [[19, 30], [20, 10]]}}}]})");
  World world(1);
  Lord lord(world, "freydis", 1);
  world.restore(left);
  Value wares;
  lord.link = [&wares](const Message& message) { wares = message.c["list"]; };
  lord.hear(build::SHOP_INIT(SHOP_ALLIANCE));
  // With an empty shop the loop below would pass without having checked anything.
  ASSERT_GT(wares.size(), 0u);
  for (const Value& one : wares.items()) EXPECT_EQ(one["buyed"].toInt(), 0) << toJson(one);
}

TEST(lasting, theSixthAwakeningOfARuneBringsAfterwardsWhatItOnceDidNot) {
  // The rune has been awakened six times and still has skill 15. Restoring it must raise that to
  // 16 without another awakening.
  const Value left = parseJson(R"({"lords": [{"uid": 1, "plays": true, "role": {"country": 1},
      "features": {"N12_GLOBAL__N_15RunesE": {"runes": [
          [7, {"id": 7, "defId": 101, "star": 6, "glv": 1130, "awakeTimes": 6, "runeSkillId": 15}]]}}}]})");
  World world(1);
  Lord lord(world, "freydis", 1);
  world.restore(left);
  EXPECT_EQ(runeOf(lord, 7)["runeSkillId"].toInt(), 16);
}

TEST(lasting, relicsThatLayInTheBackpackCanBeMadeIntoBooks) {
  // Both lie in the backpack. After restoring, the three of 101 must still be there, while the two
  // of 433 have moved to the list of relics with their number unchanged.
  const Value left = parseJson(R"({"lords": [{"uid": 1, "plays": true, "role": {"country": 1},
      "backpack": [[1, {"defId": 101, "count": 3}], [2, {"defId": 433, "count": 2}]]}]})");
  World world(1);
  Lord lord(world, "freydis", 1);
  world.restore(left);
  const Value relics = toldAtSignIn(lord, MsgType::ROLE_BOOK_ITEM)["list"];
  EXPECT_EQ(lord.owned(101), 3);
  EXPECT_EQ(lord.owned(433), 0);
  EXPECT_TRUE(std::ranges::any_of(relics.items(),
                                  [](const Value& one) { return one["defId"] == 433 && one["count"] == 2; }));
}

TEST(lasting, whoHasWaitedForAChapterThatOpensEarlierNowFindsItOpen) {
  // He was left waiting in state 3 with his town centre at 10112. By the present tables that is
  // enough for chapter 9, so the waiting must have ended at his sign-in, without any order from
  // him.
  const Value left = parseJson(R"({"lords": [{"uid": 1, "plays": true, "role": {"country": 1},
      "buildings": [[4001, 10112]],
      "features": {"N12_GLOBAL__N_15TasksE": {"chapter": 9, "state": 3, "step81": {"claimed": true}}}}]})");
  World world(1);
  Lord lord(world, "freydis", 1);
  world.restore(left);
  const Value chapter = toldAtSignIn(lord, MsgType::TASK_CAPHTER_TITLE);
  EXPECT_EQ(chapter["id"].toInt(), 9);
  EXPECT_EQ(chapter["status"].toInt(), CHAPTER_RUNS);
}

TEST(lasting, whatCountsForAChapterNowIsNotAskedForAgain) {
  // The step was left with a value of 0, but the deed it asks for stands once among his deeds. The
  // deed must win, so that the step is ready to be claimed.
  const Value left = parseJson(R"({"lords": [{"uid": 1, "plays": true, "role": {"country": 2},
      "deeds": [[2, [[2400201, {"times": 1, "count": 1}]]]],
      "features": {"N12_GLOBAL__N_15TasksE": {"chapter": 9, "state": 1, "step91": {"value": 0}}}}]})");
  World world(1);
  Lord lord(world, "freydis", 1);
  world.restore(left);
  const Value steps = toldAtSignIn(lord, MsgType::TASK_CAPHTER_DATA)["list"];
  EXPECT_EQ(steps[0]["id"].toInt(), 91);
  EXPECT_EQ(steps[0]["status"].toInt(), CHAPTER_READY);
}

/// What a release leaves is filed under the names of the classes that keep it. Whoever renames one, or moves
/// it into or out of its file's own namespace, hears of it here.
TEST(lasting, nobodyLosesWhatAClassHasKeptUnderItsOldName) {
  // Each name includes its length and the namespace, which is why a move changes it as much as a
  // new name does. The pieces are put together to one text and split at the blanks.
  std::istringstream list(
      "10FlagBattle 11StrangeLand 4Land 6Scores 7Kingdom 7Marches 9Alliances 9Merchants "
      "N12_GLOBAL__N_110ActivitiesE N12_GLOBAL__N_110ChatRecordE N12_GLOBAL__N_110FortHeroesE "
      "N12_GLOBAL__N_110GiftOffersE N12_GLOBAL__N_110HeroLevelsE N12_GLOBAL__N_110MembershipE "
      "N12_GLOBAL__N_110NeighboursE N12_GLOBAL__N_110WorldGoalsE N12_GLOBAL__N_110WorldTasksE "
      "N12_GLOBAL__N_111CrossEventsE N12_GLOBAL__N_111HonourTechsE N12_GLOBAL__N_111MarchOrdersE "
      "N12_GLOBAL__N_112AchievementsE N12_GLOBAL__N_113AllianceTechsE N12_GLOBAL__N_13MapE "
      "N12_GLOBAL__N_14LotsE N12_GLOBAL__N_14PostE N12_GLOBAL__N_15CallsE N12_GLOBAL__N_15CourtE "
      "N12_GLOBAL__N_15ItemsE N12_GLOBAL__N_15LandsE N12_GLOBAL__N_15RunesE N12_GLOBAL__N_15ShopsE "
      "N12_GLOBAL__N_15TasksE N12_GLOBAL__N_15TaxesE N12_GLOBAL__N_16FieldsE "
      "N12_GLOBAL__N_16GuardsE N12_GLOBAL__N_16HeroesE N12_GLOBAL__N_16RelicsE "
      "N12_GLOBAL__N_16TrialsE N12_GLOBAL__N_16VigourE N12_GLOBAL__N_17CaravanE "
      "N12_GLOBAL__N_17HarbourE N12_GLOBAL__N_17ProfileE N12_GLOBAL__N_17VoyagesE "
      "N12_GLOBAL__N_18CampaignE N12_GLOBAL__N_18HospitalE N12_GLOBAL__N_18PaymentsE "
      "N12_GLOBAL__N_18ResearchE N12_GLOBAL__N_19ArtifactsE N12_GLOBAL__N_19PrizePoolE "
      "N12_GLOBAL__N_19ShipDuelsE N12_GLOBAL__N_19ShipPartsE N12_GLOBAL__N_16Powers6BeforeE "
      "N12_GLOBAL__N_13Map13AllianceMarksE 8MineFoes");
  // Set before the world is made, so that what is kept doesn't depend on the day on which the test
  // runs.
  setServerNow(1'799'056'800'000);
  const std::set<std::string> filed(std::istream_iterator<std::string>(list), {});
  World world(1);
  Lord lord(world, "player", 1, Value::table({{"country", 1}}));
  lord.signIn();
  // Only what has something to keep is found below. Asking for the marks and for MineFoes makes
  // sure that these two are there.
  lord.hear(build::WORLD_MARK_LIST());
  world.part<MineFoes>();
  Value kept = Value::table();
  Memory memory(world, kept, false);
  lord.keep(memory);
  std::set<std::string> found;
  // A lord keeps his own features and the world keeps its parts. Both are filed by class name, so
  // one list covers them.
  for (const Value& all : {kept["features"], world.parts()})
    for (const auto& [name, own] : all.fields())
      if (own.size()) found.emplace(name);
  // Compared in both directions: a name that is gone would lose what players have, and a new one
  // must enter the list before a release depends on it.
  for (const std::string& name : filed)
    EXPECT_TRUE(found.contains(name))
        << "Players lose what older releases have left of " << name
        << ". Call the class as before, or let World::restore find it under the new name as well.";
  for (const std::string& name : found)
    EXPECT_TRUE(filed.contains(name))
        << name << " is new: add it to this list, so that nobody loses it later.";
}

TEST(lasting, aNewReleaseBeginsAFreshJournalBesideTheOldOne) {
  const TempFolder folder;
  const fs::path journal = folder.path / "journal", left = folder.path / "journal.left";
  {
    const Program server(folder.path);
    rename(server, "Freydis");
    server.end(SIGTERM);
    // Gives the server up to 10 seconds, 100 times a tenth, to write what it leaves. Without
    // waiting, the end of the block would kill it in the middle.
    for (int i = 0; i < 100 && !fs::exists(left); ++i) usleep(100'000);
  }
  const std::string all = contentOf(left), old = contentOf(journal);
  // Replaces the first word, so that "abc rest" becomes "older rest" and the file seems to come
  // from another release. The text was read beforehand, since opening the file for writing empties
  // it.
  std::ofstream(left) << "older" << all.substr(all.find(' '));
  // Also on a disk that has no room for a second one.
  for (const rlim_t largest : {old.size() / 2, RLIM_INFINITY})
    EXPECT_EQ(nameOn(Program(folder.path, largest).url), "Freydis");
  // The order to rename is no longer in the present journal, so the name found above came from
  // what was left. The old journal must still be in the folder, unchanged, under whatever name.
  EXPECT_EQ(contentOf(journal).find("Freydis"), std::string::npos);
  EXPECT_TRUE(std::ranges::any_of(fs::directory_iterator(folder.path),
                                  [&](const auto& file) { return contentOf(file.path()) == old; }));
}

TEST(lasting, aServerThatCrashesBeginsAnewAtTheSamePlace) {
  const TempFolder folder;
  Program server(folder.path);
  rename(server, "Freydis");
  const std::string url = server.url;
  // The signal strikes from outside, so no order is to blame. The address has to come a second
  // time through the same pipe, and players find the server where it was.
  server.end(SIGSEGV);
  server.hearUrl();
  EXPECT_EQ(server.url, url);
  EXPECT_EQ(nameOn(url), "Freydis");
}

TEST(lasting, whatCrashesByItselfIsLeftOutFromThenOn) {
  const TempFolder folder;
  {
    Program server(folder.path);
    rename(server, "Freydis");
    // Here an order brings the crash about, and recalling it would crash the server again.
    PracticePlayer(server.url).get("/practice/crash");
    server.hearUrl();
    EXPECT_EQ(nameOn(server.url), "Freydis");
    // This stands behind the order that crashed, so the next server has to get past that one to
    // reach the new name.
    rename(server, "Solveig");
  }
  // By newer rules something may crash that never did before.
  std::ofstream(folder.path / "journal", std::ios::app) << "1 /practice/crash {\"with\":\"\"}\n";
  // The line added by hand was not known to crash when it was written. The server must find that
  // out while it recalls, and come up all the same.
  EXPECT_EQ(nameOn(Program(folder.path).url), "Solveig");
}

TEST(lasting, whatAFullDiskCantHoldIsRefused) {
  const TempFolder folder;
  // Read from the account's list, because it must show what the server holds and not what the
  // player has been told.
  const auto headOn = [](const Program& server) {
    return PracticePlayer(server.url).get("/role/infos?account=player")["cn"][0]["head"].toInt();
  };
  int64_t head = 0;
  // Runs from 1 to 8 and begins again: after 8 comes 8 % 8 + 1 = 1. Each choice differs from the
  // present head, so accepting it is a real change.
  const auto next = [&head] { return head % 8 + 1; };
  {
    const Program server(folder.path);
    PracticePlayer player(server.url);
    player.signIn("player", "7");
    // From here on the journal may not grow beyond its present size.
    server.limitFiles(fs::file_size(folder.path / "journal"));
    const auto isNew = [&player](int64_t head) {
      // Either the change or the alert comes first, and that decides whether the order was kept.
      return player.firstOf({MsgType::CHANGE_HEAD, MsgType::ERROR_ALERT}, build::CHANGE_HEAD(head)) ==
             MsgType::CHANGE_HEAD;
    };
    while (isNew(next())) head = next();  // there was some room
    // At least one change went through, so the refusal came from the lack of room and not from the
    // order itself.
    EXPECT_GT(head, 0);
    EXPECT_EQ(player.hear(MsgType::ERROR_ALERT)["alert"].text().substr(0, 17), "The server's disk");
    // Even a login is refused, because it would have to be written down too. The ping after it
    // needs no room and shows that the server still runs.
    EXPECT_EQ(player.get("/login?account=player&pwd=player&sid=7")["rs"].toInt(), -9);
    EXPECT_EQ(player.firstOf({MsgType::PONG}, build::PING(1)), MsgType::PONG);
    // The refused head must not show, or players would see something that is gone after the next
    // start.
    EXPECT_EQ(headOn(server), head);
    server.limitFiles(RLIM_INFINITY);
    // Room is enough to go on with; the server needs no new start.
    EXPECT_TRUE(isNew(head = next()));
  }
  EXPECT_EQ(headOn(Program(folder.path)), head);
}

TEST(lasting, neitherYearsNorWrongTimesHurt) {
  const TempFolder folder;
  const fs::path journal = folder.path / "journal";
  rename(Program(folder.path), "Freydis");
  // About ten years back, so that the second renaming comes ten years after the first in the same
  // journal.
  age(journal, 3650);
  rename(Program(folder.path), "Solveig");
  const std::string lived = contentOf(journal);
  // Looks for the line that names "Freydis", and its beginning. If that is the first line, rfind
  // finds nothing and adding 1 gives 0, which is right as well.
  const size_t middle = lived.find("Freydis"), line = lived.rfind('\n', middle) + 1;
  for (const char* time : {"17", "97", "99999999917", "0"}) {  // a digit is wrong, or all are
    std::string harmed = lived;
    // Only the first two digits are exchanged. Eleven digits in their place make the time nine
    // digits longer, which is more than 64 bits can hold. Each round begins from the sound text
    // again.
    harmed.replace(line, 2, time);
    std::ofstream(journal) << harmed;
    const auto begun = std::chrono::steady_clock::now();  // walking through the years would take minutes
    const Program server(folder.path);
    EXPECT_LT(std::chrono::steady_clock::now() - begun, std::chrono::seconds(60)) << time;
    EXPECT_EQ(nameOn(server.url), "Solveig") << time;
    PracticePlayer player(server.url);
    // The server's time less the real one, in milliseconds. A wrong time in one line must not
    // leave the clock astray for those who play afterwards.
    const int64_t ahead = player.get("/login?account=player&pwd=player&sid=7")["cn"]["time"].toInt() -
                          std::chrono::system_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
    EXPECT_LT(std::abs(ahead), minute) << time;
  }
}

TEST(lasting, damagedLinesCostNoMoreThanThemselves) {
  const TempFolder folder;
  rename(Program(folder.path), "Freydis");
  // Bytes that are no text, a line whose content breaks off, and a last one without an end. The
  // next server has to write its own lines behind that half line, and the third one must be able
  // to read them.
  std::ofstream(folder.path / "journal", std::ios::app)
      << std::string(3000, '\x9f') << "\n#798786708437 1 {\n1 ";
  rename(Program(folder.path), "Solveig");
  EXPECT_EQ(nameOn(Program(folder.path).url), "Solveig");
}

TEST(lasting, whatNobodyMaySendIsNotRecalledEither) {
  const TempFolder folder;
  const fs::path journal = folder.path / "journal";
  // Two servers, one after the other, so that both names stand in the journal and the first can
  // take effect if the second is refused.
  for (const char* name : {"Freydis", "Solveig"}) rename(Program(folder.path), name);
  std::string harmed = contentOf(journal);
  // Gives the second renaming a field that this message doesn't have. The line is still good JSON,
  // so it is the check of the message that has to refuse it.
  harmed.insert(harmed.find(R"("name":"Solveig")"), R"("more":1,)");
  std::ofstream(journal) << harmed;
  EXPECT_EQ(nameOn(Program(folder.path).url), "Freydis");
}

TEST(lasting, fiftyPlayAtOnceAndAreSoonThereAgain) {
  using Clock = std::chrono::steady_clock;
  const int crowd = 50, orders = ordersOr(0);
  // Without ORDERS, or with 0, nothing is measured.
  if (!orders) GTEST_SKIP() << "takes a minute";
  const auto samples = sampleOrders();
  const TempFolder folder;
  std::mt19937 chance;
  Clock::duration slowest{}, took;
  {
    const Program server(folder.path);
    std::list<PracticePlayer> players;
    for (int i = 0; i < crowd; ++i) {
      PracticePlayer& player = players.emplace_back(server.url);
      player.connect();
      player.answerTo(build::AUTH_SIGN_LOGIN(player.get("/quickLogin?sid=1")["cn"]));
      player.answerTo(build::AUTH_SELECT_COUNTRY(1 + i % 5, "null", 1));
      player.ask(build::ROLE_INFO(0));
    }
    // When each player's open ping was sent; an empty time means that none is open.
    std::vector<Clock::time_point> asked(crowd);
    const auto begun = Clock::now();
    // Each player has at most one order and its ping under way. `given` counts the pings sent and
    // `answered` those that came back, so the loop ends when the last one has returned.
    for (int given = 0, answered = 0; answered < orders;) {
      size_t i = 0;
      for (PracticePlayer& player : players) {
        player.connection.poll();
        if (std::ranges::count(player.received, MsgType::PONG, &Message::t)) {
          slowest = std::max(slowest, Clock::now() - asked[i]);
          asked[i] = {};
          ++answered;
        }
        player.received.clear();
        if (asked[i] == Clock::time_point() && given < orders) {
          player.connection.send(samples[chance() % samples.size()]);
          // Goes right behind the order on the same connection, so the time until its answer
          // includes the work on that order.
          player.connection.send(build::PING(++given));
          asked[i] = Clock::now();
        }
        ++i;
      }
      // Ends the test if an answer never comes, as the loop would otherwise go on forever.
      ASSERT_LT(Clock::now() - begun, std::chrono::minutes(3));
    }
    took = Clock::now() - begun;
  }
  const auto begun = Clock::now();
  // Returns when the server has said its address, so the time since `begun` is how long players
  // would have to wait after it was killed.
  const Program again(folder.path);
  const auto seconds = [](Clock::duration time) { return std::chrono::duration<double>(time).count(); };
  sayLine(fmt::format("{:.0f} answers a second, the slowest after {:.3f} s; there again after {:.1f} s",
                      orders / seconds(took), seconds(slowest), seconds(Clock::now() - begun)));
  EXPECT_LT(seconds(slowest), 10);
}

TEST(lasting, aRallyGoesOnWhenTheServerIsKilledMeanwhile) {
  // 5 minutes for the others to join leave the rally still waiting when the server is killed at
  // the end of the block.
  constexpr int alliance = 1, champions = 104, calls = 87, joins = 92, minutes = 5;
  const auto army = [&](int count) {
    return Value::list({Value::table({{"id", champions}, {"num", count}})});
  };
  const TempFolder folder;
  {
    const Program server(folder.path);
    PracticePlayer first(server.url), second(server.url);
    first.signIn();
    second.signIn("friend");
    for (PracticePlayer* player : {&first, &second}) player->ask(build::FAMILY_APPLY(alliance));
    first.ask(build::CHAT_MAIL("Rowena", "", "To the bears!"));
    const Value rally =
        first.ask(build::WORLD_ARMY_DP(612, 488, 608, 489, calls, army(900), 0, 0, 0, minutes, 0))["list"][0];
    // The rally's id, taken from the answer to the first order, ties this army of 700 to the 900
    // that wait there.
    second.ask(build::WORLD_ARMY_DP(622, 480, 612, 488, joins, army(700), 0, 0, 0, minutes, rally["id"]));
  }
  const Program server(folder.path);
  PracticePlayer first(server.url), second(server.url);
  first.signIn();
  second.signIn("friend");
  first.get("/practice/finish?with=Rowena");  // she arrives before they leave
  for (int i = 0; i < 3; ++i) first.get("/practice/finish");
  Value reports[2];
  for (PracticePlayer* player : {&first, &second}) {
    const Value mails = player->ask(build::ROLE_MAIL_INFO(3))["list"];
    ASSERT_GT(mails.size(), 0u);
    // The last mail in the list. Both armies must be counted in it, and both players must find the
    // same attackers in their reports.
    const Value mail = mails[mails.size() - 1];
    EXPECT_EQ(mail["content"]["atcNum"].toInt(), 2);
    reports[player == &second] = player->ask(build::ROLE_MAIL_BATTTLE_REPORT(mail["uid"], 1, 0))["attacker"];
  }
  EXPECT_EQ(reports[0], reports[1]);
  // The chat mail was sent before the kill too, and has to be there as well as the armies.
  EXPECT_NE(toJson(second.ask(build::ROLE_MAIL_INFO(1))).find("To the bears!"), std::string::npos);
}

TEST(lasting, whoIsInTheMiddleOfAChapterGoesOnThere) {
  constexpr int64_t farm = 6, second = 20002, centre = 4001, workers = 4, built = 11;
  using enum MsgType;
  const TempFolder folder;
  /// What his sign-in tells of his city, his tasks and his goods.
  const auto signIn = [](const Program& server) {
    PracticePlayer player(server.url);
    player.get("/practice/pass?with=2");
    player.signIn("freydis");
    Value told = Value::list();
    for (const Message& message : player.received)
      for (const MsgType type : {TASK_CAPHTER_TITLE, TASK_CAPHTER_DATA, TASK_LIST, CITY_BUILDING_INIT,
                                 CITY_BUILDING_DATE_LINE, ROLE_BACKPACK_ITEM, ROLE_INFO})
        if (message.t == type) told.push(message.c);
    return told;
  };
  Value before, later;
  {
    const Program server(folder.path);
    PracticePlayer player(server.url);
    player.get("/reg?account=freydis&pwd=freydis");
    player.connect();
    player.answerTo(build::AUTH_SIGN_LOGIN(player.get("/login?account=freydis&pwd=freydis&sid=23")["cn"]));
    player.answerTo(build::AUTH_SELECT_COUNTRY(1, "null", 1));
    player.ask(build::ROLE_INFO(0));
    // The farm is built and its reward claimed, then the town centre is begun. The kill thus comes
    // with one step done and another still under way.
    player.ask(build::CITY_BUILDING_STRUCT(farm, second, workers));
    player.get("/practice/pass?with=60");
    player.ask(build::TASK_CAPHTER_GET_TASK(built));
    player.ask(build::CITY_BUILDING_UPLEVEL(centre, workers));
    before = signIn(server);
    later = signIn(server);
  }
  // What two sign-ins at the same server agree on. The one after the kill must agree with the
  // first in just the same parts.
  const std::string same = toJson(lasting(before, later));
  // Shows that the comparison still has the building in it, since two emptied values would be
  // equal too.
  EXPECT_NE(same.find("10102"), std::string::npos) << same;  // the town centre that it will be
  EXPECT_EQ(same, toJson(lasting(before, signIn(Program(folder.path)))));
}

TEST(lasting, anAttackArrivesAfterTheServerWasKilled) {
  constexpr int attack = 42, champions = 104;
  const Value army = Value::list({Value::table({{"id", champions}, {"num", 1000}})});
  const TempFolder folder;
  {
    const Program server(folder.path);
    PracticePlayer first(server.url), second(server.url);
    first.signIn();
    second.signIn("friend");
    first.ask(build::WORLD_ARMY_DP(612, 488, 622, 480, attack, army, 0, 0, 0, 0, 0));
    // The alert shows that the attack is on its way before the server is killed.
    EXPECT_EQ(second.hear(MsgType::ROLE_BE_ATTACK_ALERT)["name"].text(), "Aldric");
  }
  const Program server(folder.path);
  PracticePlayer first(server.url), second(server.url);
  first.signIn();
  second.signIn("friend");
  first.get("/practice/finish");
  Value reports[2];
  for (PracticePlayer* player : {&first, &second}) {
    const Value mails = player->ask(build::ROLE_MAIL_INFO(3))["list"];
    ASSERT_GT(mails.size(), 0u);
    // Attacker and defender get mails of their own, each asked for by its own uid. Only the two
    // sides of the battle are compared, as the rest may differ between them.
    reports[player == &second] =
        player->ask(build::ROLE_MAIL_BATTTLE_REPORT(mails[mails.size() - 1]["uid"], 1, 0));
  }
  for (const char* side : {"attacker", "defender"}) EXPECT_EQ(reports[0][side], reports[1][side]) << side;
}

/// Nor is he there again when the one after it recalls what he has done at home.
TEST(lasting, whoWasAtAnEventWhenTheServerWasKilledIsAtHomeOnTheNextOne) {
  const TempFolder folder;
  {
    const Program server(folder.path);
    PracticePlayer player(server.url), there(server.url);
    player.signIn();
    // The grant lets a second connection enter the event as the same player, while the first one
    // stays at home.
    const Value grant = player.ask(build::ACTIVITY_CROSS_APPLY_AUTH(1));
    there.connect();
    there.answerTo(build::MSG_CROSS_PLAYER_AUTH(grant["uid"], grant["time"], grant["sid"], grant["token"]));
    there.ask(build::MSG_CROSS_PLAYER_ENTRY());
    // The connections are declared after the server and so would close before its end. Killing it
    // here leaves it no chance to see him go.
    server.end(SIGKILL);
  }
  for (const bool again : {false, true}) {
    const Program server(folder.path);
    PracticePlayer player(server.url);
    player.signIn();
    // The mark is set on the first new server only. The second one must recall it as done at home,
    // although the visit to the event stands before it in the journal.
    if (!again) player.ask(build::WORLD_MARK_ADD(Value::list({Value::table({{"x", 600}, {"y", 480}})})));
    EXPECT_EQ(player.ask(build::WORLD_MARK_LIST())["list"].size(), 1u) << again;
  }
}

TEST(lasting, afterSomeDaysAwayThereAreNewGiftsTasksAndOffers) {
  constexpr int taxes = 1104, offers = 11;
  const TempFolder folder;
  /// What each day has once: how much of it he gets.
  const auto take = [=](PracticePlayer& player) {
    player.received.clear();
    int64_t granted = 0;
    for (const Message& order :
         {build::VIP_DAY_BUY(0, 0), build::CITY_TAX_GET(0, 0), build::TASK_COMPLETE(taxes, 0)}) {
      player.connection.send(order);
      player.connection.send(build::PING(1));
      player.hear(MsgType::PONG);
      granted += std::ranges::count(player.received, order.t, &Message::t);
      player.received.clear();
    }
    return granted;
  };
  {
    const Program server(folder.path);
    PracticePlayer player(server.url);
    player.signIn();
    EXPECT_EQ(take(player), 3);
    EXPECT_LE(take(player), 1);  // taxes come more than once
  }
  // The block above has ended, so no server writes to the journal while its lines are moved back.
  // To the next server those deeds are three days old.
  age(folder.path / "journal", 3);
  const Program server(folder.path);
  PracticePlayer player(server.url);
  player.signIn();
  EXPECT_EQ(take(player), 3);
  const Value packs = player.ask(build::ACTIVITY_INIT_VIEW(offers))["rewarder"];
  EXPECT_GT(packs[0]["time"].toInt(), 0) << toJson(packs);  // the others may end before midnight
}

TEST(lasting, whoHasPlayedPastMidnightIsNotGreetedAsOnAnotherDay) {
  const TempFolder folder;
  // In the first round a day passes after he has signed in; the second server recalls this.
  // Neither sign-in may bring the greeting, the second because he was already playing on that day.
  for (const bool again : {false, true}) {
    const Program server(folder.path);
    PracticePlayer player(server.url);
    player.signIn();
    EXPECT_EQ(std::ranges::count(player.received, MsgType::MSG_LIMITTIME_ACTIVITY_POPUPWIN, &Message::t), 0);
    if (!again) player.get("/practice/pass?with=86400");
  }
}

TEST(lasting, aTournamentGoesOnInANewRelease) {
  constexpr int64_t division = 2;  // for a town centre of his level
  const TempFolder folder;
  const auto isSignedUp = [](PracticePlayer& player) {
    return player.ask(build::PVP_INFO(division, false))["inReg"].toBool();
  };
  PracticeServer server;
  server.recall(folder.path / "journal", "old");
  PracticePlayer player(server);
  player.signIn();
  isSignedUp(player);
  player.ask(build::PVP_SIGN_UP(division));
  // Makes sure that he was in before the change, so that the last check is about what was carried
  // over.
  EXPECT_TRUE(isSignedUp(player));
  server.leave();
  PracticeServer next;
  next.recall(folder.path / "journal", "new");
  PracticePlayer again(next);
  again.signIn();
  EXPECT_TRUE(isSignedUp(again));
}

TEST(lasting, rivalsInATournamentOfAnOlderReleaseAreOfHisOwnStrength) {
  // He was left in group 1 of activity 65, with nothing said about his rivals' strength. His own
  // 300 soldiers must then be the measure.
  const Value left = parseJson(R"({"lords": [{"uid": 1, "plays": true, "soldiers": [[101, 300]],
      "features": {"N12_GLOBAL__N_110ActivitiesE": {"begins": [[65, 0]], "65": {"group": 1}}}}]})");
  World world(1);
  Lord lord(world, "freydis", 1);
  world.restore(left);
  EXPECT_EQ(world.part<Tournament>().bestOf(1), (Army{{101, 300}}));
}

TEST(lasting, whoseClockWasWeeksAheadComesIntoHisCity) {
  const TempFolder folder;
  PracticeServer server;
  server.recall(folder.path / "journal", "old");
  PracticePlayer(server).signIn();
  // `day` is in milliseconds and the order takes seconds: 20 days are 1728000. He signed in before
  // that, so his clock is far ahead when the new release takes over.
  server.order("pass", std::to_string(20 * day / 1000));
  server.leave();
  PracticeServer next;
  next.recall(folder.path / "journal", "new");
  PracticePlayer again(next);
  again.signIn();
  // Whatever he asked for on his way into the city has been answered.
  EXPECT_EQ(next.unanswered(), "");
}
