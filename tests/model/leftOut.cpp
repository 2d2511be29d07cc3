// What a message leaves out has not changed: a server may tell only what is new.
#include "model/records/buildings.h"
#include "model/records/items.h"
#include "model/records/runes.h"
#include "model/records/soldiers.h"
#include "tests/model/ModelTest.h"

// Each step sends a message and then a shorter one on the same subject, and checks a value that
// the second did not name.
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
  // Worked out from a kept and a new value: 30 farmers less the 12 now at work. The difference has
  // to be taken after the message is merged into the record.
  EXPECT_EQ(user.idlefarmer, 18);
  receive(MsgType::MSG_ADORNMENT_EQUIPT, R"({"id": 110, "totem": 201})");
  receive(MsgType::MSG_ADORNMENT_EQUIPT, R"({"id": 111})");
  EXPECT_EQ(user.totem.toInt(), 201);
  receive(MsgType::MSG_GUARD_STATUS_CHANGE, R"({"status": 0, "army": [[12, 5]]})");
  // A change of status alone must not send the patrol home: the army of the first message stays.
  receive(MsgType::MSG_GUARD_STATUS_CHANGE, R"({"status": 1})");
  EXPECT_EQ(toJson(user.guard_patrol_army), "[[12,5]]");
  receive(MsgType::MSG_HEROLEVEL_INDEXDATA, R"({"currentLv": 3, "max": 7})");
  // A message of another type writes to the same records, and the rule holds across the two.
  receive(MsgType::MSG_HEROLEVEL_CONQUER_RESULT, R"({"currentLv": 4})");
  EXPECT_EQ(user.lilian_upgradMax, 7);

  receive(MsgType::MSG_WARSHIP_UPDATE, R"({"type": 1, "defId": 101, "exp": 40, "staus": 3})");
  // The type picks the ship; only its status changes, and 4 reads as atSea. The key is spelled
  // "staus" in these messages.
  receive(MsgType::MSG_WARSHIP_UPDATE, R"({"type": 1, "staus": 4})");
  EXPECT_EQ(user.warshipData[1]->defId, 101);
  EXPECT_EQ(user.warshipData[1]->nowExp, 40);
  EXPECT_EQ(user.warshipData[1]->status, shipData::atSea);
  receive(MsgType::ROLE_BACKPACK_ITEM_ADD, R"({"iteminfo": {"uid": 5, "defId": 9, "count": 3}})");
  // The uid finds the item, whose defId must outlive a change that brings only a new count.
  receive(MsgType::ROLE_BACKPACK_ITEM_CHANGE, R"({"iteminfo": {"uid": 5, "count": 2}})");
  EXPECT_EQ(user.pkg[5]->defId, 9);
  receive(MsgType::CITY_P_SOLDIER, R"({"buildIndex": 7, "defId": 12, "num": 5, "time": 1000})");
  receive(MsgType::CITY_P_SOLDIER_FINISH, R"({"buildIndex": 7, "num": 4})");
  EXPECT_EQ(user.produceSoldierData[7]->defId, 12);
  // The time of one soldier is kept from the first message: 4 left at 1000 each make 4000.
  EXPECT_EQ(user.produceSoldierData[7]->countdown.left(), 4000);
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 7, "defId": 1002, "countdown": 60000})");
  // The end of the work names just the plot, so the new defId has to be remembered from its start.
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 7})");
  EXPECT_EQ(user.building[7]->defId, 1002);
}
