/*
 * Drives the ranking and achievement windows from both ends: a window is opened, answers are fed
 * in as JSON, rows and tabs are tapped, and the shown texts and the last message sent are
 * compared. The rankings fixture first gives the player the uid 42, an alliance with uid 9 and the
 * position (100,100), because own places and distances are reckoned from these. Order counts
 * within a test: a list is filled only by the answer that the open tab waits for.
 */
#include "rank/rank.h"

#include <fmt/format.h>

#include "model/PlayerData.h"
#include "model/records/cross.h"
#include "model/state/alliance.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "tests/journey.h"

class Rankings : public testing::Test {
 protected:
  Rankings() {
    change(user()).uid = 42;
    change(user()).name = "Aldric";
    change(allianceState()).familyUid = 9;
    change(user()).x = 100;
    change(user()).y = 100;
    change(user()).curSceneId = SCENE_WORLD;
  }
  /// The list comes, and opens the window if its type does that.
  void receive(int64_t type, std::string_view rows, std::string_view more = "") {
    // Types 103 to 105 are asked for and answered under a message of their own.
    const MsgType message =
        type >= 103 && type <= 105 ? MsgType::ACTIVITY_DIGORE_RANK : MsgType::WORLD_RANK_LIST;
    // `more` is put straight behind the list, so it must begin with a comma, as in `, "inGroup":
    // true`.
    stage.receive(message, fmt::format(R"({{"typeId": {}, "list": [{}]{}}})", type, rows, more));
    stage.wait(0.5);
  }
  std::string row(int index) {
    // Joins the columns up to the first index that is not found, so a missing column hides those
    // behind it. An empty one still leaves its separator, as in `Aldric | Lv.30 |  | Level 20`.
    std::string all;
    for (int i = 0; stage.find(fmt::format("rank[{}]/column_{}", index, i)); ++i)
      all += (i ? " | " : "") + stage.text(fmt::format("rank[{}]/column_{}", index, i));
    return all;
  }

  Stage stage;
};

TEST_F(Rankings, aListWhoseAnswerWasLostWithTheLinkIsAskedForAgain) {
  openRankings(1);
  receive(1, "");
  stage.tap("tab_1");
  // The request from the tab tap is dropped here, so the one found below can only come from
  // mending the link.
  stage.sent.clear();
  stage.mendLink();
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_RANK_LIST), R"({"typeId":2})");
}

