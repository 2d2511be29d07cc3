// What a message leaves out has not changed: a server may tell only what is new.
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, whatAMessageLeavesOutHasNotChanged) {
  receive(MsgType::ROLE_EXP_UPDATE, R"({"level": 28, "exp": 3400})");
  receive(MsgType::ROLE_EXP_UPDATE, R"({"exp": 3500})");
  EXPECT_EQ(user.lv, 28);
  receive(MsgType::ROLE_RESOURCE_UPDATE, R"({"food": 900, "wood": 800, "stone": 700, "gold": 600})");
  receive(MsgType::ROLE_RESOURCE_UPDATE, R"({"food": 950})");
  EXPECT_EQ(user.food, 950);
  EXPECT_EQ(user.gold, 600);
  receive(MsgType::CITY_UPDATE, R"({"maxFood": 5000, "workFarmer": 10, "farmer": 30})");
  receive(MsgType::CITY_UPDATE, R"({"workFarmer": 12})");
  EXPECT_EQ(user.maxFood, 5000);
  EXPECT_EQ(user.idlefarmer, 18);
  receive(MsgType::MSG_ADORNMENT_EQUIPT, R"({"id": 110, "totem": 201})");
  receive(MsgType::MSG_ADORNMENT_EQUIPT, R"({"id": 111})");
  EXPECT_EQ(user.totem.toInt(), 201);
  receive(MsgType::MSG_HEROLEVEL_INDEXDATA, R"({"currentLv": 3, "max": 7})");
  receive(MsgType::MSG_HEROLEVEL_CONQUER_RESULT, R"({"currentLv": 4})");
  EXPECT_EQ(user.lilian_upgradMax, 7);
}
