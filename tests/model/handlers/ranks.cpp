/*
 * Checks achievements, red points and rank lists as they pass from messages into the user's
 * record. Config rows come first where a message holds just ids, since awards and button groups
 * are looked up there.
 */
#include "model/records/ranks.h"
#include "model/Ask.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, achievementsAreClaimed) {
  rows("achievement", R"([{"id": 4, "awards": "9001:5,77:1"}])");
  receive(MsgType::MSG_ACHIEVENMENT_GET, R"({"id": 4, "status": 0})");
  // No achievement list has come yet, so the claim brings no reward even though the config row
  // exists.
  EXPECT_FALSE(host.asked.contains(Ask::showRewardPopup));

  receive(MsgType::MSG_ACHIEVENMENT_INIT,
          R"({"list": [{"id": 4, "status": 2}], "total": 9, "score": 1, "com": 0})");
  receive(MsgType::MSG_ACHIEVENMENT_GET, R"({"id": 4, "status": 0, "value": 7, "score": 11})");
  EXPECT_EQ(toJson(user.AchievementData->list), R"([{"id":4,"status":0,"value":7}])");
  EXPECT_EQ(user.AchievementData->score, 11);
  // The claim carries a score but no total, so the 9 from the first list stands.
  EXPECT_EQ(user.AchievementData->total, 9);
  // The awards text "9001:5,77:1" splits into two rewards.
  EXPECT_EQ(host.asked[Ask::showRewardPopup][0].size(), 2u);

  receive(MsgType::MSG_ACHIEVENMENT_NOTICE, R"({"type": 0, "list": [{"id": 1}, {"id": 2}]})");
  receive(MsgType::MSG_ACHIEVENMENT_NOTICE, R"({"type": 1, "list": [{"id": 4}]})");
  // Notices of either type add to one set, and a later one does not push out the earlier ids.
  EXPECT_EQ(user.Achievenment_Redpoint, (std::set<int64_t>{1, 2, 4}));
}

TEST_F(ModelTest, redPointsFindTheirButtons) {
  rows("activity_list", R"([{"id": 45, "group": 1}, {"id": 30, "group": 2}])");
  receive(MsgType::MSG_RED_POINT_UPDATE, R"({"45": "2", "30": 1, "up_tech": 1, "world_task_1": 1})");
  // Activity 45 is in group 1, which lights two buttons, and 30 is in group 2, which lights the
  // shop. The count may arrive as text.
  EXPECT_EQ(user.UI_REDPOINT["payBtn"]["45"], 2);
  EXPECT_EQ(user.UI_REDPOINT["promotionBtn"]["45"], 2);
  EXPECT_EQ(user.UI_REDPOINT["Button_Shop"]["30"], 1);
  EXPECT_TRUE(user.red_point.contains("up_tech"));
  // 45 is missing here, while 30 is kept both here and under its button.
  EXPECT_EQ(user.red_point, (std::set<std::string>{"30", "up_tech", "world_task_1"}));

  receive(MsgType::MSG_RED_POINT_UPDATE, R"({"30": 0})");
  // An update replaces all points: 45 is gone though the message does not mention it. The buttons
  // themselves stay as keys.
  EXPECT_TRUE(user.UI_REDPOINT["payBtn"].empty());
  EXPECT_EQ(user.UI_REDPOINT.size(), 7u);
  EXPECT_TRUE(user.red_point.empty());
}

TEST_F(ModelTest, aShorterRankListReplacesALongerOne) {
  // An item is read by position: the name is third and landbnum sixth. A shorter item is fine, and
  // the rank is the place in the list, counted from 1.
  receive(MsgType::WORLD_RANK_LIST, R"({"typeId": 1, "list": [{"item": [5, 900, "Ada", 30, 4001, 12]},
                                                              {"item": [6, 800, "Bo"]}]})");
  ASSERT_EQ(user.rankdata.size(), 2u);
  EXPECT_EQ(user.rankdata[0]->rname, "Ada");
  EXPECT_EQ(user.rankdata[0]->landbnum, 12);
  EXPECT_EQ(user.rankdata[1]->rank, 2);
  receive(MsgType::WORLD_RANK_LIST, R"({"typeId": 1, "list": [{"item": [6, 800, "Bo"]}]})");
  // An empty list of type 14 leaves the ranks shown before untouched.
  receive(MsgType::WORLD_RANK_LIST, R"({"typeId": 14, "list": []})");
  EXPECT_EQ(user.rankdata.size(), 1u);
}