TEST_F(Rankings, eachListHasItsColumnsAndTheOwnPlace) {
  struct Case {
    int64_t page, tab, type;
    const char *rows, *row, *own;
  };
  // A row's first element is compared with the own uid 42, in type 2 with the alliance's 9, and
  // may come as a string, as in type 5. In type 3, 12345 becomes 12.3k while 9999 stays 9,999, and
  // 5.0 is the distance from (100,100) to (103,104), the root of 9 + 16.
  const Case cases[] = {
      {1, 0, 1, R"({"item": [7, 1234567, "Liv", 30, 10125, 12]}, {"item": [42, 5, "Aldric", 3, 10101, 1]})",
       "Liv | Lv.30 | Imperial age | 12 | 1,234,567", "Your place: 2"},
      {1, 1, 2, R"({"item": [9, 900, "Oak", 5, 12, 50, 0, 3, 0, 0]})",
       "Oak | Lv.5 | 12/50 | 3 | All languages | 900", "Your place: 1"},
      {1, 2, 3, R"({"item": [7, 0, "Liv", 30, 2, 12345, 2500000, 9999, 0, 77, 103, 104]})",
       "Liv | 30 | 2 | 12.3k | 2.5m | 9,999 | 0 | 77 | 5.0 | (103,104)", ""},
      {1, 3, 4, R"({"item": [7, 66, "Liv", 30, 10101, 5]})", "Liv | Lv.30 | Tribal age | 5 | 66",
       "Not ranked"},
      {5, 0, 5, R"({"item": ["42", 1500, "Aldric", 30, "OAK"]})", "Aldric | 30 | OAK | 1,500",
       "Your place: 1"},
      {10, 1, 11, R"({"item": [42, 1500, "Aldric", 30, "OAK"]})", "Aldric | 30 | OAK | 1,500",
       "Your place: 1"},
      {13, 0, 13, R"({"item": [42, 20, "Aldric", 30, 10101, 5000]})",
       "Aldric | Lv.30 | Tribal age | 5,000 | 20", "Your place: 1"},
      {17, 1, 18, R"({"item": [42, 20, "Aldric", 30, 7]})", "Aldric | Lv.30 | Server 7 | Level 20",
       "Your place: 1"},
      {17, 0, 17, R"({"item": [42, 20, "Aldric", 30]})", "Aldric | Lv.30 |  | Level 20", "Your place: 1"},
      {19, 0, 19, R"({"item": [42, 2000, "Aldric", "North", 7000]})", "Aldric | North | 7,000 | 2,000",
       "Your place: 1"},
      {1110, 0, 1110, R"({"item": [42, 2000, "Aldric"]})", "Aldric | 2,000", "Your place: 1"},
      {101, 0, 101, R"({"item": [42, 2000, "Aldric", "tid08140"]})", "Aldric | Achievements | 2,000",
       "Your place: 1"},
      {101, 1, 102, R"({"item": [1, 2000, "Kingsbridge"]})", "Kingsbridge | 2,000", ""},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.type);
    openRankings(c.page);
    // Tab 0 is open from the start. Before another tab is tapped the first list is answered, whose
    // type equals the page number in these cases.
    if (c.tab) {
      receive(c.page, "");
      stage.tap(fmt::format("tab_{}", c.tab));
    }
    receive(c.type, c.rows);
    EXPECT_EQ(row(0), c.row);
    EXPECT_EQ(stage.shows("myRank") ? stage.text("Text_ownRank") : "", c.own);
    stage.shot(fmt::format("rankView {}", c.type));
    stage.tap("Button_cancel");
  }
}

TEST_F(Rankings, answersOfOtherListsAndLateOnesChangeNothing) {
  openRankings(1);
  receive(1, R"({"item": [7, 5, "Liv", 30, 10101, 12]})");
  stage.tap("tab_1");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_RANK_LIST), R"({"typeId":2})");
  // The rows of list 1 go as soon as the tab changes, and the answer for type 4 must not fill the
  // gap while type 2 is awaited.
  EXPECT_FALSE(stage.find("rank[0]"));
  receive(4, R"({"item": [7, 66, "Liv", 30, 10101, 5]})");
  EXPECT_FALSE(stage.find("rank[0]"));
}

TEST_F(Rankings, atTheFlagsPlayersStandForCamps) {
  beAway(CROSS_ACT_FLAG);
  openRankings(101);
  stage.receive(MsgType::WORLD_RANK_LIST,
                R"({"typeId": 101, "list": [{"item": [42, 6, "Aldric", "Crimson"]}]})", crossConn());
  stage.wait(0.5);
  EXPECT_EQ(stage.text("titles/column_1"), "Camp");
}

TEST_F(Rankings, longListsEndAndLeadToTheOwnPlace) {
  std::string rows;
  // Place 250 gets the uid 42 and is `rank[249]`, as indexes begin at 0. That row does not exist
  // until `myRank` is tapped.
  for (int place = 1; place <= 350; ++place)
    rows += fmt::format(R"({}{{"item": [{}, 5, "P{}", 1, 10101, 1]}})", place > 1 ? "," : "",
                        place == 250 ? 42 : 1000 + place, place);
  openRankings(1);
  receive(1, rows);
  EXPECT_FALSE(stage.find("rank[249]"));
  stage.tap("myRank");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("rank[249]/Image_own"));
  stage.drag("ranks", {0, 30'000});
  stage.wait(3);
  EXPECT_FALSE(stage.find("rank[300]"));
}

TEST_F(Rankings, rowsLeadToPlayersAlliancesAndCities) {
  openRankings(1);
  receive(1, R"({"item": [7, 5, "Liv", 30, 10101, 12]})");
  stage.tap("rank[0]");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_VIEW_PLAYER_INFO), R"({"uid":7})");
  stage.receive(MsgType::ROLE_VIEW_PLAYER_INFO, R"({"name": "Liv"})");
  stage.wait(0.5);
  stage.tap("memberCard/close");

  stage.tap("tab_1");
  receive(2, R"({"item": [9, 900, "Oak", 5, 12]})");
  stage.tap("rank[0]");
  EXPECT_EQ(stage.lastSent(MsgType::RANK_FAMILY_INFO), R"({"uid":9})");
  stage.receive(MsgType::RANK_FAMILY_INFO,
                R"({"name": "Oak", "level": 5, "power": 1234567, "memberNumber": 12,
      "ownerName": "Liv", "notice": "To arms!"})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Rank_alliance_fight"), "1,234,567");
  stage.shot("RanAllianceInfor");
  stage.tap("RanAllianceInfor/close");

  stage.tap("tab_2");
  receive(3, R"({"item": [7, 0, "Liv", 30, 2, 1, 1, 1, 1, 1, 103, 104]})");
  stage.tap("rank[0]/column_9");
  EXPECT_EQ(stage.text("msg"), "Go to (103, 104) on the world map?");
}

