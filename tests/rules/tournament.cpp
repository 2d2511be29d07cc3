/*
 * Feeds the tournament model with JSON as the server would send it and checks what it makes of
 * that: a status line, the stage at a given time, and a state that later messages change in part.
 * The tests go through take() for a full state and through update() for a message about one
 * division, then read the result from the model or from its JSON in c. The tree of matches and the
 * winner of a slot are checked along the way.
 */
#include "rules/tournament.h"

#include "protocol/Message.h"
#include "tests/model/ModelTest.h"

class TournamentTest : public ModelTest {
 protected:
  void take(std::string_view json) { tournament.take(parseJson(json)); }
  std::string line(double seconds) { return tournament.statusLine(seconds); }

  // Googletest builds a new fixture for each test, so every test starts with a tournament that has
  // taken nothing. The first check of takesUpdatesOfItsDivision depends on that.
  Tournament tournament;
};

TEST_F(TournamentTest, saysHowTheStageStands) {
  // Each row holds the state, the seconds left and the line. The texts show stp 0 before a stage,
  // 1 during it and 2 after it. At 0 seconds the wording turns to "about to". A curRound beyond
  // round, such as 3 of 2, means that the fights are over, and status 8 gives an empty line
  // whatever the rounds say.
  const std::tuple<const char*, double, const char*> cases[] = {
      {R"({"status": 2, "stp": 0})", 5, "The preselection begins in 0:00:05"},
      {R"({"status": 2, "stp": 0})", 0, "The preselection is about to begin"},
      {R"({"status": 2, "stp": 1, "election": {"curRound": 2, "round": 4}})", 5,
       "Round 2 of 4 ends in 0:00:05"},
      {R"({"status": 2, "stp": 2})", 5, "The preselection is over"},
      {R"({"status": 3, "stp": 0})", 5, "Last 32 in 0:00:05"},
      {R"({"status": 5, "stp": 1, "vs": {"curRound": 1, "round": 2}})", 0, "Round 1 of 2 is about to end"},
      {R"({"status": 5, "stp": 1, "vs": {"curRound": 3, "round": 2}})", 5,
       "Quarter-finals: all fights are over"},
      {R"({"status": 7, "stp": 1, "vs": {"curRound": 1, "round": 1}})", 5, "The final is being fought!"},
      {R"({"status": 7, "stp": 2})", 5, ""},
      {R"({"status": 8, "stp": 1, "vs": {"curRound": 2, "round": 1}})", 5, ""},
  };
  for (const auto& [info, seconds, expected] : cases) {
    // The rows share one tournament, so each state is taken on top of the one before. A leftover
    // from an earlier row would show up in a later line.
    take(info);
    EXPECT_EQ(line(seconds), expected) << info;
  }
}

TEST_F(TournamentTest, changesWithTheTimetable) {
  take(
      R"({"status": 1, "stages": [{"status": 1, "start": 100, "close": 200}, {"status": 2, "start": 300, "close": 400}]})");
  using At = std::pair<int64_t, bool>;
  // Both ends of a stage belong to it: 200 is still in stage 1, and 201 already waits for stage 2.
  // Before a stage opens its number comes with false, and after the last one there is 0 with
  // false.
  for (const auto& [ms, at] : {std::pair{99, At{1, false}},
                               {100, At{1, true}},
                               {200, At{1, true}},
                               {201, At{2, false}},
                               {400, At{2, true}},
                               {401, At{0, false}}})
    EXPECT_EQ(tournament.stageAt(ms), at) << ms;
}

TEST_F(TournamentTest, takesUpdatesOfItsDivision) {
  EXPECT_FALSE(
      tournament.update(MsgType::PVP_SIGN_UP, parseJson(R"({"inReg": true})")));  // nothing is known yet
  take(
      R"({"status": 5, "group": 2, "stp": 0, "vs": {"betTimes": 5, "reports": [{"id": 7, "atkWin": 0}, {"id": 8}]}})");
  // The state is of group 2, so a message for group 1 is refused and update() says so with false.
  EXPECT_FALSE(tournament.update(MsgType::PVP_MATCH_DATA_UPDATE, parseJson(R"({"group": 1, "stp": 1})")));
  EXPECT_TRUE(tournament.update(MsgType::PVP_BET,
                                parseJson(R"({"group": 2, "id": 8, "myAtkBet": 1, "betTimes": 4})")));
  EXPECT_TRUE(tournament.update(
      MsgType::PVP_MATCH_DATA_UPDATE,
      parseJson(
          R"({"group": 2, "stp": 1, "countdown": 60, "reportId": 7, "atkWin": 2, "defendWin": 2, "start": 1})")));
  const Value& reports = tournament.c["vs"]["reports"];
  EXPECT_EQ(reports[1]["myAtkBet"].toInt(), 1);
  EXPECT_EQ(tournament.c["vs"]["betTimes"].toInt(), 4);
  // 60 seconds are kept as milliseconds. The exact comparison holds only while the clock stands
  // still between the update and this line.
  EXPECT_EQ(tournament.countdown.left(), 60'000);
  EXPECT_FALSE(PvpSlotInfo(reports[0], true).hasWon);
  EXPECT_FALSE(PvpSlotInfo(reports[0], false).hasWon);  // of equals the defender goes on all the same
  // Eight fighters need seven matches: 1 to 4 lead to 5 and 6, those to 7, and 7 to 8. The number
  // is 5 + (match - 1) / 2 in whole numbers, so match 3 gives 6 and match 6 gives 7. Odd matches
  // fill the side marked true, even ones the other.
  const std::pair<int, bool> next[] = {{5, true}, {5, false}, {6, true}, {6, false},
                                       {7, true}, {7, false}, {8, true}};
  for (int match = 1; match <= 7; ++match) EXPECT_EQ(nextMatch(match), next[match - 1]) << match;

  take(R"({"status": 2, "group": 2, "election": {"winTimes": 3}})");
  // Without "win" in the message the count of 3 has to survive.
  tournament.update(MsgType::PVP_PRESELECTION_DATA_UPDATE, parseJson(R"({"group": 2, "curUser": 9})"));
  EXPECT_EQ(tournament.c["election"]["winTimes"].toInt(), 3);
  // The count is called "win" here but "winTimes" in the state, whereas "faild" keeps its name.
  tournament.update(MsgType::PVP_PRESELECTION_DATA_UPDATE,
                    parseJson(R"({"group": 2, "win": 4, "faild": true})"));
  EXPECT_EQ(tournament.c["election"]["winTimes"].toInt(), 4);
  EXPECT_TRUE(tournament.c["election"]["faild"].toBool());
}
