/*
 * Checks how servers are put into groups, which one is current at the start and which were played
 * last, and then the window that shows them. The plain tests put lists from made() straight into
 * the login state, and numbers() turns a result back into short text to compare. The last test
 * goes through the real screen with the practice server.
 */
#include "login/servers.h"

#include "common/userSettings.h"
#include "model/state/login.h"
#include "tests/login/LoginTest.h"

namespace {

Servers made(int count) {
  Servers servers;
  for (int i = 1; i <= count; i++) {
    servers.push_back(std::make_shared<serverData>());
    change(*servers.back()).sid = i * 100;  // places count, not numbers
  }
  return servers;
}

// Undoes the factor of 100: sids 300 and 200 become "3 2 ", with a space at the end that the
// expected texts have too.
std::string numbers(const Servers& servers) {
  std::string text;
  for (const auto& server : servers) text += std::to_string(server->sid / 100) + " ";
  return text;
}

}  // namespace

TEST(servers, areGroupedByTen) {
  Stage stage;
  change(loginState()).servsers = made(23);
  const auto groups = serverGroups();
  ASSERT_EQ(groups.size(), 3u);
  EXPECT_EQ(groups[0].label, "Servers 21-30");
  EXPECT_EQ(numbers(groups[0].servers), "23 22 21 ");
  EXPECT_EQ(numbers(groups[1].servers), "20 19 18 17 16 15 14 13 12 11 ");
  EXPECT_EQ(groups[2].label, "Servers 1-10");
  // Exactly 20 servers fill two groups; no empty third one may follow.
  change(loginState()).servsers = made(20);
  EXPECT_EQ(serverGroups().size(), 2u);
  change(loginState()).servsers.clear();
  EXPECT_TRUE(serverGroups().empty());
}

TEST(servers, theLastOneStaysCurrentElseARecommendedOne) {
  struct {
    const char *stored, *types, *chosen;
  } cases[] = {{"300", "0000", "300"},
               {"900", "0123", "300"},
               {"", "0103", "400"},
               {"", "0100", "100"},
               {"900", "", "900"}};
  // A stored server wins if the list has it. Otherwise "0123" gives the third server, of type 2,
  // and "0103" the fourth, of type 3. Type 1 is not enough, so "0100" falls back to the first.
  // With an empty list the stored value stays.
  for (const auto& [stored, types, chosen] : cases) {
    Stage stage;
    change(loginState()).servsers = made(int(std::string_view(types).size()));
    for (size_t i = 0; i < loginState().servsers.size(); i++)
      change(*loginState().servsers[i]).type = types[i] - '0';
    stage.client.settings.saveLastServer({}, {}, stored);
    chooseDefaultServer();
    EXPECT_EQ(stage.client.settings.getUserSid(), chosen) << stored << " " << types;
  }
}

TEST(servers, recentOnesComeTheLatestFirst) {
  Stage stage;
  change(loginState()).servsers = made(9);
  // Server 7 is not in the list and drops out. A sid may be a number or a text, and time 500 comes
  // before 300.
  stage.client.settings.setLastServerList(
      "me", R"({"500":{"sid":500,"time":300},"900":{"sid":"900","time":500},"7":{"sid":7,"time":400}})");
  EXPECT_EQ(numbers(recentServers("me")), "9 5 ");
  rememberServer("me", 200);
  EXPECT_EQ(numbers(recentServers("me")), "2 9 5 ");
  // A stored list that can't be read counts as empty and is replaced.
  stage.client.settings.setLastServerList("me", "[broken");
  rememberServer("me", 300);
  EXPECT_EQ(numbers(recentServers("me")), "3 ");
}

TEST_F(LoginTest, thePlayerChoosesAServerFromItsGroup) {
  open();
  stage.tap("Button_servserList");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("tip"));
  EXPECT_EQ(stage.text("server_cell[0]"), "Dawnbreak");
  stage.tap("serItem[0]");
  EXPECT_EQ(stage.text("tip"), "You haven't played on any server yet.");
  // The first item holds the servers played last, so the third group, with servers 1 to 10, is
  // item 3. It runs downwards, so cell 6 is the fourth server.
  stage.tap("serItem[3]");
  EXPECT_EQ(stage.text("server_cell[6]"), "Goldcrest (closed)");
  EXPECT_TRUE(stage.shows("server_cell[3]/Image_recom"));
  stage.tap("server_cell[3]");
  EXPECT_FALSE(stage.shows("serverListLayer"));
  EXPECT_EQ(stage.text("Text_curServser"), "Kingsbridge");
}