TEST_F(Rankings, theMineWarCountsThoseWhoTakePart) {
  openRankings(202, 5);
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_RANK), R"({"id":5,"typeId":105})");
  receive(105, R"({"item": [42, 3, "Aldric", "Kingsbridge", 1000, 2]})",
          R"(, "inGroup": true, "value": 1200)");
  EXPECT_EQ(row(0), "Aldric | Kingsbridge | ×3 | 1,000 | 2");
  EXPECT_EQ(stage.text("Text_points"), "Attacks: 1,200");
  stage.shot("rankView 202");
  stage.mendLink();
  // This answer lacks `inGroup` and `value`, so the own place and the points go, although the uid
  // 42 is still in the list.
  receive(105, R"({"item": [42, 3, "Aldric"]})");
  EXPECT_FALSE(stage.shows("myRank"));
  EXPECT_FALSE(stage.shows("Text_points"));
}

TEST(achievementView, claimsComeFirstAndAreClaimed) {
  Stage stage;
  openAchievements();
  stage.receive(MsgType::MSG_ACHIEVENMENT_INIT, R"({"total": 20, "com": 5, "score": 50, "list": [
      {"id": 1, "status": 0, "value": 5, "gole": 5}, {"id": 3, "status": 1, "value": 9, "gole": 15},
      {"id": 12, "status": 2, "value": 1, "gole": 1}, {"id": 2, "status": 2, "value": 30, "gole": 30},
      {"id": 11, "status": 3}, {"id": 4, "status": 2}]})");
  // Cleared so that a request made on opening cannot pass for the one that the notice causes.
  stage.sent.clear();
  stage.receive(MsgType::MSG_ACHIEVENMENT_NOTICE, R"({"type": 0, "list": [{"id": 1}, {"id": 2}]})");
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_ACHIEVENMENT_INIT)) << "more can be claimed";
  std::string titles;
  for (int i = 0; stage.find(fmt::format("achievement[{}]", i)); ++i)
    titles += stage.text(fmt::format("achievement[{}]/Text_title", i)) + " ";
  EXPECT_EQ(titles, "Builder Imperial Seat City of Stone Founder ");
  EXPECT_EQ(stage.text("Text_finish"), "5/20");
  EXPECT_FALSE(stage.shows("achievement[3]/progress"));
  EXPECT_TRUE(stage.shows("bs_type2/redpoint"));
  EXPECT_FALSE(stage.shows("bs_type3/redpoint"));
  stage.shot("achievementView");

  stage.tap("achievement[0]/Button_get");
  // `defId` 2 shows that the first row is an entry with status 2. The answer sets its status to 0,
  // and the next row moves to the top.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_ACHIEVENMENT_GET), R"({"defId":2})");
  stage.receive(MsgType::MSG_ACHIEVENMENT_GET,
                R"({"id": 2, "status": 0, "value": 30, "com": 6, "total": 20})");
  EXPECT_EQ(stage.text("Text_finish"), "6/20");
  EXPECT_EQ(stage.text("achievement[0]/Text_title"), "Imperial Seat");
}
