// A restless player in the windows of events, and a server that says what nobody has asked.
#include "activity/activity.h"
#include "activity/modes/mineWar.h"
#include "model/PlayerData.h"
#include "tests/restless.h"

namespace {

using enum MsgType;

// A pass that can be used but is uneven: "high" is shorter than "normal", and the time left is
// already negative. A window must not take it for granted that both rows are equally long.
constexpr const char* pass =
    R"({"season": 1, "level": 12, "buy": 1, "boxState": [1, 1, 1], "normal": [[1, 1], [2, 0]],
                            "high": [[1, 1]], "clickAll": true, "leftTime": -5})";
// Well-formed answers stand next to broken ones, because a broken one does the most harm when a
// window already holds good data. Text and plain numbers stand where lists or objects belong,
// indices are negative or too large, and ids have no row in a table. 1e12 does not fit into 32
// bits, and 1e300 not into 64, where a plain cast from double is undefined, so values have to be
// limited before they are converted.
constexpr Said said[] = {
    {ACTIVITY_INIT_VIEW,
     R"({"activityId": 77, "day": 3, "list": [{"id": 1, "status": 1}, {"id": 5}, 7, {"id": -1}]})"},
    {ACTIVITY_INIT_VIEW, R"({"activityId": 77, "day": "x", "items": 5, "max": -1, "canAwardTime": 1e300})"},
    {ACTIVITY_UPDATE_DETAIL, R"({"activityId": 77, "defid": 5, "status": 2})"},
    {MSG_MAZE_INIT,
     R"({"curLevel": 2, "drawList": [[1, 1], [6, 8], [99, 8], 4], "forecast": [[9], 5], "isOpen": true,
                        "time": 90000, "levelReward": [{"l": 1, "s": 2, "item": [[104, 1]]}, 4]})"},
    {MSG_MAZE_INIT, R"({"curLevel": 1e18, "exitIndex": 77, "drawList": 4, "winTime": 1e300})"},
    {MSG_MAZE_PLAY, R"({"list": [[2, 4], [-9, 2], [1e12, 5]], "boxNotAutoUseItem": [[302, 1], 5]})"},
    {MAZE_FIGHT_RESULT, R"({"index": 6, "isWin": true, "bossNotAutoUseItem": [[9008, 1e18]]})"},
    {MAZE_FIGHT_RESULT, R"({"index": -6})"},
    {MAZE_FLOOR_AWARD_VIEW, R"({"levelPower": "x", "curReward": [[1], 5], "nextReward": 3})"},
    {MAZE_SWAP_FLOOR, R"({"exitIndex": 17, "allNotAutoUseItem": 5})"},
    {MAZE_FLOOR_GET_BOX, R"({"l": 1, "s": 1, "item": [[104, 1]]})"},
    {MAZE_PLAYER_WIN_MSG, R"({"num": 5, "winDefName": -1})"},
    {MSG_HOLELAND_INFO, pass},
    {MSG_HOLELAND_INFO, R"({"normal": [5, [], ["x", "y"], [1e18, 1e18]], "level": -1e18, "boxState": 5})"},
    {MSG_HILELAND_GETGIFT, R"({"normal": [], "high": 7, "buy": "x"})"},
    {MSG_HILELAND_BUYLEVEL, R"({"level": 101})"},
    {MSG_HOLELAND_SCORE, "{}"},
    {MSG_HOLELAND_BOXINFO, R"({"reward": [[303, 2], 5]})"},
    {TASK_LIST,
     R"({"list": [{"id": 5, "defId": 1201, "progress": 2, "item": 5}, {"id": 6, "defId": 1211, "progress": 3}]})"},
    {TASK_COMPLETE, R"({"id": 6})"},
    {ACTIVITY_DIGORE_SHOW,
     R"({"id": 2, "pageSize": 3, "updateTime": 1, "list": [{"index": 0, "id": 1, "player": 1e12,
                               "num": 5, "lastUpdate": 0, "protectTime": 3}, {"index": -7, "id": 99}, 5]})"},
    {ACTIVITY_DIGORE_SHOW, R"({"pageSize": 1e18, "updateTime": -1})"},
    {ACTIVITY_DIGORE_ARMY_UPDATE, R"({"id": 4, "page": 1, "index": -7, "status": 2000, "countdown": 4})"},
    {ACTIVITY_DIGORE_ARMY_UPDATE, R"({"id": 4, "page": 2, "index": 3, "status": 2002, "countdown": 0})"},
    {ACTIVITY_DIGORE_ARMY_UPDATE, R"({"id": 5, "page": 1, "index": 1, "status": 2001, "countdown": 1e300})"},
    {ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK, R"({"id": 5})"},
    {ACTIVITY_DIGORE_DETAIL,
     R"({"id": 2, "index": 7, "defId": 1, "status": 1, "size": 1, "list": [{"roleUid": 8,
                                 "list": [{"n": 101, "v": 5}, {"n": -1}], "shipId": 1}, 5, {"roleUid": 9}]})"},
    {ACTIVITY_DIGORE_DETAIL, R"({"status": 1e18, "defId": -1, "list": 5})"},
    {ACTIVITY_DIGORE_TURNOVER_CAPTAIN, R"({"leaderIndex": -1})"},
    {MSG_LIMITTIME_ACTIVITY_POPUPWIN,
     R"({"list": [{"id": 7, "defId": 2, "countdown": 100}, {"defId": 99}, 5]})"},
    {ERROR_ALERT, R"({"alert": "ITEM_NOT_ENOUGH"})"},
};

TEST(eventWindows, surviveWhateverIsTappedAndSaid) {
  Stage stage;
  // Matches roleUid 8 in the mine's details above, so the player finds himself among the diggers
  // and gets the buttons that go with it.
  change(user()).uid = 8;
  // The table holds plain function pointers. Lambdas without a capture convert to them, which is
  // how the two openers that need arguments fit in; region 2 and mine 7 are those of the messages
  // above.
  constexpr void (*doors[])() = {
      openKingRoad,           openMaze,    openSharing, openActivityPopups, [] { openMines(2); },
      [] { openMine(2, 7); }, openHolyLand};
  playRestlessly(stage, 5, said, doors);
  // Getting here without a crash is not enough: a region that was not among the doors must still
  // open and show its own title.
  openMines(1);
  stage.wait(0.6);
  EXPECT_EQ(stage.text("digoreView/title"), "Upper mines");
}

}  // namespace
