/*
 * Plays the arena, prize, ranking and achievement windows with messages that are partly sound and
 * partly odd, then checks that the arena still works. The messages and the functions that open the
 * windows are handed together to playRestlessly. What counts is that nothing fails on the way, and
 * that a sound answer afterwards still brings up the sign-up button.
 */
#include "arena/arena.h"
#include "model/PlayerData.h"
#include "rank/rank.h"
#include "tests/restless.h"

namespace {

using enum MsgType;

// Every text is valid JSON, so it is the reading of the values that is tried: stray numbers among
// objects, texts in place of numbers, ids and indexes that are negative or far too large. 1e18
// fits in 64 bits but no longer does when multiplied by 1000, and 1e300 does not fit at all. The
// first entry has to stay a sign-up answer with division 1 open, since the end of the test uses it
// again.
constexpr Said said[] = {
    {PVP_INFO, R"({"status": 1, "group": 2, "list": [{"id": 1, "levelAchieve": 1}, 5], "stages": 7})"},
    {PVP_INFO,
     R"({"status": 2, "group": 1, "stp": 1, "inReg": true, "election": {"join": true, "countdown": 1e300}})"},
    {PVP_INFO, R"({"status": 4, "group": 3, "stp": 1, "vs": {"curRound": 1, "round": 2, "countdown": -5,
                   "reports": [{"id": 7, "nid": 99, "session": 1, "date": -4, "time": 1e300, "start": 1}, 5, "x"]}})"},
    {PVP_INFO, R"({"status": 5, "group": 1, "inReg": true, "vs": {"reports": [
                   {"id": 1, "atacker": 5, "atkName": "Liv", "canBet": true, "atkAdornment": 999},
                   {"id": 2, "atacker": 5, "defender": -1, "defCenterId": 1e18, "start": 1, "atkWin": "x"}, 7]}})"},
    {PVP_INFO, R"({"status": 8, "history": true, "group": 1e18, "vs": 5})"},
    {PVP_INFO, R"({"status": -7})"},
    {PVP_SIGN_UP, R"({"list": [{"inReg": true}], "inReg": true})"},
    {PVP_BET, R"({"group": 1, "id": 1, "atkBet": "x", "betTimes": -1})"},
    {PVP_MATCH_DATA_UPDATE,
     R"({"group": 1, "reportId": 1, "start": 1, "atkWin": 3, "countdown": 5, "stp": 1})"},
    {PVP_PRESELECTION_DATA_UPDATE, R"({"group": 1, "curUser": -5, "win": "x"})"},
    {PVP_FORMATION_INFO, R"({"mySoldiers": [{"id": 101, "num": 1e18}, {"id": -5, "num": 9}, 7], "armys": [
                             {"id": 1, "army": [[101, 5], 3, [201, -4]], "heros": {"77": 9, "x": 1}, "runes": [{"id": 5, "index": 1}, 6]},
                             {"id": 77}, 5]})"},
    {PVP_FORMATION_SET, R"({"updateId": 9, "armys": [1, 2, 3]})"},
    {PVP_FORMATION_EXCHANGE, R"({"ida": 7, "idb": -1})"},
    {PVP_FORMATION_EXCHANGE, R"({"ida": 0, "idb": 2})"},
    {PVP_DETAIL_SCHEDULE, R"({"list": [{"id": 7, "start": 1, "showMails": true}, 5]})"},
    {ACTIVITY_LIMIT_REWARDS, R"({"type": 21, "award": [{"bg": 1, "ed": 1, "rw": [[9008], 5]}, 7]})"},
    {PVP_PRESELECTION_RECORD,
     R"({"record": [{"empty": 0, "data": [5]}, {"id": 1e18, "winTimes": 1e18}, 7]})"},
    {PVP_PERSONAL_WAR_REPORT, R"({"list": [{"id": 7, "nid": 7, "road": 99, "language": 1, "name": 5}, 5]})"},
    {PVP_TWO_PLAYER_WAR_REPORT, R"({"list": 5})"},
    {PVP_WAR_REPORT_DETAIL,
     R"({"id": 7, "index": 1, "uid": 7, "atkHeros": [{"id": 421, "level": 1e18}, 5]})"},
    {PVP_WAR_REPORT_DETAIL, R"({"id": 7, "index": 2, "attacker": [[101, 5], 7]})"},
    {WORLD_RANK_LIST, R"({"typeId": 1, "list": [{"item": [7, 5, "Liv"]}, 5, {"item": "x"}]})"},
    {WORLD_RANK_LIST, R"({"typeId": 2, "list": [{"item": [9, 1e300, "Oak", -5, 0, 0, 0, 0, 99, 1e18]}]})"},
    {WORLD_RANK_LIST,
     R"({"typeId": 3, "list": [{"item": [7, 0, 5, 0, 0, -1e18, 0, 0, 0, 0, 9e18, -9e18]}]})"},
    {WORLD_RANK_LIST, R"({"typeId": 17, "list": [{"item": []}, 6]})"},
    {ACTIVITY_DIGORE_RANK, R"({"typeId": 105, "inGroup": 5, "list": [{"item": [8]}]})"},
    {RANK_FAMILY_INFO, R"({"level": "x"})"},
    {ROLE_VIEW_PLAYER_INFO, R"({"degree": 99})"},
    {MSG_ACHIEVENMENT_INIT,
     R"({"list": [{"id": 1, "status": 2, "gole": 0}, {"id": 999, "status": 1}, 5], "com": "x"})"},
    {MSG_ACHIEVENMENT_GET, R"({"id": 1, "status": -9})"},
    {ERROR_ALERT, R"({"alert": "CANT_BET_STATUS"})"},
};

TEST(arenaWindows, surviveWhateverIsTappedAndSaid) {
  Stage stage;
  // The same 5 is the attacker in two of the matches above, so the windows also meet the player's
  // own matches.
  change(user()).uid = 5;
  // Lambdas without captures turn into plain function pointers, so they can stand in one table
  // with openArenaPrizes.
  constexpr void (*doors[])() = {
      [] { openArena(); },      [] { openArena(true); },      openArenaPrizes, [] { openRankings(1); },
      [] { openRankings(17); }, [] { openRankings(202, 3); }, openAchievements};
  playRestlessly(stage, 11, said, doors);
  // Whatever state the play has left behind, a window opened anew must take a sound answer and
  // show the button of the first division.
  openArena();
  stage.receive(PVP_INFO, said[0].second);
  stage.wait(0.6);
  EXPECT_TRUE(stage.shows("img_tianjie/btn_sign"));
}

}  // namespace
