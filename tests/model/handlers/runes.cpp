/*
 * Checks runes, warships and expeditions. Messages carry little more than ids, and the model
 * completes them from config rows, so the rows are set before the messages that need them.
 * Expeditions also run on their own: once the list has come, a timer ends the tasks without a
 * further message.
 */
#include "model/records/runes.h"
#include "model/Ask.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, runesAreWornByPlanAndSlot) {
  // The place in the outer list is the plan, counted from 1, and index is the slot within it. The
  // second entry is therefore plan 2, and its red flag puts 2 among the red points.
  receive(MsgType::RUNE_INFO, R"({"plan": 2, "list": [{"list": []},
                                 {"red": true, "list": [{"id": 7, "defId": 70, "index": 3}]}]})");
  EXPECT_EQ(user.runeEquipIndex, 2);
  EXPECT_EQ(user.runeEquiped[2][3]->defId, 70);
  EXPECT_EQ(user.runeEquiped[2][3]->plan, 2);
  EXPECT_TRUE(user.runeEquiped[1].empty());
  EXPECT_EQ(user.runeEquipedRedpoint, std::set<int64_t>{2});
  receive(MsgType::RUNE_INFO);
  // A message without a list takes off all runes instead of leaving the old ones.
  EXPECT_TRUE(user.runeEquiped.empty());
}

TEST_F(ModelTest, drawnRunesAreNewAndShown) {
  receive(MsgType::RUNE_BACKPACK, R"({"list": [{"id": 1, "defId": 10}]})");
  receive(MsgType::RUNE_UPDATE, R"({"list": [{"id": 1, "defId": 11}]})");
  receive(MsgType::RUNE_UPDATE, R"({"process": 11, "list": [{"id": 2, "defId": 12}]})");
  // A plain update changes the rune and leaves it unmarked; process 11 is what marks a rune as new
  // and plays the drawing.
  EXPECT_FALSE(user.runeBackpack[1]->isnew);
  EXPECT_TRUE(user.runeBackpack[2]->isnew);
  EXPECT_EQ(toJson(host.asked[Ask::playCardDrawAnim]), R"([[{"id":2,"defId":12,"cfgId":12}]])");
  // Rune 5 is not in the pack, and its id is passed over.
  receive(MsgType::RUNE_REMOVE, R"({"ids": [1, 5]})");
  EXPECT_EQ(user.runeBackpack.size(), 1u);
}

TEST_F(ModelTest, warshipsBringTheirTechs) {
  rows("ship_data", R"([{"id": 11, "exp": 0, "nextid": 12}, {"id": 12, "exp": 500, "nextid": 0}])");
  rows("ship_skill", R"([{"id": 21, "order": 2}])");
  rows("ship_tech",
       R"([{"id": 30, "type": 1, "order": 4, "level": 0}, {"id": 31, "type": 1, "order": 4, "level": 1},
                        {"id": 40, "type": 2, "order": 1, "level": 0}])");
  // The status is read from the key "staus", spelled just so. Skill and tech 99 have no config row
  // and are left out.
  receive(MsgType::MSG_WARSHIP_INIT, R"({"resource": 9001, "list": [{"type": 1, "defId": 11, "staus": 3,
          "skills": [{"defId": 21}, {"defId": 99}], "tech": [{"defId": 31, "exp": 8}, {"defId": 99}]}]})");
  auto ship = user.warshipData[1];
  EXPECT_EQ(ship->status, 3);
  // The limit is the exp of the row that nextid points to: ship 11 leads to 12 with 500. Ship 12
  // leads nowhere and gets 0.
  EXPECT_EQ(ship->maxExp, 500);
  ASSERT_EQ(ship->skills.size(), 1u);
  // Skills are found by their order and techs by type and order, not by id.
  EXPECT_EQ(ship->skills[2]["id"].toInt(), 21);
  EXPECT_EQ(user.Warship_Tech[1][4]->exp, 8);
  // The server did not send this tech, so the row of level 0 fills its place.
  EXPECT_EQ(user.Warship_Tech[2][1]->cfg["level"].toInt(), 0);

  receive(MsgType::MSG_WARSHIP_UPDATE, R"({"type": 2, "defId": 12})");
  EXPECT_TRUE(user.warshipData[2]->isNew);
  EXPECT_EQ(user.warshipData[2]->maxExp, 0);
  receive(MsgType::MSG_WARSHIP_UPDATE, R"({"type": 1, "defId": 12})");
  // The mark lasts until the next update, even one about another ship. Ship 1 was known already,
  // so its new defId does not make it new.
  EXPECT_FALSE(user.warshipData[2]->isNew);
  EXPECT_FALSE(user.warshipData[1]->isNew);
}

TEST_F(ModelTest, expeditionsComeHomeByThemselves) {
  rows("cfg_const", R"([{"id": 1, "data": "60:2,3600:1"}])");
  constexpr auto tasks = R"({"tm": 1, "max": 4, "list": [{"id": 5, "sd": 1, "st": 1, "tm": 31500},
                                                         {"id": 6, "sd": 2, "st": 3, "tm": 9000}]})";
  receive(MsgType::MSG_SHIP_EXPEDITION_INIT, tasks);
  receive(MsgType::MSG_SHIP_EXPEDITION_INIT, tasks);  // no second timer
  // Taken after the second list, so it is the record the timer works on.
  auto task = user.shipSailData->taskData[5];
  // Up to 60 s the table's price is 2 a second, and 62 / 3 is rounded down to 20.
  EXPECT_EQ(task->tprice(), 20);  // 31 s at 2, a third of it
  wait(1.1);
  EXPECT_FALSE(host.asked.contains(Ask::voyagesOver));
  // Together with the 1.1 s before, this passes the 31.5 s of task 5.
  skip(31);
  EXPECT_EQ(host.asked[Ask::voyagesOver].size(), 1u);
  EXPECT_EQ(task->taskStatus, shipTaskData::finished);
  // The time of task 6 has run out as well, but the timer leaves its status 3 alone.
  EXPECT_EQ(user.shipSailData->taskData[6]->taskStatus, 3);
  wait(2);
  EXPECT_EQ(host.asked[Ask::voyagesOver].size(), 1u);

  receive(MsgType::MSG_SHIP_EXPEDITION_UPDATE, R"({"id": 5, "st": 4})");
  // The update carries the former status over, so a change from finished to 4 can be recognised.
  EXPECT_EQ(user.shipSailData->taskData[5]->taskStatusOld, shipTaskData::finished);
  receive(MsgType::NSG_SHIP_EXPEDITION_REWARD, R"({"id": 5})");
  EXPECT_FALSE(user.shipSailData->taskData[5]);
}
