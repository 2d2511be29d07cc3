/*
 * Tests the maze: uncovering tiles, beating the guardian, changing floors, and claiming the boxes
 * for levels. The fixture opens the window on floor 2 with three tiles uncovered and one forecast,
 * so each test starts from the same floor. A tap only sends a request; what changes on the floor
 * comes with the answer, which the tests supply themselves. Winning the fight is what turns the
 * guardian's tile from a battle into the way on.
 */
#include "activity/activity.h"
#include "model/PlayerData.h"
#include "tests/Stage.h"

class treasureMaze : public testing::Test {
 protected:
  treasureMaze() {
    change(user()).currentPower = 50;
    openMaze();
    receiveFloor();
    stage.wait(0.5);
  }
  // fields is put behind the last member and so has to begin with a comma.
  void receiveFloor(const std::string& fields = "") {
    stage.receive(MsgType::MSG_MAZE_INIT,
                  R"({"curLevel": 2, "drawList": [[1, 1], [6, 8], [30, 11]], "forecast": [[9]],
        "exitIndex": 0, "isOpen": true, "time": 1500, "poolType": 9008, "pool": 48200, "winnerNum": 20,
        "winnerName": "Isolde", "nextLevelRewardId": 5, "levelReward": [{"l": 1, "s": 2, "item": [[104, 1]]},
        {"l": 5, "s": 0, "item": [[104, 1]]}])" +
                      fields + "}");
  }
  // Takes further members in the same way. levelPower is a text here, as the window has to read
  // it.
  std::string awardView(const char* fields = "") {
    return std::string(R"({"levelPower": "60", "curReward": [[104, 2], [303, 1]], "nextReward": [[9008, 5]],
                           "curHighReward": [[303, 2]])") +
           fields + "}";
  }
  Stage stage;
};

TEST_F(treasureMaze, uncoversItsTiles) {
  stage.shot("mazeTreasureLayer");
  EXPECT_TRUE(stage.shows("item[9]/img_tips"));
  stage.tap("item[2]");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_MAZE_PLAY), R"({"index":2})");
  // Gains that were used at once arrive ahead of the answer that uncovers the tiles.
  stage.receive(MsgType::MAZE_AUTO_USE_ITEM, R"({"items": [[9001, 3]]})");
  // One tap may uncover more than its own tile: 2 was tapped, 9 opens as well. The empty forecast
  // also has to remove the hint on 9.
  stage.receive(MsgType::MSG_MAZE_PLAY,
                R"({"list": [[2, 4], [9, 2]], "boxNotAutoUseItem": [[9001, 2], [302, 1]], "forecast": []})");
  stage.wait(1);
  EXPECT_FALSE(stage.shows("item[9]/cover"));
  EXPECT_FALSE(stage.shows("item[9]/img_tips"));
  EXPECT_TRUE(stage.shows("rewardPopupLayer"));
  stage.shot("maze gains");
  stage.wait(1);
  // The time of 1500 milliseconds has run out during the half second of the fixture and the two
  // seconds here.
  EXPECT_EQ(stage.text("txt_time"), "Ended");
}

TEST_F(treasureMaze, theGuardianGivesTheWayFree) {
  stage.tap("item[6]");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("expedLayer"));
  stage.tap("expedLayer/close");
  // A lost fight leaves the tile as it was; the tip comes only after the fight has been played.
  stage.receive(MsgType::MAZE_FIGHT_RESULT, R"({"index": 6, "isWin": false})");
  stage.wait(2);
  EXPECT_EQ(stage.text("tip"), "The guardian has won. Come back with a stronger army.");
  stage.receive(MsgType::MAZE_FIGHT_RESULT, R"({"index": 6, "isWin": true})");
  stage.wait(2);
  // After the win the way back is closed, while another test uses this button before the fight.
  EXPECT_FALSE(stage.shows("btn_swap_last"));
  stage.tap("item[6]");
  // The same tile that opened the battle now asks for the rewards of the current floor, 2.
  EXPECT_EQ(stage.lastSent(MsgType::MAZE_FLOOR_AWARD_VIEW), R"({"level":2})");
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_ADD, R"({"iteminfo": {"uid": 1, "defId": 338, "count": 2}})");
  stage.receive(MsgType::MAZE_FLOOR_AWARD_VIEW, awardView());
  stage.wait(0.5);
  stage.shot("mazeGoLayer");
  EXPECT_TRUE(stage.find("nextBtn")->enabled());
  stage.tap("mazeGoLayer/btn_senior");
  EXPECT_FALSE(stage.find("swapBtn")->enabled());  // without a map of that kind
  stage.tap("mazeGoLayer/btn_normal");
  stage.tap("nextBtn");
  // The floor asked for is the next one, 2 + 1 = 3.
  EXPECT_EQ(stage.lastSent(MsgType::MAZE_SWAP_FLOOR), R"({"level":3,"mapState":0})");
  // The new floor starts covered: the icon at 1 came from the old drawList, and only the exit at
  // 17 is shown.
  stage.receive(MsgType::MAZE_SWAP_FLOOR, R"({"exitIndex": 17})");
  EXPECT_FALSE(stage.shows("item[1]/Goods_Icon"));
  EXPECT_TRUE(stage.shows("item[17]/Goods_Icon"));
}

TEST_F(treasureMaze, theFloorBelowIsSearchedOnceMore) {
  stage.tap("btn_swap_last");
  // One floor below the current one, 2 - 1 = 1.
  EXPECT_EQ(stage.lastSent(MsgType::MAZE_FLOOR_AWARD_VIEW), R"({"level":1})");
  stage.receive(MsgType::MAZE_FLOOR_AWARD_VIEW, awardView(R"(, "preLast": true)"));
  stage.wait(0.5);
  // preLast marks a view of the floor below, from which there is no going on to the next.
  EXPECT_FALSE(stage.shows("nextBtn"));
  stage.tap("swapLastBtn");
  EXPECT_EQ(stage.lastSent(MsgType::MAZE_SWAP_LAST_FLOOR), R"({"mapState":0})");
}

TEST_F(treasureMaze, boxesAndThePool) {
  stage.tap("btn_box");
  stage.wait(0.5);
  stage.shot("mazeStageRewardLayer");
  stage.tap("panel_cell[0]/icon");
  // State 2 can be claimed, and the answer turns it into 1, which shows the tag. The second box
  // has state 0, so a tap only lists its contents.
  EXPECT_EQ(stage.lastSent(MsgType::MAZE_FLOOR_GET_BOX), R"({"level":1})");
  stage.receive(MsgType::MAZE_FLOOR_GET_BOX, R"({"l": 1, "s": 1, "item": []})");
  EXPECT_TRUE(stage.shows("panel_cell[0]/img_tag"));
  stage.tap("panel_cell[1]/icon");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("defSoldierPatrolAward"));

  stage.receive(MsgType::MAZE_PLAYER_WIN_MSG,
                R"({"poolType": 9008, "pool": 5, "num": 1500, "winDefName": "1"})");
  stage.wait(0.5);
  stage.shot("mazeWinwardLayer");
  // The amount comes from num, not from what is left in the pool.
  EXPECT_EQ(stage.text("txt_diamond"), "x1,500");
}
